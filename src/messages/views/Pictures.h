#pragma once

#include <QByteArray>
#include <QString>

class QIODevice;

// Makes pictures small enough to send.
class TCompressImageFileMgr {
public:
    // Gives what to send of a file, and under which name: small ones as they are, others as a JPEG. True when it was
    // made smaller; without bytes the file is no picture.
    bool CompressImageFile(const QString &fileName, QByteArray &bytes, QString &name) const;

    // The long side becomes 1920 pixels.
    static bool GetNewSize(int width, int height, int &newHeight, int &newWidth);

private:
    static bool Compress(QIODevice &source, QIODevice &target);
};
