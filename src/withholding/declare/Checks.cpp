#include "Checks.h"

#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "income/IncomeMonth.h"
#include "income/Statements.h"
#include "income/declare/ReportParts.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "withholding/manager/tax/TaxItemGroup.h"

#include <QSet>

namespace {

struct ItemKey {
    const char *key;
    const char *sdxm;
};
constexpr ItemKey ItemKeys[] = {
    {"wage", "0101"}, {"labor", "0401"}, {"laboraccu", "0402"},  {"Royalty", "0501"},   {"Franchise", "0601"},
    {"njlq", "0110"}, {"jcht", "0108"},  {"yqfzrsr", "0112"},    {"dwdjxzgsf", "0113"}, {"TQTX", "0111"},
    {"qnj", "0103"},  {"NTBC", "0107"},  {"SSDYXSYYLJ", "0114"}, {"GRGQJL", "0109"},
};

// Of the rows that a table has of the given items.
QStringList PersonFaults(const IKRV_DeclareInfo &record, const TaxItemGroup &group)
{
    const bool isOpenMonth = record.SDYF() >= GlobalSystemBusinessInfo()->KJYF();
    const Ref<IDBQuery> rows =
        Select(QStringLiteral("SELECT NSRID,SDXM FROM %1 WHERE KJYWRID=? AND SDYF=? AND SDXM IN ('%2')")
                   .arg(QLatin1String(group.table), group.Codes().join(QStringLiteral("','"))),
               {record.KJYWRID(), record.SDYF()});
    QStringList faults;
    for (IDBRecord *const row = rows->Record(); !rows->Eof(); rows->Next()) {
        const QString nsrid = row->Value(0)->AsText();
        const QString fault = PersonFault(FindItemPerson(nsrid), nsrid, row->Value(1)->AsText(), isOpenMonth);
        if (!fault.isEmpty())
            faults += fault;
    }
    return faults;
}

QStringList RowFaults(IKRV_YKYJ_TaxItemManager &manager)
{
    if (manager.CanDeclare())
        return {};
    const IErrorInfo *const error = manager.GetErrorInfo();
    if (error->GetCode() != ecMessage)
        throw Refusal(error);
    return error->GetMessage().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts);
}

QString AllRows(const QString &columns, const QString &backup = {})
{
    QStringList tables;
    for (const QString &table : TaxItemTables())
        tables += QStringLiteral("SELECT %1 FROM %2%3 WHERE KJYWRID=?1 AND SDYF=?2").arg(columns, table, backup);
    return tables.join(QStringLiteral(" UNION ALL "));
}

QStringList NamesOf(const Ref<IDBQuery> &persons)
{
    QStringList names;
    for (IDBValue *const nsrid = persons->Record()->Value(0); !persons->Eof(); persons->Next()) {
        const INsrItem *const person = FindItemPerson(nsrid->AsText());
        names += person ? QStringLiteral("%1 [%2]").arg(person->XM(), person->ZZHM()) : nsrid->AsText();
    }
    return names;
}

} // namespace

QJsonObject FindItemFaults(const IKRV_DeclareInfo &record)
{
    constexpr int most = 20;
    QJsonObject texts;
    for (const ItemKey &item : ItemKeys) {
        const QString sdxm = QLatin1String(item.sdxm);
        IKRV_YKYJ_TaxItemManager *const manager = GetYKYJCategoryManager()->GetTaxItemManager(sdxm);
        QStringList faults = PersonFaults(record, *TaxItemGroups::Find(sdxm)) + RowFaults(*manager);
        if (faults.isEmpty())
            continue;
        if (faults.size() > most)
            faults = faults.first(most) << QStringLiteral("……");
        texts[QLatin1String(item.key)] =
            manager->GetItemCaption() + QStringLiteral("：") + faults.join(QStringLiteral("\r\n"));
    }
    return texts;
}

QStringList FindForbiddenChanges(const IKRV_DeclareInfo &record)
{
    QStringList changes = NamesOf(
        Select(QStringLiteral("SELECT DISTINCT NSRID FROM (%1) WHERE NSRID NOT IN (%2)")
                   .arg(AllRows(QStringLiteral("NSRID")), AllRows(QStringLiteral("NSRID"), QStringLiteral("BG"))),
               {record.KJYWRID(), record.SDYF()}));
    changes += NamesOf(Select(
        QStringLiteral("SELECT r.NSRID FROM KRV_YKYJ_GZXJB r JOIN KRV_YKYJ_GZXJBBG b ON b.KJYWRID=r.KJYWRID AND "
                       "b.SDYF=r.SDYF AND b.NSRID=r.NSRID AND b.SDXM=r.SDXM WHERE r.KJYWRID=?1 AND r.SDYF=?2 AND "
                       "(r.ZNJYZC<>b.ZNJYZC OR r.SYLRZC<>b.SYLRZC OR r.ZFDKLXZC<>b.ZFDKLXZC OR "
                       "r.ZFZJZC<>b.ZFZJZC OR r.JXJYZC<>b.JXJYZC OR r.YYZHZC<>b.YYZHZC)"),
        {record.KJYWRID(), record.SDYF()}));
    return changes;
}

bool HasMarkedRows(const IKRV_DeclareInfo &record)
{
    return !Select(QStringLiteral("SELECT 1 FROM (%1) WHERE GXBZ=1 LIMIT 1").arg(AllRows(QStringLiteral("GXBZ"))),
                   {record.KJYWRID(), record.SDYF()})
                ->Eof();
}

StaffFindings CheckStaff(const IKRV_DeclareInfo &record)
{
    StaffFindings findings;
    for (const TaxItemGroup *group : TaxItemGroups::All())
        findings.errors += PersonFaults(record, *group);

    QSet<QString> paid;
    const Ref<IDBQuery> wages = Select(QStringLiteral("SELECT NSRID FROM KRV_YKYJ_GZXJB WHERE KJYWRID=? AND SDYF=?"),
                                       {record.KJYWRID(), record.SDYF()});
    for (IDBValue *const nsrid = wages->Record()->Value(0); !wages->Eof(); wages->Next())
        paid.insert(nsrid->AsText());

    const QDate first = GetBaseFuncs()->PeriodFirstDay(record.SDYF());
    const QDate last = GetBaseFuncs()->PeriodLastDay(record.SDYF());
    const int employee = GetRZSGCYLXCodeDict()->GetEmployeeCode().toInt();
    const int declaredAlone = GetSBFSCodeDict()->GetDetailDeclareCode().toInt();
    const INsrItems *const staff = GetTaxNsrManager()->GetDomesticNsrItems();
    for (int index = 0; index < staff->GetCount(); ++index) {
        const INsrItem &person = *staff->GetNsrItem(index);
        const bool hasLeft = person.LZRQ().year() > 1900 && person.LZRQ() < first;
        if (person.RZSGLX() == employee && person.SBFS() == declaredAlone && person.RZSGRQ() <= last && !hasLeft
            && !paid.contains(person.NSRID()))
            findings.missing += QStringLiteral("%1 [%2]").arg(person.XM(), person.ZZHM());
    }
    return findings;
}
