#pragma once

#include <QString>

#include <optional>

class TSheetHead;

// A payroll may have a column for each month of the year. Then this leads to the one of the month that is worked on, if
// there is one, and the user has to confirm it: false for a column without such sisters.
bool FindColumnOfMonth(const TSheetHead &head, int &column);
// The month, such as 2025年11月, that the sheet or its title names when it is neither the one that is worked on nor the
// one before, which many pay late; else nothing.
QString OtherMonthInTitle(const TSheetHead &head);
// Whether a name or title tells the month that is worked on; nothing when it tells none.
std::optional<bool> IsOfMonth(const QString &title);
// The sheet of the month that is worked on when another one was chosen, such as last month's; else nothing.
QString SheetOfMonth(const TSheetHead &head);
