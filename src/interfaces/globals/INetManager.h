#pragma once

#include "INetInfo.h"

#include <functional>

struct IErrorInfo;

// Sends requests to the tax authority's services. Results are 0 for success and -1 for failure,
// with the reason in the error info.
//
//   const Ref<INetInfo> exchange = manager->NewNetInfo("ND003");
//   exchange->SetRequestText(json);
//   if (manager->HttpPost(exchange.Get()) == 0)
//       Read(exchange->ResponseText());
struct INetManager : virtual IInterface {
    static constexpr char Guid[] = "{AFE0DE50-13C0-40D2-8625-BAEDA0A46CBF}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode Init(const QString &parameters) = 0;
    virtual ResultCode HttpPost(INetInfo *exchange) = 0;
    virtual ResultCode CheckConnection() = 0; // 0 when connected
    virtual Ref<INetInfo> NewNetInfo(const QString &code) = 0;
    // Exchanges without waiting: open a batch, post as many as there are, fetch until none is pending.
    virtual int GetTransportStatus() = 0; // the key of a new batch at every call
    virtual ResultCode AsynHttpPost(int id, INetInfo *exchange) = 0;
    virtual ResultCode FetchData(int id, Ref<INetInfo> &exchange, int &pending) = 0;
    virtual void CancelAsyn(int id) = 0; // 0 abandons all
    virtual bool SendHotTrackData(const QString &data) = 0;
    // Runs questions that can do without an answer. None waits longer than these seconds, and the first that has waited
    // in vain is the last.
    virtual void AskBriefly(const std::function<void()> &questions, int seconds = 10) = 0;
};
