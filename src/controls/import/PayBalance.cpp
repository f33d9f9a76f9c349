#include "PayBalance.h"

#include "HeadingWords.h"
#include "InsuranceHeading.h"
#include "SheetSums.h"
#include "frame/Painting.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QRegularExpression>

#include <algorithm>

using enum PayRole;

static QString WholeOf(const SheetTable::Column &column)
{
    return column.Titles.join(QString()) + column.Plain;
}

PayRole PayRoleOf(const SheetTable::Column &column)
{
    static const QRegularExpression none(QStringLiteral(
        "(号|编[码制]|电话|手机|日期|时间|年龄|工龄$|[天次件人月年]数|出勤|工时|小时|数量|单价|卡|签|备注)"
        "(?!.*(工资|奖金?|[补津]贴|费)$)")); // 电话补贴 and 工时工资 are paid
    static const QRegularExpression taxation(QStringLiteral("专项|减除|速算|所得额"));
    static const QRegularExpression deducted(QStringLiteral("扣(?!除?后)|罚|借|垫付|押金|税$"));
    static const QRegularExpression untaxed(QStringLiteral("退(?![休伍役])|独生子女|托儿|免税"));
    const QString whole = WholeOf(column);
    if (column.Plain.isEmpty() || HeadingWords::IsOfOtherTime(whole) || HeadingWords::IsNoAmount(column.Plain)
        || !column.Currency.isEmpty() || whole.contains(taxation))
        return None;
    if (HeadingWords::IsPaidOut(whole))
        return PaidOut;
    if (column.Plain.contains(none))
        return None;
    if (InsuranceHeading(QStringList{column.Plain} + column.Titles).IsDeducted())
        return Deducted;
    if (HeadingWords::IsOfEmployer(whole))
        return Employer;
    if (HeadingWords::IsAbsence(column.Plain))
        return Absence;
    if (column.Plain.contains(QStringLiteral("报销")))
        return OtherPay;
    return HeadingWords::IsAfterTax(whole) || whole.contains(deducted) ? Deducted
        : whole.contains(untaxed)                                      ? Untaxed
                                                                       : Pay;
}

// 扣款合计 has the insurances too.
static bool IsSumOfDeductions(const SheetTable::Column &column)
{
    static const QRegularExpression sum(QStringLiteral("[合小总共]计|总额"));
    const QString whole = WholeOf(column);
    return whole.contains(u'扣') && column.Plain.contains(sum) && !HeadingWords::IsAfterTax(whole);
}

namespace {

constexpr size_t EnoughLines = 40;
constexpr int MostCorrections = 3;

struct Amounts {
    int column = -1;
    PayRole role = None;
    bool isSum = false; // of what is deducted
    InsuranceHeading told;
    std::vector<qint64> lines;
};

// Each column is added, taken or left out.
struct Draft {
    std::vector<int> signs; // 1, -1 or 0, by the place of the amounts
    std::tuple<size_t, int, int> rank; // lines that don't balance, what contradicts the headings, parts

    auto CountPay() const { return std::ranges::count(signs, 1); }
    bool SharesPay(const Draft &other) const
    {
        for (size_t place = 0; place < signs.size(); ++place) {
            if (signs[place] > 0 && other.signs[place] > 0)
                return true;
        }
        return false;
    }
};

// Looks for the balance of one column of what is paid out.
class Search {
public:
    Search(const std::vector<Amounts> &columns, const Amounts &paid) : m_columns(columns), m_paid(paid.lines)
    {
        // Many pay out whole yuan.
        constexpr qint64 cent = Money::Scale / 100;
        qint64 unit = Money::Scale;
        while (unit > cent && std::ranges::any_of(m_paid, [&](qint64 amount) { return amount % unit != 0; }))
            unit /= 10;
        m_slack = std::max(unit - 1, 2 * cent);
    }

    std::optional<Draft> Run()
    {
        const std::vector<Draft> drafts = Drafts();
        const auto most = std::min<int>(MostCorrections, static_cast<int>(m_paid.size()));
        const size_t step = std::max<size_t>(m_paid.size() / 3, 1); // one line may be wrong
        for (int corrections = 0; corrections <= most && !IsBest(corrections); ++corrections) {
            for (const Draft &draft : drafts) {
                PaintNowAndThen();
                for (size_t line = 0; line < m_paid.size(); line += step)
                    Correct(draft, corrections, line);
            }
        }
        // What only a few get is missing in their lines.
        for (size_t line = 0; m_best && line < m_paid.size(); ++line) {
            if (Rest(*m_best, line) != 0) {
                const Draft draft = *m_best;
                Correct(draft, 2, line);
            }
        }
        return m_best;
    }

private:
    // More corrections than there are contradictions explain nothing better.
    bool IsBest(int corrections) const
    {
        return m_best && std::get<0>(m_best->rank) == 0 && std::get<1>(m_best->rank) < corrections;
    }

    std::vector<Draft> Drafts() const
    {
        std::vector<Draft> drafts;
        const auto size = static_cast<int>(m_columns.size());
        const auto add = [&](const auto &signOf) {
            Draft draft;
            for (int place = 0; place < size; ++place)
                draft.signs.push_back(signOf(place));
            drafts.push_back(std::move(draft));
        };
        const auto isTaken = [&](int place) {
            const Amounts &column = m_columns[static_cast<size_t>(place)];
            return (column.role == Deducted || column.role == Absence) && !column.isSum;
        };
        const auto isSum = [&](int place) { return m_columns[static_cast<size_t>(place)].isSum; };
        // The same insurance may stand there twice, for the employer too.
        const auto isAmong = [&](int place, int from, int to) {
            const auto first = m_columns.begin() + from, last = m_columns.begin() + to;
            const InsuranceHeading::Kind kind = m_columns[static_cast<size_t>(place)].told.What();
            return kind != InsuranceHeading::None
                && std::any_of(first, last, [&](const Amounts &other) { return other.told.What() == kind; });
        };
        for (int pay = 0; pay < size; ++pay) {
            const PayRole role = m_columns[static_cast<size_t>(pay)].role;
            if (role != Pay && role != OtherPay)
                continue;
            const auto with = [&](const auto &takes) {
                add([&](int place) { return place == pay ? 1 : takes(place) ? -1 : 0; });
            };
            with(isTaken);
            with([&](int place) { return isTaken(place) && place > pay; });
            with([&](int place) { return isTaken(place) && !isAmong(place, 0, place); });
            with([&](int place) { return isTaken(place) && !isAmong(place, place + 1, size); });
            with([&](int place) { return place > pay && !isSum(place); });
            with(isSum);
        }
        const auto isPay = [&](int place) { return m_columns[static_cast<size_t>(place)].role == Pay; };
        add([&](int place) { return isPay(place) ? 1 : isTaken(place) ? -1 : 0; });
        add([&](int place) { return isPay(place) ? 1 : isSum(place) ? -1 : 0; });
        return drafts;
    }

    qint64 Rest(const Draft &draft, size_t line) const
    {
        qint64 rest = m_paid[line];
        for (size_t place = 0; place < m_columns.size(); ++place)
            rest -= draft.signs[place] * m_columns[place].lines[line];
        return std::abs(rest) > m_slack ? rest : 0;
    }

    // Tries all drafts that differ in so many columns and balance in this line.
    void Correct(Draft draft, int corrections, size_t line) { Correct(draft, corrections, line, 0, Rest(draft, line)); }
    void Correct(Draft &draft, int corrections, size_t line, size_t from, qint64 rest)
    {
        if (std::abs(rest) <= m_slack)
            Consider(draft);
        for (size_t place = from; corrections > 0 && place < m_columns.size(); ++place) {
            const int before = draft.signs[place];
            const qint64 amount = m_columns[place].lines[line];
            for (int sign = -1; sign <= 1 && amount != 0; ++sign) {
                draft.signs[place] = sign;
                if (sign != before)
                    Correct(draft, corrections - 1, line, place + 1, rest - (sign - before) * amount);
            }
            draft.signs[place] = before;
        }
    }

    void Consider(Draft &draft)
    {
        int contradictions = -1, parts = 0;
        for (size_t place = 0; place < m_columns.size(); ++place) {
            const Amounts &column = m_columns[place];
            const int sign = draft.signs[place];
            const bool isDeducted = column.role >= Absence;
            const bool isInsurance = column.role == Deducted && column.told.What() != InsuranceHeading::None;
            contradictions += sign > 0 ? 1 + isDeducted : (isInsurance ? sign == 0 : sign < 0 && !isDeducted);
            contradictions += column.isSum && sign != 0 ? MostCorrections : 0; // its parts tell more
            parts += sign != 0;
        }
        size_t wrong = 0;
        for (size_t line = 0; line < m_paid.size(); ++line)
            wrong += Rest(draft, line) != 0;
        const bool hasPay = std::ranges::find(draft.signs, 1) != draft.signs.end();
        draft.rank = {wrong, contradictions, parts};
        if (hasPay && wrong * 5 <= m_paid.size() && (!m_best || draft.rank <= m_best->rank))
            m_best = draft;
    }

    const std::vector<Amounts> &m_columns;
    const std::vector<qint64> &m_paid;
    qint64 m_slack = 0; // that rounding takes or gives
    std::optional<Draft> m_best;
};

} // namespace

bool PayBalance::IsKept(int column) const
{
    return std::ranges::find(Earned, column) != Earned.end() || std::ranges::find(Others, column) != Others.end();
}

PayBalance FindPayBalance(const SheetTable &table)
{
    const SheetSums sums(table);
    std::vector<Amounts> columns, paid;
    for (int column = 0; column < std::ssize(table.Columns()); ++column) {
        const SheetTable::Column &heading = table.Columns()[static_cast<size_t>(column)];
        const PayRole role = PayRoleOf(heading);
        if (role == None || !sums.HasAmounts(column))
            continue;
        const InsuranceHeading told(QStringList{heading.Plain} + heading.Titles);
        const bool isSum = role == Deducted && told.What() == InsuranceHeading::None && IsSumOfDeductions(heading);
        (role == PaidOut ? paid : columns).push_back({column, role, isSum, told, {}});
    }
    // Beside last month's payroll this one is meant.
    const auto monthOf = [&](const Amounts &one) {
        return HeadingWords::MonthOf(WholeOf(table.Columns()[static_cast<size_t>(one.column)]));
    };
    const int now = GlobalSystemBusinessInfo()->SDYF().right(2).toInt();
    PayBalance balance;
    if (std::ranges::find(paid, now, monthOf) != paid.end()) {
        std::erase_if(columns, [&](const Amounts &one) {
            const int month = monthOf(one);
            const bool isOther = month > 0 && month != now && std::ranges::find(paid, month, monthOf) != paid.end();
            if (isOther)
                balance.Others.push_back(one.column);
            return isOther;
        });
        std::erase_if(paid, [&](const Amounts &one) { return monthOf(one) != now; });
    }
    if (paid.empty() || columns.empty())
        return {};
    std::vector<int> lines;
    (void)sums.HasLine([&](int row) {
        if (!sums.Amount(paid.back().column, row).value_or(Money()).IsZero())
            lines.push_back(row);
        return lines.size() == EnoughLines;
    });
    for (const Amounts &amounts : columns) { // few may get it
        const auto hasAmount = [&](int row) { return !sums.Amount(amounts.column, row).value_or(Money()).IsZero(); };
        if (std::ranges::none_of(lines, hasAmount))
            (void)sums.HasLine([&](int row) {
                if (hasAmount(row))
                    lines.push_back(row);
                return hasAmount(row);
            });
    }
    for (std::vector<Amounts> *const all : {&columns, &paid}) {
        for (Amounts &amounts : *all) {
            for (const int row : lines)
                amounts.lines.push_back(sums.Amount(amounts.column, row).value_or(Money()).Count());
            if (std::ranges::max(amounts.lines) <= 0) // what is deducted, as some write it
                std::ranges::transform(amounts.lines, amounts.lines.begin(), std::negate());
        }
    }
    // Of several amounts that are paid out one has the others, unless they belong to two payrolls.
    std::optional<Draft> best;
    for (const Amounts &one : paid) {
        const std::optional<Draft> draft = Search(columns, one).Run();
        if (draft && best && !draft->SharesPay(*best))
            return {};
        if (draft && (!best || draft->CountPay() >= best->CountPay()))
            best = draft;
    }
    if (!best)
        return {};
    bool hasSum = false;
    for (size_t place = 0; place < columns.size(); ++place)
        hasSum = hasSum || (columns[place].isSum && best->signs[place] < 0);
    for (size_t place = 0; place < columns.size(); ++place) {
        const int sign = best->signs[place];
        if (sign == 0 && hasSum && columns[place].role == Deducted) // it may be in the sum
            continue;
        (sign > 0 ? balance.Earned : sign < 0 ? balance.Deducted : balance.Others).push_back(columns[place].column);
    }
    return balance;
}
