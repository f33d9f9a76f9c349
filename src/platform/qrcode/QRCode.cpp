#include "QRCode.h"

#include <memory>

#include <qrencode.h>

QImage QRCode(const QString &text, int dot)
{
    static constexpr int quietZone = 2;
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
        text.isEmpty() ? nullptr : QRcode_encodeString8bit(text.toUtf8().constData(), 0, QR_ECLEVEL_M), QRcode_free);
    if (!code)
        return {};
    QImage picture(code->width + 2 * quietZone, code->width + 2 * quietZone, QImage::Format_RGB32);
    picture.fill(Qt::white);
    for (int index = 0; index < code->width * code->width; ++index) {
        if (code->data[index] & 1)
            picture.setPixel(quietZone + index % code->width, quietZone + index / code->width, 0);
    }
    return picture.scaled(picture.size() * dot);
}
