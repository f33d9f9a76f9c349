/*
 * Plays through the ways of logging in, against the practice authority: the windows of a first
 * start, account and declaration passwords, a scanned code, the authority's date, and a search of
 * the disk for secrets afterwards. One object stands in for the windows; the manager calls it, it
 * notes the call and answers with the function that the test has set. Account and code logins
 * leave their token with the identity manager, declaration passwords theirs with the password
 * manager. The order of steps matters, since a failure is set just before the request that should
 * meet it.
 */
#include "Office.h"
#include "fixtures/ModalDriver.h"
#include "frame/services/PlatformManager.h"

#include <QAbstractButton>
#include <QDirIterator>
#include <QElapsedTimer>
#include <QLineEdit>
#include <QSpinBox>

#include <thread>

namespace {

using LoginTest = Office;

// The person before the screen: what they do in each window that the company manager opens.
struct User final : TInterfacedObject, IRegisterCompanyView, ILoginViewer, ICompanySelectView, IWelcomeView {
    int ShowModal() override
    {
        seen += "welcome ";
        return 0;
    }
    // The company goes back through the reference and the outcome through the result. onRegister
    // must be set by then, because calling an empty std::function throws.
    int ShowRegiste(Ref<IKjywrInfo> &company) override
    {
        seen += "wizard ";
        company = onRegister();
        return company ? Registered : Cancelled;
    }
    bool ShowLongin(const QString &) override { return false; }
    // onLogin gets the reference itself, so it can see which company was handed in and could
    // replace it. The result is 0 for a login and -1 for giving up.
    int ShowLogin(Ref<IKjywrInfo> &company, const QString &) override
    {
        seen += "login ";
        return onLogin(company) ? 0 : -1;
    }
    Ref<IKjywrInfo> Select() override { return {}; }
    // Given a company, this is the question for its authorisation, and the null result declines
    // it. Without one it is the list, and onSelect chooses.
    Ref<IKjywrInfo> Select(TLoginKind, IKjywrInfo *company, const QString &) override
    {
        seen += company ? "authorisation " : "list ";
        return company ? nullptr : onSelect();
    }

    // One word and a blank for each window, in order. The tests take it out with std::exchange,
    // which leaves it empty for the next login.
    std::string seen;
    std::function<Ref<IKjywrInfo>()> onRegister;
    std::function<bool(Ref<IKjywrInfo> &)> onLogin;
    std::function<Ref<IKjywrInfo>()> onSelect;
};

TEST_F(LoginTest, GoesFromTheFirstStartToACompany)
{
    const Ref<User> user = MakeRef<User>();
    IDKDJCompanyManager *manager = Manager();
    manager->SetWelcomeView(user.Get());
    manager->SetRegisterCompanyView(user.Get());
    manager->SetLoginViewer(user.Get());
    manager->SetCompanySelectView(user.Get());

    // The wizard ends without a company, so Login must stop before the login window; onLogin isn't
    // even set yet.
    user->onRegister = [] { return nullptr; };
    EXPECT_FALSE(manager->Login(nullptr));
    EXPECT_EQ(std::exchange(user->seen, {}), "welcome wizard ");

    user->onRegister = [&] { return Register(Printer); };
    // The company from the wizard has to be passed on to the login window; if it were missing, no
    // login would be tried and the test would fail.
    user->onLogin = [](Ref<IKjywrInfo> &company) { return company && LogIn(Account, Password) == 0; };
    EXPECT_TRUE(manager->Login(nullptr)) << qPrintable(Message());
    EXPECT_EQ(std::exchange(user->seen, {}), "welcome wizard login ");
    EXPECT_EQ(GlobalKjywrInfo()->KJYWRBM(), Printer);

    // With two companies the list asks; the account may not act for the second, so the login starts again.
    ASSERT_NE(Register(Caterer), nullptr) << qPrintable(Message());
    // One choice for each time the list appears. Caterer leads to the authorisation, which is
    // declined, so login and list come again and Printer is taken: five windows in all. The
    // welcome is gone, as there are companies now.
    QStringList choices{Caterer, Printer};
    user->onLogin = [](Ref<IKjywrInfo> &) { return LogIn(Account, Password) == 0; };
    user->onSelect = [&] { return manager->Companies()->FindByCode(choices.takeFirst()); };
    EXPECT_TRUE(manager->Login(nullptr)) << qPrintable(Message());
    EXPECT_EQ(std::exchange(user->seen, {}), "login list authorisation login list ");
    EXPECT_EQ(GlobalKjywrInfo()->KJYWRBM(), Printer);

    // Its declaration password opens it.
    IKjywrInfo *caterer = manager->Companies()->FindByCode(Caterer);
    EXPECT_FALSE(manager->Enter(caterer, {}, nullptr));
    // A refused Enter leaves the company that was entered before in place.
    EXPECT_EQ(GlobalKjywrInfo()->KJYWRBM(), Printer);
    ASSERT_EQ(LogInFor(caterer, Password), 0) << qPrintable(Message());
    EXPECT_TRUE(manager->Enter(caterer, {}, nullptr)) << qPrintable(Message());
    EXPECT_EQ(GlobalKjywrInfo()->KJYWRBM(), Caterer);

    // Who gives up at the list and then at the login window is logged out.
    user->onLogin = [first = true](Ref<IKjywrInfo> &) mutable {
        // The flag belongs to the lambda, which is why it is mutable. The first call reads true,
        // stores false and logs in; each later one gives up without asking the authority.
        return std::exchange(first, false) && LogIn(Account, Password) == 0;
    };
    user->onSelect = [] { return nullptr; };
    EXPECT_FALSE(manager->Login(nullptr));
    // One login did succeed above, so an empty token shows that it was undone when the user gave
    // up.
    EXPECT_EQ(GetIdentityManager()->Token(), "");
}

TEST_F(LoginTest, AccountsAndDeclarationPasswordsAreChecked)
{
    IKjywrInfo *company = Register(Printer);
    ASSERT_NE(company, nullptr) << qPrintable(Message());
    IIdentityManager *identity = GetIdentityManager();
    const QString lost = QStringLiteral("没有连接到税务局，请检查网络后重试。");

    authority.Fail(QStringLiteral("NL006"), {Failure::LostReply});
    EXPECT_NE(LogIn(Account, Password), 0);
    EXPECT_EQ(identity->ErrorInfo()->GetMessage(), lost);
    // The reply claims success but carries no data, which must not pass for a login. It serves for
    // the declaration password below as well.
    const Failure successInName{.kind = Failure::OtherReply, .text = R"({"type":"SUCCESS","data":{}})"};
    authority.Fail(QStringLiteral("NL006"), successInName);
    EXPECT_NE(LogIn(Account, Password), 0);
    EXPECT_NE(LogIn(Account, QStringLiteral("wrong")), 0);
    EXPECT_EQ(identity->ErrorInfo()->GetMessage(), QStringLiteral("密码错误，请重新输入。"));
    EXPECT_NE(LogIn(Account, Password), 0); // now a captcha is needed
    identity->FetchCaptcha();
    EXPECT_TRUE(QFile::exists(identity->CaptchaFile()));
    // Nobody reads the picture here, so the text comes from the authority's own document. It is
    // looked up by the id of the captcha just fetched, and the same id goes along with the login.
    const QString captcha = authority.Document(QStringLiteral("captcha"), identity->CaptchaId())["text"].toString();
    EXPECT_EQ(LogIn(Account, Password, QStringLiteral("capText=%1;captchaId=%2;").arg(captcha, identity->CaptchaId())),
              0)
        << qPrintable(identity->ErrorInfo()->GetMessage());
    EXPECT_EQ(identity->Companies()->IndexOf(company->DJXH()), 0);
    EXPECT_EQ(identity->Authorise(company, nullptr), 0);
    // With 60 instead of the usual 5 as the limit, a Logout that waited for the missing answer
    // would exceed the 30000 ms allowed below. Afterwards the limit goes back to 5.
    authority.Connect(system, 60);
    authority.Fail(QStringLiteral("NL010"), {Failure::NoReply});
    QElapsedTimer time;
    time.start();
    identity->Logout();
    EXPECT_LT(time.elapsed(), 30000); // who leaves doesn't wait for the answer
    authority.Connect(system, 5);
    EXPECT_EQ(identity->Token() + identity->Name(), QString());

    authority.Fail(QStringLiteral("NL003"), {Failure::LostReply});
    EXPECT_EQ(LogInFor(company, Password), -1);
    EXPECT_EQ(Message(), lost);
    authority.Fail(QStringLiteral("NL003"), successInName);
    EXPECT_EQ(LogInFor(company, Password), -1);
    QJsonObject values = authority.Document(QStringLiteral("company"), company->DJXH());
    values["initialPassword"] = true;
    authority.SetDocument(QStringLiteral("company"), company->DJXH(), Printer, values);
    // Neither 0 for success nor -1 for failure: the caller has to tell this third result apart.
    EXPECT_EQ(LogInFor(company, Password), 3); // to be changed first
    QString message; // the company is not the current one
    ISBMMManager *passwords = GetSBMMManager();
    // Each of these breaks one rule: Short1a has only 7 characters, the next three lack a capital,
    // a small letter or a digit, and the last has all of them but also an underscore.
    for (const char *weak : {"Short1a", "alllower1", "ALLUPPER1", "NoDigitsHere", "Symbols_1a"})
        EXPECT_NE(passwords->CheckRule(QString::fromLatin1(weak), message), 0) << weak;
    EXPECT_EQ(passwords->CheckRule(QStringLiteral("Better2024"), message), 0);
    EXPECT_NE(
        passwords->ChangePassword(*company, QStringLiteral("wrong"), QStringLiteral("Better2024"), message, nullptr),
        0);
    EXPECT_EQ(message, QStringLiteral("原申报密码错误。"));
    EXPECT_EQ(passwords->ChangePassword(*company, Password, QStringLiteral("Better2024"), message, nullptr), 0);
    // The result is 0 and no longer 3, so the change must also have ended the initial password at
    // the authority.
    EXPECT_EQ(LogInFor(company, QStringLiteral("Better2024")), 0) << qPrintable(Message());
    EXPECT_NE(passwords->Token(), QString());
}

TEST_F(LoginTest, AScannedCodeLogsIn)
{
    Manager()->SetLoginKind(lkQRCode);
    IIdentityManager *identity = GetIdentityManager();
    const Ref<IIdentityParam> param = identity->NewQRParam();
    authority.Fail(QStringLiteral("NL007"), {Failure::LostReply});
    // Joined at once, so the calls still run one after the other, and the error is read only when
    // the thread is done with it.
    std::thread([&] { EXPECT_FALSE(identity->FetchQRCode(param.Get())); }).join();
    EXPECT_EQ(identity->ErrorInfo()->GetMessage(), QStringLiteral("没有连接到税务局，请检查网络后重试。"));
    std::thread([&] {
        // A failure here leaves only the lambda; the polls are skipped, but the test itself goes
        // on after the join.
        ASSERT_TRUE(identity->FetchQRCode(param.Get()));
        EXPECT_TRUE(param->Picture().startsWith("\x89PNG"));
        EXPECT_EQ(identity->PollQRLogin(param.Get()), IIdentityManager::Waiting);
        EXPECT_EQ(identity->PollQRLogin(param.Get()), IIdentityManager::Waiting);
        EXPECT_EQ(identity->PollQRLogin(param.Get()), IIdentityManager::Confirmed);
    }).join();
    EXPECT_EQ(identity->Token(), QString()) << "the user may log in another way by now";
    // Polling only learns that the code was confirmed. The token appears with this call, made in
    // the test's own thread after the other has ended.
    identity->AcceptQRLogin(param.Get());
    EXPECT_NE(identity->Token(), QString());
}

TEST_F(LoginTest, TheAuthoritysDayIsAskedForAtEachLogin)
{
    // The first ten characters are the date, as in 2027-03-21, the same form that Qt::ISODate
    // gives for the computer's own day.
    const auto today = [this] { return Manager()->CurrentDateTime().left(10); };
    const QString here = QDate::currentDate().toString(Qt::ISODate);
    authority.GoTo(QStringLiteral("2027-03-21"));
    authority.Fail(QStringLiteral("NL012"), {Failure::NoReply});
    authority.Connect(system, 2);
    // Setting the kind, even to the same value, is what makes the manager ask for the day again.
    // The authority doesn't answer, so the computer's date has to do.
    Manager()->SetLoginKind(lkAccount);
    EXPECT_EQ(today(), here);
    EXPECT_EQ(today(), here) << "who has waited in vain doesn't wait again at once";
    PracticeAuthority::Disconnect(system);
    Manager()->SetLoginKind(lkAccount);
    EXPECT_EQ(today(), here);
    // The kind isn't set again here: a day that couldn't be fetched is asked for once more when
    // there is a connection.
    authority.Connect(system);
    EXPECT_EQ(today(), QStringLiteral("2027-03-21")) << "the network has come back";
    authority.GoTo(QStringLiteral("2027-04-02"));
    // A day that was fetched stays until the next login, although the authority has moved on to
    // April.
    EXPECT_EQ(today(), QStringLiteral("2027-03-21"));
    Manager()->SetLoginKind(lkAccount);
    EXPECT_EQ(today(), QStringLiteral("2027-04-02"));
}

TEST_F(LoginTest, NoPasswordOrTokenIsWrittenAnywhere)
{
    IKjywrInfo *company = Register(Printer);
    ASSERT_NE(company, nullptr) << qPrintable(Message());
    const QString local = QStringLiteral("Local#2024");
    ICZYManager *operators = GetCZYManager();
    ASSERT_EQ(operators->SetPassword(local), 0);
    // Remembering and saving the password gives it a reason to be on the disk, so the search below
    // has something to find if it were stored readably.
    operators->SetRememberPassword(true);
    ASSERT_EQ(operators->VerifyLogin(local), 0);
    ASSERT_EQ(operators->Save(), 0);
    ASSERT_EQ(LogIn(Account, Password), 0);
    ASSERT_EQ(LogInFor(company, Password), 0);
    const QString proxy = QStringLiteral("Proxy#2024");
    // Has to exist before the settings are shown, because a modal window doesn't return until
    // someone closes it; the click on btnOK does that.
    ModalDriver user{[&](QWidget &settings) {
        settings.findChild<QAbstractButton *>("chkProxy")->click();
        settings.findChild<QLineEdit *>("edtAddress")->setText("127.0.0.1");
        settings.findChild<QSpinBox *>("edtPort")->setValue(8080);
        settings.findChild<QLineEdit *>("edtPassword")->setText(proxy);
        settings.findChild<QAbstractButton *>("btnOK")->click();
    }};
    GetPlatformManager()->ShowNetworkSettings();
    EXPECT_EQ(GetPlatformManager()->ProxySettings()->Password(), proxy);
    // Collected after all logins, when both tokens exist. An empty entry would be found in every
    // file and fail the test.
    const QList<QByteArray> secrets = {Password.toUtf8(), local.toUtf8(), proxy.toUtf8(),
                                       GetIdentityManager()->Token().toUtf8(), GetSBMMManager()->Token().toUtf8()};
    int files = 0;
    for (QDirIterator entries(system.User(), QDir::Files, QDirIterator::Subdirectories); entries.hasNext(); ++files) {
        QFile file(entries.next());
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        const QByteArray content = file.readAll();
        for (const QByteArray &secret : secrets)
            EXPECT_FALSE(content.contains(secret)) << qPrintable(file.fileName());
    }
    // A search through no files would succeed too, so a minimum number is required.
    EXPECT_GT(files, 5);
}

} // namespace
