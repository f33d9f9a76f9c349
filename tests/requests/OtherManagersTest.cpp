#include "fixtures/ModalDriver.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/Ask.h"
#include "frame/ForThread.h"
#include "frame/InterfacedObject.h"
#include "frame/Module.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/SBMMManager.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/INetManager.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/transport/IHttpClient.h"
#include "practice/HttpServer.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QDir>
#include <QFormLayout>
#include <QLineEdit>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QThread>

namespace {

void WriteFile(const QString &path, const QByteArray &content)
{
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly)) << path.toStdString();
    file.write(content);
}

QByteArray ReadFile(const QString &path)
{
    QFile file(path);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly)) << path.toStdString();
    return file.readAll();
}

// A transport whose posts fail while its status still tells of the last success.
class ForgetfulTransport final : public TInterfacedObject, public IHttpClient {
public:
    explicit ForgetfulTransport(IHttpClient *real) : m_real(real) { }

    int Status() const override { return 0; }
    QString BaseAddress() const override { return {}; }
    QString LogFolder() const override { return {}; }
    void SetSSLMethod(TSSLMethod) override { }
    void SetSecure(bool) override { }
    void SetAgent(const QString &) override { }
    void SetLogFolder(const QString &) override { }
    void SetLogWhole(bool) override { }
    ICustomerReqHeader *CustomHeaders() override { return m_real->CustomHeaders(); }
    ICustomerResHeader *ReplyHeaders() override { return m_real->ReplyHeaders(); }
    void SetServer(const QString &, int) override { }
    void SetProxy(int, const QString &, int, int, const QString &, const QString &) override { }
    bool Initialise(bool (*)()) override { return true; }
    void TestConnection() override { }
    bool PostFields(ICustomerReqHeader *, ICustomerResHeader *) override { return false; }
    bool PostRisk(const QString &, ICustomerReqHeader *, const QByteArray &, QByteArray &) override { return false; }
    int NewBatch() override { return 1; }
    int StartPost(int, const QString &, ICustomerReqHeader *, const QByteArray &) override { return 0; }
    bool WaitReply(int, QByteArray &, int &, int &) override { return false; }
    void Cancel(int) override { }
    Ref<ICustomerReqHeader> NewCustomHeader() override { return m_real->NewCustomHeader(); }
    bool Post(const QString &, ICustomerReqHeader *, ICustomerReqHeader *, const QByteArray &, QByteArray &, bool *,
              TWaitLimit *) override
    {
        return false;
    }
    bool PostLog(const QString &, const QByteArray &, QByteArray &) override { return false; }
    bool Fetch(const QString &, QString &) override { return false; }

private:
    Ref<IHttpClient> m_real;
};

// Managers that have a server of their own, here in this process.
class OtherManagersTest : public testing::Test {
protected:
    OtherManagersTest()
    {
        m_authority.Connect(m_system);
        m_login.emplace(lkAccount);
        m_server.listen(QHostAddress::LocalHost);
    }

    QByteArray Port() const { return QByteArray::number(m_server.serverPort()); }

    TestSystem m_system;
    PracticeAuthority m_authority;
    std::optional<PracticeLogin> m_login;
    QList<HttpRequest> m_requests;
    HttpReply m_answer;
    HttpServer m_server{[this](const HttpRequest &request) {
        m_requests << request;
        return m_answer;
    }};
};

TEST_F(OtherManagersTest, JsonManagerSendsNewsAndEvents)
{
    INetManager *manager = GlobalNetManagerJson();
    EXPECT_EQ(manager->NewNetInfo(QStringLiteral("nd002"))->Head()->ACTION_CODE(), QStringLiteral("J135"));
    EXPECT_EQ(manager->NewNetInfo(QStringLiteral("J161"))->Head()->JSONUrlFK(), QStringLiteral("/dkdj/service/synfk"));

    EXPECT_TRUE(manager->SendHotTrackData(QStringLiteral("{\"eventid\":\"登录\"}")));
    m_authority.Fail(QStringLiteral("J161"), {.kind = Failure::Refused, .errorMessage = "x"});
    EXPECT_FALSE(manager->SendHotTrackData(QStringLiteral("{}")));

    const Ref<INetInfo> news = manager->NewNetInfo(QStringLiteral("J079"));
    EXPECT_EQ(news->Head()->GetRZXXDYNR(), QString());
    news->Head()->SetRZXXDYNR(QStringLiteral("上海"));
    EXPECT_EQ(news->Head()->GetRZXXDYNR(), QStringLiteral("上海"));
    EXPECT_EQ(news->Head()->GethttpHeader()->Value(QStringLiteral("rzxxDynr")), QStringLiteral("yc+6ow=="));
    news->SetRequestText(QStringLiteral("{}"));
    EXPECT_EQ(manager->HttpPost(news.Get()), 0) << manager->GetErrorInfo()->GetMessage().toStdString();
    EXPECT_TRUE(news->ResponseText().contains(QStringLiteral("练习税务局")));
}

// News are fetched while the user works on, and perhaps for another company by then.
TEST_F(OtherManagersTest, ABackgroundRequestKeepsItsLoginAndHoldsUpNobody)
{
    m_system.ReplaceData(QStringLiteral("AppComs/Net/NetCommunication.ncc"),
                         "<ROOT><COMMUNICATIONS><A><NAME>GRSDSFSJSCOMMUNICATION</NAME><SERVERS><SERVER>"
                         "<SERVERIP>127.0.0.1</SERVERIP><PORT>"
                             + Port() + "</PORT></SERVER></SERVERS></A></COMMUNICATIONS></ROOT>");
    INetManager *const manager = GlobalNetManagerCloud();
    ASSERT_EQ(manager->Init({}), 0);
    const auto post = [manager](const char *code) {
        const Ref<INetInfo> exchange = manager->NewNetInfo(QLatin1String(code));
        exchange->SetRequestText(QStringLiteral("{}"));
        return static_cast<int>(manager->HttpPost(exchange.Get()));
    };
    m_login->SetKind(lkDeclarePassword);
    GetSBMMManager()->SetToken(QStringLiteral("first"));
    m_answer = {.body = "{\"type\":\"SUCCESS\"}", .delay = 60'000};
    int answered = 0;
    const std::unique_ptr<QThread> news(QThread::create(ForThread([&] { answered = post("NO003"); })));
    GetSBMMManager()->SetToken(QStringLiteral("second"));
    GetGlobalVars()->GetKjywrInfo()->SetDJXH(QStringLiteral("another"));
    news->start();
    while (m_requests.isEmpty())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    m_answer.delay = 0;
    EXPECT_EQ(post("NL012"), 0);
    ASSERT_EQ(m_requests.size(), 2);
    EXPECT_EQ(m_requests[0].headers.value("token"), "first");
    EXPECT_EQ(m_requests[0].headers.value("djxh"), PracticeLogin::Company);
    EXPECT_EQ(m_requests[1].headers.value("token"), "second");
    EXPECT_EQ(m_requests[1].headers.value("djxh"), "another");

    news->requestInterruption(); // as on leaving the program
    EXPECT_TRUE(news->wait(5000));
    EXPECT_EQ(answered, -1);
}

TEST_F(OtherManagersTest, FileManagerPacksRequestsAndReadsOutcomes)
{
    m_system.ReplaceData(QStringLiteral("AppComs/Net/NetCommunication.ncc"),
                         "<R><SERVERIP>127.0.0.1</SERVERIP><SERVERACTION>files</SERVERACTION><PORT>" + Port()
                             + "</PORT></R>");
    const QTemporaryDir folder;
    const QString key = GetGlobalVars()->GetFileCryptKey();
    const QString data = folder.filePath(QStringLiteral("申报.xml"));
    WriteFile(data, "<a/>");

    const struct {
        const char *head;
        int result;
        const char *message;
    } cases[] = {
        {"<R/>", 0, ""},
        {"<R><GGCW><GGCWDM> </GGCWDM><GGCWXX>x</GGCWXX></GGCW></R>", 0, ""},
        {"<R><GGCW><GGCWDM>8001</GGCWDM><GGCWXX>忙</GGCWXX></GGCW></R>", 8001, "税务局答复：\r\n[8001]忙"},
        {"<R><GGCW><GGCWXX>x</GGCWXX></GGCW></R>", -1, "税务局反馈的头文件不合法， 没有错误提示信息！"},
        {"<R><GGCW>", -1, "税务局反馈的头文件不合法，不是合法的XML文件！"},
        {nullptr, -1, "当前网络不稳定，请检查网络并稍后重试。"},
    };
    for (const auto &[head, result, message] : cases) {
        const QString reply = folder.filePath(QStringLiteral("reply"));
        const QString headFile = folder.filePath(head ? QStringLiteral("SB_HEAD.xml") : QStringLiteral("other.xml"));
        WriteFile(headFile, head);
        ASSERT_TRUE(GetBaseFuncs()->ZipFileList(headFile + QLatin1Char('\n') + data, reply + QStringLiteral(".zip")));
        ASSERT_TRUE(GetBaseFuncs()->CommonEncryptFile(reply + QStringLiteral(".zip"), reply, key, true));
        // The server's ACTION_CODE must not lead out of the folder for temporary files.
        m_answer.headers = "HAS_BODY: 1\r\nIS_CRYPT: 1\r\nIS_COMPRESS: 1\r\nACTION_CODE: ../../x\r\n";
        m_answer.body = ReadFile(reply);
        m_requests.clear();

        INetManager *manager = GetGlobalVars()->GetNetManager();
        manager->GetErrorInfo()->Clear();
        const Ref<INetInfo> exchange = manager->NewNetInfo(QStringLiteral("6001"));
        exchange->Head()->SetTAG(QStringLiteral("a=1"));
        const Ref<INetFileItem> file = exchange->Files()->NewItem();
        file->SetFilePath(data);
        exchange->Files()->Add(file.Get());
        EXPECT_EQ(manager->HttpPost(exchange.Get()), result);
        EXPECT_EQ(manager->GetErrorInfo()->GetMessage(), QString::fromUtf8(message));
        if (result == 0) {
            const INetFileItems *files = exchange->ResponseFiles();
            EXPECT_EQ(files->GetItem(files->GetCount() - 1)->FileName(), QStringLiteral("申报.xml"));
        }

        ASSERT_EQ(m_requests.size(), 1);
        const HttpRequest &request = m_requests.first();
        EXPECT_EQ(request.path, QStringLiteral("/files"));
        for (const char *name :
             {"has_body",    "is_crypt",     "sjjmfs",  "is_compress", "sender",  "xjhzbz",     "zzdjxh",
              "create_date", "cpbm",         "reserve", "sbmm",        "newsbmm", "wysbh",      "zyxx",
              "resume",      "resume_begin", "swjgdm",  "djxhhzbz",    "version", "zipfilename"})
            EXPECT_TRUE(request.headers.contains(QLatin1String(name))) << name;
        EXPECT_EQ(request.headers.value(QStringLiteral("action_code")), QStringLiteral("6001"));
        EXPECT_EQ(request.headers.value(QStringLiteral("tag")), QStringLiteral("a=1;reqsource=TQ001;"));
        EXPECT_EQ(request.headers.value(QStringLiteral("token")), m_login->AccountToken());
        const QString sent = folder.filePath(QStringLiteral("sent"));
        const QString zip = folder.filePath(QStringLiteral("sent.zip"));
        QString paths;
        WriteFile(sent, request.body);
        ASSERT_TRUE(GetBaseFuncs()->CommonDecryptFile(sent, zip, key, true));
        ASSERT_TRUE(GetBaseFuncs()->UnZipAndList(zip, folder.filePath(QStringLiteral("out")), paths));
        EXPECT_EQ(ReadFile(folder.filePath(QStringLiteral("out/申报.xml"))), "<a/>");
    }
}

TEST_F(OtherManagersTest, ANewProxyCountsAtOnce)
{
    m_answer.body = R"({"type":"SUCCESS"})";
    for (const bool inUse : {true, false}) {
        ModalDriver user{[&](QWidget &dialog) {
            const auto *form = dialog.findChild<QFormLayout *>();
            const auto field = [&](int row) { return form->itemAt(row, QFormLayout::FieldRole)->widget(); };
            dialog.findChild<QCheckBox *>()->setChecked(inUse);
            qobject_cast<QLineEdit *>(field(2))->setText(QStringLiteral("127.0.0.1"));
            qobject_cast<QSpinBox *>(field(3))->setValue(m_server.serverPort());
            dialog.findChild<QAbstractButton *>(QStringLiteral("btnOK"))->click();
        }};
        GlobalPlatformManager()->ShowNetworkSettings();
        ASSERT_TRUE(user.Done());
        m_requests.clear();
        const Ref<INetInfo> exchange = GlobalNetManagerCloud()->NewNetInfo(QStringLiteral("NL012"));
        exchange->SetRequestText(QStringLiteral("{}"));
        EXPECT_EQ(GlobalNetManagerCloud()->HttpPost(exchange.Get()), 0);
        EXPECT_EQ(m_requests.size(), inUse ? 1 : 0);
    }
}

TEST_F(OtherManagersTest, APostThatFailedIsNoSuccess)
{
    const Ref<ForgetfulTransport> transport = MakeRef<ForgetfulTransport>(GetGlobalVars()->GetHttpClient());
    GetServiceFactory()->RegisterInstance(IHttpClient::Guid, QStringLiteral("Default"), transport.Get());
    for (const char *polling : {"0", "1", "2", "3"}) {
        const Ref<INetInfo> exchange = GetGlobalVars()->GetNetManager()->NewNetInfo(QStringLiteral("6001"));
        exchange->Head()->SetHAS_BODY(QStringLiteral("0"));
        exchange->Head()->SetYBFK(QLatin1String(polling));
        EXPECT_EQ(GetGlobalVars()->GetNetManager()->HttpPost(exchange.Get()), -1) << polling;
        EXPECT_TRUE(MayHaveArrived(*exchange)) << polling;
    }
}

TEST_F(OtherManagersTest, PlainManagersReadTheirOwnReplies)
{
    m_system.ReplaceData(QStringLiteral("AppComs/Net/SxfwCommunication.ncc"),
                         "<R><SERVERIP>127.0.0.1</SERVERIP><PORT>" + Port() + "</PORT><TIMEOUT>5</TIMEOUT></R>");
    m_system.ReplaceData(
        QStringLiteral("AppComs/Net/NetCommunication.ncc"),
        "<ROOT><COMMUNICATIONS><A><NAME>other</NAME></A><A><NAME>grsdsfsjsCommunication</NAME><SERVERS><SERVER>"
        "<SERVERIP> 127.0.0.1 </SERVERIP><PORT>"
            + Port() + "</PORT></SERVER></SERVERS></A></COMMUNICATIONS></ROOT>");
    const struct {
        INetManager *manager;
        const char *reply;
        int result;
        const char *message;
        const char *reason;
    } cases[] = {
        {GetGlobalVars()->GetNetManagerSxfw(), R"({"type":"SUCCESS"})", 0, "", ""},
        {GetGlobalVars()->GetNetManagerSxfw(), R"({"type":"FAIL","code":"E1","content":"内容","cause":"原因"})", -1,
         "内容", "原因"},
        {GetGlobalVars()->GetNetManagerSxfw(), "[]", -1, "税险系统返回信息有误。", ""},
        {GetGlobalVars()->GetNetManagerLog(), R"({"code":"SUCCESS"})", 0, "", ""},
        {GetGlobalVars()->GetNetManagerLog(), R"({"code":"E1","message":"停用"})", -1, "停用", "停用"},
        {GetGlobalVars()->GetNetManagerLog(), "?", -1, "行为中心返回信息有误。", ""},
    };
    for (const auto &[manager, reply, result, message, reason] : cases) {
        m_answer.body = reply;
        manager->GetErrorInfo()->Clear();
        const Ref<INetInfo> exchange = manager->NewNetInfo(QStringLiteral("NL017"));
        exchange->SetRequestText(QStringLiteral("{\"xm\":\"𠮷\"}"));
        EXPECT_EQ(manager->HttpPost(exchange.Get()), result) << reply;
        EXPECT_EQ(manager->GetErrorInfo()->GetMessage(), QString::fromUtf8(message));
        EXPECT_EQ(exchange->ErrorReason(), QString::fromUtf8(reason));
        EXPECT_EQ(exchange->ResponseText(), QLatin1Char(*reply) == u'{' ? QString::fromUtf8(reply) : QString());
        EXPECT_EQ(m_requests.last().body, "{\"xm\":\"𠮷\"}") << "rare characters arrive";
    }
    EXPECT_TRUE(m_requests.first().headers.contains(QStringLiteral("qydjxh")));
    EXPECT_FALSE(m_requests.last().headers.contains(QStringLiteral("token")));

    INetManager *log = GetGlobalVars()->GetNetManagerLog();
    const Ref<INetInfo> exchange = log->NewNetInfo(QStringLiteral("NL017"));
    exchange->SetRequestText(QStringLiteral("{}"));
    exchange->SetParams(QStringLiteral("APPID=A1;X=2;"));
    m_answer.body = R"({"code":"SUCCESS"})";
    EXPECT_EQ(log->HttpPost(exchange.Get()), 0);
    EXPECT_EQ(m_requests.last().path, QStringLiteral("/dkdj/nl017?appid=A1"));
    EXPECT_EQ(exchange->Params(), QStringLiteral("APPID=;X=2;"));

    m_answer.body = "anything";
    EXPECT_TRUE(log->SendHotTrackData(QStringLiteral("{}")));
    m_server.close();
    m_answer.delivery = HttpReply::Nothing; // on the connection that is still open
    EXPECT_FALSE(log->SendHotTrackData(QStringLiteral("{}")));
}

} // namespace
