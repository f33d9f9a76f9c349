#pragma once

#include "ExchangeLog.h"
#include "Headers.h"
#include "Transfer.h"

#include <QTimer>

#include <list>

class THttpClient final : public TInterfacedObject, public IHttpClient {
public:
    THttpClient();
    ~THttpClient() override;

    int Status() const override { return m_status; }
    QString BaseAddress() const override;
    QString LogFolder() const override { return m_logFolder; }
    void SetSSLMethod(TSSLMethod) override { }
    void SetSecure(bool secure) override { m_secure = secure; }
    void SetAgent(const QString &text) override { m_options.agent = text.simplified().toUtf8(); }
    void SetLogFolder(const QString &folder) override { m_logFolder = folder; }
    void SetLogWhole(bool whole) override { m_log.SetWhole(whole); }
    ICustomerReqHeader *CustomHeaders() override { return m_customHeaders.Get(); }
    ICustomerResHeader *ReplyHeaders() override { return m_replyHeaders.Get(); }
    void SetServer(const QString &address, int timeout) override;
    void SetProxy(int kind, const QString &server, int port, int timeout, const QString &user,
                  const QString &password) override;
    bool Initialise() override { return m_connections.IsReady(); }
    void TestConnection() override;
    bool PostFields(ICustomerReqHeader *fields, ICustomerResHeader *reply) override;
    bool PostRisk(const QString &address, const QByteArray &request, QByteArray &reply) override;
    int NewBatch() override { return ++m_lastBatch; }
    int StartPost(int id, const QString &address, const QByteArray &request) override;
    bool WaitReply(int id, QByteArray &reply, int &handle, int &pending) override;
    void Cancel(int id) override;
    Ref<ICustomerReqHeader> NewCustomHeader() override { return Ref<ICustomerReqHeader>(new TCustomerReqHeader); }
    bool Post(const QString &address, ICustomerReqHeader *headers, const QByteArray &request,
              QByteArray &reply) override;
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

    TransferOptions m_options;
    QString m_server;
    bool m_secure = false;
    QString m_logFolder;
    ExchangeLog m_log;
    int m_status = 0;
    int m_lastBatch = 0;
    int m_lastHandle = 0;
    Ref<TCustomerReqHeader> m_customHeaders;
    Ref<TCustomerResHeader> m_replyHeaders;
    Connections m_connections;
    std::list<Pending> m_pending;
    QTimer m_background; // moves batches along while nobody waits for them
};
