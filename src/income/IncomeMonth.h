#pragma once

#include "Export.h"

#include <QString>

#include <optional>

struct IKRV_CategoryManager;
struct IKRV_DeclareManager;
struct INsrItem;

// The company and income month that the program works in. Everything that a manager keeps belongs to one.
struct INCOME_API IncomeMonth {
    int company = 0; // KJYWRID
    QString month; // yyyyMM

    static IncomeMonth Current();
    bool operator==(const IncomeMonth &) const = default;
};

// A value that holds only as long as company and month stay what they were.
template <class T>
class MonthCache {
public:
    // What was kept, or what make gives now. A value that make can't give (nullopt) isn't kept.
    template <class Make>
    std::optional<T> Get(Make make)
    {
        const IncomeMonth current = IncomeMonth::Current();
        if (!m_value || m_month != current) {
            m_value = make(current);
            m_month = current;
        }
        return m_value;
    }
    void Reset() { m_value.reset(); }

private:
    IncomeMonth m_month;
    std::optional<T> m_value;
};

// Whether the current month lies before the one that is withheld now. Who has become abnormal since was in order then.
INCOME_API bool IsPastMonth();

// Whether the month's declaration is being corrected: then an income that never was can be set to nothing.
INCOME_API bool IsAmending(IKRV_CategoryManager *categories);

// Raises when the month is declared: then its rows and schedules stay as they are.
INCOME_API void RequireUndeclared(IKRV_CategoryManager *categories);
INCOME_API void RequireUndeclared(IKRV_DeclareManager *declarations);

// The person of a row: one of the register, or one that stands for a group. Null when there is none.
INCOME_API INsrItem *FindItemPerson(const QString &nsrid);

// The unique id of a declaration: report kind, agent code, time, declaration kind and count.
INCOME_API QString BuildWYSBH(const QString &reportKind, int sblx, int sbcs);
