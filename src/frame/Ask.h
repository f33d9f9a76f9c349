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

// Whether an exchange that failed may have been served all the same, so that its outcome is open.
bool MayHaveArrived(const INetInfo &exchange);

// Asks the tax authority and gives the "data" of its answer; raises an AskError with a text for the user.
// The parameters are those of INetInfo::Params, such as "IgnoreToken=true;".
QJsonValue Ask(const char *code, const QJsonObject &request, const QString &parameters = {});
QJsonValue AskList(const char *code, const QJsonArray &request); // for the few requests that are a bare list

// Shows what is going on until the end of the scope; a view that its caller shows already is left alone.
class Progress {
public:
    Progress(IProgressView *view, const QString &prompt);
    ~Progress();
    Q_DISABLE_COPY_MOVE(Progress)

    void MoveTo(int percent);

private:
    IProgressView *m_view;
};
