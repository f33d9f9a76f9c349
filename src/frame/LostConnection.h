#pragma once

#include <QString>

// What every request says when the tax authority could not be reached. Windows that show it offer the network settings,
// and lists of results name it once.
inline const QString LostConnection = QStringLiteral("没有连接到税务局，请检查网络后重试。");

inline bool IsLostConnection(const QString &text)
{
    return text.contains(LostConnection);
}

// What it says when the user has clicked 取消 instead of waiting for the answer.
inline const QString GivenUp = QStringLiteral("已取消等待税务局的答复。");

inline bool IsUnanswered(const QString &text)
{
    return IsLostConnection(text) || text.contains(GivenUp);
}
