#include "BookHeadings.h"

#include "frame/Error.h"
#include "frame/Module.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/spreadsheet/IExcelService.h"

#include <QRegularExpression>

namespace {

QString Plain(const QString &text)
{
    static const QRegularExpression filling(QStringLiteral("[\\s*]"));
    return text.normalized(QString::NormalizationForm_KC).remove(filling);
}

QString NameOf(int column, int row)
{
    return QChar(u'A' + column) + QString::number(row + 1);
}

// The sentences of the first page are none.
bool IsHeading(bool isFirstPage, int column, int row)
{
    return isFirstPage ? row <= SheetLayout::SpouseRemark.row && (row > 0 || column < SheetLayout::Year.column)
                       : row > 0;
}

// The second list of a sheet begins where it was moved to by the lines of the first.
int ShiftOf(const TMyExcel::Sheet &sheet, int row, const QString &text)
{
    for (const char *section : {SheetLayout::CoSupporters, SheetLayout::Qualifications}) {
        if (text.contains(QString::fromUtf8(section)))
            return sheet.FindHeading(section, 1) - row;
    }
    return 0;
}

} // namespace

BookHeadings::BookHeadings()
{
    // One of its own: another workbook may be open in the shared one.
    const Ref<IInterface> service = GetServiceFactory()->CreateInstance(QString::fromLatin1(IExcelService::Guid));
    const Ref<IExcelService> excel = As<IExcelService>(service);
    if (!excel || !excel->Open(GlobalDKDJSubAppInfo()->HelpPath() + QStringLiteral("zy/专项附加扣除信息导入模版.xls")))
        throw Error(excel ? excel->LastError() : QStringLiteral("There is no service for workbooks"));
    for (int index = SheetLayout::FirstPage; index < excel->Sheets()->Count(); ++index) {
        IExcelSheet &sheet = *excel->Sheets()->Sheet(index);
        const IExcelCells &cells = *sheet.Cells();
        QList<Heading> &headings = m_headings[sheet.Name()];
        for (int row = 0; row < SheetLayout::Rows; ++row) {
            for (int column = 0; column < SheetLayout::Columns; ++column) {
                const QString shown = cells.Text(column, row).trimmed(), text = Plain(shown);
                if (!text.isEmpty() && IsHeading(index == SheetLayout::FirstPage, column, row))
                    headings.append({column, row, text, shown});
            }
        }
    }
}

QString BookHeadings::FindMoved(const TMyExcel::Sheet &sheet) const
{
    QList<Heading> headings = m_headings.value(sheet.name);
    int shift = 0;
    for (Heading &heading : headings) {
        const int moved = ShiftOf(sheet, heading.row, heading.text);
        shift = moved == 0 ? shift : moved;
        heading.row += shift;
    }
    const auto isInPlace = [&](int column, int row, const QString &text) {
        return std::ranges::any_of(headings, [&](const Heading &heading) {
            return heading.column == column && heading.row == row && heading.text == text;
        });
    };
    for (const Heading &heading : headings) {
        const QString text = sheet.Text(heading.column, heading.row);
        if (text == heading.shown || Plain(text) == heading.text)
            continue;
        for (int row = 0; row < SheetLayout::Rows; ++row) {
            const QStringList texts = sheet.rows.value(row);
            for (int column = 0; column < texts.size(); ++column) {
                if (Plain(texts[column]) == heading.text && !isInPlace(column, row, heading.text))
                    return QStringLiteral("【%1】应在%2单元格，现位于%3单元格。请勿增加、删除表格中的行或列，"
                                          "按模板恢复后重新导入。")
                        .arg(heading.text, NameOf(heading.column, heading.row), NameOf(column, row));
            }
        }
    }
    return {};
}
