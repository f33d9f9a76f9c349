#include "CZYManager.h"

#include "Attempt.h"
#include "LoginLock.h"
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "platform/system/Paths.h"
#include "platform/system/UserSecrets.h"

#include <QJsonDocument>
#include <QRegularExpression>
#include <QSaveFile>

static QString FileName()
{
    return Paths::User() + QStringLiteral("/operator.json");
}

TCZYManager::TCZYManager() : m_error(CreateErrorInfo())
{
    QFile file(FileName());
    if (file.open(QIODevice::ReadOnly))
        m_record = QJsonDocument::fromJson(file.readAll()).object();
}

int TCZYManager::Refuse(const QString &message)
{
    m_error->SetError(ecMessage, message);
    return -1;
}

int TCZYManager::Save()
{
    m_error->Clear();
    if (!RememberPassword())
        m_record.remove(QStringLiteral("remembered"));
    QSaveFile file(FileName());
    const QByteArray text = QJsonDocument(m_record).toJson();
    if (file.open(QIODevice::WriteOnly) && file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)
        && file.write(text) == text.size() && file.commit())
        return 0;
    return Refuse(QStringLiteral("操作员信息保存失败：%1").arg(file.errorString()));
}

int TCZYManager::SetPassword(const QString &password)
{
    return Attempt("TCZYManager.SetPassword", m_error.Get(), -1, [&] {
        const QJsonObject before = m_record;
        m_record["password"] = password.isEmpty() ? QString() : UserSecrets::HashPassword(password);
        m_record["usePassword"] = !password.isEmpty();
        m_record.remove(QStringLiteral("remembered"));
        if (Save() == 0)
            return 0;
        m_record = before;
        return -1;
    });
}

int TCZYManager::CheckPasswordRule(const QString &password)
{
    m_error->Clear();
    static const QRegularExpression allowed(QStringLiteral("^[!-~]{8,20}$"));
    static const QRegularExpression oneKind(QStringLiteral("^([A-Za-z]+|[0-9]+|[^A-Za-z0-9]+)$"));
    if (allowed.match(password).hasMatch() && !oneKind.match(password).hasMatch())
        return 0;
    return Refuse(QStringLiteral("密码8-20位，由字母、数字和符号中的至少两种组成。"));
}

int TCZYManager::Verify(QString &field)
{
    m_error->Clear();
    static const QRegularExpression mobile(QStringLiteral("^1[0-9]{10}$"));
    field = Name().trimmed().isEmpty() ? QStringLiteral("XM") : QStringLiteral("SJ");
    if (field == u"XM")
        return Refuse(QStringLiteral("请输入姓名。"));
    if (!mobile.match(Mobile()).hasMatch())
        return Refuse(QStringLiteral("请填写办税人员正确的11位手机号码（只能填写数字）。"));
    field.clear();
    return 0;
}

int TCZYManager::VerifyPassword(const QString &password)
{
    return Attempt("TCZYManager.VerifyPassword", m_error.Get(), -1, [&] {
        return UserSecrets::IsPassword(password, Text("password")) ? 0 : Refuse(QStringLiteral("密码错误。"));
    });
}

int TCZYManager::VerifyLogin(const QString &password)
{
    return Attempt("TCZYManager.VerifyLogin", m_error.Get(), -1, [&] {
        const QString locked = QStringLiteral("抱歉，您的登录密码已输错5次，系统登录将锁定，请5分钟后重试");
        if (LoginLock::SecondsLeft() > 0)
            return Refuse(locked);
        if (VerifyPassword(password) != 0) {
            LoginLock::WrongPassword();
            const int tries = LoginLock::TriesLeft();
            return Refuse(tries > 0 ? QStringLiteral("密码错误！您还有%1次机会。").arg(tries) : locked);
        }
        LoginLock::Reset();
        if (RememberPassword())
            m_record["remembered"] = UserSecrets::Encrypt(password);
        return 0;
    });
}

int TCZYManager::TriesLeft()
{
    return Guarded("TCZYManager.TriesLeft", nullptr, 0, [] { return LoginLock::TriesLeft(); });
}

int TCZYManager::LockSeconds()
{
    return Guarded("TCZYManager.LockSeconds", nullptr, 0, [] { return LoginLock::SecondsLeft(); });
}
