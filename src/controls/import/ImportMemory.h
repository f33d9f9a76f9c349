#pragma once

#include <QStringList>

#include <optional>
#include <tuple>
#include <vector>

class TSheetHead;

// What somebody has said about the columns of his lists, by their headings, in each kind of import (ruleKey). The last
// word counts, but what was said about a list with the same headings comes before all else. Other companies share only
// what was taken from such a list, as if it had been agreed to: the same heading may stand above something else there.
class ImportMemory {
public:
    enum Answer { // as they are stored
        Passed, // named in a question, and not meant: isn't asked about again
        Agreed, // proposed and taken: isn't asked about again, but gives way where a list proposes another column
        Refused, // by himself, for another column or none: gives way to that one wherever it is
        Chosen, // by himself: holds in lists with the same headings, whatever they propose
    };

    ImportMemory(const QString &ruleKey, const TSheetHead &head);

    bool KnowsList() const; // one with the same headings
    // The column that he wants for a property (-1 for none) instead of the one that the list proposes; nothing when
    // that one stays. What was agreed to gives way for amounts only: what was the whole may have become a part.
    std::optional<int> ColumnFor(const QString &property, int found, bool isAmount) const;
    std::optional<Answer> AnswerTo(const QString &property, int column) const;
    bool HasTaken(const QString &property, int column) const;

    void Say(const QString &property, int column, Answer answer); // -1: no column at all
    void Forget() { m_isForgotten = true; } // what was said about these columns before
    void Save() const;

    // The same for lists with the same headings, but for the month in them, as in 11月工资.
    static QString ListOf(const TSheetHead &head);

private:
    struct Word {
        Answer answer = Passed;
        QString company, list, property, heading; // no heading: no column was wanted

        bool IsTaken() const { return answer == Agreed || answer == Chosen; }
        bool IsAbout(const Word &other) const
        {
            return std::tie(company, list, property, heading)
                == std::tie(other.company, other.list, other.property, other.heading);
        }
    };

    std::vector<Word> Stored() const;
    void ReadEarlier(const QString &ruleKey, const TSheetHead &head);
    bool IsHere(const Word &word) const { return word.list == m_list; }
    int Weight(const Word &word) const;

    const QString m_key, m_company, m_list;
    const QStringList m_headings; // as they are known next month
    std::vector<Word> m_words; // that count here, the weightiest last
    std::vector<Word> m_said; // now
    bool m_isForgotten = false;
};
