#pragma once

#include "PersonYear.h"

#include <QJsonObject>

// What is stored of a person, brought together with what the tax authority has of him: what it hasn't heard of yet
// stays, everything else follows it. Agreed is what both last knew, and empty when that isn't known.
struct DeductionMerge {
    enum Occasion {
        Question,
        Report,
        LostAnswer // somebody has told something since the report, unless that never arrived
    };
    DeductionMerge(const PersonYear &own, PersonYear told, const QJsonObject &agreed, Occasion occasion = Question);

    PersonYear person;
    bool hasUnsent = false;
    QStringList overruled; // what another computer has changed since, and was changed here as well
    QStringList followed; // what waited here and gives way, since the taxpayer or another computer has told it
    QStringList givenUp; // what was taken over from last year, and he has told this one without it
    QStringList leftToHim; // what can't be reported beside his own entries, and he hasn't told: it waits for the report

private:
    bool IsUnsent(const TDeductionRow &row, const TDeductionHeader *told, const QJsonObject &there,
                  const QJsonObject &agreed);
    void DeleteTakenOver(const PersonYear &own, const QJsonObject &agreed);
    static void MergeRows(TDeductionHeader &own, Ref<TDeductionHeader> &header,
                          const std::vector<TDeductionRow *> &rows);

    const Occasion m_occasion;
    bool m_hasArrived = false; // the report whose answer got lost
};
