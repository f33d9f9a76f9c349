// Draws the import templates of comprehensive income: for each group of items a workbook with the columns that it
// takes.
//   wagetemplates <styles.txt> <columns.xml> <folder>

#include "frame/Error.h"
#include "platform/spreadsheet/tools/TemplateText.h"
#include "withholding/items/TaxItemGroup.h"

#include <QDir>
#include <QFile>
#include <QXmlStreamReader>

#include <cstdio>

namespace {

// Arguments come in the local encoding, the content of the files is UTF-8. A file that does not
// open throws with its name and the reason, which main prints.
QString ReadText(const char *fileName)
{
    QFile file(QString::fromLocal8Bit(fileName));
    if (!file.open(QIODevice::ReadOnly))
        throw Error(file.fileName() + QStringLiteral(": ") + file.errorString());
    return QString::fromUtf8(file.readAll());
}

// Letters of a column counted from 0. There is no letter for zero, hence the - 1: 25 gives Z, 26
// gives 26 / 26 - 1 = 0 and so AA, 701 gives ZZ, 702 gives AAA.
QString ColumnLetters(int column)
{
    return column < 26 ? QString(QChar('A' + column)) : ColumnLetters(column / 26 - 1) + QChar('A' + column % 26);
}

QString TemplateOf(const TaxItemGroup &group, const QString &columns)
{
    // These four grow together, one piece for each column taken; a piece left out would shift the
    // columns after it. count numbers the columns taken, not those of the XML, so it matches the
    // sheet.
    QString widths, headings, cells, choices;
    int count = 0;
    QXmlStreamReader xml(columns);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"Column")
            continue;
        const auto value = [&](const char *name) { return xml.attributes().value(QLatin1StringView(name)).toString(); };
        if (value("IsImport") != u"1" || !group.Imports(value("PropName"), value("FieldName").isEmpty()))
            continue;
        const bool isAmount = value("ColumnType") == u"2";
        widths += isAmount ? QStringLiteral(" 18:amount") : QStringLiteral(" 18:text"); // however long the list gets
        // The part after the last dot of PropName is what the caption is looked up by; without a
        // dot it is the whole name.
        headings += (value("IsMust") == u"1" ? QStringLiteral(" | *") : QStringLiteral(" | {head}"))
            + group.CaptionOf(value("PropName").section(u'.', -1), value("Caption"));
        cells += isAmount ? QStringLiteral(" | {amount}") : QStringLiteral(" | {text}");
        // The third column taken has count 2 and gets "choices C2:C10000"; row 1 holds the
        // headings.
        if (value("ColumnType") == u"11")
            choices += QStringLiteral("choices %1:%2 是,否\n")
                           .arg(ColumnLetters(count) + u'2', ColumnLetters(count) + QStringLiteral("10000"));
        ++count;
    }
    // The reader also reports its end on broken XML. Without this check a template with too few
    // columns would be saved.
    if (xml.hasError())
        throw Error(xml.errorString());
    // One call of arg with all the texts replaces the markers in a single pass, so a percent sign
    // in a caption does no harm.
    return QStringLiteral("sheet %1\ncolumns%2\nfreeze 1\nmust 24%3\ntext x20%4 |\n%5")
        .arg(QString::fromUtf8(group.name), widths, headings, cells, choices);
}

} // namespace

int main(int count, char **arguments)
{
    try {
        if (count != 4)
            throw Error(QStringLiteral("wagetemplates <styles.txt> <columns.xml> <folder>"));
        const QString styles = ReadText(arguments[1]);
        const QString columns = ReadText(arguments[2]);
        const QDir folder(QString::fromLocal8Bit(arguments[3]));
        folder.mkpath(QStringLiteral("."));
        for (const TaxItemGroup *group : TaxItemGroups::All()) {
            TemplateText text;
            // The styles come first: the text of the group uses names such as amount and {head}
            // without defining them. A new TemplateText for each group starts empty.
            text.Read(styles);
            text.Read(TemplateOf(*group, columns));
            text.Result().Save(folder.filePath(QString::fromUtf8(group->name) + QStringLiteral(".xls")));
        }
        return 0;
    } catch (const std::exception &exception) {
        std::fprintf(stderr, "%s\n", exception.what());
        return 1;
    }
}
