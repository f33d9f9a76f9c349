#include "XmlEntries.h"

#include "frame/Error.h"

#include <QXmlStreamReader>

QByteArray ChangeXmlEntries(const QByteArray &document, const std::function<void(int, QXmlStreamAttributes &)> &change)
{
    QByteArray result;
    QXmlStreamReader xml(document);
    QXmlStreamWriter writer(&result);
    int depth = 0;
    int index = 0;
    while (!xml.atEnd()) {
        xml.readNext();
        const bool entry = xml.isStartElement() && ++depth == 2;
        if (xml.isEndElement())
            --depth;
        if (entry) {
            QXmlStreamAttributes attributes = xml.attributes();
            change(index++, attributes);
            writer.writeStartElement(xml.name().toString());
            writer.writeAttributes(attributes);
        } else if (!xml.hasError()) {
            writer.writeCurrentToken(xml);
        }
    }
    if (xml.hasError())
        throw Error(xml.errorString());
    return result;
}

void SetXmlAttribute(QXmlStreamAttributes &attributes, const QString &name, const QString &value)
{
    const auto place = std::find_if(attributes.begin(), attributes.end(),
                                    [&](const QXmlStreamAttribute &attribute) { return attribute.name() == name; });
    if (place == attributes.end())
        attributes.append(name, value);
    else
        *place = QXmlStreamAttribute(name, value);
}
