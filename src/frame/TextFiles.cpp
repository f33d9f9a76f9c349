#include "TextFiles.h"

#include "Gbk.h"
#include "SaveFile.h"

#include <QFile>
#include <QStringDecoder>

QString ReadTextFile(const QString &fileName)
{
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const QByteArray bytes = file.readAll();
    QStringDecoder utf8(QStringDecoder::Utf8);
    QString text = utf8.decode(bytes);
    if (utf8.hasError())
        text = FromGbk(bytes);
    return text.isNull() ? QStringLiteral("") : text;
}

bool WriteTextFile(const QString &fileName, const QString &text, QString *error)
{
    SaveFile file(fileName);
    const bool written = file.open(QIODevice::WriteOnly | QIODevice::Text)
        && file.write("\xEF\xBB\xBF" + text.toUtf8()) >= 0 && file.commit();
    if (error)
        *error = file.errorString();
    return written;
}

QString FileNamePart(QString text)
{
    for (QChar &character : text) {
        if (character < QLatin1Char(' ') || QStringLiteral("\\/:*?\"<>|").contains(character))
            character = QLatin1Char('_');
    }
    return text;
}
