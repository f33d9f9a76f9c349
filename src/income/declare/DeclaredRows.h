#pragma once

#include "income/Export.h"
#include "interfaces/frame/Money.h"

#include <QHash>
#include <QStringList>

#include <vector>

struct IIncomeItemManager;
struct IIncomeRow;
struct IIncomeRows;
struct IKRV_CategoryManager;
struct IProgressView;
struct ReportRow;

// What the tax authority has of the current month's rows beside what is here, when somebody else has amended them or
// older data were restored: an amendment would undo that. Rows are compared by person and income item, by the columns
// that are entered and reported; what a user has changed here since the amendment began stays his.
class INCOME_API DeclaredRows {
public:
    struct Row {
        std::vector<Money> amounts; // entered ones
        Money tax;
        QString remark;
    };
    using Rows = std::vector<Row>;
    struct Difference {
        QString nsrid; // empty: nobody here has the number
        QString sdxm;
        QString person; // as the user knows him
        Rows there, here;
        bool isTouched = false; // here, since the amendment began
    };

    // The rows there come from a query file of the report kind. Raises a Refusal when it can't be read.
    DeclaredRows(IKRV_CategoryManager &categories, const QString &reportKind, const QString &queryFile);

    const std::vector<Difference> &Differences() const { return m_differences; }
    QString Describe() const; // a line for each, with both figures
    // Gives the untouched rows what was declared; the tax is to be calculated again where it is calculated apart.
    // Returns whom the user has to see to himself, a line for each.
    QStringList Take();

private:
    using Key = std::pair<QString, QString>; // NSRID and income item
    struct Group {
        Rows there, here, before;
        QString person;
    };
    struct Change; // of the rows of one manager

    IIncomeItemManager *ManagerOf(const QString &sdxm) const;
    QString ReportedItem(const QString &sdxm) const;
    QString StoredItem(const QString &sdxm) const; // the one that stands for all that are reported alike
    void ReadThere(const QString &queryFile);
    void ReadHere(Rows Group::*rows);
    void ReadTable(const QString &table, Rows Group::*rows);
    void AddThere(const ReportRow &row);
    void Compare();
    void ChangeRows(const Difference &difference, Change &change) const;
    void SetAmounts(IIncomeRow &row, const Row &declared) const;
    void KeepAsDeclared(const std::vector<Key> &taken) const;

    std::vector<IIncomeItemManager *> m_managers;
    int m_part; // a ReportMember::Part
    QHash<QString, QString> m_items; // stored ones by the reported
    QHash<Key, Group> m_groups;
    std::vector<Difference> m_differences;
};
