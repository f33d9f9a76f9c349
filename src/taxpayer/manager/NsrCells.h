#pragma once

#include "NsrItem.h"
#include "NsrSheetColumns.h"

#include <QHash>

// Cells of users' sheets and the values of persons. Both ways are remembered: sheets say the same thing thousands of
// times.
class NsrCells {
public:
    // False when the text can't be read; the person then keeps its value. A region is found within those above it.
    bool Read(const NsrSheetColumn &column, const QString &text, TNsrItem &person);
    // What the column would take, for who wrote something else; empty when it takes any text.
    static QString Choices(const NsrSheetColumn &column);
    // As the list shows it.
    QString Show(const NsrSheetColumn &column, const TNsrItem &person);

private:
    QString Code(const NsrSheetColumn &column, const QString &text, const TNsrItem &person);

    QHash<QString, QString> m_codes, m_texts;
};
