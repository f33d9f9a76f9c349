#pragma once

#include <QFileInfo>
#include <QSaveFile>

// A file that takes the place of the old one only when all of it is written. The base class notices a full
// disk while it writes, but not when the last piece goes out with the commit.
class SaveFile final : public QSaveFile {
public:
    using QSaveFile::QSaveFile;

    bool commit() { return flush() && QSaveFile::commit(); }
};

// Why a file couldn't be written, in the user's words.
QString WriteFault(const QFileDevice &file);
QString WriteFault(const QString &fileName);

// A certificate. Never replaces an older one: the names are counted up. Gives why it couldn't be written, or nothing.
inline QString SaveNumbered(const QString &folder, const QString &name, const QByteArray &image)
{
    QString fileName;
    for (int number = 1; fileName.isEmpty() || QFileInfo::exists(fileName); ++number)
        fileName = folder + QStringLiteral("%1_【%2】.png").arg(name).arg(number);
    SaveFile file(fileName);
    if (file.open(QIODevice::WriteOnly) && file.write(image) == image.size() && file.commit())
        return {};
    return QStringLiteral("写文件失败，失败原因：%1").arg(WriteFault(file));
}
