/*
 * Turns a month's schedules into lines for the sheets of an export, and codes into the texts that
 * the forms expect. The line functions load their records, look up the person and append cells in
 * the order of the template's columns, with an empty first cell that the writer fills with the
 * line number. FormTexts puts code and name together and is shared by them. Adding, dropping or
 * swapping a cell moves what follows into other columns.
 */
#include "ScheduleSheets.h"

#include "frame/services/BaseFuncs.h"
#include "frame/services/CZYManager.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/ScheduleManager.h"
#include "income/Dictionaries.h"
#include "income/Statements.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

// The dictionaries are fetched once here, so one object should serve a whole export.
FormTexts::FormTexts(Order order)
    : m_codeFirst(order == CodeFirst), m_items(GetSDXMCodeDict()), m_documents(GetZZLXCodeDict()),
      m_countries(GetGJDQCodeDict()), m_reductions(GetJMXXYHCodeDict())
{ }

// With code 01 and separator |, this gives 01|name when the code comes first and name|01
// otherwise.
QString FormTexts::Ordered(const QString &name, const QString &code, const QString &separator) const
{
    return m_codeFirst ? code + separator + name : name + separator + code;
}

QString FormTexts::Document(const QString &code) const
{
    return code.isEmpty() ? QString() : Ordered(m_documents->GetNameByCode(code), code, QStringLiteral("|"));
}

// The name goes through Known together with its dictionary, which Document doesn't do for its own.
QString FormTexts::Country(const QString &code) const
{
    return code.isEmpty() ? QString()
                          : Ordered(Known(m_countries->GetNameByCode(code), *m_countries), code, QStringLiteral("|"));
}

// Full-width brackets become plain ones. DonationLines takes the name from ItemName as it is, so
// the two may differ in writing.
QString FormTexts::IncomeItem(const QString &code) const
{
    return ItemName(code).replace(u'（', u'(').replace(u'）', u')');
}

// The marks also stand at both ends: __01__name__ with the code first. An empty code isn't handled
// apart, unlike in Document and Country.
QString FormTexts::Reduction(const QString &code) const
{
    const QString mark = QStringLiteral("__");
    return mark + Ordered(Known(m_reductions->GetItemNameByCode(code), *m_reductions), code, mark) + mark;
}

// The nature's name depends on all four values, but only jmxz is shown as the code.
QString FormTexts::ReductionNature(int kind, const QString &sdxm, const QString &jmsx, const QString &jmxz) const
{
    const QString mark = QStringLiteral("__");
    const QString name = Known(m_reductions->GetNatureNameByCode(kind, sdxm, jmsx, jmxz), *m_reductions);
    return mark + Ordered(name, jmxz, mark) + mark;
}

// Appends four cells, which are columns 1 to 4 if the line has nothing but its number yet.
void FormTexts::AddPerson(ExportLine &line, const INsrItem &person) const
{
    for (const QString &text : {person.XM(), Document(person.ZZLX()), person.ZZHM(), Country(person.GJ())})
        line.emplace_back(text);
}

// The dictionary gives its code as text, so the person's number is converted for the comparison.
bool IsDeclaredAlone(const INsrItem &person)
{
    return !person.IsVirtual() && QString::number(person.SBFS()) == GetSBFSCodeDict()->GetDetailDeclareCode();
}

// The ID goes into the log only, and the user gets a general message. The person is not copied:
// the reference is to the object that FindItemPerson gave.
const INsrItem &RequirePerson(QStringView nsrid)
{
    const INsrItem *const person = FindItemPerson(nsrid.toString());
    if (!person) {
        LogMessage(QStringLiteral("纳税人ID【%1】无对应的人员信息。").arg(nsrid));
        throw Refusal(ecMessage, QStringLiteral("导出申报表失败，明细数据中查询不到对应的人员信息。"));
    }
    return *person;
}

std::vector<ExportText> HallHead(const IKRV_DeclareInfo &record)
{
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    ICZYManager *const operators = GetCZYManager();
    const auto day = [](const QDate &date) { return date.toString(Qt::ISODate); };
    // Dates are written as yyyy-MM-dd here. Without an operator manager the last cell is written
    // as an empty text.
    return {{3, 2, company->KJYWRBM()},
            {7, 2, company->KJYWRMC()},
            {11, 2, day(GetBaseFuncs()->PeriodFirstDay(record.SDYF()))},
            {15, 2, day(GetBaseFuncs()->PeriodLastDay(record.SDYF()))},
            {19, 2, day(QDate::currentDate())},
            {3, 3, operators ? operators->Name() : QString()}};
}

ExportLines ReductionLines(const IncomeMonth &month, const QString &table, int kind, const FormTexts &texts)
{
    // ROWID keeps the order of the table, so repeated exports give the lines in the same order.
    // The three values are bound by position.
    const Ref<IDBQuery> query = Select(
        QStringLiteral("SELECT NSRID,SDXM,JMSX,JMXZ,JMJE FROM %1 WHERE KJYWRID=? AND SDYF=? AND JMFS=? ORDER BY ROWID")
            .arg(table),
        {month.company, month.month, kind}, ecMessage);
    ExportLines lines;
    for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
        // Looked up before the test below, so a row without a person stops the export.
        const INsrItem &person = RequirePerson(row->Value(0)->AsText());
        if (!IsDeclaredAlone(person))
            continue;
        const QString sdxm = row->Value(1)->AsText();
        const QString jmsx = row->Value(2)->AsText();
        // Added only after the tests, so that a skipped row leaves no blank line. The one empty
        // cell is column 0.
        ExportLine &line = lines.emplace_back(1);
        texts.AddPerson(line, person);
        line.emplace_back(texts.IncomeItem(sdxm));
        line.emplace_back(texts.Reduction(jmsx));
        line.emplace_back(texts.ReductionNature(kind, sdxm, jmsx, row->Value(3)->AsText()));
        // Column 8, and Money rather than text, so it is written as a number and can be summed.
        line.emplace_back(row->Value(4)->AsMoney());
    }
    return lines;
}

ExportLines DonationLines(const IncomeMonth &month, TDonationKind kind, const FormTexts &texts)
{
    IKRV_ScheduleManager *const manager = GetScheduleManager();
    // An Error and not a Refusal: a missing manager is nothing the user could put right.
    if (!manager)
        throw Error(QStringLiteral("The schedule manager is missing"));
    Ref<IDonationSchedules> schedules;
    Ref<IDonationSchedules> invalid;
    // The second list has to be passed, but what lands in it isn't exported.
    if (manager->LoadMonth(schedules, invalid, nullptr, month.month, kind, true) != 0)
        throw Refusal(manager->GetErrorInfo());
    const Ref<IKCBLCodeDict> ratios = GetKCBLCodeDict();
    // From the code of the ratio to what the form wants. A code that is neither of the two gives
    // an empty text.
    const QMap<QString, QString> parts{{ratios->GetRatio30Code(), QStringLiteral("0.3")},
                                       {ratios->GetRatio100Code(), QStringLiteral("1")}};
    ExportLines lines;
    for (int group = 0; group < schedules->GetCount(); ++group) {
        IDonationSchedule *const schedule = schedules->GetSchedule(group);
        const INsrItem &person = RequirePerson(schedule->NSRID());
        if (!IsDeclaredAlone(person))
            continue;
        const IDonationItems *const items = schedule->GetDeclaredItems();
        for (int index = 0; index < items->GetCount(); ++index) {
            const IDonationItem &item = *items->GetItem(index);
            // A cleared date is a value of its own and would otherwise be written as a day.
            const QString day =
                item.JZRQ() == PropertyText::ClearedDate ? QString() : item.JZRQ().toString(Qt::ISODate);
            ExportLine &line = lines.emplace_back(1);
            texts.AddPerson(line, person);
            // Columns 5 to 14. The amounts are texts too, so they don't enter into totals.
            for (const QString &text :
                 {ItemName(item.SDXM()), item.SZDWSZSF(), item.SZDWNSRSBH(), item.SZDWMC(), item.JZPZH(), day,
                  item.JZJE().ToText(), parts.value(QString::number(item.KCBL())), item.KCJE().ToText(), item.BZ()})
                line.emplace_back(text);
        }
    }
    return lines;
}

// Gives a line for each detail and repeats the record's own values in it; a record without details
// gives none. Persons are not filtered by IsDeclaredAlone here.
ExportLines ShareTransferLines(const IncomeMonth &month, IGQZRFB_Manager *manager, const FormTexts &texts)
{
    if (!manager)
        throw Error(QStringLiteral("The manager of share transfers is missing"));
    // The month goes over as a number, 202405 for "202405".
    if (!manager->Init(month.month.toInt(), nullptr))
        throw Refusal(manager->GetErrorInfo());
    constexpr int naturalPerson = 1;
    constexpr int relative = 1;
    const Ref<IJZDZCodeDict> places = GetJZDZCodeDict();
    const IGQZR_Items *const records = manager->GetGQZRItems();
    ExportLines lines;
    for (int index = 0; index < records->GetCount(); ++index) {
        const IGQZR_Item &record = *records->GetItem(index);
        // May be null, which leaves the country empty instead of ending the export as
        // RequirePerson would.
        const INsrItem *const person = record.GetNsrItem();
        const IGQZR_MXItems *const items = record.GetMXItems();
        for (int detail = 0; detail < items->GetCount(); ++detail) {
            const IGQZR_MXItem &item = *items->GetItem(detail);
            // Looked up only for a code. Without a province the cell stays empty; otherwise it is
            // __code__province, with no mark at the end.
            const QString province =
                item.SRF_SZSF().isEmpty() ? QString() : places->GetProvinceLevelNameByCode(item.SRF_SZSF());
            // The relation further down is padded to two digits: 1 becomes __01__ and the text for
            // relatives, 2 becomes __02__ and the other text.
            lines.push_back({
                {},
                record.GQZRGRSDSSBLX() == 0 ? QStringLiteral("扣缴义务人申报") : QStringLiteral("被投资企业申报"),
                item.CRF_ZRHTBH(),
                record.BTZQYKJYWRBM(),
                record.BTZQYMC(),
                record.BTZQYZCZB(),
                record.GQZRSJ(),
                record.ZRSQYZMJZCJE(),
                record.SSZB(),
                record.ZBGJ(),
                record.YYGJ(),
                record.WFPLR(),
                record.QTZCJE(),
                record.YYGDZCDQYZRSJZCGYJZ(),
                record.XM(),
                texts.Document(record.ZZLX()),
                record.ZZHM(),
                texts.Country(person ? person->GJ() : QString()),
                item.CRF_GQZRFE(),
                FourDecimals{item.CRF_ZRGQZQYZGFBZ()},
                item.CRF_GQZRHTXYJG(),
                item.CRF_GQYZ(),
                item.CRF_XGHLSF(),
                item.CRF_SFFQDYNS() ? QStringLiteral("是") : QStringLiteral("否"),
                item.CRF_BABH(),
                item.CRF_BZ(),
                item.SRF_SRFLX() == naturalPerson ? QStringLiteral("自然人") : QStringLiteral("组织"),
                province.isEmpty() ? QString() : QStringLiteral("__%1__%2").arg(item.SRF_SZSF(), province),
                item.SRF_KJYWRBM(),
                item.SRF_KJYWRMC(),
                QStringLiteral("__%1__%2__")
                    .arg(item.SRF_YGQCRFGX(), 2, 10, QLatin1Char('0'))
                    .arg(item.SRF_YGQCRFGX() == relative ? QStringLiteral("直系亲属") : QStringLiteral("非直系亲属")),
                item.SRF_BZ(),
            });
        }
    }
    return lines;
}
