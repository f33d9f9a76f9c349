#pragma once

#include "Store.h"

#include <QList>

// What persons and the office make of a declaration: appeals, questions, warnings, and the messages that go with them.

// A message to the company at its next look.
void Notify(Store &store, const QString &company, const char *type, const QString &title, const QString &text,
            const QJsonObject &details);

QString NoticeKey(qint64 number); // under which a message is kept

// The reminder to pay names what is due when the company looks. False for one that has nothing to say any more.
bool Update(Store &store, const QString &company, QJsonObject &notice);

struct DeclaredRow {
    QString archive; // empty for a group
    QString remark; // 申诉, 任职申诉 or 撤销申诉 lets the row's person act
    bool isWageAfterLeaving = false;
};
// After a declaration was accepted. Rows that nobody would react to needn't be given.
void ReactTo(Store &store, const QJsonObject &declaration, const QList<DeclaredRow> &rows, bool owesTax);
bool LeftBefore(const QJsonObject &person, const QString &month); // of "2026-01-01"
