#pragma once

#include <QString>

struct IXsxzMxItem;

// The dialogs of the messages by their types. The details are a message's YWKZZD, the id its own; all are modal.

void ShowMessageInfo(const QString &title, const QString &content, const QString &sendTime, const QString &subtitle,
                     int countdown); // seconds until the window can be closed

void ShowDisputeInfo(const QString &caption, const QString &sendTime, const QString &details, qint64 id);
// With the id -1 the appeal is only looked at.
void ShowYyssFxView(const QString &caption, const QString &sendTime, const QString &details, qint64 id);

// True when the warning was there to read.
bool ShowFXTSInfo(const QString &details, const QString &caption, const QString &sendTime, bool confirmNote);
bool ShowRiskInfoFunc(const QString &params); // from the home page: marks the message read itself

void ShowXsxzView(const QString &caption, const QString &sendTime, const QString &details, const QString &content,
                  qint64 id, bool firstRead);
bool ShowXsxzMxView(IXsxzMxItem *detail); // whether something was sent

void ShowQysdshcView(const QString &caption, const QString &sendTime, const QString &details, const QString &content,
                     qint64 id);
void ShowQysdshcXsxzView(const QString &caption, const QString &sendTime, const QString &details,
                         const QString &content, qint64 id);
