#pragma once

#include <QString>

// Texts of named values, "name=value" separated by ";", as host and module pass them. Names match in any letter
// case; "=" and ";" within a value are written as "&eq%" and "&lim%".
QString EscapeParamValue(QString text);
QString UnescapeParamValue(QString text);

QString GetParamText(const QString &text, const QString &name); // of the first pair with a value
// A new pair goes to the end; an empty value removes one that is there.
QString SetParamText(const QString &text, const QString &name, const QString &value);
// For texts without a ";" at their end: empty values stay, and names are escaped as well.
QString SetParamTextInPlace(const QString &text, const QString &name, const QString &value);
