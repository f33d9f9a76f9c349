#pragma once

#include <QByteArray>
#include <QJsonObject>

class QIODevice;
struct IProgressView;

// The rows of a report that fit the condition, as the detail view wants them: {"data":[...]}, the last row first.
// Raises Refusal for a report of another company or form.
QByteArray ReadDetails(QIODevice &report, const QJsonObject &condition, IProgressView *progress);
