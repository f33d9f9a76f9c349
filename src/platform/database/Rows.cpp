/*
 * Copies a running statement's result into compact cells. Start takes the column names and must
 * come before the first Add, which then appends one row for the statement's current step. Numbers
 * lie in the cell itself, while texts and blobs go into one common byte array.
 */
#include "Rows.h"

#include <sqlite3.h>

void Rows::Start(sqlite3_stmt *statement)
{
    *this = {};
    for (int column = 0; column < sqlite3_column_count(statement); ++column) {
        const QString name = QString::fromUtf8(sqlite3_column_name(statement, column));
        m_columns.append(name);
        for (const QString &key : {name, name.toUpper()}) {
            // The first of several columns with the same name wins; later ones can be reached only
            // by index.
            if (!m_positions.contains(key))
                m_positions.insert(key, column);
        }
    }
}

void Rows::Add(sqlite3_stmt *statement)
{
    const qsizetype columns = m_columns.size();
    for (int column = 0; column < columns; ++column) {
        Cell cell{};
        // Nobody else uses the connection now, so the value itself may be read instead of asking for each part.
        sqlite3_value *const value = sqlite3_column_value(statement, column);
        switch (sqlite3_value_type(value)) {
        case SQLITE_NULL:
            break;
        case SQLITE_INTEGER:
            cell.kind = Integer;
            cell.integer = sqlite3_value_int64(value);
            break;
        case SQLITE_FLOAT:
            cell.kind = Real;
            cell.real = sqlite3_value_double(value);
            break;
        default:
            const auto *const text = static_cast<const char *>(sqlite3_value_blob(value));
            cell.kind = Text;
            cell.size = static_cast<quint32>(sqlite3_value_bytes(value));
            cell.offset = m_texts.size();
            // The present cell isn't appended yet, so going back by one row's width lands in the
            // same column. With 3 columns, row 2, column 1: 7 - 3 = 4, which is row 1, column 1.
            const Cell *const above = m_count > 0 ? &m_cells.at(m_cells.size() - columns) : nullptr;
            if (above && above->kind == Text && TextOf(*above) == QByteArrayView(text, cell.size))
                cell.offset = above->offset;
            else
                m_texts.append(text, cell.size);
        }
        m_cells.append(cell);
    }
    ++m_count;
}

int Rows::IndexOf(const QString &column) const
{
    const auto position = m_positions.constFind(column);
    // The exact name is tried first, which spares making capitals in the usual case.
    return position != m_positions.constEnd() ? *position : m_positions.value(column.toUpper(), -1);
}
