#include "HandMade.h"

#include "platform/spreadsheet/workbook/Package.h"

#include <QStringConverter>

void WriteByHand(const QString &path, const QByteArrayList &sheets, const QByteArray &texts, const char *encoding)
{
    const auto encoded = [&](const QByteArray &xml) {
        if (qstrcmp(encoding, "UTF-8") == 0)
            return xml;
        const QString text = "<?xml version=\"1.0\" encoding=\"" + QString::fromLatin1(encoding) + "\"?>" + xml;
        return QByteArray(QStringEncoder(encoding, QStringConverter::Flag::WriteBom).encode(text));
    };
    const auto link = [](const QByteArray &id, const char *type, const QByteArray &target) {
        return "<Relationship Id=\"" + id + "\" Type=\"x/" + type + "\" Target=\"" + target + "\"/>";
    };
    QByteArray links = link("texts", "sharedStrings", "texts.xml");
    QByteArray list;
    Book::PackageWriter package(path);
    for (qsizetype i = 0; i < sheets.size(); ++i) {
        const QByteArray id = QByteArray::number(i);
        links += link(id, "worksheet", "sheet" + id + ".xml");
        list += "<sheet name=\"s" + id + "\" r:id=\"" + id + "\"/>";
        package.Add(("xl/sheet" + id + ".xml").constData(), encoded("<worksheet>" + sheets[i] + "</worksheet>"));
    }
    package.Add("_rels/.rels", "<Relationships>" + link("a", "officeDocument", "xl/workbook.xml") + "</Relationships>");
    package.Add("xl/_rels/workbook.xml.rels", "<Relationships>" + links + "</Relationships>");
    package.Add("xl/workbook.xml", encoded("<workbook><sheets>" + list + "</sheets></workbook>"));
    package.Add("xl/texts.xml", encoded("<sst>" + texts + "</sst>"));
    package.Close();
}
