/*
 * Reads and writes whole text files and words the reason when a write fails. Writing goes through
 * SaveFile, so the old file stays until the commit; WriteFault looks at the folder, the disk and
 * the permissions afterwards, not at the error that the file reports.
 */
#include "TextFiles.h"

#include "Gbk.h"
#include "SaveFile.h"

#include <QDir>
#include <QFile>
#include <QStorageInfo>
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
    // An empty file must not give a null text, which tells the caller that the file couldn't be
    // opened.
    return text.isNull() ? QStringLiteral("") : text;
}

bool WriteTextFile(const QString &fileName, const QString &text, QString *error)
{
    SaveFile file(fileName);
    const bool written = file.open(QIODevice::WriteOnly | QIODevice::Text)
        && file.write("\xEF\xBB\xBF" + text.toUtf8()) >= 0 && file.commit();
    if (error)
        *error = written ? QString() : WriteFault(file);
    return written;
}

QString WriteFault(const QFileDevice &file)
{
    return WriteFault(file.fileName());
}

QString WriteFault(const QString &fileName)
{
    constexpr qint64 little = 1 << 20;
    const QFileInfo file(fileName), folder(file.absolutePath());
    const QString path = QDir::toNativeSeparators(folder.filePath());
    const QStorageInfo disk(path);
    // Comes first, because a missing folder would also fail the check for permission below.
    if (!folder.isDir())
        return QStringLiteral("文件夹【%1】不存在。").arg(path);
    if (disk.isReadOnly())
        return QStringLiteral("【%1】所在的磁盘是只读的。").arg(path);
    if (disk.isValid() && disk.bytesAvailable() < little)
        return QStringLiteral("磁盘空间不足，请清理磁盘后重试。");
    if (!folder.isWritable() || (file.exists() && !file.isWritable()))
        return QStringLiteral("没有权限写入【%1】。").arg(path);
    return QStringLiteral("文件【%1】无法写入，可能正被其他程序使用。").arg(file.fileName());
}

QString FileNamePart(QString text)
{
    for (QChar &character : text) {
        // Control characters such as tabs and line breaks lie below the blank and are replaced as
        // well.
        if (character < QLatin1Char(' ') || QStringLiteral("\\/:*?\"<>|").contains(character))
            character = QLatin1Char('_');
    }
    return text;
}
