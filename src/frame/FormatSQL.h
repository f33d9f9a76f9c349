#pragma once

#include <QString>
#include <QVariant>

// The one way to put values into an SQL text: FormatSQL("XM=%q AND NSRZT=%d", {name, 1}).
// The placeholder, in either letter case, writes its text as an SQL literal; %s, %d and %.2f write
// theirs as they are, for names of tables, numbers and pieces of SQL.
QString FormatSQL(const QString &format, const QVariantList &arguments,
                  const QString &placeholder = QStringLiteral("%q"));

// The text as an SQL literal.
QString QuoteSQL(const QString &text);
