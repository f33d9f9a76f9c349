#pragma once

#include <QString>

// Parameter texts: pairs NAME=value; in any order. A name counts at the start of the text, behind a ";"
// and behind a blank or line break.
namespace Base {

int PosEx(const QString &part, const QString &text, int offset);
void SetValue(QString &params, const QString &name, const QString &value);
QString GetValue(const QString &params, const QString &name);
bool HasValue(const QString &params, const QString &name);
void DeleteValue(QString &params, const QString &name);

} // namespace Base
