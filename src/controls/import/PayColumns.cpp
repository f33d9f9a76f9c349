#include "PayColumns.h"

#include "HeadingWords.h"
#include "InsuranceHeading.h"

#include <QRegularExpression>
#include <QSet>

using enum PayRole;

PayColumns::PayColumns(const SheetTable &table, const PayBalance &balance, std::vector<int> deducted,
                       const std::function<bool(const QString &heading)> &isOther)
    : m_table(table), m_sums(table), m_balance(balance), m_deducted(std::move(deducted))
{
    for (const SheetTable::Column &column : table.Columns()) {
        const PayRole role = PayRoleOf(column);
        m_roles.push_back(role == Pay && isOther(column.Plain) ? OtherPay : role);
    }
}

// From the whole over its neighbours to the part, and on as far as it takes. The others are what the employer pays
// besides, and other kinds of income.
bool PayColumns::Holds(int whole, int part, bool withOthers) const
{
    const int step = whole > part ? -1 : 1;
    const int month = HeadingWords::MonthOf(m_table.Columns()[static_cast<size_t>(part)].Plain);
    std::vector<int> added, taken;
    for (int column = whole + step; column >= 0 && column < std::ssize(m_roles); column += step) {
        const PayRole role = Role(column);
        const int other = HeadingWords::MonthOf(m_table.Columns()[static_cast<size_t>(column)].Plain);
        const bool isOtherMonth = other > 0 && other != month;
        if (column == part || (role == Pay && !isOtherMonth) || (withOthers && (role == Employer || role == OtherPay)))
            added.push_back(column);
        else if (role == Absence)
            taken.push_back(column);
        else
            continue;
        const bool isPast = (column - part) * step >= 0;
        if (isPast && added.size() + taken.size() > 1 && m_sums.IsSum(whole, added, taken))
            return true;
    }
    return false;
}

int PayColumns::WholeOf(int part) const
{
    const bool isOther = Role(part) == OtherPay; // whose sum is no more of this kind
    for (int column = 0; column < std::ssize(m_roles) && !isOther; ++column) {
        const PayRole role = Role(column);
        if (column != part && (role == Pay || role == OtherPay) && Holds(column, part) && !m_sums.IsSame(column, part))
            return column;
    }
    return -1;
}

bool PayColumns::IsTotal(int column) const
{
    const auto isPart = [&](int neighbour) {
        return neighbour >= 0 && neighbour < std::ssize(m_roles) && Role(neighbour) == Pay
            && m_sums.HasAmounts(neighbour) && Holds(column, neighbour);
    };
    return Role(column) == Pay && (isPart(column - 1) || isPart(column + 1));
}

int PayColumns::Guess() const
{
    int total = -1;
    for (int column = 0; column < std::ssize(m_roles); ++column)
        total = IsTotal(column) ? column : total;
    return total < 0 ? FindLargest() : total;
}

// A part is never more than the whole. What somebody has sold isn't his.
int PayColumns::FindLargest() const
{
    static const QRegularExpression money(
        QStringLiteral("[薪酬费金款额奖元得]|工资|收入|利润|[合总共]计|应[发付领分]"));
    static const QRegularExpression trade(QStringLiteral("销售|营业|业绩|产值|流水|注册|投资|出资|余额"));
    int largest = -1;
    for (int column = 0; column < std::ssize(m_roles); ++column) {
        const SheetTable::Column &heading = m_table.Columns()[static_cast<size_t>(column)];
        if (Role(column) == Pay && !heading.IsHidden && heading.Plain.contains(money) && !heading.Plain.contains(trade)
            && m_sums.HasAmounts(column) && (largest < 0 || m_sums.IsEverLess(largest, column)))
            largest = column;
    }
    return largest;
}

// The special deductions may be taken too, in one column or in several.
bool PayColumns::IsAfterInsurances(int column, int whole) const
{
    std::vector<int> parts = m_deducted;
    parts.push_back(column);
    if (const bool isRest = m_sums.IsSum(whole, parts); isRest || m_deducted.empty())
        return isRest;
    std::vector<int> all = parts;
    for (int other = 0; other < std::ssize(m_roles); ++other) {
        if (other == whole || std::ranges::find(parts, other) != parts.end() || !m_sums.HasAmounts(other))
            continue;
        parts.push_back(other);
        if (Role(other) == None && m_sums.IsSum(whole, parts))
            return true;
        parts.pop_back();
        if (Role(other) == Pay && !Holds(whole, other)) // which is paid, and may be exempt
            all.push_back(other);
    }
    return m_sums.IsSum(whole, all);
}

bool PayColumns::HasInsurances(int column, int whole) const
{
    return m_deducted.empty() || m_sums.HasLine([&](int row) {
        const auto amount = [&](int place) { return m_sums.Amount(place, row).value_or(Money()).Count(); };
        qint64 left = amount(whole);
        for (const int deducted : m_deducted)
            left -= std::abs(amount(deducted));
        constexpr int cent = Money::Scale / 100; // that rounding takes or gives
        return amount(column) > left + cent;
    });
}

// Who has a column for what is taxed means that, unless the insurances are taken from it already.
PayColumns::Choice PayColumns::ButTaxable(Choice choice) const
{
    if (HeadingWords::IsTaxable(m_table.Columns()[static_cast<size_t>(choice.column)].Plain))
        return choice; // 应税福利 is only a part of 计税收入
    for (int column = 0; column < std::ssize(m_roles); ++column) {
        const bool isTaxable =
            Role(column) == Pay && HeadingWords::IsTaxable(m_table.Columns()[static_cast<size_t>(column)].Plain);
        if (!isTaxable || column == choice.column || !m_sums.HasAmounts(column) || m_sums.IsSame(column, choice.column)
            || IsAfterInsurances(column, choice.column))
            continue;
        return HasInsurances(column, choice.column) ? Choice{column, true, choice.column}
                                                    : Choice{choice.column, true, column};
    }
    return choice;
}

// A sum may have the year's bonus too, which would be taxed twice when it is declared by itself.
PayColumns::Choice PayColumns::WithoutOtherPay(Choice choice) const
{
    for (int other = 0; other < std::ssize(m_roles); ++other) {
        if (Role(other) != OtherPay || other == choice.column || !m_sums.HasAmounts(other)
            || !Holds(choice.column, other, true))
            continue;
        for (int column = 0; column < std::ssize(m_roles); ++column) {
            if (Role(column) == Pay && column != choice.column && m_sums.IsSum(choice.column, {column, other}))
                return {column, true, choice.column};
        }
        return {choice.column, true, other};
    }
    return choice;
}

// A larger sum that nothing explains, or what is paid this time of a larger one.
int PayColumns::RivalOf(int column) const
{
    static const QRegularExpression sum(QStringLiteral("[合总共]计|总[额数]|应[发付得]"));
    static const QString now = QStringLiteral("本次");
    const bool isNow = m_table.Columns()[static_cast<size_t>(column)].Plain.contains(now);
    for (int other = 0; other < std::ssize(m_roles); ++other) {
        const QString &heading = m_table.Columns()[static_cast<size_t>(other)].Plain;
        if (other == column || Role(other) != Pay)
            continue;
        if (heading.contains(sum) && m_sums.IsEverLess(column, other) && !Holds(column, other)
            && !Holds(other, column, true))
            return other;
        if (m_deducted.empty() && !isNow && heading.startsWith(now) && m_sums.IsEverLess(other, column)
            && m_sums.HasAmounts(other))
            return other;
    }
    return -1;
}

// What was earned in the lines of the sheet, less what was held back for absence.
PayColumns::Choice PayColumns::Balanced(int named) const
{
    const auto isPay = [&](int column) { return Role(column) == Pay || m_balance.Earned.size() == 1; };
    std::vector<int> pays;
    std::ranges::copy_if(m_balance.Earned, std::back_inserter(pays), isPay);
    if (pays.empty())
        return {named, true};
    const auto first = std::ranges::find(pays, named);
    Choice choice{first == pays.end() ? pays.front() : named};
    std::erase(pays, choice.column);
    choice.added = pays;
    std::ranges::copy_if(m_balance.Deducted, std::back_inserter(choice.taken),
                         [&](int column) { return Role(column) == Absence; });
    // 计税工资 may have lost the insurances already.
    const bool isAfterInsurances = HeadingWords::IsTaxable(m_table.Columns()[static_cast<size_t>(choice.column)].Plain)
        && std::ranges::any_of(m_balance.Others, [&](int column) { return Role(column) == Deducted; });
    choice.isGuess = !choice.added.empty() || !choice.taken.empty() || isAfterInsurances;
    return choice;
}

// Without what is paid out nothing tells whether absence behind the pay is taken from it, or whether it has what is
// paid behind it, unless it is their sum. Maternity pay has a column of its own.
PayColumns::Choice PayColumns::WithWhatFollows(Choice choice) const
{
    static const QRegularExpression paid(QStringLiteral("^(?!其中|生育).*(补发|(奖金?|[补津]贴)$)"));
    for (int column = choice.column + 1; column < std::ssize(m_roles); ++column) {
        const bool isPaid = Role(column) == Pay && m_table.Columns()[static_cast<size_t>(column)].Plain.contains(paid)
            && !Holds(choice.column, column);
        if ((isPaid || Role(column) == Absence) && m_sums.HasAmounts(column))
            (isPaid ? choice.added : choice.taken).push_back(column);
    }
    choice.isGuess = choice.isGuess || !choice.added.empty() || !choice.taken.empty();
    return choice;
}

PayColumns::Choice PayColumns::Settle(Choice named, const std::vector<int> &rivals) const
{
    if (m_balance) {
        const Choice balanced = Balanced(named.column);
        if (balanced.isGuess)
            return balanced;
        const Choice taxable = ButTaxable(balanced);
        return taxable.other >= 0 ? taxable : WithoutOtherPay(balanced);
    }
    if (named.column < 0) {
        const Choice guess{Guess(), true};
        return guess.column >= 0 && IsTotal(guess.column) ? WithWhatFollows(guess) : guess;
    }
    const bool isHidden = m_table.Columns()[static_cast<size_t>(named.column)].IsHidden;
    // Nobody means what he can't see, or what is empty.
    const int visible = isHidden || !m_sums.HasAmounts(named.column) ? Guess() : -1;
    if (visible >= 0 && visible != named.column)
        return {visible, true, named.column};
    QSet<int> seen{named.column};
    Choice choice = named;
    for (int whole = WholeOf(choice.column); whole >= 0 && !seen.contains(whole); whole = WholeOf(choice.column)) {
        choice = {whole};
        seen.insert(whole);
    }
    if (const Choice taxable = ButTaxable(choice); taxable.other >= 0)
        return taxable;
    if (const Choice own = WithoutOtherPay(choice); own.other >= 0)
        return own;
    for (const int rival : rivals) {
        if (seen.contains(rival) || !m_sums.HasAmounts(rival) || m_sums.IsSame(rival, choice.column)
            || Holds(choice.column, rival) || IsAfterInsurances(rival, choice.column))
            continue;
        return {choice.column, true, rival};
    }
    const SheetTable::Column &heading = m_table.Columns()[static_cast<size_t>(choice.column)];
    const bool isDoubtful = HeadingWords::IsTaxable(heading.Plain) && !m_deducted.empty(); // which may be taken already
    if (choice.isGuess || isDoubtful)
        choice.isGuess = heading.IsHidden || !IsTotal(choice.column);
    if (const int rival = seen.size() == 1 ? RivalOf(choice.column) : -1; rival >= 0)
        return {choice.column, true, rival};
    return WithWhatFollows(choice);
}
