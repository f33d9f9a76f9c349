#pragma once

#include "interfaces/frame/Money.h"

#include <QByteArray>

#include <vector>

// Walks through the elements of a report. Clients write nothing but elements and texts, millions of them for a large
// company, so that a reader of any XML would need many times as long. What isn't well formed is refused.
class ReportText {
public:
    enum Kind { Begin, End, Leaf }; // a leaf has a text and no elements

    explicit ReportText(const QByteArray &text); // which has to stay

    bool Next(); // false behind the last element
    Kind ElementKind() const { return m_kind; }
    QByteArrayView Name() const { return m_name; }
    QString Text() const; // of a leaf, as in the next one
    Money Amount() const { return Money::FromDouble(m_text.toDouble()); }

private:
    qsizetype Find(const char *wanted, qsizetype from) const;

    const QByteArrayView m_all;
    qsizetype m_place = 0;
    std::vector<QByteArrayView> m_open;
    Kind m_kind = Begin;
    QByteArrayView m_name, m_text;
};
