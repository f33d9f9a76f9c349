#include "TextFiles.h"

#include "frame/Gbk.h"

#include <QFile>
#include <QSaveFile>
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

bool WriteTextFile(const QString &fileName, const QString &text)
{
    QSaveFile file(fileName);
    return file.open(QIODevice::WriteOnly | QIODevice::Text) && file.write("\xEF\xBB\xBF" + text.toUtf8()) >= 0
        && file.commit();
}
