#pragma once

#include "Book.h"

// Where the template has its headings. One that stands elsewhere in a workbook was moved, with all that belongs to it,
// by a line or column that was inserted or deleted.
class BookHeadings {
public:
    BookHeadings(); // raises when the template can't be read

    QString FindMoved(const TMyExcel::Sheet &sheet) const; // what is wrong; empty when all stand in their places

private:
    struct Heading {
        int column, row;
        QString text; // without what may differ
        QString shown;
    };

    QHash<QString, QList<Heading>> m_headings; // by sheet
};
