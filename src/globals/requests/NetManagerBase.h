#pragma once

#include "ActionConfig.h"

#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/InterfacedObject.h"
#include "interfaces/globals/INetManager.h"

#include <QMutex>

struct IHttpClient;

// What all request managers share: their error, the records they make and how failures are kept.
class TNetManagerBase : public TInterfacedObject, public INetManager {
public:
    IErrorInfo *GetErrorInfo() override; // each thread has one of its own
    Ref<INetInfo> NewNetInfo(const QString &code) override;

    // Managers that answer while the caller waits have no others.
    int GetTransportStatus() override { return 0; }
    ResultCode AsynHttpPost(int id, INetInfo *exchange) override;
    ResultCode FetchData(int id, Ref<INetInfo> &exchange, int &pending) override;
    void CancelAsyn(int) override { }
    bool SendHotTrackData(const QString &) override { return false; }
    void AskBriefly(const std::function<void()> &questions, int seconds) override;

protected:
    TNetManagerBase(const char *className, const char *pollPath);

    virtual void InitNetInfo(INetInfo &exchange, const QString &code);
    AnswerPromise Promise(const QString &code);

    QString Name(const char *operation) const;
    int Refuse(const QString &message, int code = ecMessage); // -1
    int RefuseOffline();

    // Runs an operation; an exception ends up in the error info and gives the failure value.
    template <class Result, class Body>
    Result Attempt(const char *operation, Result failure, Body &&body)
    {
        const QString name = Name(operation);
        const LogScope scope(name);
        try {
            return body();
        } catch (const std::exception &exception) {
            ReportFailure(name, QString::fromUtf8(exception.what()), GetErrorInfo(), -1);
        }
        return failure;
    }

private:
    const QString m_className;
    const Ref<IErrorInfo> m_error; // of the main thread
    QMutex m_mutex;
    ActionConfig m_actions;
};
