/*
 * Reads the reports behind declarations and turns their rows into JSON. The ywlxDm of a
 * declaration leads to its kind and the kind to a layout, which names the row element and its
 * members. ReadReportRows goes through a whole report, whereas RowsOfPerson searches the bytes for
 * archive numbers and parses only the rows around them. AnswerOf then writes a row by the form of
 * each member.
 */
#include "Reports.h"

#include "Services.h"

#include <QByteArrayMatcher>
#include <QDateTime>
#include <QXmlStreamReader>

static const ReportLayout *LayoutOf(QLatin1StringView kind)
{
    // Every kind in ReportKinds.def needs a layout, since a failed search gives the end of the
    // table and not null.
    return std::ranges::find_if(ReportLayouts, [&](const ReportLayout &layout) { return kind == layout.kind; });
}

const ReportKind *FindReportKind(const QString &report)
{
    using View = QLatin1StringView;
    // Built once, at the first call, so the pointers handed out stay valid until the program ends.
    static const ReportKind kinds[] = {
#define REPORT_KIND(kind, form, report, name, income, table)                                                           \
    {View(#kind), View(#form), View(#report), QStringLiteral(name), LayoutOf(View(#kind))},
#include "interfaces/income/ReportKinds.def"
#undef REPORT_KIND
    };
    const auto found = std::ranges::find_if(kinds, [&](const ReportKind &kind) { return kind.report == report; });
    return found == std::end(kinds) ? nullptr : found;
}

bool Holds(const QJsonObject &declaration)
{
    // A missing "delays" reads as 0 and counts as no delay.
    return declaration["state"] == QStringLiteral("valid") && declaration["delays"].toInt() == 0;
}

static const ReportLayout &LayoutOfDeclaration(const QJsonObject &declaration)
{
    const ReportKind *const kind = FindReportKind(declaration["ywlxDm"].toString());
    // The kind has to be known before its layout is used, so an unknown one is refused here for
    // both readers.
    if (!kind)
        throw Refusal(QStringLiteral("未查询到该申报记录。"));
    return *kind->layout;
}

void ReadReportRows(Store &store, const QJsonObject &declaration, const std::function<void(const ReportRow &row)> &take,
                    ReportRow *head)
{
    const ReportLayout &layout = LayoutOfDeclaration(declaration);
    QXmlStreamReader xml(MainReport(store, declaration));
    // One row serves for the whole report; whoever takes it must copy what should outlast the
    // call.
    ReportRow row;
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement)
            continue;
        if (xml.name() == QLatin1StringView(layout.row)) {
            ReadReportRow(xml, layout.rows, row);
            // The head is recognised by the end of its name in any case of letters, and read only
            // if the caller wants it.
            take(row);
        } else if (head && xml.name().endsWith(u"head", Qt::CaseInsensitive)) {
            ReadReportRow(xml, layout.head, *head);
        }
    }
}

QList<ReportRow> RowsOfPerson(Store &store, const QJsonObject &declaration, const QStringList &archives)
{
    const ReportLayout &layout = LayoutOfDeclaration(declaration);
    const QByteArray report = MainReport(store, declaration);
    // Matched byte for byte, so a row is found only if its start tag has no attributes.
    const QByteArray start = '<' + QByteArray(layout.row) + '>', end = "</" + QByteArray(layout.row) + '>';
    // Keyed by where a row begins, which returns the rows in the order of the report, whatever the
    // order of the archives, and holds a row only once.
    QMap<qsizetype, ReportRow> rows; // by place
    for (const QString &archive : archives) {
        if (archive.isEmpty())
            continue; // groups have none either
        // The tags belong to the pattern, so that 12 doesn't match inside 123.
        const QByteArrayMatcher number("<zrrdah>" + archive.toUtf8() + "</zrrdah>");
        for (qsizetype place = number.indexIn(report); place >= 0; place = number.indexIn(report, place + 1)) {
            // Looks back from the number to the start of its row and forward to its end, which
            // cuts out just that element.
            const qsizetype first = report.lastIndexOf(start, place), last = report.indexOf(end, place);
            if (first < 0 || last < 0)
                continue;
            QXmlStreamReader xml(report.mid(first, last + end.size() - first));
            xml.readNextStartElement();
            ReadReportRow(xml, layout.rows, rows[first]);
        }
    }
    return rows.values();
}

static QJsonValue Milliseconds(const QString &day)
{
    // Only the day counts, so "2024-03-01 10:30:00" and "2024-03-01" both give local midnight of
    // that day.
    return QDate::fromString(day.left(10), Qt::ISODate).startOfDay().toMSecsSinceEpoch();
}

QJsonObject AnswerOf(const ReportRow &row)
{
    QJsonObject answer;
    // Members and values run in parallel, and the same index belongs to both.
    for (size_t index = 0; index < row.members.size(); ++index) {
        const ReportMember &member = row.members[index];
        const QString &text = row.values[index];
        const QLatin1StringView name(member.source);
        switch (member.form) {
        case ReportMember::Text:
        case ReportMember::Name:
        case ReportMember::Integer:
        case ReportMember::Price:
            if (!text.isEmpty())
                answer[name] = text;
            break;
        case ReportMember::Amount: // without the many that are nothing an answer stays small
            if (const Money amount = Money::FromDouble(text.toDouble()); !amount.IsZero())
                answer[name] = amount.ToText();
            break;
        case ReportMember::Rate: // what isn't said to be taxed in part is taxed as a whole
            if (!text.isEmpty())
                answer[name] = text;
            else if (name == "jjbl")
                answer[name] = "1";
            break;
        case ReportMember::Date:
            if (!text.isEmpty())
                answer[name] = Milliseconds(text);
            break;
        default: // what the client knows itself
            break;
        }
    }
    // Comes after the loop so that it replaces any name the row itself has given.
    if (row.IsSummary())
        answer["nsrxm"] = QStringLiteral("汇总申报");
    return answer;
}
