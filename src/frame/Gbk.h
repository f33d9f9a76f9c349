#pragma once

#include <QByteArray>
#include <QString>

// The one border to GBK, for files and byte-limited texts that ask for it. Characters that GBK lacks
// are kept in the four-byte form of GB 18030, its extension.
QByteArray ToGbk(const QString &text);
QString FromGbk(const QByteArray &bytes);
