#pragma once

#include <QImage>

// The code of a text in black on white, with a quiet edge and dots of so many pixels; null when there is none.
QImage QRCode(const QString &text, int dot = 5);
