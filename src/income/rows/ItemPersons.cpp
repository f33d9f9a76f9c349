#include "ItemPersons.h"

#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Statements.h"
#include "income/Steps.h"
#include "interfaces/globals/IKjywrInfo.h"

constexpr int ecRowsOfMonth = 2002025;

INsrItems *ItemPersons::OfMonth()
{
    m_isRead.Get([&](const IncomeMonth &) -> std::optional<bool> {
        m_persons = nullptr;
        if (m_group.QueryNsrInfos({}, m_persons) == 0)
            return true;
        LogMessage(QStringLiteral("[QueryNsrInfos]") + m_group.GetErrorInfo()->GetMessage());
        return std::nullopt;
    });
    return m_persons.Get();
}

void ItemPersons::Find(const QString &params, INsrItems &persons) const
{
    ITaxNsrManager *const reg = GetTaxNsrManager();
    const auto value = [&](const char *name) { return GetBaseFuncs()->GetValue(params, QString::fromLatin1(name)); };
    const Ref<INsrQueryCondition> condition = reg->NewNsrQueryCondition();
    const bool ofGroup = GetGlobalVars()->GetKjywrInfo()->SFSS() && value("ZZLX") == GetZZLXCodeDict()->GetCode50();

    condition->SetZZLX(value("ZZLX"));
    condition->SetNSRZT(0);
    if (!ofGroup) {
        const auto take = [&](const char *name, void (IQueryCondition::*set)(int)) {
            if (const QString text = value(name); !text.isEmpty())
                (condition.Get()->*set)(text.toInt());
        };
        condition->SetNSRZT(-1); // who has left is paid for his last month, or later
        condition->SetPreciseQuery(value("QUERYMATCH") == QLatin1String("PRECISE"));
        condition->SetAdvancedQuery(value("ADVANCE") == QLatin1String("TRUE"));
        condition->SetGH(value("GH"));
        condition->SetXM(value("XM"));
        condition->SetZZHM(value("ZZHM"));
        condition->SetGJ(value("GJ"));
        take("NSRZT", &IQueryCondition::SetNSRZT);
        take("SFGY", &IQueryCondition::SetSFGY);
        take("SFGDTZZ", &IQueryCondition::SetSFGDTZZ);
        take("SFCJLSGL", &IQueryCondition::SetSFCJLSGL);
        take("SFWJR", &IQueryCondition::SetSFWJR);
    }
    if (reg->FindNsrItems(&persons, condition.Get(), nullptr) != 0)
        throw Refusal(reg->GetErrorInfo());
    if (ofGroup)
        return;
    const auto held = m_group.HoldEmployed();
    const Ref<INsrItems> fitting = reg->NewNsrItems();
    for (int index = 0; index < persons.GetCount(); ++index) {
        if (INsrItem *const person = persons.GetNsrItem(index); !m_group.DoFilterNsr(*person, nullptr))
            fitting->AddNsrItem(person);
    }
    persons.Assign(fitting.Get());
}

QSet<QString> ItemPersons::OfRows(const IIncomeRows *rows, const QString &month, const char *having) const
{
    QSet<QString> persons;
    for (int index = 0; rows && index < rows->GetCount(); ++index)
        persons.insert(rows->GetTaxItem(index)->NSRID());
    if (rows)
        return persons;
    const QString table = m_group.GetTableName();
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID FROM %1 WHERE KJYWRID=? AND SDYF=?%2 GROUP BY NSRID %3")
                   .arg(table, m_group.ItemCondition(), QString::fromLatin1(having)),
               {IncomeMonth::Current().company, month}, ecRowsOfMonth,
               QStringLiteral("查询[%1]表[%2]所得月份的明细数据出错。").arg(table, month));
    for (IDBValue *const nsrid = query->Record()->Value(0); !query->Eof(); query->Next())
        persons.insert(nsrid->AsText());
    return persons;
}

// Who may be paid for what he was before, or although he has left, needn't be.
bool ItemPersons::ExpectsIncome(const INsrItem &person) const
{
    const auto fits = [&](int kind) { return IsPastMonth() || !m_group.DoFilterKind(kind, nullptr); };
    return std::ranges::any_of(m_group.Employed().KindsOf(person), fits)
        && !m_group.DoGetZeroItem(person, m_group.GetSDXM()).isEmpty();
}

void ItemPersons::FindByRows(const IIncomeRows *rows, const QString &month, int option, INsrItems &persons,
                             IProgressView *progress) const
{
    const char *const having = option == prWithoutIncome ? "HAVING SUM(SRE)=0"
        : option == prWithIncome                         ? "HAVING SUM(SRE)<>0"
                                                         : "";
    const QString wanted = month.trimmed();
    const QSet<QString> known = OfRows(rows, wanted.isEmpty() ? IncomeMonth::Current().month : wanted, having);
    INsrItems *const all = GetTaxNsrManager()->GetAllNsrItems();
    const int count = all->GetCount();
    const auto held = m_group.HoldEmployed();
    Steps steps(progress, QStringLiteral("正在查询[%1]纳税人[%2/%3]").arg(m_group.GetItemName()), count);
    for (int index = 0; index < count; ++index) {
        steps.MoveTo(index);
        INsrItem *const person = all->GetNsrItem(index);
        if (known.contains(person->NSRID()) == (option == prWithoutRows))
            continue;
        const bool mustFit = option == prWithoutRows;
        if (mustFit || option == prNoLongerFit) {
            if (m_group.DoFilterNsr(*person, nullptr).has_value() == mustFit)
                continue;
        }
        if (!mustFit || ExpectsIncome(*person))
            persons.AddNsrItem(person);
    }
}
