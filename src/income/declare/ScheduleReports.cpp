#include "ScheduleReports.h"

#include "TaxML.h"
#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/ScheduleManager.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Dictionaries.h"
#include "income/Refusal.h"

#include <QHash>

namespace {

// The people of the register by tax number, in capitals; the first holds.
QHash<QString, const INsrItem *> PersonsByTaxNumber()
{
    QHash<QString, const INsrItem *> persons;
    const INsrItems *const all = GetTaxNsrManager()->GetAllNsrItems();
    for (int index = all->GetCount() - 1; index >= 0; --index) {
        const INsrItem *const person = all->GetNsrItem(index);
        if (!person->NSRSBH().isEmpty())
            persons.insert(person->NSRSBH().toUpper(), person);
    }
    return persons;
}

void WriteTransfer(TaxML &xml, const IGQZR_Item &record, const IGQZR_MXItem &item, const INsrItem *transferee,
                   int number)
{
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    const INsrItem *const person = record.GetNsrItem();
    const QString country = person ? person->GJ() : QString();
    xml.Open("grgdgqzrmx");
    xml.Write("mxxh", number);
    xml.Write("gqzrgrsdssblx", record.GQZRGRSDSSBLX() == 0 ? 2 : 3);
    xml.Write("zrhtbh", item.CRF_ZRHTBH());
    xml.Write("btzqynsrsbh", record.BTZQYKJYWRBM());
    xml.Write("btzqymc", record.BTZQYMC());
    xml.Write("btzqydjxh", record.BTZQYDJXH());
    xml.Write("btzqyzczbtze", record.BTZQYZCZB());
    xml.Write("gqbdsj", record.GQZRSJ());
    xml.Write("zrsqyzmjzcje", record.ZRSQYZMJZCJE());
    xml.Write("sszb", record.SSZB());
    xml.Write("zbgj", record.ZBGJ());
    xml.Write("yygj", record.YYGJ());
    xml.Write("wfplr", record.WFPLR());
    xml.Write("qt", record.QTZCJE());
    xml.Write("yygdzcdqyzrsjzcgyjz", record.YYGDZCDQYZRSJZCGYJZ());
    xml.WriteName("crfxm", record.XM());
    xml.Write("crfsfzjlxdm", documents->GetNewCodeByCode(record.ZZLX()));
    xml.Write("crfsfzjlxmc", documents->GetNameByCode(record.ZZLX()));
    xml.Write("crfsfzjhm", record.ZZHM());
    xml.Write("crfgjhdqdm", country);
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    xml.Write("crfgjhdqmc", Known(countries->GetNameByCode(country), *countries));
    xml.Write("crfdjxh", person ? person->ZRRDJXH() : QString());
    xml.Write("crfdah", person ? person->ZRRDZDAH() : QString());
    xml.Write("gqzrfe", item.CRF_GQZRFE());
    xml.Write("zrgqzqyzgfbz", item.CRF_ZRGQZQYZGFBZ());
    xml.Write("gqzrhtxyjg", item.CRF_GQZRHTXYJG());
    xml.Write("gqyz", item.CRF_GQYZ());
    xml.Write("xghlsf", item.CRF_XGHLSF());
    xml.Write("sffqdyns", item.CRF_SFFQDYNS() ? "1" : "0");
    xml.Write("babh", item.CRF_BABH());
    xml.Write("crfbz", item.CRF_BZ());
    xml.Write("srflx", item.SRF_SRFLX());
    xml.Write("srfnsrsbh", item.SRF_KJYWRBM());
    xml.Write("srfmc", item.SRF_KJYWRMC());
    xml.Write("srfdjxh", transferee ? transferee->ZRRDJXH() : QString());
    xml.Write("srfdah", transferee ? transferee->ZRRDZDAH() : QString());
    xml.Write("ygqcrfgx", QString::number(item.SRF_YGQCRFGX()).rightJustified(2, QLatin1Char('0')));
    xml.Write("srfbz", item.SRF_BZ());
    xml.Close("grgdgqzrmx");
}

} // namespace

QString WriteDonations(TDonationKind kind, const QString &month, const QString &folder)
{
    IKRV_ScheduleManager *const manager = GetScheduleManager();
    if (!manager)
        throw Error(QStringLiteral("The schedule manager is missing"));
    Ref<IDonationSchedules> schedules;
    Ref<IDonationSchedules> invalid;
    if (manager->LoadMonth(schedules, invalid, nullptr, month, kind, true) != 0)
        throw Refusal(manager->GetErrorInfo());
    const QString ratio30 = GetKCBLCodeDict()->GetRatio30Code();
    TaxML xml(folder, QStringLiteral("A061001059"), "gyjzkcYwbw", " TaxMLBd_A061001059_v1.1");
    xml.Open("gyjzkcmxlb");
    int number = 0;
    for (int group = 0; group < schedules->GetCount(); ++group) {
        IDonationSchedule *const schedule = schedules->GetSchedule(group);
        const IDonationItems *const items = schedule->GetDeclaredItems();
        for (int index = 0; index < items->GetCount(); ++index) {
            const IDonationItem &item = *items->GetItem(index);
            xml.Open("gyjzkcmx");
            xml.Write("mxxh", ++number);
            xml.WritePerson("xm", schedule->GetNsr());
            xml.Write("sdxmdm", item.SDXM());
            xml.Write("sdxmmc", ItemName(item.SDXM()));
            xml.Write("skssqq", GetBaseFuncs()->PeriodFirstDay(month));
            xml.Write("skssqz", GetBaseFuncs()->PeriodLastDay(month));
            xml.Write("szdwszsfDm", QString());
            xml.Write("szdwszsfmc", QString());
            xml.Write("szdwnsrsbh", item.SZDWNSRSBH());
            xml.Write("szdwmc", item.SZDWMC());
            xml.Write("szdwdjxh", QString());
            xml.Write("jzpzh", item.JZPZH());
            xml.Write("jzrq", item.JZRQ());
            xml.Write("jzje", item.JZJE());
            xml.Write("kcbl", QString::number(item.KCBL()) == ratio30 ? "0.3" : "1");
            xml.Write("kcje", item.KCJE());
            xml.Write("bz", item.BZ());
            xml.Close("gyjzkcmx");
        }
    }
    xml.Close("gyjzkcmxlb");
    const QString file = xml.Finish();
    return number > 0 ? file : QString();
}

QString WriteReductions(IKRV_JMXXManager *manager, const QString &month, const QString &folder)
{
    const auto back = GoBackFrom(month, [&](const QString &current) { (void)manager->Init(current, {}); });
    if (manager->Init(month, QStringLiteral("FORCEUPDATE")) != 0)
        throw Refusal(manager->GetErrorInfo());
    const Ref<ISDXMCodeDict> incomeItems = GetSDXMCodeDict();
    const Ref<IJMXXYHCodeDict> reductions = GetJMXXYHCodeDict();
    TaxML xml(folder, QStringLiteral("A061001054"), "jmssxbgbYwbw", "TaxMLBd_A061001054_v1.1.xsd");
    xml.Open("jmsxxlb");
    int number = 0;
    int kind = 0;
    for (const IKRV_JMSummarys *summaries : {manager->GetJMSESummarys(), manager->GetMSSDSummarys()}) {
        ++kind;
        for (int group = 0; group < summaries->GetCount(); ++group) {
            const IKRV_JMSummary *const summary = summaries->GetItem(group);
            const IKRV_JMItems *const items = summary->GetJMItems();
            for (int index = 0; index < items->GetCount(); ++index) {
                const IKRV_JMItem &item = *items->GetItem(index);
                const INsrItem *const person = item.GetNsr() ? item.GetNsr() : summary->GetNsr();
                xml.Open("jmssxMx");
                xml.Write("xh", ++number);
                xml.WritePerson("xm", person);
                xml.Write("ssyhlx", kind);
                xml.Write("sdxmdm", incomeItems->GetNewCodeByCode(DictionaryItemCode(item.SDXM())));
                xml.Write("sdxmmc", ItemName(item.SDXM()));
                xml.Write("jmsxDm", item.JMSX());
                xml.Write("jmsxmc", Known(reductions->GetItemNameByCode(item.JMSX()), *reductions));
                xml.Write("jmxzDm", item.JMXZ());
                xml.Write("jmxzmc",
                          Known(reductions->GetNatureNameByCode(item.JMFS(), item.SDXM(), item.JMSX(), item.JMXZ()),
                                *reductions));
                xml.Write("jmse", item.JMJE());
                xml.Close("jmssxMx");
            }
        }
    }
    xml.Close("jmsxxlb");
    return xml.Finish();
}

QString WriteShareTransfers(IGQZRFB_Manager *manager, const QString &month, const QString &folder)
{
    const auto back = GoBackFrom(month, [&](const QString &current) { manager->Init(current.toInt(), nullptr); });
    if (!manager->Init(month.toInt(), nullptr))
        throw Refusal(manager->GetErrorInfo());
    TaxML xml(folder, QStringLiteral("A061001056"), "grgdgqzrYwbw", " TaxMLBd_A061001056_v1.1.xsd");
    xml.Open("grgdgqzrmxlb");
    const IGQZR_Items *const records = manager->GetGQZRItems();
    const auto persons = records->GetCount() > 0 ? PersonsByTaxNumber() : QHash<QString, const INsrItem *>();
    int number = 0;
    for (int index = 0; index < records->GetCount(); ++index) {
        const IGQZR_Item &record = *records->GetItem(index);
        const IGQZR_MXItems *const items = record.GetMXItems();
        for (int detail = 0; detail < items->GetCount(); ++detail) {
            const IGQZR_MXItem &item = *items->GetItem(detail);
            constexpr int naturalPerson = 1;
            const INsrItem *const transferee =
                item.SRF_SRFLX() == naturalPerson ? persons.value(item.SRF_KJYWRBM().toUpper()) : nullptr;
            WriteTransfer(xml, record, item, transferee, ++number);
        }
    }
    xml.Close("grgdgqzrmxlb");
    const QString file = xml.Finish();
    return number > 0 ? file : QString();
}

const InsuranceReport HealthReport{
    "A061001057",
    "syjkbxYwbw",
    "syjkbxmxlb",
    "syjkbxMx",
    {{"sysbm", "SYSBM"}, {"bdsxrq", "BDSXRQ"}, {"ndbf", "NDBF"}, {"ydbf", "YDBF"}, {"bqkcje", "BQKCJE"}},
};
const InsuranceReport PensionReport{
    "A061001058",
    "syylbxYwbw",
    "syylbxmxlb",
    "syylbxMx",
    {{"syylzhbh", "SYYLZHBH"},
     {"sbkcyfq", "SBKCYF_Q"},
     {"sbkcyfz", "SBKCYF_Z"},
     {"bsjym", "BSJYM"},
     {"ndbf", "NDBF"},
     {"ydbf", "YDBF"},
     {"bqkcje", "BQKCJE"}},
};

QString WriteInsurances(IInsuranceManager *manager, const InsuranceReport &form, const QString &month,
                        const QString &folder)
{
    const auto back = GoBackFrom(month, [&](const QString &current) { (void)manager->LoadObjects(current); });
    if (manager->LoadObjects(month, true) != 0)
        throw Refusal(manager->GetErrorInfo());
    const QString kind = QLatin1String(form.businessKind);
    TaxML xml(folder, kind, form.type, QStringLiteral(" TaxMLBd_%1_v1.1.xsd").arg(kind).toLatin1().constData());
    xml.Open(form.list);
    std::vector<Ref<IInsuranceSummary>> persons; // a window that is painted meanwhile may load them anew
    for (int index = 0; index < manager->GetSummarys()->GetCount(); ++index)
        persons.emplace_back(manager->GetSummarys()->GetItem(index));
    int number = 0;
    for (const Ref<IInsuranceSummary> &person : persons) {
        PaintNowAndThen();
        for (int index = 0; index < person->GetItems()->GetCount(); ++index) {
            const IInsuranceItem &item = *person->GetItems()->GetItem(index);
            xml.Open(form.item);
            xml.Write("mxxh", ++number);
            xml.WritePerson("xm", person->GetNsr());
            for (const auto &[element, property] : form.elements)
                xml.Write(element, item.GetPropValueByName(QLatin1String(property)));
            xml.Close(form.item);
        }
    }
    xml.Close(form.list);
    const QString file = xml.Finish();
    return number > 0 ? file : QString();
}
