#pragma once

#include "fixtures/IncomeMonthTest.h"
#include "frame/services/ExcelService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QTemporaryDir>

using Lines = std::vector<QStringList>;

// Workbooks that users bring and get.
class SheetsTest : public IncomeMonthTest {
protected:
    QString Path(const char *name) const { return m_files.filePath(QString::fromUtf8(name)); }

    static void Write(const QString &file, const Lines &lines)
    {
        IExcelService *const excel = GetExcelService();
        excel->Reset();
        for (size_t row = 0; row < lines.size(); ++row) {
            for (int column = 0; column < lines[row].size(); ++column)
                excel->ActiveSheet()->Cells()->WriteText(column, static_cast<int>(row), lines[row][column]);
        }
        ASSERT_TRUE(excel->SaveAs(file)) << excel->LastError().toStdString();
        excel->Reset();
    }
    static Lines Read(const QString &file)
    {
        IExcelService *const excel = GetExcelService();
        EXPECT_TRUE(excel->Open(file)) << excel->LastError().toStdString();
        const IExcelCells &cells = *excel->Sheets()->Sheet(0)->Cells();
        Lines lines;
        for (int row = 0; row < cells.RowCount(); ++row) {
            QStringList &line = lines.emplace_back();
            for (int column = 0; column < cells.ColumnCount(); ++column)
                line << cells.Text(column, row);
        }
        excel->Reset();
        return lines;
    }
    // Each column fills the one with its heading.
    static TExcelColumnInfoRecs Rules(IIncomeItemManager *manager, const QStringList &headings)
    {
        TExcelColumnInfoRecs rules;
        for (int column = 0; column < headings.size(); ++column) {
            const QString caption = QString(headings[column]).remove('*');
            rules.push_back({manager->GetColumnInfos()->PropNameOfCaption(caption), headings[column], column, caption});
        }
        return rules;
    }
    static QString Findings(const IIncomeRows &rows)
    {
        QStringList texts;
        for (int index = 0; index < rows.GetCount(); ++index) {
            const IIncomeRow &row = *rows.GetTaxItem(index);
            QStringList properties;
            for (const QJsonValue &finding : QJsonDocument::fromJson(row.ErrorMsg().toUtf8()).array())
                properties << finding["PropName"].toString();
            texts << row.GetRowParam("EXCEL_ROW") + ':' + properties.join('+');
        }
        return texts.join(' ');
    }

private:
    QTemporaryDir m_files;
};

// The same for tests with a company of their own.
struct Sheets : SheetsTest {
    using SheetsTest::Findings, SheetsTest::Read, SheetsTest::Rules, SheetsTest::Write;
};
