#include "EarlierSums.h"

#include "frame/FormatSQL.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/Withholding.h"
#include "income/Statements.h"

bool EarlierSums::HasOther(const QString &nsrid, const QString &sdxm) const
{
    for (const TaxItemGroup *group : {&TaxItemGroups::Wages, &TaxItemGroups::CumulativeLabour}) {
        for (const QString &code : group->Codes()) {
            if (code != sdxm && m_sums.contains({nsrid, code}))
                return true;
        }
    }
    return false;
}

QString FirstMonthHere(const IncomeMonth &month)
{
    QStringList tests;
    const QStringList tables = TaxItemTables() << QStringLiteral("KRV_YKYJ_SBZB");
    for (const QString &table : tables)
        tests += QStringLiteral("EXISTS (SELECT 1 FROM %1 WHERE KJYWRID=?1 AND SDYF=?2)").arg(table);
    const QString hasAny = QStringLiteral("SELECT ") + tests.join(QStringLiteral(" OR "));
    QString first = month.month;
    while (!first.endsWith(QLatin1String("01"))) {
        const QString before = GetBaseFuncs()->PrevPeriod(first);
        if (Select(hasAny, {month.company, before})->Record()->Value(0)->AsInteger() == 0)
            break;
        first = before;
    }
    return first;
}

bool UsesOnlineSums()
{
    IYKYJPreviousTaxManager *const manager = GetYKYJPreviousTaxManager();
    return manager && manager->IsOnline();
}

EarlierSums::EarlierSums(const IncomeMonth &month, const QString &nsrid)
    : m_whose(nsrid.isEmpty() ? QString() : QStringLiteral(" AND NSRID=") + QuoteSQL(nsrid))
{
    if (month.month.endsWith(QLatin1String("01")))
        return;
    AddShareIncentives(month);
    const QString first = UsesOnlineSums() ? month.month : FirstMonthHere(month);
    if (first < month.month)
        AddRows(month, first);
    if (!first.endsWith(QLatin1String("01"))) {
        m_isIncomplete = !DownloadedSerials({month.company, first});
        AddDownload(month, GetBaseFuncs()->PrevPeriod(first));
    }
}

// The first row of the year knows also what was earned before it. Later ones stand on it, unless somebody entered other
// sums: when a month is corrected, those after it follow at once.
void EarlierSums::AddShareIncentives(const IncomeMonth &month)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID,SDXM,SRE,YBTSE,LJSRE,YKJSE,JZBZ FROM KRV_YKYJ_DDJSB WHERE KJYWRID=? AND "
                              "SDXM='0109' AND SDYF>=? AND SDYF<?%1 ORDER BY SDYF")
                   .arg(m_whose),
               {month.company, month.month.left(4) + QStringLiteral("01"), month.month});
    IDBRecord *const record = query->Record();
    for (; !query->Eof(); query->Next()) {
        EarlierMonths &sums = m_sums[{record->Value(0)->AsText(), record->Value(1)->AsText()}];
        if (!sums.exist || record->Value(6)->AsInteger() == 0) {
            sums.SRE = record->Value(4)->AsMoney();
            sums.withheld = record->Value(5)->AsMoney();
        }
        sums.exist = true;
        sums.SRE += record->Value(2)->AsMoney();
        sums.withheld += record->Value(3)->AsMoney();
    }
}

void EarlierSums::AddRows(const IncomeMonth &month, const QString &from)
{
    for (const QString &table : TaxItemTables()) {
        const Ref<IDBQuery> query = Select(
            QStringLiteral("SELECT NSRID,SDXM,SUM(SRE),SUM(FY),SUM(MSSD),SUM(BQZXKCHJ),SUM(BQQTKCHJ),"
                           "SUM(ZYKCDJZE),SUM(JMSE),SUM(YBTSE) FROM %1 WHERE KJYWRID=? AND SDYF>=? AND SDYF<? AND "
                           "SDXM<>'0109'%2 GROUP BY NSRID,SDXM")
                .arg(table, m_whose),
            {month.company, from, month.month});
        IDBRecord *const record = query->Record();
        for (; !query->Eof(); query->Next()) {
            const auto sum = [&](int index) { return record->Value(index)->AsMoney(); };
            m_sums.insert({record->Value(0)->AsText(), record->Value(1)->AsText()},
                          {true, sum(2), sum(3), sum(4), sum(5), sum(6), sum(7), sum(8), sum(9)});
        }
    }
}

void EarlierSums::AddDownload(const IncomeMonth &month, const QString &last)
{
    const Ref<IDBQuery> query = Select(
        QStringLiteral("SELECT NSRID,SDXM,LJSRE,LJFY,LJMSSR,LJZXKC,LJQTKC,LJZYKCDJZE,LJJMSE,YKJSE FROM KRV_YKYJ_WQLJB "
                       "WHERE KJYWRID=? AND SDYF=?")
            + m_whose,
        {month.company, last});
    IDBRecord *const record = query->Record();
    for (; !query->Eof(); query->Next()) {
        const auto sum = [&](int index) { return record->Value(index)->AsMoney(); };
        const QString sdxm = record->Value(1)->AsText();
        EarlierMonths &sums = m_sums[{record->Value(0)->AsText(), sdxm}];
        if (sums.exist && TaxItemGroups::ShareIncentives.Serves(sdxm))
            continue;
        sums.exist = true;
        sums.SRE += sum(2);
        sums.FY += sum(3);
        sums.MSSD += sum(4);
        sums.ZXKC += sum(5);
        sums.QTKC += sum(6);
        sums.ZYKCDJZE += sum(7);
        sums.JMSE += sum(8);
        sums.withheld += sum(9);
    }
}

QString EarlierSerials(const IncomeMonth &month)
{
    const Ref<IDBQuery> query = Select(
        QStringLiteral("SELECT SBLSH FROM KRV_YKYJ_SBZB a WHERE KJYWRID=? AND SDYF>=? AND SDYF<? AND SBBZ=2 AND "
                       "IFNULL(ZFBZ,0)<>1 AND SBCS=(SELECT MAX(SBCS) FROM KRV_YKYJ_SBZB b WHERE b.KJYWRID=a.KJYWRID "
                       "AND b.SDYF=a.SDYF AND b.SBBZ=2) ORDER BY SDYF"),
        {month.company, month.month.left(4) + QStringLiteral("01"), month.month});
    QStringList serials;
    for (IDBValue *const serial = query->Record()->Value(0); !query->Eof(); query->Next())
        serials += serial->AsText();
    return serials.join(u',');
}

std::optional<QString> DownloadedSerials(const IncomeMonth &month)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT XZSBLSH FROM KRV_YKYJ_JSB WHERE KJYWRID=? AND SDYF=? AND XZSJ<>''"),
               {month.company, GetBaseFuncs()->PrevPeriod(month.month)});
    return query->Eof() ? std::nullopt : std::optional(query->Record()->Value(0)->AsText());
}
