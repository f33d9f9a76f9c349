#pragma once

#include "NsrItem.h"

#include <QJsonObject>

// Brings persons together with what another computer of the company has reported of them. What only one side has
// changed since both agreed is as that side has it; about the rest the user is asked.
class NsrMerge {
public:
    enum class Winner { Asked, Own, Theirs };
    explicit NsrMerge(Winner winner) : m_winner(winner) { }

    // Gives what both sides agree on from now on.
    QJsonObject Merge(TNsrItem &person, const QJsonObject &agreed, const QJsonObject &record);
    int Taken() const { return m_taken; } // persons in whom something has changed
    QString Question() const; // empty when there is nothing to ask

private:
    void Dispute(const TNsrItem &own, const TNsrItem &theirs, const QStringList &columns);

    const Winner m_winner;
    int m_taken = 0;
    int m_disputed = 0;
    QStringList m_lines;
};
