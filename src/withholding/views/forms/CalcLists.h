#pragma once

#include <QString>

#include <span>

struct IYKYJCalcItem;

// What the page of the calculation shows at a time: the rows of one manager.
struct TCalcList {
    const char *code; // of the manager's first income item
    const char *calculated; // what the calculation calls it
    const char *params; // which rows of that
    const char *columns; // the file that describes them

    QString Code() const { return QString::fromLatin1(code); }
    QString Calculated() const { return QString::fromLatin1(calculated); }
    QString Params() const { return QString::fromLatin1(params); }
    QString Name() const;
};
std::span<const TCalcList> CalcLists(); // in the order in which they are offered

// Shows the whole reckoning of one person's row.
void ShowYKYJCalcItemMX(const TCalcList &list, IYKYJCalcItem &item);
void ShowJSSMNTBC(); // and how that of an internal retirement comes about

// Whether an amendment computes the accumulated basic deduction anew. False when cancelled.
bool ShowReCalcJcfy(bool &renews);
