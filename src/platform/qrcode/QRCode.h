#pragma once

#include <QImage>

// The code of a text in black on white, with a quiet edge; null when there is none.
QImage QRCode(const QString &text);
