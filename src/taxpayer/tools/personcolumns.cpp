// Writes what ships of the register's columns: the layouts of its two lists and the text of the import template.
//   personcolumns <folder>

#include "taxpayer/manager/NsrSheetColumns.h"

#include <QDir>
#include <QFile>

#include <cstdio>

static int ColumnType(NsrKind kind)
{
    switch (kind) {
    case NsrKind::Date:
        return 6;
    case NsrKind::YesNo:
        return 11;
    case NsrKind::Number:
        return 3;
    default:
        return 0;
    }
}

static QString Layout(char NsrSheetColumn::*list)
{
    QString text = QStringLiteral("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<Columns>\n");
    for (const NsrSheetColumn &column : NsrSheetColumns) {
        const bool isMust = column.use == NsrSheetColumn::Must;
        text +=
            QStringLiteral("  <Column Caption=\"%1\" PropName=\"%2\" FieldName=\"%2\" ColumnType=\"%3\" Width=\"%4\" ")
                .arg(QString::fromUtf8(column.caption), QLatin1String(column.name))
                .arg(ColumnType(column.kind))
                .arg(column.width);
        text +=
            QStringLiteral("Visible=\"%1\" IsExport=\"%2\" IsImport=\"%3\" IsMust=\"%4\" Enable=\"%5\" Fix=\"%6\"/>\n")
                .arg(column.*list == 'S')
                .arg(column.*list != '-')
                .arg(column.use != NsrSheetColumn::Told)
                .arg(isMust)
                .arg(!isMust) // always there, so that no sheet can lose it
                .arg(&column < &NsrSheetColumns[2]); // who it is stays in sight
    }
    return text + QStringLiteral("</Columns>\n");
}

static QString ColumnLetters(int column)
{
    return column < 26 ? QString(QChar('A' + column)) : ColumnLetters(column / 26 - 1) + QChar('A' + column % 26);
}

static QString Template()
{
    const QString lines = QStringLiteral("10000");
    QString widths, heads, choices;
    int count = 0;
    for (const NsrSheetColumn &column : NsrSheetColumns) {
        if (column.use == NsrSheetColumn::Told)
            continue;
        const bool isMust = column.use == NsrSheetColumn::Must;
        // As text, or a sheet would cut documents and accounts.
        widths += QStringLiteral(" %1:text").arg(column.width / 7);
        heads += QStringLiteral(" | %1%2").arg(isMust ? QStringLiteral("{must}*") : QString(),
                                               QString::fromUtf8(column.caption));
        const char *words = column.kind == NsrKind::YesNo ? "是,否" : nullptr;
        if (std::string_view(column.name) == "XB")
            words = "男,女";
        else if (std::string_view(column.name) == "NSRZT")
            words = "正常,非正常";
        if (words)
            choices += QStringLiteral("choices %1:%2 %3\n")
                           .arg(ColumnLetters(count) + u'2', ColumnLetters(count) + lines, QString::fromUtf8(words));
        ++count;
    }
    return QStringLiteral("sheet 人员信息\ncolumns%1\nfreeze 1 2\nhead 22%2\n%3").arg(widths, heads, choices);
}

static bool Write(const QDir &folder, const QString &name, const QString &text)
{
    QFile file(folder.filePath(name));
    if (file.open(QIODevice::WriteOnly) && file.write(text.toUtf8()) >= 0 && file.flush())
        return true;
    std::fprintf(stderr, "%s: %s\n", qPrintable(file.fileName()), qPrintable(file.errorString()));
    return false;
}

int main(int count, char **arguments)
{
    if (count != 2) {
        std::fprintf(stderr, "personcolumns <folder>\n");
        return 1;
    }
    const QDir folder(QString::fromLocal8Bit(arguments[1]));
    const bool isWritten = Write(folder, QStringLiteral("NSRJCXXB_ZGJ.xml"), Layout(&NsrSheetColumn::domestic))
        && Write(folder, QStringLiteral("NSRJCXXB_WJR.xml"), Layout(&NsrSheetColumn::foreign))
        && Write(folder, QStringLiteral("template.txt"), Template());
    return isWritten ? 0 : 1;
}
