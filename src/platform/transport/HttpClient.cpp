#include "HttpClient.h"

#include "frame/Module.h"
#include "platform/system/Paths.h"

#include <QFile>
#include <QUuid>

static const ServiceRegistration<IHttpClient, THttpClient> registration;

static constexpr const char *JsonType = "application/json; charset=UTF-8";

static void AddFields(Transfer &transfer, const ICustomerReqHeader *headers)
{
    const auto *fields = As<const TCustomerReqHeader>(headers);
    if (!fields)
        return;
    for (const auto &field : fields->Fields()) {
        if (!field.isFile)
            transfer.AddHeader(field.name, field.value);
    }
}

THttpClient::THttpClient() : m_customHeaders(new TCustomerReqHeader), m_replyHeaders(new TCustomerResHeader)
{
    m_background.setInterval(20);
    QObject::connect(&m_background, &QTimer::timeout, &m_background, [this] {
        m_connections.Advance();
        if (std::all_of(m_pending.begin(), m_pending.end(), [](const Pending &post) { return post.transfer.IsDone(); }))
            m_background.stop();
    });
}

THttpClient::~THttpClient()
{
    Cancel(0);
}

QString THttpClient::BaseAddress() const
{
    const QMutexLocker lock(&m_mutex);
    if (m_server.contains(u"://"))
        return m_server;
    return (m_secure ? QStringLiteral("https://") : QStringLiteral("http://")) + m_server;
}

TransferOptions THttpClient::Options() const
{
    const QMutexLocker lock(&m_mutex);
    return m_options;
}

void THttpClient::SetSecure(bool secure)
{
    const QMutexLocker lock(&m_mutex);
    m_secure = secure;
}

void THttpClient::SetAgent(const QString &text)
{
    const QMutexLocker lock(&m_mutex);
    m_options.agent = text.simplified().toUtf8();
}

static QString &ThreadLogFolder(const THttpClient *client)
{
    static thread_local QHash<const THttpClient *, QString> folders;
    return folders[client];
}

QString THttpClient::LogFolder() const
{
    return ThreadLogFolder(this);
}

void THttpClient::SetLogFolder(const QString &folder)
{
    ThreadLogFolder(this) = folder;
}

void THttpClient::SetServer(const QString &address, int timeout)
{
    const QMutexLocker lock(&m_mutex);
    m_server = address;
    m_options.timeout = timeout > 0 ? timeout : TransferOptions().timeout;
}

void THttpClient::SetProxy(int kind, const QString &server, int port, int, const QString &user, const QString &password)
{
    const QMutexLocker lock(&m_mutex);
    m_options.proxy = server.isEmpty() ? QByteArray() : (server + u':' + QString::number(port)).toUtf8();
    m_options.proxyType = kind == 1 ? CURLPROXY_SOCKS5_HOSTNAME : CURLPROXY_HTTP;
    m_options.proxyLogin = user.isEmpty() ? QByteArray() : (user + u':' + password).toUtf8();
}

bool THttpClient::Initialise(bool (*mayWait)())
{
    m_connections.SetMayWait(mayWait);
    return m_connections.IsReady();
}

void THttpClient::TestConnection()
{
    Transfer transfer(BaseAddress(), Options());
    transfer.OnlyConnect();
    m_connections.Run(transfer);
    m_status = transfer.Status();
}

bool THttpClient::Exchange(Transfer &transfer)
{
    const QString logFolder = LogFolder(); // another request may leave while this one waits
    m_connections.Run(transfer);
    return Conclude(transfer, logFolder);
}

bool THttpClient::Conclude(const Transfer &transfer, const QString &logFolder)
{
    const int status = transfer.Status();
    m_status = status;
    m_log.Write(logFolder, transfer);
    return status == 0;
}

bool THttpClient::PostJson(Transfer &transfer, const QByteArray &request, QByteArray &reply)
{
    transfer.SetBody(request, JsonType);
    const bool answered = Exchange(transfer);
    reply = transfer.Reply();
    return answered;
}

bool THttpClient::Post(const QString &address, ICustomerReqHeader *parameters, ICustomerReqHeader *headers,
                       const QByteArray &request, QByteArray &reply, bool *hasLeft, TWaitLimit *limit)
{
    TransferOptions options = Options();
    if (limit) {
        if (limit->isOver)
            return false;
        options.timeout = std::min(options.timeout, limit->seconds);
    }
    Transfer transfer(address, options);
    AddFields(transfer, parameters);
    AddFields(transfer, headers);
    const bool isAnswered = PostJson(transfer, request, reply);
    if (hasLeft)
        *hasLeft = transfer.HasLeft();
    return isAnswered;
}

bool THttpClient::PostRisk(const QString &address, ICustomerReqHeader *parameters, const QByteArray &request,
                           QByteArray &reply)
{
    Transfer transfer(address, Options());
    AddFields(transfer, parameters);
    return PostJson(transfer, request, reply);
}

bool THttpClient::PostLog(const QString &address, const QByteArray &request, QByteArray &reply)
{
    Transfer transfer(address, Options());
    return PostJson(transfer, request, reply);
}

bool THttpClient::Fetch(const QString &address, QString &fileName)
{
    Transfer transfer(address, Options());
    if (!Exchange(transfer))
        return false;
    QFile file(Paths::Temporary() + u'/' + QUuid::createUuid().toString(QUuid::Id128));
    if (!file.open(QIODevice::WriteOnly) || file.write(transfer.Reply()) != transfer.Reply().size() || !file.flush())
        return false;
    fileName = file.fileName();
    return true;
}

// Fields travel as headers, the data file as the body, in both directions.
bool THttpClient::PostFields(ICustomerReqHeader *fields, ICustomerResHeader *reply)
{
    Transfer transfer(BaseAddress(), Options());
    AddFields(transfer, fields);
    QByteArray data;
    if (const auto *own = As<TCustomerReqHeader>(fields)) {
        for (const auto &field : own->Fields()) {
            if (!field.isFile)
                continue;
            QFile file(field.value);
            if (!file.open(QIODevice::ReadOnly)) {
                m_status = CURLE_READ_ERROR;
                return false;
            }
            data = file.readAll();
        }
    }
    transfer.SetBody(data, "application/octet-stream");
    if (!Exchange(transfer))
        return false;
    if (auto *received = As<TCustomerResHeader>(reply))
        received->Fill(transfer.ReplyHeaders(), transfer.Reply());
    return true;
}

int THttpClient::StartPost(int id, const QString &address, ICustomerReqHeader *parameters, const QByteArray &request)
{
    Pending &post = m_pending.emplace_back(id, ++m_lastHandle, LogFolder(), address, Options());
    AddFields(post.transfer, parameters);
    post.transfer.SetBody(request, JsonType);
    m_connections.Start(post.transfer);
    m_connections.Advance();
    m_background.start();
    return post.handle;
}

bool THttpClient::WaitReply(int id, QByteArray &reply, int &handle, int &pending)
{
    const auto ofBatch = [id](const Pending &post) { return post.id == id; };
    const auto answered = [id](const Pending &post) { return post.id == id && post.transfer.IsDone(); };
    m_connections.WaitUntil([&] {
        return std::any_of(m_pending.begin(), m_pending.end(), answered)
            || std::none_of(m_pending.begin(), m_pending.end(), ofBatch);
    });
    const auto post = std::find_if(m_pending.begin(), m_pending.end(), answered);
    const bool found = post != m_pending.end();
    bool received = false;
    if (found) {
        handle = post->handle;
        reply = post->transfer.Reply();
        received = Conclude(post->transfer, post->logFolder);
        m_pending.erase(post);
    }
    pending = static_cast<int>(std::count_if(m_pending.begin(), m_pending.end(), ofBatch));
    return received;
}

void THttpClient::Cancel(int id)
{
    for (auto post = m_pending.begin(); post != m_pending.end();) {
        if (id != 0 && post->id != id) {
            ++post;
            continue;
        }
        m_connections.Abandon(post->transfer);
        post = m_pending.erase(post);
    }
}
