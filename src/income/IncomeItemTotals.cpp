#include "IncomeItemManager.h"
#include "Statements.h"

TIncomeItemManager::Totals TIncomeItemManager::ReadTotals(const IncomeMonth &month, const char *what) const
{
    const Ref<IDBQuery> query = Select(
        QStringLiteral("SELECT COUNT(DISTINCT NSRID), SUM(SREHS), SUM(YNSE), SUM(YINGKJSE), SUM(YKJSE), "
                       "SUM(YBTSE) FROM %1 WHERE KJYWRID=? AND SDYF=?%2")
            .arg(GetTableName(), ItemCondition()),
        {month.company, month.month}, ecDatabase, QStringLiteral("查询%1信息出错！").arg(QString::fromUtf8(what)));
    IDBRecord *const sums = query->Record();
    return {static_cast<int>(sums->Value(0)->AsInteger()),
            sums->Value(1)->AsMoney(),
            sums->Value(2)->AsMoney(),
            sums->Value(3)->AsMoney(),
            sums->Value(4)->AsMoney(),
            sums->Value(5)->AsMoney()};
}

TIncomeItemManager::Totals TIncomeItemManager::CurrentTotals()
{
    return Run("CurrentTotals", Totals(), [&] {
        return m_totals.Get([&](const IncomeMonth &month) { return ReadTotals(month, "收入"); }).value();
    });
}

template <class Value>
int TIncomeItemManager::ReadTotal(const char *operation, const QString &month, Value &value, Value Totals::*total)
{
    value = {};
    return Run(operation, -1, [&] {
        const char *const what = std::is_same_v<Value, int> ? "人数" : "收入";
        value = ReadTotals({IncomeMonth::Current().company, month}, what).*total;
        return 0;
    });
}

int TIncomeItemManager::GetTotalRS(const QString &month, int &count)
{
    return ReadTotal("GetTotalRS", month, count, &Totals::persons);
}

int TIncomeItemManager::GetTotalSRE(const QString &month, Money &total)
{
    return ReadTotal("GetTotalSRE", month, total, &Totals::SREHS);
}

int TIncomeItemManager::GetTotalYNSE(const QString &month, Money &total)
{
    return ReadTotal("GetTotalYNSE", month, total, &Totals::YNSE);
}

int TIncomeItemManager::GetTotalYBTSE(const QString &month, Money &total)
{
    return ReadTotal("GetTotalYBTSE", month, total, &Totals::YBTSE);
}
