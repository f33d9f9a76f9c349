#pragma once

#include "interfaces/taxpayer/INsrItems.h"

#include <optional>

struct IColumnInfos;

// One new value for several persons.
struct TNsrChange {
    QString property;
    QString value; // a code, a date, or the work number to count up from
    std::optional<QDate> left; // the leaving date that goes with a new status; the empty date clears it
    std::optional<QDate> hired; // since when those who had left are back; without it they stay as they are
};

// Asks for it and checks it against the persons, whom it leaves as they are. Nothing when cancelled.
std::optional<TNsrChange> AskNsrChange(IColumnInfos *columns, const INsrItems *persons);
