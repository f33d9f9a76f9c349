/*
 * Keeps one operator's record as a JSON object, loaded on construction, and checks passwords,
 * contact data and named persons against that record and the database. Setters change the record
 * in memory; Save carries it to disk. A check answers 0, or -1 with the text for the user in the
 * shared error info. Login checks also go through LoginLock, which counts wrong passwords and
 * holds further tries back for a while.
 */
#include "CZYManager.h"

#include "Attempt.h"
#include "LoginLock.h"
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/SaveFile.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"
#include "platform/system/Paths.h"
#include "platform/system/UserSecrets.h"

#include <QJsonDocument>
#include <QRegularExpression>

static QString FileName()
{
    return Paths::User() + QStringLiteral("/operator.json");
}

// A missing or unreadable file, or one that isn't JSON, leaves an empty record: all texts are then
// empty and all switches off.
TCZYManager::TCZYManager() : m_error(CreateErrorInfo())
{
    QFile file(FileName());
    if (file.open(QIODevice::ReadOnly))
        m_record = QJsonDocument::fromJson(file.readAll()).object();
}

// Lets a check end in "return Refuse(...)". Within Attempt the text stays in the error info, but
// it isn't logged as an exception would be.
int TCZYManager::Refuse(const QString &message)
{
    m_error->SetError(ecMessage, message);
    return -1;
}

ResultCode TCZYManager::Save()
{
    m_error->Clear();
    // Once the user no longer wants the password remembered, its encrypted form mustn't reach the
    // file.
    if (!RememberPassword())
        m_record.remove(QStringLiteral("remembered"));
    SaveFile file(FileName());
    const QByteArray text = QJsonDocument(m_record).toJson();
    // The access rights are narrowed before the text goes in. A short write counts as a failure
    // just as a failed commit does.
    if (file.open(QIODevice::WriteOnly) && file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)
        && file.write(text) == text.size() && file.commit())
        return 0;
    return Refuse(QStringLiteral("操作员信息保存失败：%1").arg(WriteFault(file)));
}

ResultCode TCZYManager::SetPassword(const QString &password)
{
    return Attempt("TCZYManager.SetPassword", m_error.Get(), -1, [&] {
        // Put back when saving fails, so that the record in memory doesn't hold a password that
        // the file lacks.
        const QJsonObject before = m_record;
        // An empty password switches the protection off: the hash becomes an empty text and
        // HasPassword answers false.
        m_record["password"] = password.isEmpty() ? QString() : UserSecrets::HashPassword(password);
        m_record["usePassword"] = !password.isEmpty();
        // What was remembered belongs to the old password.
        m_record.remove(QStringLiteral("remembered"));
        if (Save() == 0) {
            LoginLock::Reset(); // the tries were for the one of before
            return 0;
        }
        m_record = before;
        return -1;
    });
}

ResultCode TCZYManager::CheckPasswordRule(const QString &password)
{
    m_error->Clear();
    // Printable ASCII without the space. "abcdefgh" has the right length but is of one kind and
    // refused; "abcdefg1" mixes two kinds and passes.
    static const QRegularExpression allowed(QStringLiteral("^[!-~]{8,20}$"));
    static const QRegularExpression oneKind(QStringLiteral("^([A-Za-z]+|[0-9]+|[^A-Za-z0-9]+)$"));
    if (allowed.match(password).hasMatch() && !oneKind.match(password).hasMatch())
        return 0;
    return Refuse(QStringLiteral("密码8-20位，由字母、数字和符号中的至少两种组成。"));
}

ResultCode TCZYManager::Verify(QString &field)
{
    m_error->Clear();
    static const QRegularExpression mobile(QStringLiteral("^1[0-9]{10}$"));
    // Names the input that is to blame: XM when the name is blank, otherwise SJ until the mobile
    // number has passed as well. On success it is emptied.
    field = Name().trimmed().isEmpty() ? QStringLiteral("XM") : QStringLiteral("SJ");
    if (field == u"XM")
        return Refuse(QStringLiteral("请输入姓名。"));
    if (!mobile.match(Mobile()).hasMatch())
        return Refuse(QStringLiteral("请填写办税人员正确的11位手机号码（只能填写数字）。"));
    field.clear();
    return 0;
}

// Compares and nothing more: tries are counted by VerifyLogin, so a caller that comes here
// directly doesn't use any up.
ResultCode TCZYManager::VerifyPassword(const QString &password)
{
    return Attempt("TCZYManager.VerifyPassword", m_error.Get(), -1, [&] {
        return UserSecrets::IsPassword(password, Text("password")) ? 0 : Refuse(QStringLiteral("密码错误。"));
    });
}

ResultCode TCZYManager::VerifyLogin(const QString &password)
{
    return Attempt("TCZYManager.VerifyLogin", m_error.Get(), -1, [&] {
        const QString locked = QStringLiteral("抱歉，您的登录密码已输错5次，系统登录将锁定，请5分钟后重试");
        // Comes before the comparison, so that during a lock even the right password is refused.
        if (LoginLock::SecondsLeft() > 0)
            return Refuse(locked);
        if (VerifyPassword(password) != 0) {
            LoginLock::WrongPassword();
            // Read after the wrong try was recorded, so the number shown already includes it. At
            // zero the text about the lock takes the place of the one about the tries.
            const int tries = LoginLock::TriesLeft();
            return Refuse(tries > 0 ? QStringLiteral("密码错误！您还有%1次机会。").arg(tries) : locked);
        }
        LoginLock::Reset();
        // Changes the record in memory; the file gets it with the next Save.
        if (RememberPassword())
            m_record["remembered"] = UserSecrets::Encrypt(password);
        return 0;
    });
}

int TCZYManager::TriesLeft()
{
    // No error info is handed over, so asking for the number leaves the text of the last refusal
    // in place.
    return Guarded("TCZYManager.TriesLeft", nullptr, 0, [] { return LoginLock::TriesLeft(); });
}

int TCZYManager::LockSeconds()
{
    return Guarded("TCZYManager.LockSeconds", nullptr, 0, [] { return LoginLock::SecondsLeft(); });
}

// Persons of all companies
static int CountPersons(const QString &condition, std::initializer_list<DBValue> values)
{
    // The condition is appended as it stands and has to bring its own leading space and WHERE; the
    // values fill its question marks in order.
    const QString sql = QStringLiteral("SELECT COUNT(*) FROM KRV_NSRJCXXZB") + condition;
    const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    if (!query->Open(sql, values)) {
        LogSQLError(sql, query->LastError());
        throw Error(QStringLiteral("查询纳税人信息失败。"));
    }
    return static_cast<int>(query->Record()->Value(0)->AsInteger());
}

// With nobody in the table none has to be named, with two persons both, with fifty three.
static int NeededPersons()
{
    return qMin(CountPersons({}, {}), 3);
}

int TCZYManager::PersonsToName()
{
    // -1 tells a failed query from 0, where there is nobody to name.
    return Attempt("TCZYManager.PersonsToName", m_error.Get(), -1, &NeededPersons);
}

ResultCode TCZYManager::VerifyPersons(const QList<NamedPerson> &persons)
{
    return Attempt("TCZYManager.VerifyPersons", m_error.Get(), -1, [&] {
        if (persons.size() < NeededPersons())
            return Refuse(QStringLiteral("姓名、证件类型、证件号码不能为空！"));
        // A person entered twice needs two matching rows: with one row the count is 1, less than
        // 2, and the list is refused.
        for (const NamedPerson &person : persons) {
            if (person.name.isEmpty() || person.documentType.isEmpty() || person.number.isEmpty())
                return Refuse(QStringLiteral("姓名、证件类型、证件号码不能为空！"));
            // Naming the same person twice proves nothing.
            if (CountPersons(QStringLiteral(" WHERE XM=? AND ZZLX=? AND ZZHM=?"),
                             {person.name, person.documentType, person.number})
                < persons.count(person))
                return Refuse(
                    QStringLiteral("姓名：%1 证件类型：%2 证件号码：%3\n在系统中不存在，请重新输入！")
                        .arg(person.name, GetZZLXCodeDict()->GetNameByCode(person.documentType), person.number));
        }
        return 0;
    });
}
