/*
 * Declares the query condition for persons, which adds two months and the advanced switch to the
 * general one, and the filter that applies it.
 */
#pragma once

#include "frame/QueryCondition.h"
#include "interfaces/taxpayer/INsrQueryCondition.h"

struct INsrItem;

class TNsrQueryCondition final : public TQueryCondition, public INsrQueryCondition {
public:
    void Reset() override;

    TELQUIN_VALUE(QString, RZYF)
    TELQUIN_VALUE(QString, LZYF)
    TELQUIN_VALUE(bool, AdvancedQuery, true)
};

// Tells which persons a condition lets through; made once for a whole list.
class NsrFilter {
public:
    explicit NsrFilter(const IQueryCondition &condition);

    bool operator()(const INsrItem &person) const;

private:
    bool Matches(const QString &value, const QString &wanted) const;
    bool MatchesAdvanced(const INsrItem &person) const;

    // Held by reference and read again for each person, so the condition must outlive the filter
    // and stay unchanged meanwhile.
    const IQueryCondition &m_condition;
    bool m_precise;
    bool m_advanced = true;
    int m_verifyState;
    int m_submitState;
    QDate m_changedFrom, m_changedTo;
    QString m_hiredIn, m_leftIn;
};
