#pragma once

#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"

#include <QHash>

class TSheetHead;

// What the user has confirmed for files like this one, by property: the place of the sheet's column, -1 for one that
// stays empty. Nothing when there was no such file. Each kind of import (ruleKey) remembers each layout; a month in a
// heading, as in 11月工资, makes no other layout of it.
QHash<QString, int> LoadImportRules(const QString &ruleKey, const TSheetHead &head);
QString KeyOfLayout(const QString &ruleKey, const TSheetHead &head);
void SaveImportRules(const QString &layout, const TExcelColumnInfoRecs &rules);

// What the user has chosen for single columns, by their headings: it holds in every layout of this kind of import, but
// not for other companies, where the same heading may stand above something else.
class ImportChoices {
public:
    ImportChoices(const QString &ruleKey, const TSheetHead &head);

    int ColumnOf(const QString &property) const; // that was taken for it before; -1 when the sheet has none
    bool HasTaken(const QString &property) const; // any column, which may be gone
    bool IsTaken(const QString &property, int column) const;
    bool IsRefused(const QString &property, int column) const; // the user has left it out, or taken another one instead
    void Take(const QString &property, int column);
    void Refuse(const QString &property, int column);
    void Save() const;

private:
    bool Has(const QString &property, int column, bool isTaken) const;
    void Put(const QString &property, int column, bool isTaken);

    struct Choice {
        QString heading;
        QString property;
        bool isTaken = false;
    };

    const QString m_key;
    const QStringList m_headings; // as they are known next month
    std::vector<Choice> m_choices; // the latest last
};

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
