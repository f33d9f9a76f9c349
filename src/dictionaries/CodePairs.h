#pragma once

#include <QStringList>

// A short list of codes with their names, for what a dictionary holds beside its own entries.
// Letter case makes no difference, of equal texts the first is found, and what is absent gives an empty text.
class TCodePairs {
public:
    bool IsEmpty() const { return m_codes.isEmpty(); }
    const QStringList &Codes() const { return m_codes; }
    QString CodeLines() const;
    QString NameLines() const;
    int IndexOfCode(const QString &code) const;
    QString NameOf(const QString &code) const;
    QString CodeOf(const QString &name) const;

    void Add(const QString &code, const QString &name);

private:
    QStringList m_codes;
    QStringList m_names;
};
