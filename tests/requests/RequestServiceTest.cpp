#include "fixtures/Driving.h"
#include "fixtures/Impatient.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/AskBeside.h"
#include "frame/LostConnection.h"
#include "frame/Module.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "globals/requests/NetManagers.h"
#include "globals/requests/Server.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/INetManager.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/transport/IHttpClient.h"
#include "platform/root/ModuleLoader.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QElapsedTimer>
#include <QJsonArray>
#include <QJsonDocument>

namespace {

class RequestServiceTest : public testing::Test {
protected:
    RequestServiceTest()
    {
        m_authority.Connect(m_system);
        m_login.emplace(lkDeclarePassword);
    }

    static Ref<INetInfo> Exchange(const char *code, const QString &request = QStringLiteral("{}"))
    {
        const Ref<INetInfo> exchange = GlobalNetManagerCloud()->NewNetInfo(QString::fromLatin1(code));
        exchange->SetRequestText(request);
        exchange->Head()->SetYBFKSJ(0); // polls follow at once
        return exchange;
    }
    static int Post(const Ref<INetInfo> &exchange) { return GlobalNetManagerCloud()->HttpPost(exchange.Get()); }
    static QString Message() { return GlobalNetManagerCloud()->GetErrorInfo()->GetMessage(); }
    static bool FailedBeforeSending(const Ref<INetInfo> &exchange)
    {
        return GetBaseFuncs()->GetValue(exchange->Params(), QStringLiteral("NETERROR")) == u"BUSINESS";
    }

    TestSystem m_system;
    PracticeAuthority m_authority;
    std::optional<PracticeLogin> m_login;
};

TEST_F(RequestServiceTest, SendsTheTokenThatFitsLoginAndCompany)
{
    ISharedValues *shared = GetServiceFactory()->SharedValues();
    const auto value = [&](const char *name) {
        return shared->IndexOf(QLatin1String(name)) < 0 ? QStringLiteral("absent") : shared->Value(QLatin1String(name));
    };
    const struct {
        TLoginKind kind;
        QString company;
        const char *code;
        bool byAccount;
        const char *dlfs;
    } cases[] = {
        {lkDeclarePassword, PracticeLogin::Company, "NL012", false, "3"},
        {lkAccount, PracticeLogin::Company, "NL012", true, "1"},
        {lkQRCode, PracticeLogin::OtherCompany, "NL012", false, "2"},
        {lkAccount, PracticeLogin::OtherCompany, "NL011", true, "absent"},
    };
    for (const auto &[kind, company, code, byAccount, dlfs] : cases) {
        const PracticeLogin login(kind, company);
        ASSERT_EQ(Post(Exchange(code)), 0) << Message().toStdString();
        EXPECT_EQ(value("token"), byAccount ? login.AccountToken() : login.DeclareToken()) << dlfs;
        EXPECT_EQ(value("dlfs"), QLatin1String(dlfs));
        EXPECT_EQ(value("DJXH"), company);
    }
    for (const char *name : {"NSRSBH", "VERSION", "REQSOURCE", "bsydah"})
        EXPECT_NE(value(name), QStringLiteral("absent")) << name;
    EXPECT_EQ(value("xzqhDm").size(), 6);
    EXPECT_EQ(value("swjgDm"), QStringLiteral("13101150000"));
    shared->Delete(shared->IndexOf(QStringLiteral("mac")));
    EXPECT_EQ(value("mac"), QStringLiteral("absent")) << "each request replaces what the last one left";
}

TEST_F(RequestServiceTest, RegistrationBringsTheRuleTexts)
{
    EXPECT_EQ(GetGlobalVars()->GetKjywrInfo()->KJYWRMC(), QStringLiteral("上海晨光印刷有限公司"));
    EXPECT_GT(GetZHCSCodeDict()->GetDDZGPJGZ(), Money());
}

TEST_F(RequestServiceTest, RefusesWhatCannotBeSent)
{
    const struct {
        TLoginKind kind;
        bool restricted;
        const char *code;
        const char *request;
        const char *message;
        bool failedBeforeSending;
    } cases[] = {
        {lkOffline, false, "NL012", "{}", "当前为离线登录模式", false},
        {lkAccount, true, "ND003", "{}", "企业当前状态不支持通过客户端渠道办理该业务", false},
        {lkAccount, true, "NL013", "{}", "企业当前状态不支持通过客户端渠道办理该业务", false},
        {lkAccount, false, "XX001", "{}", "JSON请求配置地址为空！", true},
        {lkAccount, false, "NL012", "{\"a\":", "JSON请求字符串不合法！", true},
    };
    for (const auto &[kind, restricted, code, request, message, failedBeforeSending] : cases) {
        m_login->SetKind(kind);
        GetGlobalVars()->GetKjywrInfo()->SetSFYC(restricted);
        const Ref<INetInfo> exchange = Exchange(code, QString::fromUtf8(request));
        EXPECT_EQ(Post(exchange), -1) << message;
        EXPECT_TRUE(Message().startsWith(QString::fromUtf8(message))) << Message().toStdString();
        EXPECT_EQ(FailedBeforeSending(exchange), failedBeforeSending) << message;
    }
    GetGlobalVars()->GetKjywrInfo()->SetSFYC(true);
    EXPECT_EQ(Post(Exchange("NL012")), 0) << "a restricted company may still log in";
}

TEST_F(RequestServiceTest, TellsWhatWentWrongWithTheAnswer)
{
    const struct {
        Failure failure;
        const char *message;
        const char *errorCode;
    } cases[] = {
        {{Failure::LostReply}, "没有连接到税务局，请检查网络后重试。", ""},
        {{Failure::HalfReply}, "没有连接到税务局，请检查网络后重试。", ""},
        {{Failure::NoReply}, "没有连接到税务局，请检查网络后重试。", ""},
        {{.kind = Failure::OtherReply, .text = "<html>502</html>"}, "税务局返回信息有误。", ""},
        {{.kind = Failure::OtherReply, .text = "{\"data\":1}"}, "税务局返回信息有误。", ""},
        {{.kind = Failure::Refused, .errorCode = "77", .errorMessage = "税号有误"}, "税号有误", "77"},
    };
    m_authority.Connect(m_system, 1);
    for (const auto &[failure, message, errorCode] : cases) {
        m_authority.Fail(QStringLiteral("NL012"), failure);
        const Ref<INetInfo> exchange = Exchange("NL012");
        EXPECT_EQ(Post(exchange), -1);
        EXPECT_EQ(Message(), QString::fromUtf8(message));
        EXPECT_EQ(exchange->ErrorCode(), QLatin1String(errorCode));
        EXPECT_EQ(exchange->ErrorReason(), *errorCode ? Message() : QString());
        EXPECT_FALSE(FailedBeforeSending(exchange));
        EXPECT_EQ(Post(Exchange("NL012")), 0) << "the next request is served again";
    }
}

TEST_F(RequestServiceTest, KnowsThatNothingLeftWithoutAConnection)
{
    PracticeAuthority::Disconnect(m_system);
    const Ref<INetInfo> exchange = Exchange("NL012");
    EXPECT_EQ(Post(exchange), -1);
    EXPECT_EQ(Message(), QStringLiteral("没有连接到税务局，请检查网络后重试。"));
    EXPECT_TRUE(FailedBeforeSending(exchange));
}

// What can't be read is logged, since somebody will want to know; it may be the half of a login.
TEST_F(RequestServiceTest, LogsUnreadableAnswersWithoutSecrets)
{
    m_authority.Fail(QStringLiteral("NL012"),
                     {.kind = Failure::OtherReply, .text = R"({"xm":"王晓梅","data":{"token":"secret1)"});
    EXPECT_EQ(Post(Exchange("NL012")), -1);
    QFile log(m_system.User() + QDate::currentDate().toString(u"'/logs/'yyyy-MM-dd'.log'"));
    ASSERT_TRUE(log.open(QIODevice::ReadOnly));
    const QByteArray text = log.readAll();
    EXPECT_TRUE(text.contains("局端返回信息有误:{\"xm\":\"***\"")) << text.constData();
    EXPECT_FALSE(text.contains("secret1"));

    // The exchange itself is kept by month, company and business code.
    EXPECT_TRUE(QFile::exists(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Logs/NetworkInteraction/")
                              + GlobalSystemBusinessInfo()->SDYF() + QStringLiteral("/91310115MA10000015/NL012/")
                              + QFileInfo(log).fileName()));
}

TEST_F(RequestServiceTest, AsksForANewLoginWhenTheTokenHasExpired)
{
    m_authority.Fail(QStringLiteral("ND003"), {.kind = Failure::Refused, .times = 2, .errorCode = "19008"});
    const Ref<INetInfo> quiet = Exchange("ND003");
    quiet->SetParams(QStringLiteral("IgnoreToken=true;"));
    EXPECT_EQ(Post(quiet), -1);
    EXPECT_EQ(Message(), QStringLiteral("错误代码【19008】，令牌失效。"));

    ModalDriver user{[](QWidget &question) { question.close(); }};
    EXPECT_EQ(Post(Exchange("ND003")), -1);
    EXPECT_TRUE(user.Done());
}

// What was submitted before is waited for, not asked for again without its content.
TEST_F(RequestServiceTest, WaitsOnForTheAnswerAfterANewLogin)
{
    ASSERT_TRUE(QFile::remove(m_system.Installation() + "/modules/WorkbenchView.so"));
    ASSERT_EQ(m_system.StartAnew(), "");
    const QString workbench = m_system.User() + "/WorkbenchView.so"; // one that lets everybody in
    ASSERT_TRUE(QFile::copy(QCoreApplication::applicationDirPath() + "/views/Views.so", workbench));
    ASSERT_EQ(ModuleLoader::Load(workbench), "");
    m_login.emplace(lkDeclarePassword);
    m_authority.Fail("SYNFK", {.kind = Failure::Refused, .errorCode = "19008"});
    ModalDriver user{Presses("确定")};
    const Ref<INetInfo> exchange = Exchange("NP001", R"({"persons":[{"NSRID":"1"}]})");
    ASSERT_EQ(Post(exchange), 0) << Message().toStdString();
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(exchange->ResponseJson()["data"].toArray().size(), 1);
}

TEST_F(RequestServiceTest, PollsUntilTheAnswerIsThere)
{
    static const QString processing =
        QStringLiteral("{\"type\":\"SUCCESS\",\"errorCode\":\"10042\",\"errorMessage\":\"正在处理\"}");
    const QString request = QStringLiteral("{\"long\":12345678901234567890,\"persons\":[]}");

    m_authority.Fail(QStringLiteral("SYNFK"), {.kind = Failure::OtherReply, .times = 2, .text = processing});
    Ref<INetInfo> exchange = Exchange("NP001", request);
    exchange->Head()->SetYBQQCS(4);
    EXPECT_EQ(Post(exchange), 0) << Message().toStdString();
    EXPECT_TRUE(QJsonDocument::fromJson(exchange->ResponseText().toUtf8())["data"].isArray());

    exchange = Exchange("NP001", request);
    exchange->Head()->SetYBQQCS(1);
    EXPECT_EQ(Post(exchange), 0) << "the answer to the submission counts";
    EXPECT_EQ(exchange->RequestText(),
              QStringLiteral("{\"yblsh\":\"%1\",\"long\":12345678901234567890,\"persons\":[]}")
                  .arg(exchange->Head()->YBLSH()));

    m_authority.Fail(QStringLiteral("SYNFK"), {.kind = Failure::OtherReply, .times = 9, .text = processing});
    exchange = Exchange("NP001", request);
    exchange->Head()->SetYBQQCS(3);
    EXPECT_EQ(Post(exchange), -1);
    EXPECT_EQ(Message(), QStringLiteral("正在处理"));
    EXPECT_EQ(exchange->ErrorCode(), QStringLiteral("10042"));

    m_authority.Fail(QStringLiteral("SYNFK"), {.kind = Failure::OtherReply, .times = 3, .text = processing});
    exchange = Exchange("NP001", request);
    exchange->Head()->SetYBQQCS(9);
    exchange->Head()->SetYBFKSJ(1);
    GlobalNetManagerCloud()->AskBriefly(
        [&] { EXPECT_EQ(Post(exchange), -1) << "it would have been there after some more"; }, 1);
}

// Questions that can do without an answer: who has waited in vain for one of them doesn't wait for the next.
TEST_F(RequestServiceTest, AsksBriefly)
{
    m_authority.Fail("NL012", {.kind = Failure::NoReply});
    const auto isAnswered = [] { return Post(Exchange("NL012")) == 0; };
    QElapsedTimer time;
    time.start();
    GlobalNetManagerCloud()->AskBriefly(
        [&] {
            EXPECT_FALSE(isAnswered());
            WorkBeside(ForThread([&] { EXPECT_FALSE(isAnswered()) << "though it would be"; })).Finish();
        },
        1);
    EXPECT_LT(time.elapsed(), 10000);
    EXPECT_TRUE(isAnswered()) << "who needs an answer gets it";
}

// What has left may have arrived; whatever the same click would ask next doesn't leave any more.
TEST_F(RequestServiceTest, AsksNothingMoreAfterCancel)
{
    const auto ask = [] { return Ask("NL012", {}); };
    const auto fails = [&](const std::function<void()> &question, bool mayHaveArrived) {
        try {
            question();
            ADD_FAILURE() << "answered";
        } catch (const AskError &error) {
            EXPECT_EQ(error.Message(), GivenUp);
            EXPECT_EQ(error.mayHaveArrived, mayHaveArrived);
        }
    };
    const auto beside = [&] { AskBeside(ask).Finish(); };
    for (const std::function<void()> &question : {std::function<void()>(ask), std::function<void()>(beside)}) {
        m_authority.Fail("NL012", {.kind = Failure::NoReply});
        {
            const Impatient user;
            fails(question, true);
        }
        fails(ask, false);
        fails(beside, false);
        Impatient::Rest();
        EXPECT_NO_THROW(question()) << "the next click asks again";
    }
}

// One row that says less than the others doesn't spoil the answer, as long as nothing hangs on what it lacks.
TEST_F(RequestServiceTest, TakesRowsThatSayLess)
{
    const struct {
        const char *code, *data;
        int result = 0;
    } cases[] = {
        {"NQ006", R"([{"skssqq":"2024-01-01"},{"skssqq":"2024-02-01","qySbjlList":null}])"},
        {"NQ006", R"([{"skssqq":"2024-01-01","qySbjlList":[{"ywlxDm":"A061005019"}]}])", -1},
        {"ND008", R"([{"code":null,"message":"请稍后再试"}])"},
        {"NG003", R"([{"zrrdah":"1","mxList":[{"pzlbDm":"02","jcsj":null,"hyztDm":1,"cjlsh":"1","jcje":1}]}])"},
        {"NG003", R"([{"zrrdah":"1","mxList":[{"pzlbDm":"01","jcsj":null,"hyztDm":1,"cjlsh":"1","jcje":1}]}])", -1},
        {"NZ003", R"({"persons":[{"ZRRDZDAH":"1","ZFZJ":[{"KCYXQQ":"2024-01-01","KCYXQZ":"2024-12-31"}]}]})"},
        {"NZ003", R"({"persons":[{"ZRRDZDAH":"1","ZFZJ":[{"KCYXQQ":"2024-01-01"}]}]})", -1},
        {"NZ003", R"({"persons":[{"ZRRDZDAH":"1","ZNJY":[],"ZFZJ":null,"SYLR":[],"SYLRZB":null}]})"},
        {"NZ003", R"({"persons":[{"ZRRDZDAH":"1","SYLR":[{"KCYXQQ":"2024-01","KCYXQZ":"2024-12"}],"SYLRZB":{}}]})", -1},
        {"NG004", R"([{"code":"SUCCESS"},{"code":null,"message":"凭证编码已被采集。"}])"},
        {"NG005", R"([{"cjlsh":"1","code":"SUCCESS"},{"cjlsh":"2","message":"不可撤销。"}])"},
    };
    for (const auto &[code, data, result] : cases) {
        m_authority.Fail(code,
                         {.kind = Failure::OtherReply,
                          .text = QStringLiteral(R"({"type":"SUCCESS","data":%1})").arg(QString::fromUtf8(data))});
        const Ref<INetInfo> exchange = Exchange(code);
        exchange->Head()->SetYBQQCS(1);
        EXPECT_EQ(Post(exchange), result) << data << Message().toStdString();
    }
}

TEST_F(RequestServiceTest, FetchesABatch)
{
    INetManager *manager = GlobalNetManagerCloud();
    const int batch = manager->GetTransportStatus();
    QSet<INetInfo *> expected;
    QList<Ref<INetInfo>> exchanges;
    for (const char *code : {"NL012", "NP001", "NL012"}) { // the second one is polled
        exchanges << Exchange(code, QStringLiteral("{\"persons\":[]}"));
        ASSERT_EQ(manager->AsynHttpPost(batch, exchanges.last().Get()), 0);
        expected << exchanges.last().Get();
    }
    int pending = 3;
    while (pending > 0) {
        Ref<INetInfo> exchange;
        ASSERT_EQ(manager->FetchData(batch, exchange, pending), 0) << Message().toStdString();
        EXPECT_TRUE(expected.remove(exchange.Get()));
        EXPECT_FALSE(exchange->ResponseText().isEmpty());
    }
    EXPECT_TRUE(expected.isEmpty());
    Ref<INetInfo> none;
    EXPECT_EQ(manager->FetchData(batch, none, pending), -1);
    EXPECT_FALSE(none);
    ASSERT_EQ(manager->AsynHttpPost(batch, Exchange("NL012").Get()), 0);
    manager->CancelAsyn(batch);
    EXPECT_EQ(manager->FetchData(batch, none, pending), -1) << "abandoned";
}

// News are fetched on a thread of their own while the user works on.
TEST_F(RequestServiceTest, ServesTwoThreads)
{
    static constexpr int count = 50;
    int answered = 0;
    const std::unique_ptr<QThread> news(QThread::create([&] {
        for (int request = 0; request < count; ++request) {
            answered += Post(Exchange("NO003")) == 0;
            Post(Exchange("XX001"));
            EXPECT_EQ(Message(), QStringLiteral("JSON请求配置地址为空！"));
        }
    }));
    news->start();
    for (int request = 0; request < count; ++request) {
        EXPECT_EQ(Post(Exchange("NL012")), 0);
        EXPECT_EQ(Message(), QString());
    }
    while (!news->wait(1))
        QCoreApplication::processEvents();
    EXPECT_EQ(answered, count);
}

TEST_F(RequestServiceTest, TakesTheHeadFromTheActionFile)
{
    m_system.ReplaceData(QStringLiteral("Actions.ini"),
                         "[AA001]\nYBFK=1\nYBFKSJ=abc\nYBQQCS=\nHasBody=0\nJSONUrl=/a\nJSONUrlFK=/b\n");
    const Ref<INetInfo> known = GlobalNetManagerCloud()->NewNetInfo(QStringLiteral("AA001"));
    const IHttpHead &head = *known->Head();
    EXPECT_EQ(head.YBFKSJ(), 5);
    EXPECT_EQ(head.YBQQCS(), 2);
    EXPECT_EQ(head.HAS_BODY(), QStringLiteral("0"));
    EXPECT_EQ(head.JSONUrl() + head.JSONUrlFK(), QStringLiteral("/a/b"));
    EXPECT_EQ(head.YBLSH().size(), 32);
    EXPECT_EQ(head.SENDER(), GetGlobalVars()->GetKjywrInfo()->KJYWRBM());
    EXPECT_NE(head.YBLSH(), GlobalNetManagerCloud()->NewNetInfo(QStringLiteral("AA001"))->Head()->YBLSH());

    const Ref<INetInfo> unknown = GlobalNetManagerCloud()->NewNetInfo(QStringLiteral("AA002"));
    EXPECT_EQ(unknown->Head()->JSONUrlFK(), QStringLiteral("/dkdj/synfk"));
    EXPECT_EQ(unknown->Head()->YBLSH(), QString());
}

TEST_F(RequestServiceTest, TakesTheServerFromTheAddressFile)
{
    const struct {
        const char *server;
        const char *address;
    } cases[] = {
        {" 10.0.0.1 ", "http://10.0.0.1:0"}, // without a port
        {"http://tax.example", "http://tax.example:0"},
        {"HTTPS://tax.example", "HTTPS://tax.example:0"},
        {"HTTPS.example", "https://HTTPS.example:0"},
    };
    for (const auto &[server, address] : cases) {
        m_system.ReplaceData(
            QStringLiteral("AppComs/Net/NetCommunication.ncc"),
            QStringLiteral("<ROOT><COMMUNICATIONS><A><NAME>GRSDSFSJSCOMMUNICATION</NAME><SERVERS><SERVER>"
                           "<SERVERIP>%1</SERVERIP><TIMEOUT>1</TIMEOUT></SERVER></SERVERS></A></COMMUNICATIONS></ROOT>")
                .arg(QLatin1String(server))
                .toUtf8());
        EXPECT_EQ(GlobalNetManagerCloud()->Init({}), 0);
        EXPECT_EQ(GetGlobalVars()->GetCloudHttpClient()->BaseAddress(), QLatin1String(address));
        EXPECT_EQ(ReadServerEntry()->timeout, 120) << "a limit counts beside the servers only";
    }
    m_system.ReplaceData(QStringLiteral("AppComs/Net/NetCommunication.ncc"), "no XML");
    EXPECT_EQ(GlobalNetManagerCloud()->Init({}), 0) << "the last server stays";
    EXPECT_EQ(GetGlobalVars()->GetCloudHttpClient()->BaseAddress(), QStringLiteral("https://HTTPS.example:0"));
}

TEST(RequestServiceStartTest, ClearsExchangeLogsOfSixToSeventeenMonthsAgo)
{
    const TestSystem system;
    GlobalSystemBusinessInfo()->SetKJYF(QStringLiteral("202406"));
    const QDir logs(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Logs/NetworkInteraction"));
    for (const char *month : {"202212", "202301", "202312", "202401"})
        logs.mkpath(QLatin1String(month) + QStringLiteral("/A"));
    NewNetManagerCloud();
    EXPECT_EQ(logs.entryList(QDir::Dirs | QDir::NoDotAndDotDot), QStringList({"202212", "202401"}));
}

} // namespace
