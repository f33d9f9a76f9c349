#include "PayEquation.h"

#include "frame/Painting.h"
#include "interfaces/frame/Money.h"

#include <algorithm>

PayEquation::PayEquation(std::vector<Term> terms, const Amounts &sum) : m_terms(std::move(terms)), m_sum(sum)
{
    // Many pay out whole yuan, or whole notes.
    constexpr qint64 cent = Money::Scale / 100;
    qint64 unit = sum.size() > 2 ? 10 * Money::Scale : Money::Scale;
    const auto isOdd = [&](qint64 amount) { return amount % unit != 0; };
    while (unit > cent && std::ranges::count_if(sum, isOdd) * 5 > std::ssize(sum))
        unit /= 10;
    m_slack = std::max(unit - 1, 2 * cent);
    constexpr int least = 3, ofAll = 20;
    m_worth = std::max(least, ofAll / std::max(static_cast<int>(sum.size()), 1));
}

int PayEquation::DoubtsOf(const std::vector<int> &signs) const
{
    constexpr int lost = 4;
    int doubts = 0;
    for (size_t place = 0; place < m_terms.size(); ++place) {
        const Term &term = m_terms[place];
        doubts += term.Doubts[static_cast<size_t>(signs[place] + 1)];
        const auto hasIt = [&](const Term &other) {
            return signs[static_cast<size_t>(&other - m_terms.data())] == Taken
                && (other.HasAll || other.Insurance.Covers(term.Insurance));
        };
        if (signs[place] == Left && term.Insurance.IsDeducted() && std::ranges::none_of(m_terms, hasIt))
            doubts += lost;
    }
    return doubts;
}

void PayEquation::Judge(Solution &solution) const
{
    solution.Rests = m_sum;
    for (size_t place = 0; place < m_terms.size(); ++place) {
        for (size_t line = 0; solution.Signs[place] != Left && line < m_sum.size(); ++line)
            solution.Rests[line] -= solution.Signs[place] * (*m_terms[place].Lines)[line];
    }
    solution.Wrong =
        static_cast<size_t>(std::ranges::count_if(solution.Rests, [&](qint64 rest) { return !IsRight(rest); }));
    solution.Score = solution.Doubts + m_worth * static_cast<int>(solution.Wrong);
}

PayEquation::Solution PayEquation::Solve(std::vector<int> signs) const
{
    constexpr size_t looked = 8; // the lines with the fewest amounts say most
    constexpr int together = 3; // columns that one line may ask for
    Solution solution{.Signs = std::move(signs)};
    solution.Doubts = DoubtsOf(solution.Signs);
    Judge(solution);
    for (bool isBetter = true; isBetter;) {
        PaintNowAndThen();
        std::vector<size_t> lines;
        for (size_t line = 0; line < m_sum.size(); ++line) {
            if (!IsRight(solution.Rests[line]))
                lines.push_back(line);
        }
        std::ranges::stable_sort(lines, {}, [&](size_t line) {
            return std::ranges::count_if(m_terms, [&](const Term &term) { return (*term.Lines)[line] != 0; });
        });
        lines.resize(std::min(lines.size(), looked));
        Solution best = solution;
        for (const size_t line : lines) {
            std::vector<int> changed = solution.Signs;
            Correct(changed, line, 0, together, solution.Rests[line], best);
        }
        isBetter = best.Score < solution.Score;
        solution = best;
    }
    return solution;
}

void PayEquation::Correct(std::vector<int> &signs, size_t line, size_t from, int most, qint64 rest,
                          Solution &best) const
{
    if (IsRight(rest)) {
        Solution found{.Signs = signs, .Doubts = DoubtsOf(signs)};
        if (found.Doubts < best.Score)
            Judge(found);
        if (found.Doubts < best.Score && found.Score < best.Score)
            best = found;
        return;
    }
    for (size_t place = from; most > 0 && place < m_terms.size(); ++place) {
        const qint64 amount = (*m_terms[place].Lines)[line];
        const int before = signs[place];
        for (int sign = Taken; sign <= Added && amount != 0; ++sign) {
            signs[place] = sign;
            if (sign != before)
                Correct(signs, line, place + 1, most - 1, rest - (sign - before) * amount, best);
        }
        signs[place] = before;
    }
}

bool PayEquation::Holds(const Solution &solution) const
{
    constexpr int most = 8;
    return solution.Wrong * 5 <= m_sum.size() && solution.Doubts <= std::min(most, 2 * static_cast<int>(m_sum.size()));
}
