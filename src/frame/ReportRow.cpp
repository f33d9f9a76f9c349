#include "ReportRow.h"

#include <QXmlStreamReader>

const QString &ReportRow::Text(const char *element) const
{
    static const QString none;
    for (size_t index = 0; index < members.size(); ++index) {
        if (QLatin1StringView(members[index].element) == QLatin1StringView(element))
            return values[index];
    }
    return none;
}

Money ReportRow::Amount(const char *element) const
{
    return Money::FromDouble(Text(element).toDouble());
}

bool ReportRow::IsSummary() const
{
    return Text("sfmxsb") == u"0";
}

void ReadReportRow(QXmlStreamReader &xml, ReportMember::Part part, ReportRow &row)
{
    row.members = ReportMembers(part);
    row.values.assign(row.members.size(), {});
    const size_t count = row.members.size();
    size_t next = 0; // the elements mostly come in the order of the table
    while (xml.readNextStartElement()) {
        size_t tried = 0;
        for (; tried < count && xml.name() != QLatin1StringView(row.members[next].element); ++tried)
            next = (next + 1) % count;
        if (tried == count) {
            xml.skipCurrentElement();
            continue;
        }
        row.values[next] = xml.readElementText();
        if (row.values[next].isNull())
            row.values[next] = QLatin1StringView("");
        next = (next + 1) % count;
    }
}
