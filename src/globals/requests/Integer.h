#pragma once

#include <QString>

inline int ToInteger(const QString &text, int fallback)
{
    bool valid = false;
    const int value = text.toInt(&valid);
    return valid ? value : fallback;
}
