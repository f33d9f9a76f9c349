#include "NsrCells.h"
#include "NsrChanges.h"
#include "frame/Ask.h"
#include "frame/CommonObjects.h"
#include "frame/DelimitedList.h"
#include "frame/SaveFile.h"
#include "frame/services/ExcelService.h"
#include "frame/services/GlobalVars.h"
#include "frame/sheets/NewWorkbook.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QJsonArray>
#include <QJsonDocument>

// Persons as workbooks and texts.

namespace {

const QString ImportedSheet = QStringLiteral("人员信息");

using Columns = std::vector<const NsrSheetColumn *>;

QString Heading(const NsrSheetColumn &column)
{
    const QString caption = QString::fromUtf8(column.caption);
    return column.use == NsrSheetColumn::Must ? u'*' + caption : caption;
}

void WriteWorkbook(const QString &fileName, const QString &sheet, const Columns &columns,
                   const TNsrItems::Persons &persons, Progress &progress)
{
    NewWorkbook workbook(sheet);
    IExcelCells &cells = *workbook.Sheet().Cells();
    NsrCells texts;
    int place = 0;
    for (const NsrSheetColumn *column : columns)
        cells.WriteText(place++, 0, Heading(*column));
    for (size_t index = 0; index < persons.size(); ++index) {
        if (index % 200 == 0)
            progress.MoveTo(static_cast<int>(index * 80 / persons.size()));
        const TNsrItem &person = *persons[index];
        const int row = static_cast<int>(index) + 1;
        place = 0;
        for (const NsrSheetColumn *column : columns) {
            // Everything but an amount is a text: a number would cut documents and accounts.
            if (column->kind == NsrKind::Number) {
                const auto amount =
                    std::get<Money>(TNsrItem::Table().Find(QString::fromLatin1(column->name))->value(person));
                cells.WriteNumberWithDecimals(place++, row, amount.ToDouble(), column->limit);
            } else {
                cells.WriteText(place++, row, texts.Show(*column, person));
            }
        }
    }
    workbook.SaveAs(fileName);
}

void WriteText(const QString &fileName, const Columns &columns, const TNsrItems::Persons &persons)
{
    SaveFile file(fileName);
    const auto write = [&](const QStringList &cells) {
        file.write((cells.join(u'\t') + QStringLiteral("\r\n")).toUtf8());
    };
    if (!file.open(QIODevice::WriteOnly))
        throw AskError({}, WriteFault(file));
    file.write("\xEF\xBB\xBF");
    QStringList cells;
    for (const NsrSheetColumn *column : columns)
        cells.append(Heading(*column));
    write(cells);
    NsrCells texts;
    for (const Ref<TNsrItem> &person : persons) {
        cells.clear();
        for (const NsrSheetColumn *column : columns)
            cells.append(texts.Show(*column, *person).simplified());
        write(cells);
    }
    if (!file.commit())
        throw AskError({}, WriteFault(file));
}

} // namespace

// The columns that the list's layout exports; without a list, those of the persons' own layout.
std::vector<const NsrSheetColumn *> TTaxNsrManager::ExportedColumns(const TNsrItems::Persons &persons)
{
    Ref<IColumnInfos> infos = GetColumnInfos();
    if (infos->GetCount() == 0) {
        const bool isForeign = !persons.empty() && persons.front()->SFWJR();
        const QString file = GlobalDKDJSubAppInfo()->ColumnInfoPath()
            + (isForeign ? QStringLiteral("NSRJCXXB_WJR.dat") : QStringLiteral("NSRJCXXB_ZGJ.dat"));
        infos = CreateColumnInfos();
        if (!infos->Init(file))
            throw AskError({}, QStringLiteral("读取文件出错：%1").arg(file));
    }
    Columns columns;
    for (int index = 0; index < infos->GetCount(); ++index) {
        const IColumnInfo *const info = infos->Items(index);
        const NsrSheetColumn *const column = FindNsrSheetColumn(info->PropName().toStdString());
        if (column && info->IsExport())
            columns.push_back(column);
    }
    return columns;
}

int TTaxNsrManager::Export(const char *operation, const IExportInfo *info, const QString &sheet, IProgressView *view)
{
    m_error->Clear();
    Progress progress(view, QStringLiteral("正在导出人员信息，请稍候..."));
    return Run(operation, [&] {
        const TNsrItems::Persons persons = OwnList(As<const INsrItems>(info->Data())).All();
        const Columns columns = ExportedColumns(persons);
        if (sheet == ImportedSheet && info->ExportOption() == 0)
            WriteText(info->FileName(), columns, persons);
        else
            WriteWorkbook(info->FileName(), sheet, columns, persons, progress);
        m_error->SetError(ecMessage, QStringLiteral("成功导出%1条人员信息。").arg(persons.size()));
        return 0;
    });
}

ResultCode TTaxNsrManager::ExportNsrList(IExportInfo *info, IProgressView *progress)
{
    return Export("ExportNsrList", info, ImportedSheet, progress);
}

ResultCode TTaxNsrManager::ExportHallSheet(IExportInfo *info, IProgressView *progress)
{
    return Export("ExportHallSheet", info, QStringLiteral("个人所得税基础信息A表采集"), progress);
}

ResultCode TTaxNsrManager::ExportCentralDeclareList(IExportInfo *info, IProgressView *progress)
{
    return Export("ExportCentralDeclareList", info, QStringLiteral("集中申报自动计算名单"), progress);
}

// As they were read, so that the corrected file can be imported.
ResultCode TTaxNsrManager::ExportErrorItems(const QString &fileName, INsrItems *faulty,
                                            const TExcelColumnInfoRecs &roles, IProgressView *view)
{
    m_error->Clear();
    const Progress progress(view, QStringLiteral("正在导出人员信息，请稍候..."));
    return Run("ExportErrorItems", [&] {
        NewWorkbook workbook(ImportedSheet);
        IExcelCells &cells = *workbook.Sheet().Cells();
        const int last = static_cast<int>(roles.size());
        for (int column = 0; column < last; ++column) {
            const TExcelColumnInfoRec &role = roles[static_cast<size_t>(column)];
            const NsrSheetColumn *const known = FindNsrSheetColumn(role.PropName.toStdString());
            cells.WriteText(column, 0, known ? Heading(*known) : role.Caption);
        }
        cells.WriteText(last, 0, QStringLiteral("错误信息"));
        int row = 0;
        for (const Ref<TNsrItem> &person : OwnList(faulty).All()) {
            ++row;
            for (const QJsonValue &cell : QJsonDocument::fromJson(person->CellText().toUtf8()).array())
                cells.WriteText(cell["colId"].toInt(), row, cell["value"].toString());
            QStringList messages;
            for (const QJsonValue &finding : QJsonDocument::fromJson(person->ErrorText().toUtf8()).array())
                messages.append(finding["errorMsg"].toString());
            cells.WriteText(last, row, JoinSentences(messages));
        }
        workbook.SaveAs(fileName);
        m_error->SetError(ecMessage, QStringLiteral("成功导出%1条人员信息。").arg(row));
        return 0;
    });
}
