#pragma once

#include <QStringList>

#include <vector>

// Texts in order with a look-up in constant time: the whole text, in any letter case.
// Of equal texts the one added last is found.
class TTextList {
public:
    int Count() const { return static_cast<int>(m_texts.size()); }
    const QString &At(int index) const { return m_texts.at(index); }
    const QStringList &Texts() const { return m_texts; }
    void Add(const QString &text);
    void Replace(int index, const QString &text);
    void Clear();
    int IndexOf(QStringView text) const; // -1 when absent
    QString Lines() const; // each ended by CR LF

private:
    void Enter(int index);
    void EnterAll(size_t size);

    QStringList m_texts;
    std::vector<int> m_slots; // open addressing, at most half full
};

// Equal but for the letter case.
bool SameText(QStringView left, QStringView right);

// Texts one a line, each ended by CR LF, as all lists leave a dictionary.
QString JoinLines(const QStringList &texts);
