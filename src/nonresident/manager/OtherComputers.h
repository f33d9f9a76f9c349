#pragma once

#include "interfaces/frame/Money.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QStringList>

#include <vector>

// What another computer has declared for a person this year. The tax authority is asked for it when a row depends on
// it, once for each person.
struct OtherComputers {
    struct Row {
        QString month;
        Money income; // like all others: of the year so far, where the item is taxed so
        Money exempt;
        Money relief;
        Money before; // withheld in earlier months
        Money due;
    };

    QStringList months; // whose rows this computer hasn't declared
    std::vector<Row> rows; // in their order
    bool isKnown = true; // else nobody could be asked

    static OtherComputers Of(const INsrItem *person, const QString &sdxm);
    static void Forget(); // the next question goes to the tax authority again
    QString MonthsText() const; // 1月、2月
};
