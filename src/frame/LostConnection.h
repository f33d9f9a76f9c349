#pragma once

#include <QString>

// What every request says when the tax authority could not be reached. Windows that show it offer the network settings,
// and lists of results name it once.
inline const QString LostConnection = QStringLiteral("没有连接到税务局，请检查网络后重试。");

inline bool IsLostConnection(const QString &text)
{
    return text.contains(LostConnection);
}
