#include "DonationReport.h"

#include "TaxML.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/ScheduleManager.h"
#include "income/Refusal.h"

QString WriteDonations(TDonationKind kind, const QString &month, const QString &folder)
{
    IKRV_ScheduleManager *const manager = GetScheduleManager();
    if (!manager)
        throw Error(QStringLiteral("The schedule manager is missing"));
    Ref<IDonationSchedules> schedules;
    Ref<IDonationSchedules> invalid;
    if (manager->LoadMonth(schedules, invalid, nullptr, month, kind, true) != 0)
        throw Refusal(manager->GetErrorInfo());
    const Ref<ISDXMCodeDict> incomeItems = GetSDXMCodeDict();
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
            xml.Write("sdxmmc", incomeItems->GetNameByCode(item.SDXM()));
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
