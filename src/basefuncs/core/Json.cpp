#include "Json.h"

#include "Texts.h"

#include "frame/Error.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace Base {

namespace {

QString Quoted(const QString &text)
{
    const QByteArray array = QJsonDocument(QJsonArray{text}).toJson(QJsonDocument::Compact);
    return QString::fromUtf8(array.sliced(1, array.size() - 2));
}

} // namespace

QString MakeJsonItem(const QString &name, const QString &value, int kind)
{
    static const char *const frames[][2] = {{"{", "}"}, {"{", ","}, {"", ","}, {"", "}"}};
    if (kind < 0 || kind >= static_cast<int>(std::size(frames)))
        return {};
    return QLatin1String(frames[kind][0]) + name + u':' + value + QLatin1String(frames[kind][1]);
}

QString MakeJsonPair(const QString &name, const QString &value, int kind)
{
    return MakeJsonItem(Quoted(name), Quoted(value), kind);
}

QString GetJsonStr(const QJsonObject &object, const QString &name)
{
    const QJsonValue value = object.value(name);
    if (value.isObject() || value.isArray()) {
        const QJsonDocument document =
            value.isObject() ? QJsonDocument(value.toObject()) : QJsonDocument(value.toArray());
        return QString::fromUtf8(document.toJson(QJsonDocument::Compact));
    }
    const QString text = value.toVariant().toString();
    return text == QLatin1String("null") ? QString() : text;
}

QString URLEncode(const QString &text)
{
    QString result;
    for (qsizetype i = 0; i < text.size();) {
        if (text[i].unicode() <= 0x80) {
            result += text[i++];
            continue;
        }
        const qsizetype start = i;
        while (i < text.size() && text[i].unicode() > 0x80)
            ++i;
        for (const char byte : text.sliced(start, i - start).toUtf8())
            result += u'%' + QString::number(static_cast<uchar>(byte), 16);
    }
    return result;
}

QString URLDecode(const QString &text)
{
    QByteArray bytes;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c == u'+') {
            bytes += ' ';
        } else if (c != u'%') {
            bytes += c.unicode() > 0xFF ? text.mid(i, c.isHighSurrogate() ? 2 : 1).toUtf8()
                                        : QByteArray(1, static_cast<char>(c.unicode()));
            i += c.isHighSurrogate();
        } else if (i + 1 < text.size() && text[i + 1] == u'%') {
            bytes += '%';
            ++i;
        } else if (i + 2 >= text.size()) {
            throw ConvertError(
                QStringLiteral("Error decoding URL style (%XX) encoded string at position %1").arg(i + 2));
        } else {
            bool read = false;
            const uint code = QStringView(text).sliced(i + 1, 2).toUInt(&read, 16);
            if (!read || !IsAsciiAlnum(text[i + 1]) || !IsAsciiAlnum(text[i + 2]))
                throw ConvertError(QStringLiteral("Invalid URL encoded character (%1) at position %2")
                                       .arg(text.sliced(i, 3), QString::number(i + 1)));
            bytes += static_cast<char>(code);
            i += 2;
        }
    }
    return QString::fromUtf8(bytes);
}

QString ToNumericEntities(const QString &text)
{
    QString result;
    for (const QChar c : text)
        result += QStringLiteral("&#%1;").arg(uint(c.unicode()));
    return result;
}

} // namespace Base
