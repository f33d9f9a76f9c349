#pragma once

#include "interfaces/frame/Interface.h"

#include <QByteArray>

#include <atomic>

enum TSSLMethod { smSSLv2, smSSLv23, smSSLv3, smTLSv1 };

// Named values that go out with a request, in order; a name may come twice.
struct ICustomerReqHeader : virtual IInterface {
    virtual QString Value(const QString &name) const = 0; // in any letter case; empty when absent
    virtual void SetValue(const QString &name, const QString &value) = 0; // replaces or adds
    virtual void Clear() = 0;
    virtual void Append(const QString &name, const QString &value) = 0;
    virtual void AppendFile(const QString &name, const QString &path) = 0;
};

// What came back with the answer of PostFields.
struct ICustomerResHeader : virtual IInterface {
    virtual QString Value(const QString &name) const = 0; // empty when absent
    virtual void Clear() = 0;
    virtual void SaveDataFile(const QString &path) = 0; // raises when the file can't be written
};

// How long somebody is ready to wait for answers.
struct TWaitLimit {
    int seconds; // for each
    std::atomic_bool isOver = false; // there are none to come
};

// The HTTP transport. Every instance has its own server, proxy and connection. Requests can leave from any thread and
// side by side: what belongs to one of them is handed over with it.
// All waiting happens with the windows painting but taking no clicks.
struct IHttpClient : virtual IInterface {
    static constexpr char Guid[] = "{B090CDDC-4970-4487-9A80-11BCEC534A97}";

    virtual int Status() const = 0; // 0 connected or succeeded, else the code of the last failure
    virtual QString BaseAddress() const = 0; // scheme, server and port; service paths are appended to it
    virtual QString LogFolder() const = 0;
    virtual void SetSSLMethod(TSSLMethod method) = 0; // every method means TLS 1.2 or newer with checked certificates
    virtual void SetSecure(bool secure) = 0;
    virtual void SetAgent(const QString &text) = 0;
    // Of the requests that this thread sends next: exchange logs, without tokens and passwords.
    virtual void SetLogFolder(const QString &folder) = 0;
    virtual void SetLogWhole(bool whole) = 0; // true keeps long texts of the exchange logs uncut
    virtual ICustomerReqHeader *CustomHeaders() = 0;
    virtual ICustomerResHeader *ReplyHeaders() = 0;
    // "server:port", with a scheme in front or "/path" behind as the installation has it; the limit is in seconds.
    virtual void SetServer(const QString &address, int timeout) = 0;
    // Kind 0 is an HTTP proxy, 1 a SOCKS 5 one; without an address there is none.
    virtual void SetProxy(int kind, const QString &server, int port, int timeout, const QString &user,
                          const QString &password) = 0;
    virtual bool Initialise(bool (*mayWait)()) = 0; // as soon as that says no, no answer is waited for
    virtual void TestConnection() = 0; // Status gives the result
    virtual bool PostFields(ICustomerReqHeader *fields, ICustomerResHeader *reply) = 0;
    virtual bool PostRisk(const QString &address, ICustomerReqHeader *parameters, const QByteArray &request,
                          QByteArray &reply) = 0;
    virtual int NewBatch() = 0; // a new positive key for StartPost, WaitReply and Cancel at every call
    // Gives a handle, 0 when refused.
    virtual int StartPost(int id, const QString &address, ICustomerReqHeader *parameters,
                          const QByteArray &request) = 0;
    // Waits for the next reply of the batch and tells which request it answers. False when none is left or
    // the request failed. The last argument is set to the number of requests still unanswered.
    virtual bool WaitReply(int id, QByteArray &reply, int &handle, int &pending) = 0;
    virtual void Cancel(int id) = 0; // 0 abandons all
    virtual Ref<ICustomerReqHeader> NewCustomHeader() = 0;
    // The post of the business modules. Company and login travel beside the body as parameters, and what this
    // request alone has to say as headers; both may be null. A request that has left may have arrived without an
    // answer; one that hasn't never found a connection. A limit can be shorter than the server's.
    virtual bool Post(const QString &address, ICustomerReqHeader *parameters, ICustomerReqHeader *headers,
                      const QByteArray &request, QByteArray &reply, bool *hasLeft = nullptr,
                      TWaitLimit *limit = nullptr) = 0;
    virtual bool PostLog(const QString &address, const QByteArray &request, QByteArray &reply) = 0;
    virtual bool Fetch(const QString &address, QString &fileName) = 0; // the caller deletes the file
};
