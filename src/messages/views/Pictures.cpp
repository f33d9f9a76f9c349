/*
 * Prepares a picture file for sending. CompressImageFile checks that the file can be read as a
 * picture, hands a small one over unchanged and passes a larger one to Compress, which scales it
 * to the size from GetNewSize and writes a JPEG. A result of false also covers small pictures, so
 * callers have to look at the bytes and the name to notice a failure.
 */
#include "Pictures.h"

#include "frame/Guarded.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>

static constexpr qint64 LargestAsItIs = 1536 * 1024;

bool TCompressImageFileMgr::CompressImageFile(const QString &fileName, QByteArray &bytes, QString &name) const
{
    bytes.clear();
    name.clear();
    return Guarded("TCompressImageFileMgr.CompressImageFile", nullptr, false, [&] {
        QFile file(fileName);
        if (!file.open(QIODevice::ReadOnly))
            throw Error(file.errorString());
        const bool isPicture = QImageReader(&file).canRead();
        // The check may have moved the position, and both ways of reading below need the file from
        // its start.
        file.seek(0);
        if (!isPicture)
            return false;
        const QFileInfo info(fileName);
        if (file.size() <= LargestAsItIs) {
            bytes = file.readAll();
            name = info.fileName();
            return false;
        }
        QBuffer smaller(&bytes);
        if (!smaller.open(QIODevice::WriteOnly) || !Compress(file, smaller)) {
            // The buffer writes straight into the caller's array, so a half-written JPEG has to be
            // cleared.
            bytes.clear();
            return false;
        }
        name = info.completeBaseName() + QStringLiteral(".jpg");
        return true;
    });
}

bool TCompressImageFileMgr::GetNewSize(int width, int height, int &newHeight, int &newWidth)
{
    constexpr int longSide = 1920;
    if (width <= 0 || height <= 0)
        return false;
    // Keeps the proportions: 4000 x 3000 becomes 1920 x 1440. The lower bound of 1 matters for
    // very narrow pictures, as 10000 x 1 would round to a height of 0.
    const auto other = [](int side, int by) {
        return std::max(1, static_cast<int>(std::nearbyint(static_cast<double>(longSide) / by * side)));
    };
    newWidth = height < width ? longSide : other(width, height);
    newHeight = height < width ? other(height, width) : longSide;
    return true;
}

bool TCompressImageFileMgr::Compress(QIODevice &source, QIODevice &target)
{
    constexpr int quality = 80;
    constexpr int mostMegabytes = 1024; // of a photo in memory
    QImageReader reader(&source);
    reader.setAutoTransform(true); // a JPEG without its notes would lie on its side
    reader.setAllocationLimit(mostMegabytes);
    int width = 0, height = 0;
    // The height comes before the width in the results. A size the reader cannot tell is not
    // positive and ends here.
    if (!GetNewSize(reader.size().width(), reader.size().height(), height, width))
        return false;
    reader.setScaledSize({width, height});
    const QImage picture = reader.read();
    if (picture.isNull())
        throw Error(reader.errorString());
    // JPEG has no transparency, so the picture is laid on white. Its own size is used because
    // turning may have swapped width and height.
    QImage opaque(picture.size(), QImage::Format_RGB32);
    opaque.fill(Qt::white);
    // The painter is a temporary and has finished before the writer reads the image.
    QPainter(&opaque).drawImage(0, 0, picture);
    QImageWriter writer(&target, "jpeg");
    writer.setQuality(quality);
    return writer.write(opaque);
}
