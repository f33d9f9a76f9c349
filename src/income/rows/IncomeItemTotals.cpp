#include "IncomeItemManager.h"
#include "income/Statements.h"

QByteArrayList TIncomeItemManager::DoGetSums() const
{
    return {DoGetIncome(), "MSSD", "YNSE", "YINGKJSE", "YKJSE", "YBTSE"};
}

TIncomeItemManager::Totals TIncomeItemManager::ReadTotals(const IncomeMonth &month, const char *what) const
{
    const QByteArrayList sums = DoGetSums();
    const Ref<IDBQuery> query = Select(
        QStringLiteral("SELECT COUNT(%1), COUNT(*), SUM(%2) FROM %3 WHERE KJYWRID=? AND SDYF=?%4")
            .arg(HasOneRowForEach() ? QStringLiteral("*") : QStringLiteral("DISTINCT NSRID"),
                 QString::fromLatin1(sums.join("), SUM(")), GetTableName(), ItemCondition()),
        {month.company, month.month}, ecDatabase, QStringLiteral("查询%1信息出错！").arg(QString::fromUtf8(what)));
    IDBRecord *const record = query->Record();
    Totals totals{static_cast<int>(record->Value(0)->AsInteger()), static_cast<int>(record->Value(1)->AsInteger()), {}};
    for (int index = 0; index < sums.size(); ++index)
        totals.sums.insert(sums[index], record->Value(index + 2)->AsMoney());
    return totals;
}

TIncomeItemManager::Totals TIncomeItemManager::CurrentTotals()
{
    return Run("CurrentTotals", Totals(), [&] {
        return m_totals.Get([&](const IncomeMonth &month) { return ReadTotals(month, "收入"); }).value();
    });
}

Money TIncomeItemManager::CurrentSum(const QByteArray &columns)
{
    return CurrentTotals().sums.value(columns);
}

int TIncomeItemManager::ReadSum(const char *operation, const QString &month, Money &total, const QByteArray &columns)
{
    total = {};
    return Run(operation, -1, [&] {
        total = ReadTotals({IncomeMonth::Current().company, month}, "收入").sums.value(columns);
        return 0;
    });
}

int TIncomeItemManager::GetTotalRS(const QString &month, int &count)
{
    count = 0;
    return Run("GetTotalRS", -1, [&] {
        count = ReadTotals({IncomeMonth::Current().company, month}, "人数").persons;
        return 0;
    });
}

int TIncomeItemManager::GetTotalSRE(const QString &month, Money &total)
{
    return ReadSum("GetTotalSRE", month, total, DoGetIncome());
}

int TIncomeItemManager::GetTotalYNSE(const QString &month, Money &total)
{
    return ReadSum("GetTotalYNSE", month, total, "YNSE");
}

int TIncomeItemManager::GetTotalYBTSE(const QString &month, Money &total)
{
    return ReadSum("GetTotalYBTSE", month, total, "YBTSE");
}
