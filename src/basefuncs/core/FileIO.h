#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

class QSaveFile;

namespace Base {

std::optional<QByteArray> ReadFile(const QString &path);

// Makes missing folders and replaces a read-only file; the old content stays until all is written.
bool OpenTarget(QSaveFile &file);
bool WriteFile(const QString &path, const QByteArray &bytes);

} // namespace Base
