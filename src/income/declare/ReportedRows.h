#pragma once

#include "income/Export.h"
#include "interfaces/frame/Money.h"
#include "interfaces/income/IIncomeRows.h"
#include "interfaces/query/ReportMembers.h"

#include <QHash>
#include <QString>

#include <functional>
#include <map>
#include <vector>

struct IIncomeItemManager;
struct IKRV_CategoryManager;
struct INsrItem;
struct ReportRow;
struct TDeclaredMonth;

// The rows of a month that was declared elsewhere, made anew from the details of its declaration. These don't tell
// everything that a row is taxed by, so they are taken as a whole or not at all: whatever can't be made so that it
// gives the same report again raises a Refusal that says what is missing.
class INCOME_API ReportedRows {
public:
    ReportedRows(IKRV_CategoryManager &categories, const QString &reportKind, const QString &report);

    bool IsOf(const TDeclaredMonth &declaration) const; // else they are those of another one
    // Who isn't in the register: without him the rows aren't the whole declaration. Empty when everybody is.
    QString Strangers() const;
    // As far as one look tells: to make the rows takes a while.
    void RequireDetails(bool ofEverybody) const;
    void Make();
    // Each row as it was declared.
    void ForEach(const std::function<void(const ReportRow &row, const INsrItem &person)> &take) const;
    void Save() const; // into a month without rows
    // The report is what this computer would send now.
    void RequireSame(const QString &report) const;

private:
    using Figures = std::vector<Money>;
    struct PersonRows {
        std::vector<Figures> figures; // in order
        QString name; // of the person and the item
    };
    using Rows = std::map<QString, PersonRows>; // by person and item
    struct Totals {
        QString month;
        int rows = 0;
        Money tax;
    };

    IIncomeItemManager *ManagerOf(const QString &sdxm) const;
    QString ReportedItem(const QString &sdxm) const;
    Rows Read(const QString &report, const std::function<void(const ReportRow &row)> &take) const;
    QString FindGap(const ReportRow &row) const;
    void Add(const ReportRow &row);
    void Enter(IIncomeRow &row, const ReportRow &declared) const;
    static bool Choose(IIncomeRow &row, const ReportRow &declared);

    const QString m_report;
    const ReportLayout *m_layout;
    std::vector<IIncomeItemManager *> m_managers;
    QHash<QString, QString> m_items; // stored ones by the reported
    std::map<IIncomeItemManager *, Ref<IIncomeRows>> m_made;
    Rows m_declared;
    Totals m_totals;
    QString m_gap;
    QStringList m_strangers;
};
