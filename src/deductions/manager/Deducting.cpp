#include "Deducting.h"

#include "income/Statements.h"
#include "interfaces/taxpayer/INsrItem.h"

Deducting::Deducting(int kjywrid, const QString &year) : m_year(Employment::InYear(year))
{
    const QString month = IncomeMonth::Current().month;
    if (month.left(4) != year)
        return;
    m_past = month.mid(4).toUInt() - 1;
    const Ref<IDBQuery> wages =
        Select(QStringLiteral("SELECT NSRID FROM KRV_YKYJ_GZXJB WHERE KJYWRID=? AND SDYF=?"), {kjywrid, month});
    for (IDBValue *const nsrid = wages->Record()->Value(0); !wages->Eof(); wages->Next())
        m_paid.insert(nsrid->AsText());
}

bool Deducting::Has(const INsrItem &person) const
{
    return (m_year.AsEmployee(person) >> m_past).any()
        || (m_paid.contains(person.NSRID()) && m_now.AsEmployee(person).any());
}
