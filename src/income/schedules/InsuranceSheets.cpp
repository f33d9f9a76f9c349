#include "InsuranceManager.h"
#include "ScheduleSheet.h"
#include "frame/PlainText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/sheets/CellTexts.h"
#include "income/ResultFile.h"
#include "income/exports/ExportBook.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/globals/IKjywrInfo.h"

// The columns of template, import and list are those that the editor's layout marks for it; a person stands before
// them.

namespace {

constexpr int PersonColumns = 3;

std::vector<const IColumnInfo *> SheetColumns(const IColumnInfos &layout)
{
    std::vector<const IColumnInfo *> columns;
    for (int index = 0; index < layout.GetCount(); ++index) {
        if (layout.Items(index)->IsImport())
            columns.push_back(layout.Items(index));
    }
    return columns;
}

// Takes the text of a cell into the record's property; raises what is wrong with it.
void TakeCell(TInsuranceItem &item, const IColumnInfo &column, const QString &text)
{
    const QString property = column.PropName();
    if (item.GetPropDataTypeByName(property) == pdtMoney) {
        const std::optional<Money> amount = CellTexts::Cents(text);
        if (!amount)
            throw Refusal(ecMessage, QStringLiteral("【%1】填写为非数值，不允许导入。").arg(column.Caption()));
        item.SetPropValueByName(property, amount->ToText());
    } else if (item.GetPropDataTypeByName(property) == pdtDate) {
        const std::optional<QDate> date = CellTexts::Date(text);
        if (!date)
            RefuseText(column.Caption(), text);
        item.SetPropValueByName(property, date->toString(Qt::ISODate));
    } else if (property == QLatin1String("SBKCYF_Q")) {
        const std::optional<QString> month = CellTexts::Month(text);
        if (!month)
            RefuseText(column.Caption(), text);
        item.SetSBKCYF_Q(month->first(4) + u'-' + month->last(2));
        item.SetSBKCYF_Z(item.SBKCYF_Q());
    } else {
        item.SetPropValueByName(property, property == QLatin1String("SYSBM") ? PlainNumber(text) : text);
    }
}

ExportLine PersonCells(const INsrItem *person)
{
    if (!person)
        return ExportLine(PersonColumns);
    return {person->XM(), GetZZLXCodeDict()->GetNameByCode(person->ZZLX()), person->ZZHM()};
}

ExportCell CellOf(const IInsuranceItem &item, const QString &property)
{
    const auto &record = dynamic_cast<const TInsuranceItem &>(item);
    const PropertyValue value = record.Properties().Find(property)->value(record);
    if (const Money *const amount = std::get_if<Money>(&value))
        return *amount;
    if (const QDate *const date = std::get_if<QDate>(&value))
        return date->isValid() && *date != PropertyText::ClearedDate ? ExportCell(*date) : ExportCell();
    return PropertyText::FromValue(value);
}

void WriteLine(ExportBook &book, int row, const ExportLine &line)
{
    for (size_t column = 0; column < line.size(); ++column)
        book.Write(static_cast<int>(column), row, line[column]);
}

int CountItems(const IInsuranceSummarys &summarys)
{
    int count = 0;
    for (int index = 0; index < summarys.GetCount(); ++index)
        count += summarys.GetItem(index)->GetItems()->GetCount();
    return count;
}

} // namespace

ResultCode TInsuranceManager::ImportFromFile(const QString &fileName, IInsuranceSummarys *summarys,
                                             IProgressView *progress)
{
    return Run("ImportFromFile", -1, [&] {
        m_error->Clear();
        LoadIfNeeded();
        Given(summarys).Clear();
        const Ref<IColumnInfos> layout = RequiredColumns(m_source.layout);
        const std::vector<const IColumnInfo *> columns = SheetColumns(*layout);
        QStringList headings{QStringLiteral("姓名"), QStringLiteral("证件类型"), QStringLiteral("证件号码")};
        for (const IColumnInfo *column : columns)
            headings += column->Caption();
        ScheduleSheet sheet(
            fileName, headings,
            QStringLiteral("您选择的文件非系统模板，请下载系统导入模板进行%1填写。").arg(m_source.name));

        for (size_t index = 0; index < columns.size(); ++index) {
            const TPropDataType type = MakeRef<TInsuranceItem>()->GetPropDataTypeByName(columns[index]->PropName());
            const bool isMonth = columns[index]->PropName() == QLatin1String("SBKCYF_Q");
            if (type == pdtMoney || type == pdtDate || isMonth)
                sheet.Expect(PersonColumns + static_cast<int>(index),
                             type == pdtMoney ? SheetCell::Amount : SheetCell::Date);
        }

        const auto groups = MakeRef<TInsuranceSummarys>();
        QHash<QString, TInsuranceSummary *> known;
        QHash<const TInsuranceSummary *, QList<int>> lines; // of the policies
        sheet.ReadRows(progress, [&](int row) {
            const INsrItem &person = *sheet.Person(row);
            const auto item = MakeRef<TInsuranceItem>();
            for (size_t index = 0; index < columns.size(); ++index) {
                const int place = PersonColumns + static_cast<int>(index);
                const IColumnInfo &column = *columns[index];
                TakeCell(*item, column,
                         column.IsMust() ? sheet.Filled(row, place, column.Caption()) : sheet.Text(row, place));
            }
            TInsuranceSummary *&summary = known[person.NSRID()];
            if (!summary) {
                const auto made = MakeRef<TInsuranceSummary>();
                made->SetPerson(m_month.company, m_month.month, person.NSRID());
                if (const TInsuranceSummary *const required = m_required->Find(person.NSRID()))
                    made->SetRequired(required->Amount(), required->Income());
                groups->Add(made.Get());
                summary = made.Get();
            }
            summary->GetItems()->Add(item.Get());
            lines[summary].append(row + 1);
        });

        int good = 0;
        const OtherUser stored = ReadAll();
        QHash<QString, QString> imported; // who uses a policy in this sheet
        const OtherUser otherUser = [&](const QString &key, const QString &nsrid) {
            const QString first = imported.value(key, nsrid);
            return first != nsrid ? first : stored(key, nsrid);
        };
        for (int index = 0; index < groups->GetCount(); ++index) {
            auto &summary = *groups->At<TInsuranceSummary>(index);
            const auto finding = summary.Amount().IsZero()
                ? std::optional(Finding{{{}, QStringLiteral("未在申报表中填写%1，无需填写附表。").arg(m_source.name)}})
                : Check(summary, otherUser, lines.value(&summary));
            const QString person = QStringLiteral("【%1:%2】").arg(summary.GetNsr()->XM(), summary.GetNsr()->ZZHM());
            if (finding)
                sheet.Tell(person, finding->fault.message);
            if (finding && !finding->isWarning)
                continue;
            for (int row = 0; row < summary.GetItems()->GetCount(); ++row)
                imported.insert(m_source.kind.keyOf(*summary.GetItems()->GetItem(row)), summary.NSRID());
            summarys->Add(&summary);
            good += summary.GetItems()->GetCount();
        }
        GiveResultFile(sheet.Report(good), m_error.Get());
        return 0;
    });
}

void TInsuranceManager::WriteList(const IInsuranceSummarys *summarys, const QString &fileName) const
{
    constexpr int prepared = 20;
    ExportBook book(QStringLiteral("Help/zy/%1导入模板.xls").arg(m_source.form), QStringLiteral("模板文件不存在！"));
    const Ref<IColumnInfos> layout = RequiredColumns(m_source.layout);
    const std::vector<const IColumnInfo *> columns = SheetColumns(*layout);
    if (const int count = summarys ? CountItems(*summarys) : 0; count > prepared)
        book.InsertRows(prepared, count - prepared);
    int row = 1;
    for (int index = 0; summarys && index < summarys->GetCount(); ++index) {
        const IInsuranceSummary &summary = *summarys->GetItem(index);
        for (int place = 0; place < summary.GetItems()->GetCount(); ++place) {
            ExportLine line = PersonCells(summary.GetNsr());
            for (const IColumnInfo *column : columns)
                line.push_back(CellOf(*summary.GetItems()->GetItem(place), column->PropName()));
            WriteLine(book, row++, line);
        }
    }
    book.Save(fileName);
}

// The official form: the heads of both have the same rows, and twenty lines are prepared.
void TInsuranceManager::WriteForm(const IInsuranceSummarys &summarys, const QString &fileName) const
{
    constexpr int firstRow = 10;
    constexpr int prepared = 20;
    ExportBook book(QStringLiteral("Misc/Template/%1.xls").arg(m_source.form), QStringLiteral("模板文件不存在！"));
    const QString day = QStringLiteral("yyyy年MM月dd日");
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    book.Write(0, 1,
               QStringLiteral("税款所属期：%1 至 %2")
                   .arg(GetBaseFuncs()->PeriodFirstDay(m_month.month).toString(day),
                        GetBaseFuncs()->PeriodLastDay(m_month.month).toString(day)));
    book.Write(3, 3, QStringLiteral("■ 扣缴义务人                □ 个体工商户和承包承租经营者"));
    book.Write(3, 5, company->KJYWRMC());
    book.Write(10, 5, company->KJYWRBM());
    if (const int count = CountItems(summarys); count > prepared) {
        book.InsertRows(firstRow + prepared, count - prepared);
        for (int row = firstRow + prepared; row < firstRow + count; ++row) {
            book.Merge(2, row, 3, row);
            book.Merge(5, row, 7, row);
        }
    }
    int row = firstRow;
    for (int index = 0; index < summarys.GetCount(); ++index) {
        const IInsuranceSummary &summary = *summarys.GetItem(index);
        const ExportLine person = PersonCells(summary.GetNsr());
        for (int place = 0; place < summary.GetItems()->GetCount(); ++place) {
            ExportLine line{QString::number(row - firstRow + 1), person[0], person[1], {}, person[2]};
            for (const char *property : m_source.formColumns)
                line.push_back(*property ? CellOf(*summary.GetItems()->GetItem(place), QLatin1String(property))
                                         : ExportCell());
            WriteLine(book, row++, line);
        }
    }
    book.Save(fileName);
}

ResultCode TInsuranceManager::ExportTemplate(const QString &fileName, IProgressView *)
{
    return Run("ExportTemplate", -1, [&] {
        m_error->Clear();
        WriteList(nullptr, fileName);
        return 0;
    });
}

ResultCode TInsuranceManager::ExportObjects(IInsuranceSummarys *summarys, IExportInfo *info, IProgressView *)
{
    constexpr int officialForm = 1;
    return Run("ExportObjects", -1, [&] {
        m_error->Clear();
        if (!info || info->FileName().isEmpty())
            throw Refusal(ecMessage, QStringLiteral("导出信息没设置。"));
        if (CountItems(Given(summarys)) == 0)
            throw Refusal(ecMessage, QStringLiteral("没有可供导出的记录。"));
        LoadIfNeeded();
        if (info->ExportKind() == officialForm)
            WriteForm(*summarys, info->FileName());
        else
            WriteList(summarys, info->FileName());
        return 0;
    });
}
