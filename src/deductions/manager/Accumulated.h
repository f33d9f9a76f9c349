#pragma once

#include "Months.h"
#include "deductions/common/Kinds.h"
#include "income/Employment.h"
#include "interfaces/deductions/IKRV_ZXFJKC_CategoryManager.h"

#include <QHash>

#include <span>
#include <vector>

struct INsrItem;

// What the persons of a company may deduct in a year, read once and kept until something changes. A month is then one
// walk over a flat list.
class DeductionYear {
public:
    // Follows company, year and every change.
    void Follow(int kjywrid, int year);

    ZXFJKCAmounts Sum(const QString &nsrid, const Employment &employment) const; // for the months of work so far
    bool Knows(const QString &nsrid) const { return m_persons.contains(nsrid); } // has records, whatever they are worth
    QStringList Persons() const { return m_persons.keys(); }
    bool IsEmpty() const { return m_entries.empty(); }

    // Months of a kind that both the employer and the taxpayer have collected, months with loan and rent, and what the
    // spouse deducts as well.
    QStringList Conflicts(const QString &nsrid) const;

private:
    struct Person {
        int collected = 0; // groups that the taxpayer collected himself, a bit for each
        int frozenFrom = 0; // month, 0 for none
        Money elders; // a month
        QString nsrid;
        int spouse = -1; // place in m_all, when the company pays both
        size_t first = 0, end = 0; // entries
    };
    struct Entry {
        int person;
        TDeductionKind kind;
        bool isOfTaxpayer;
        int slot; // what it is for: a child, the home, the elders
        Months months;
        Money amount;
        int city = 0; // of work, for a rent
        int document = 0, name = 0; // of a child, numbered
    };

    void Read();
    void ReadHeaders(DeductionGroup group);
    void ReadRows(TDeductionKind kind, DeductionGroup group);
    void AddSummer(Entry &school);
    void FindSpouse(const QString &nsrid, const class RowValues &header);
    void TakeChild(const class RowValues &row, Entry &entry);
    std::span<const Entry> EntriesOf(const Person &person) const
    {
        return std::span(m_entries).subspan(person.first, person.end - person.first);
    }
    // Of the entries for the same thing only one counts in a month.
    static bool AreForTheSame(const Entry &entry, const Entry &other);
    bool AreOnlyForOne(const Entry &entry, const Entry &spouses) const; // of a couple
    bool CountsIn(const Entry &entry, const Person &person, int month) const;

    int m_kjywrid = 0;
    int m_year = 0;
    quint64 m_changes = 0;
    bool m_isRead = false;
    QHash<QString, int> m_persons; // place in m_all
    std::vector<Person> m_all;
    std::vector<Entry> m_entries;
    QHash<QString, int> m_children; // numbers of documents and names
    std::vector<std::pair<QString, QString>> m_couples; // NSRIDs
};
