#pragma once

#include "NetManagerBase.h"
#include "SharedParameters.h"

#include <vector>

// Sends JSON requests and reads their answers, waiting for them or not. An answer that takes its time
// is fetched by polls: the request goes out with a serial number, the polls ask for that number.
class TJsonNetManager : public TNetManagerBase {
public:
    ResultCode Init(const QString &parameters) override;
    ResultCode HttpPost(INetInfo *exchange) override;
    int GetTransportStatus() override;
    ResultCode AsynHttpPost(int id, INetInfo *exchange) override;
    ResultCode FetchData(int id, Ref<INetInfo> &exchange, int &pending) override;
    void CancelAsyn(int id) override;

protected:
    using TNetManagerBase::TNetManagerBase;

    virtual IHttpClient *Transport() = 0;
    virtual void ApplyServerSettings() = 0;
    virtual Parameters ParametersOf(const IHttpHead &head) = 0; // company and login
    virtual bool IsAllowed(const IHttpHead &) { return true; } // false has set the error

private:
    enum class Kind { Plain, Submission, Poll };
    enum class PollState { Done, Processing, Failed };

    // An exchange that nobody waits for yet.
    struct Asyn {
        int id;
        int handle;
        Kind kind;
        Ref<INetInfo> exchange;
        int remainingPolls;
    };

    int PostAndPoll(INetInfo &exchange);
    int Poll(INetInfo &exchange); // for the answer to what was submitted
    int Post(INetInfo &exchange, Kind kind);
    int StartPost(int id, INetInfo &exchange, Kind kind, int &handle);
    int BuildRequest(INetInfo &exchange, Kind kind, QByteArray &body);
    Ref<ICustomerReqHeader> NewParameters(const IHttpHead &head);
    QString PrepareTransport(const IHttpHead &head, Kind kind); // the address to post to
    int ReadReply(INetInfo &exchange, const QByteArray &reply);
    PollState ReadPollReply(INetInfo &exchange, const char *operation);
    int FetchNext(int id, Ref<INetInfo> &exchange, int &pending);
    int PostOnce(INetInfo &exchange);
    int CheckAnswer(const INetInfo &exchange);
    bool HasLoggedInAgain(const INetInfo &exchange); // the user is asked when the login has expired
    int RefuseToken(const INetInfo &exchange);

    std::vector<Asyn> m_asyn;
};
