#pragma once

#include <QHash>
#include <QStringList>

struct sqlite3_stmt;

// The rows of a result, read ahead and packed.
class Rows {
public:
    enum Kind : quint32 { Null, Integer, Real, Text };
    struct Cell {
        union {
            qint64 integer;
            double real;
            qsizetype offset; // of a text; equal ones below each other share it
        };
        quint32 size = 0; // of a text, in bytes
        Kind kind = Null;
    };

    void Start(sqlite3_stmt *statement);
    void Add(sqlite3_stmt *statement);

    int Count() const { return m_count; }
    const QStringList &Columns() const { return m_columns; }
    int IndexOf(const QString &column) const; // in any letter case; -1 when absent
    const Cell &At(int row, int column) const { return m_cells.at(qsizetype(row) * m_columns.size() + column); }
    QByteArrayView TextOf(const Cell &cell) const
    {
        return {m_texts.constData() + cell.offset, static_cast<qsizetype>(cell.size)};
    }

private:
    QStringList m_columns;
    QHash<QString, int> m_positions; // by the name as it is and in capitals
    int m_count = 0;
    // These two grow in place, which counts with millions of cells.
    QList<Cell> m_cells;
    QByteArray m_texts;
};
