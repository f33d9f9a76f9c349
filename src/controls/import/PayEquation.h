#pragma once

#include "InsuranceHeading.h"

#include <array>
#include <vector>

// Which columns, added and taken, come to another one in all lines. The headings propose it, and the lines that fail
// tell what is missing, as long as that explains more than it contradicts.
class PayEquation {
public:
    using Amounts = std::vector<qint64>; // by line
    enum Sign { Taken = -1, Left, Added };

    struct Term {
        const Amounts *Lines;
        std::array<int, 3> Doubts; // how little the heading agrees that it is taken, left out or added
        InsuranceHeading Insurance = {}; // somebody has to deduct what is called so
        bool HasAll = false; // that is deducted
    };
    struct Solution {
        std::vector<int> Signs; // by term
        int Doubts = 0;
        size_t Wrong = 0; // lines that it doesn't explain
        int Score = 0; // the less the better
        Amounts Rests = {};
    };

    PayEquation(std::vector<Term> terms, const Amounts &sum);

    Solution Solve(std::vector<int> signs) const;
    bool Holds(const Solution &solution) const; // few lines prove little

private:
    bool IsRight(qint64 rest) const { return std::abs(rest) <= m_slack; }
    int DoubtsOf(const std::vector<int> &signs) const;
    void Judge(Solution &solution) const;
    void Correct(std::vector<int> &signs, size_t line, size_t from, int most, qint64 rest, Solution &best) const;

    const std::vector<Term> m_terms;
    const Amounts &m_sum;
    qint64 m_slack; // that rounding takes or gives
    int m_worth; // of a line that is right, in doubts
};
