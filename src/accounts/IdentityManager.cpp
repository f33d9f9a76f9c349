#include "IdentityManager.h"

#include "Attempt.h"
#include "frame/Ask.h"
#include "frame/ErrorInfo.h"
#include "frame/ForThread.h"
#include "frame/Guarded.h"
#include "frame/SaveFile.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "platform/qrcode/QRCode.h"
#include "platform/system/Paths.h"

#include <QBuffer>
#include <QJsonArray>
#include <QThread>

namespace {

class TIdentityParam final : public TInterfacedObject, public IIdentityParam {
public:
    QByteArray Picture() const override { return picture; }
    void SetAccount(const QString &value) override { account = value; }
    void SetPassword(const QString &value) override { password = value; }
    void SetExtraText(const QString &value) override { extra = value; }

    QString account;
    QString password;
    QString extra;
    QString id; // of the QR login
    QByteArray picture;
    QJsonObject confirmed; // who has scanned the code
};

TIdentityParam &Param(IIdentityParam *param)
{
    if (auto *known = As<TIdentityParam>(param))
        return *known;
    throw Error(QStringLiteral("登录参数异常，请重新登录。"));
}

QByteArray Png(const QImage &picture)
{
    if (picture.isNull())
        throw Error(QStringLiteral("二维码生成失败。"));
    QByteArray png;
    QBuffer buffer(&png);
    picture.save(&buffer, "PNG");
    return png;
}

} // namespace

QString TokenIn(const QJsonObject &login)
{
    const QString token = login["token"].toString();
    if (token.isEmpty())
        throw AskError({}, UnreadableAnswer);
    return token;
}

TIdentityManager::TIdentityManager() : m_error(CreateErrorInfo()) { }

Ref<IIdentityParam> TIdentityManager::NewAccountParam()
{
    return MakeRef<TIdentityParam>();
}

Ref<IIdentityParam> TIdentityManager::NewQRParam()
{
    return MakeRef<TIdentityParam>();
}

QJsonObject TIdentityManager::CurrentLogin() const
{
    const QMutexLocker lock(&m_mutex);
    return m_login;
}

void TIdentityManager::SetLogin(const QJsonObject &login)
{
    const QMutexLocker lock(&m_mutex);
    m_login = login;
}

IErrorInfo *TIdentityManager::ErrorInfo()
{
    const QMutexLocker lock(&m_mutex);
    if (!m_failure.isEmpty())
        m_error->SetError(ecMessage, std::exchange(m_failure, {}));
    return m_error.Get();
}

void TIdentityManager::KeepFailure(const IErrorInfo &error)
{
    const QMutexLocker lock(&m_mutex);
    m_failure = error.GetMessage();
}

int TIdentityManager::IndexOf(const QString &djxh) const
{
    const QJsonArray companies = CurrentLogin()["djxhList"].toArray();
    for (int index = 0; index < companies.size(); ++index) {
        if (companies[index].toString() == djxh)
            return index;
    }
    return -1;
}

ResultCode TIdentityManager::Login(IIdentityParam *param, IProgressView *progress)
{
    return Attempt("TIdentityManager.Login", m_error.Get(), -1, [&] {
        const Progress shown(progress, QStringLiteral("正在登录，请稍候..."));
        TIdentityParam &login = Param(param);
        const QString password = std::exchange(login.password, {});
        const QJsonObject answer =
            Ask("NL006",
                {{"account", login.account},
                 {"password", password},
                 {"capText", GetBaseFuncs()->GetValue(login.extra, QStringLiteral("capText"))},
                 {"captchaId", GetBaseFuncs()->GetValue(login.extra, QStringLiteral("captchaId"))}})
                .toObject();
        (void)TokenIn(answer);
        SetLogin(answer);
        return 0;
    });
}

ResultCode TIdentityManager::Authorise(IKjywrInfo *company, IProgressView *progress)
{
    return Attempt("TIdentityManager.Authorise", m_error.Get(), -1, [&] {
        if (IndexOf(company->DJXH()) >= 0)
            return 0;
        const Progress shown(progress, QStringLiteral("正在查询办税授权，请稍候..."));
        QJsonObject login = CurrentLogin();
        login["djxhList"] = ListIn(Ask("NL011", {}), "djxhList");
        SetLogin(login);
        if (IndexOf(company->DJXH()) >= 0)
            return 0;
        m_error->SetError(ecMessage, QStringLiteral("您还未取得单位【%1】的办税授权。").arg(company->KJYWRMC()));
        return -1;
    });
}

bool TIdentityManager::FetchQRCode(IIdentityParam *param)
{
    const Ref<IErrorInfo> error = CreateErrorInfo();
    const bool fetched = Attempt("TIdentityManager.FetchQRCode", error.Get(), false, [&] {
        const QJsonObject code = Ask("NL007", {}).toObject();
        TIdentityParam &login = Param(param);
        login.id = code["id"].toString();
        login.picture = Png(QRCode(code["content"].toString()));
        return true;
    });
    KeepFailure(*error);
    return fetched;
}

IIdentityManager::QRState TIdentityManager::PollQRLogin(IIdentityParam *param)
{
    const Ref<IErrorInfo> error = CreateErrorInfo();
    const QRState state = Attempt("TIdentityManager.PollQRLogin", error.Get(), Refused, [&] {
        const QJsonObject answer = Ask("NL008", {{"id", Param(param).id}}).toObject();
        const auto state = static_cast<QRState>(answer["state"].toInt(Waiting));
        if (state == Confirmed) {
            (void)TokenIn(answer);
            Param(param).confirmed = answer;
        }
        return state;
    });
    KeepFailure(*error);
    return state;
}

void TIdentityManager::AcceptQRLogin(IIdentityParam *param)
{
    SetLogin(Param(param).confirmed);
}

QString TIdentityManager::CaptchaFile()
{
    return Paths::Temporary() + QStringLiteral("/captcha.png");
}

QString TIdentityManager::CaptchaId()
{
    const QMutexLocker lock(&m_mutex);
    return m_captchaId;
}

void TIdentityManager::FetchCaptcha()
{
    Guarded("TIdentityManager.FetchCaptcha", nullptr, -1, [&] {
        const auto keep = [this](const QString &id) {
            const QMutexLocker lock(&m_mutex);
            m_captchaId = id;
        };
        keep({});
        QFile::remove(CaptchaFile()); // the old one counts no more
        const QJsonObject captcha = Ask("NL005", {}).toObject();
        const QByteArray picture = QByteArray::fromBase64(captcha["picture"].toString().toLatin1());
        if (picture.isEmpty())
            throw Error(QStringLiteral("NL005 came without a picture"));
        SaveFile file(CaptchaFile());
        if (!file.open(QIODevice::WriteOnly) || file.write(picture) != picture.size() || !file.commit())
            throw Error(WriteFault(file));
        keep(captcha["captchaId"].toString());
        return 0;
    });
}

// Who leaves the program doesn't wait for a silent authority.
void TIdentityManager::Logout()
{
    constexpr int patience = 2000; // milliseconds
    if (!Token().isEmpty()) {
        const std::unique_ptr<QThread> farewell(QThread::create(ForThread([] {
            Guarded("TIdentityManager.Logout", nullptr, -1, [] {
                Ask("NL010", {}, QStringLiteral("IgnoreToken=true;")); // nobody is asked to log in again now
                return 0;
            });
        })));
        farewell->start();
        if (!farewell->wait(patience))
            farewell->requestInterruption();
        farewell->wait();
    }
    DropAccount();
}

ResultCode TIdentityManager::SendVerificationCode(const QString &business, QString &phone, IProgressView *progress)
{
    return Attempt("TIdentityManager.SendVerificationCode", m_error.Get(), -1, [&] {
        const Progress shown(progress, QStringLiteral("正在发送短信验证码，请稍候..."));
        phone = Ask("NL009", {{"business", business}}).toObject()["phone"].toString();
        return 0;
    });
}
