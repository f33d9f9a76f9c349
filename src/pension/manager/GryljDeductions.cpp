#include "GryljDeductions.h"

#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Employment.h"
#include "income/Statements.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/pension/IKRV_GryljItem.h"
#include "law/TaxLaw.h"

void TKRV_GryljKcItems::Put(int index, IInterface *item)
{
    TItems::Put(index, item);
    m_persons.clear();
}

void TKRV_GryljKcItems::Clear()
{
    TItems::Clear();
    m_persons.clear();
}

void TKRV_GryljKcItems::Delete(int index)
{
    TItems::Delete(index);
    m_persons.clear();
}

void TKRV_GryljKcItems::Exchange(int index1, int index2)
{
    TItems::Exchange(index1, index2);
    m_persons.clear();
}

int TKRV_GryljKcItems::Add(IInterface *item)
{
    const int index = TItems::Add(item);
    if (!m_persons.isEmpty())
        m_persons.insert(GetItem(index)->NSRID(), index);
    return index;
}

int TKRV_GryljKcItems::IndexOf(const QString &nsrid) const
{
    if (m_persons.isEmpty()) {
        for (int index = 0; index < GetCount(); ++index)
            m_persons.insert(GetItem(index)->NSRID(), index);
    }
    return m_persons.value(nsrid, -1);
}

namespace GryljDeductions {

namespace {

using Payments = std::vector<std::pair<QString, Money>>; // month and amount

// Of the months that the person worked for the company.
Money Sum(const INsrItem &person, const Payments &payments, const Employment &employment)
{
    const Employment::Months employed = employment.Of(person);
    Money sum;
    for (const auto &[month, amount] : payments) {
        const int number = QStringView(month).mid(4).toInt();
        if (TaxLaw::PensionOfYear.HoldsIn(month) && number >= 1 && number <= 12
            && employed[static_cast<size_t>(number - 1)])
            sum += amount;
    }
    return std::min(sum, Money(TaxLaw::PensionOfYear.In(GlobalSystemBusinessInfo()->SDYF())));
}

// Gives the payments of one person after the other.
template <class Take>
void ForEachPerson(const QString &nsrid, Take &&take)
{
    const QString one = nsrid.isEmpty() ? QString() : QStringLiteral(" AND NSRID=?4");
    const QString sql = QStringLiteral("SELECT NSRID,SDYF,JFJE FROM KRV_GRYLJB WHERE KJYWRID=?1 AND SDNF=?2 AND "
                                       "SDYF<=?3 AND YZZT=1%1 ORDER BY NSRID")
                            .arg(one);
    const ISystemBusinessInfo &periods = *GlobalSystemBusinessInfo();
    const DBValue company = GlobalKjywrInfo()->KJYWRID();
    const Ref<IDBQuery> query = nsrid.isEmpty() ? Select(sql, {company, periods.SDNF(), periods.SDYF()})
                                                : Select(sql, {company, periods.SDNF(), periods.SDYF(), nsrid});
    if (query->Eof())
        return;
    IDBValue *const id = query->Record()->Value(0);
    IDBValue *const month = query->Record()->Value(1);
    IDBValue *const amount = query->Record()->Value(2);
    QString owner = id->AsText();
    Payments payments;
    for (; !query->Eof(); query->Next()) {
        if (const QString next = id->AsText(); next != owner) {
            take(owner, payments);
            payments.clear();
            owner = next;
        }
        payments.emplace_back(month->AsText(), amount->AsMoney());
    }
    take(owner, payments);
}

} // namespace

void Load(TKRV_GryljKcItems &sums)
{
    const int company = GlobalKjywrInfo()->KJYWRID();
    const QString month = GlobalSystemBusinessInfo()->SDYF();
    ITaxNsrManager *const persons = GetTaxNsrManager();
    const Employment employment(IncomeMonth::Current());
    ForEachPerson({}, [&](const QString &nsrid, const Payments &payments) {
        const INsrItem *const person = persons->FindNsrByID(nsrid);
        const Money sum = person ? Sum(*person, payments, employment) : Money();
        if (sum.IsZero())
            return;
        const Ref<TKRV_GryljKcItem> item = MakeRef<TKRV_GryljKcItem>();
        item->SetKJYWRID(company);
        item->SetNSRID(nsrid);
        item->SetSDYF(month);
        item->SetKCJE(sum);
        sums.AddItem(item.Get());
    });
}

Money Of(const INsrItem &person)
{
    Money sum;
    const Employment employment(IncomeMonth::Current());
    ForEachPerson(person.NSRID(),
                  [&](const QString &, const Payments &payments) { sum = Sum(person, payments, employment); });
    return sum;
}

} // namespace GryljDeductions
