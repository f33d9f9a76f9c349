#include "ItemTotals.h"

#include "income/Statements.h"

ItemTotals::Totals ItemTotals::Of(const QString &month, const QString &what) const
{
    const QByteArrayList sums = m_group.DoGetSums();
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT COUNT(%1), COUNT(*), SUM(%2) FROM %3 WHERE KJYWRID=? AND SDYF=?%4")
                   .arg(m_group.HasOneRowForEach() ? QStringLiteral("*") : QStringLiteral("DISTINCT NSRID"),
                        QString::fromLatin1(sums.join("), SUM(")), m_group.GetTableName(), m_group.ItemCondition()),
               {IncomeMonth::Current().company, month}, ecDatabase, QStringLiteral("查询%1信息出错！").arg(what));
    IDBRecord *const record = query->Record();
    Totals totals{static_cast<int>(record->Value(0)->AsInteger()), static_cast<int>(record->Value(1)->AsInteger()), {}};
    for (int index = 0; index < sums.size(); ++index)
        totals.sums.insert(sums[index], record->Value(index + 2)->AsMoney());
    return totals;
}

ItemTotals::Totals ItemTotals::Current()
{
    if (!m_current)
        m_current.emplace(QStringList{m_group.GetTableName()});
    return m_current->Get([&] { return Of(IncomeMonth::Current().month, QStringLiteral("收入")); });
}
