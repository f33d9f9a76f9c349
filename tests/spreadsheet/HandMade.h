#pragma once

#include <QByteArrayList>
#include <QString>

// Writes an .xlsx file with the given sheets ("<sheetData>..."), for what office programs would not write.
// Each part goes through the encoder on its way, so that it can be in another encoding.
void WriteByHand(const QString &path, const QByteArrayList &sheets, const QByteArray &texts = {},
                 const char *encoding = "UTF-8");
