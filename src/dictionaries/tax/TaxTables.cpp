/*
 * Finds the row of a progressive rate table for an amount given as tax, income after tax or
 * taxable income. Both lookups go through Find, and the month matters only for the monthly tables.
 * The results point into constant tables, so callers don't own them.
 */
#include "TaxTables.h"

#include <iterator>
#include <limits>
#include <span>

namespace {

constexpr double NoLimit = std::numeric_limits<double>::infinity();

// Individual income tax law of 2011 (notice 国家税务总局公告2011年第46号) and of 2018, appendix one; the monthly
// table of 2018 is the annual one divided by twelve (财税〔2018〕164号).
constexpr TTaxBracket MonthlyBefore201710[] = {
    {3, 0, {45, 1455, 1500}},
    {10, 105, {345, 4155, 4500}},
    {20, 555, {1245, 7755, 9000}},
    {25, 1005, {7745, 27255, 35000}},
    {30, 2755, {13745, 41255, 55000}},
    {35, 5505, {22495, 57505, 80000}},
    {45, 13505, {NoLimit, NoLimit, NoLimit}},
};

// The limits of a row are one point measured three ways: 12000 taxable gives 12000*10%-210 = 990
// tax and leaves 11010. The next row gives the same tax there, 12000*20%-1410 = 990.
constexpr TTaxBracket MonthlyFrom201710[] = {
    {3, 0, {90, 2910, 3000}},
    {10, 210, {990, 11010, 12000}},
    {20, 1410, {3590, 21410, 25000}},
    {25, 2660, {6090, 28910, 35000}},
    {30, 4410, {12090, 42910, 55000}},
    {35, 7160, {20840, 59160, 80000}},
    {45, 15160, {NoLimit, NoLimit, NoLimit}},
};

constexpr TTaxBracket Annual[] = {
    {3, 0, {1080, 34920, 36000}},
    {10, 2520, {11880, 132120, 144000}},
    {20, 16920, {43080, 256920, 300000}},
    {25, 31920, {73080, 346920, 420000}},
    {30, 52920, {145080, 514920, 660000}},
    {35, 85920, {250080, 709920, 960000}},
    {45, 181920, {NoLimit, NoLimit, NoLimit}},
};

const TTaxBracket *Find(std::span<const TTaxBracket> table, int kind, double amount)
{
    if (kind < 1 || kind > 3)
        return nullptr;
    for (const TTaxBracket &bracket : table) {
        // A limit belongs to its own row: 3000 taxable is still in the first row from 201710.
        if (amount <= bracket.upTo[kind - 1])
            return &bracket;
    }
    return nullptr;
}

} // namespace

bool PresentTablesApply(const QString &month)
{
    // Text order is time order for yyyyMM. An empty month counts as before.
    return month >= QLatin1String("201710");
}

const TTaxBracket *MonthBracket(int kind, const QString &month, double amount)
{
    return PresentTablesApply(month) ? Find(MonthlyFrom201710, kind, amount) : Find(MonthlyBefore201710, kind, amount);
}

const TTaxBracket *YearBracket(int kind, double amount)
{
    return Find(Annual, kind, amount);
}
