/*
 * Finds faults and duplicates in lists of rows by turning each row into a text. Rows and filings
 * with equal texts count as the same, whichever objects they are.
 */
#include "RowChecks.h"

#include <QHash>
#include <QSet>

namespace {

// The line break after each field keeps neighbours apart: the values 1 and 23 give another text
// than 12 and 3.
QString Shown(const TBusinessObject &object, const PropertyTable &fields)
{
    QString shown;
    for (int index = 0; index < fields.Count(); ++index)
        shown += object.Text(fields.At(index)).trimmed() + u'\n';
    return shown;
}

} // namespace

QString FirstRowFault(const IItems &rows, const QString &title, const RowFault &fault, const QString &prefix)
{
    QHash<QString, int> places;
    for (int index = 0; index < rows.GetCount(); ++index) {
        const auto &row = *rows.At<TFilingRow>(index);
        if (row.IsBlankRow())
            continue;
        const int place = index + 1;
        if (const QString message = fault(row); !message.isEmpty())
            return prefix + QStringLiteral("第%1行：").arg(place) + message;
        // A content not met before gets 0 from the hash, which is why places start at 1. Equal
        // rows in places 2 and 5 are reported at place 5, with 2 as the first.
        if (int &first = places[ContentOf(row)]; first > 0)
            return prefix + QStringLiteral("第%1行与第%2行重复。").arg(place).arg(first);
        else
            first = place;
    }
    // Blank rows never enter places, so a list of nothing but blank rows counts as empty.
    return places.isEmpty() ? QStringLiteral("请填写%1。").arg(title) : QString();
}

QString ContentOf(const TFilingRow &row)
{
    return row.code + u'\n' + row.PersonID() + u'\n' + Shown(row, row.Fields());
}

QString ContentOf(const TFiling &filing)
{
    QStringList rows;
    for (const TFilingRow *row : filing.Rows())
        rows << ContentOf(*row);
    rows.sort();
    return filing.record.table + u'\n' + Shown(filing, filing.Fields()) + rows.join(QString());
}

QString NamesIn(const std::vector<const TFilingRow *> &rows)
{
    constexpr int shown = 3;
    QStringList names;
    QSet<QString> seen;
    for (const TFilingRow *row : rows) {
        if (!row->Person() || seen.contains(row->PersonID()))
            continue;
        seen.insert(row->PersonID());
        names.append(row->XM());
    }
    const QString text = names.mid(0, shown).join(QStringLiteral("、"));
    return names.size() > shown ? text + QStringLiteral("等%1人").arg(names.size()) : text;
}
