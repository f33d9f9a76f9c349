#pragma once

#include "Error.h"

#include <QJsonArray>
#include <QJsonObject>

struct INetInfo;
struct IProgressView;

// A request that failed, with the authority's code when it came from there. One without an answer may have been
// served all the same.
class AskError : public Error {
public:
    AskError(const QString &code, const QString &message, bool mayHaveArrived = false)
        : Error(message), code(code), mayHaveArrived(mayHaveArrived)
    { }

    const QString code;
    const bool mayHaveArrived;
};

inline const QString UnreadableAnswer = QStringLiteral("税务局返回的数据无法读取，请稍后重试。");

// Whether a request was refused for an old login only. It has not been looked at, so it may be sent again.
inline bool IsLoginExpired(const QString &code)
{
    return code == u"19008" || code == u"19009";
}

// Whether an exchange that failed may have been served all the same, so that its outcome is open.
bool MayHaveArrived(const INetInfo &exchange);

// Asks the tax authority and gives the "data" of its answer; raises an AskError with a text for the user.
// The parameters are those of INetInfo::Params, such as "IgnoreToken=true;".
QJsonValue Ask(const char *code, const QJsonObject &request, const QString &parameters = {});
QJsonValue AskList(const char *code, const QJsonArray &request); // for the few requests that are a bare list
// What something hangs on: an answer that lacks its list, or isn't one, is a failure and not an empty list.
QJsonArray ListIn(const QJsonValue &answer, const char *member);
QJsonArray ListOf(const QJsonValue &answer);

// Shows what is going on until the end of the scope; a view that its caller shows already is left alone.
class Progress {
public:
    Progress(IProgressView *view, const QString &prompt);
    ~Progress();
    Q_DISABLE_COPY_MOVE(Progress)

    void MoveTo(int percent);
    void Breathe(); // lets the windows paint in the middle of long work

private:
    IProgressView *m_view;
};
