#pragma once

#include "interfaces/frame/Money.h"

#include <QDate>

#include <optional>

struct IBaseCodeDict;
struct IExcelCells;

// What people write into the cells of a sheet. Nothing comes back for a text that is none of these.
namespace CellTexts {

// 1234.5, 1,234.50, ￥1,234.50; an empty cell is 0.
std::optional<Money> Amount(const QString &text);
// The same in whole cents, rounded once: 0.00499999 is 0.00.
std::optional<Money> Cents(const QString &text);
// The same as a plain number with all its decimals: 1,234.567891 is 1234.567891.
std::optional<QString> Number(const QString &text);
// An amount in a unit of so many yuan; a text that is no number stays.
QString InYuan(const QString &text, int unit);
// 2024-01-31, 2024/1/31, 2024.1.31, 20240131, 2024年1月31日, and the number that a sheet shows for a date in a cell
// without a format.
std::optional<QDate> Date(const QString &text);
// A month as yyyyMM: 202401, 2024-01, 2024/1, 2024.1, 2024年1月, or one of its days.
std::optional<QString> Month(const QString &text);
// The month that a cell shows. A number cell can't keep the last 0 of 2026.10: one that shows 2026.1 may mean either
// month, so nothing comes back for it (UnclearMonthText tells the user).
std::optional<QString> Month(const IExcelCells &cells, int column, int row);
bool IsUnclearMonth(const QString &shown); // by a number cell
QString UnclearMonthText(const QString &shown);
// 是, 有, 对, 正确, √, Y, YES, T, TRUE, 1 in any letter case; everything else is no.
bool Yes(const QString &text);
// Nothing for a mere - or /, and for what a formula shows that has no result, such as #N/A; else the text.
QString Said(const QString &text);
// A name without the blanks that fill it up: 王  芳 is 王芳, John Smith stays.
QString Name(const QString &text);
// The same without what was noted behind it: 高六（离职）, 高七*.
QString WithoutRemark(const QString &name);
// A document or account number whose end a spreadsheet has replaced by zeros, since it keeps 15 digits of a number.
// A text may really end so, as long as few digits are in question.
bool HasLostDigits(const QString &number, bool isNumberCell);
// The code of a name, short name or code; empty when the dictionary has none of them.
QString Code(const IBaseCodeDict &dictionary, const QString &text);

} // namespace CellTexts
