#pragma once

#include "IncomeGroup.h"

struct IProgressView;

// Saves, changes or deletes rows of a group, or clears its month. Made for one call.
class RowSaver {
public:
    RowSaver(IncomeGroup &group, IIncomeRows *rows, const QString &params);

    int Save(IProgressView *progress); // 0, or -1 when no row could be saved, or 6 when there is none
    bool HasSaved() const { return !m_saved.empty(); }
    const QString &Report() const { return m_report; }
    const QString &Failure() const { return m_failure; } // why the last row was refused

private:
    bool OfWholeMonth() const;
    bool Check();
    void ChooseActions(const PropertyTable &properties);
    void RemoveReplaced();
    void TakeOverKeys(const IIncomeRows &removed);
    bool SaveRows(IProgressView *progress);
    QString SaveRow(IIncomeRow &row, RowTable::Action action, RowTable::Statement &statement) const;
    void ClearMonth(IProgressView *progress) const;

    IncomeGroup &m_group;
    IIncomeRows *m_rows;
    QString m_params;
    QString m_saveType;
    RowTable m_table;
    QString m_month; // of a whole-month delete
    QString m_range; // of its data sources
    QStringList m_replaced; // WYIDs of stored rows that the new ones replace
    int m_changed = 0; // of those, whose place a new one takes
    int m_removed = 0; // the others

    std::vector<RowTable::Action> m_actions; // one for each row
    std::vector<IIncomeRow *> m_saved;
    QString m_report;
    QString m_failure;
};
