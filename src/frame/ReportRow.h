#pragma once

#include "interfaces/frame/Money.h"
#include "interfaces/query/ReportMembers.h"

#include <QString>

#include <vector>

class QXmlStreamReader;

// A row or the head of a declaration's report, element by element. An element that the report lacks is a null text, an
// empty one isn't.
struct ReportRow {
    std::span<const ReportMember> members;
    std::vector<QString> values; // of the members

    const QString &Text(const char *element) const;
    Money Amount(const char *element) const; // 0 when there is none
    bool IsSummary() const; // of persons who are declared together
};

// Reads what lies below the element that has just begun. A row that is used again takes less time.
void ReadReportRow(QXmlStreamReader &xml, ReportMember::Part part, ReportRow &row);
