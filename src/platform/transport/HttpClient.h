#pragma once

#include "ExchangeLog.h"
#include "Headers.h"
#include "Transfer.h"

#include <QMutex>
#include <QTimer>

#include <atomic>
#include <list>

class THttpClient final : public TInterfacedObject, public IHttpClient {
public:
    THttpClient();
    ~THttpClient() override;

    int Status() const override { return m_status; }
    QString BaseAddress() const override;
    QString LogFolder() const override;
    void SetSSLMethod(TSSLMethod) override { }
    void SetSecure(bool secure) override;
    void SetAgent(const QString &text) override;
    void SetLogFolder(const QString &folder) override;
    void SetLogWhole(bool whole) override { m_log.SetWhole(whole); }
    ICustomerReqHeader *CustomHeaders() override { return m_customHeaders.Get(); }
    ICustomerResHeader *ReplyHeaders() override { return m_replyHeaders.Get(); }
    void SetServer(const QString &address, int timeout) override;
    void SetProxy(int kind, const QString &server, int port, int timeout, const QString &user,
                  const QString &password) override;
    bool Initialise(bool (*mayWait)()) override;
    void TestConnection() override;
    bool PostFields(ICustomerReqHeader *fields, ICustomerResHeader *reply) override;
    bool PostRisk(const QString &address, ICustomerReqHeader *parameters, const QByteArray &request,
                  QByteArray &reply) override;
    int NewBatch() override { return ++m_lastBatch; }
    int StartPost(int id, const QString &address, ICustomerReqHeader *parameters, const QByteArray &request) override;
    bool WaitReply(int id, QByteArray &reply, int &handle, int &pending) override;
    void Cancel(int id) override;
    Ref<ICustomerReqHeader> NewCustomHeader() override { return Ref<ICustomerReqHeader>(new TCustomerReqHeader); }
    bool Post(const QString &address, ICustomerReqHeader *parameters, ICustomerReqHeader *headers,
              const QByteArray &request, QByteArray &reply, bool *hasLeft = nullptr,
              TWaitLimit *limit = nullptr) override;
    bool PostLog(const QString &address, const QByteArray &request, QByteArray &reply) override;
    bool Fetch(const QString &address, QString &fileName) override;

private:
    // A post of a batch, on its way or answered.
    struct Pending {
        Pending(int id, int handle, const QString &logFolder, const QString &address, const TransferOptions &options)
            : id(id), handle(handle), logFolder(logFolder), transfer(address, options)
        { }

        int id;
        int handle;
        QString logFolder;
        Transfer transfer;
    };

    bool PostJson(Transfer &transfer, const QByteArray &request, QByteArray &reply);
    bool Exchange(Transfer &transfer);
    bool Conclude(const Transfer &transfer, const QString &logFolder);
    TransferOptions Options() const;

    mutable QMutex m_mutex; // the user may change the network settings while a thread sends
    TransferOptions m_options;
    QString m_server;
    bool m_secure = false;
    ExchangeLog m_log;
    std::atomic_int m_status = 0;
    int m_lastBatch = 0;
    int m_lastHandle = 0;
    Ref<TCustomerReqHeader> m_customHeaders;
    Ref<TCustomerResHeader> m_replyHeaders;
    Connections m_connections;
    std::list<Pending> m_pending;
    QTimer m_background; // moves batches along while nobody waits for them
};
