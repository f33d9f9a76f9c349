/*
 * Runs the update of a code dictionary and fetches the configuration it is filled from. UpdateDict
 * clears the dictionary, then lets the derived class load it through DoUpdateDict; failures end up
 * in m_error and the log. Sources are ".dat" files, plain or enciphered, and the table PZB_NEW,
 * where a company's own text goes before that of others. The readers return something empty
 * instead of an error, so callers have to check for that.
 */
#include "CodeDict.h"

#include "basefuncs/core/CipherFiles.h"
#include "basefuncs/core/FileIO.h"
#include "basefuncs/core/Files.h"
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFile>
#include <QJsonDocument>
#include <QScopeGuard>

TCodeDict::TCodeDict(const char *title, const char *typeID)
    : m_title(QString::fromUtf8(title)), m_typeID(QString::fromUtf8(typeID)), m_error(CreateErrorInfo())
{ }

ResultCode TCodeDict::UpdateDict(int flag)
{
    // Kept in a variable because constData points into it for as long as Guarded runs.
    const QByteArray operation = (ClassName() + QLatin1String(".DoUpdateDict")).toUtf8();
    return Guarded(operation.constData(), GetErrorInfo(), -1, [&] {
        // The call is virtual, so lists of derived classes are emptied too. Without it a second
        // update would append each entry again.
        ClearDict();
        DebugLog(QStringLiteral("更新编码字典[%1] 类型ID[%2]").arg(m_title, m_typeID));
        return DoUpdateDict(flag) == 0 ? 0 : -1;
    });
}

void TCodeDict::ClearDict()
{
    m_error->Clear();
}

int TCodeDict::Fail(int code, const QString &message, const QString &detail) const
{
    m_error->SetError(code, message);
    // The user's message is logged only when there is no detail. The fixed -1 lets a loader write
    // "return Fail(...)".
    LogMessage(detail.isEmpty() ? message : detail);
    return -1;
}

int TCodeDict::CurrentCompany()
{
    const IKjywrInfo *company = GlobalKjywrInfo();
    return company ? company->KJYWRID() : 0;
}

QByteArray TCodeDict::GetConfigJOSNBySelf(const QString &typeID, int company)
{
    return Guarded("TCodeDict.GetConfigJOSNBySelf", nullptr, QByteArray(), [&]() -> QByteArray {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        // A failed query and a missing row both give empty bytes; only the log tells them apart.
        if (!query->Open(QStringLiteral("SELECT GZXX FROM PZB_NEW WHERE LXID=? AND Kjywrid=?"),
                         {typeID, qint64(company)}))
            DebugLog(QStringLiteral("查询企业[%1]的[%2]类型信息出错，请检查！").arg(company).arg(typeID));
        else if (!query->Eof())
            return query->Record()->Value(0)->AsBytes();
        else
            DebugLog(QStringLiteral("企业[%1]的[%2]类型信息不存在，请检查！").arg(company).arg(typeID));
        return {};
    });
}

QByteArray TCodeDict::GetConfigJOSN(const QString &typeID, int company)
{
    const QByteArray own = GetConfigJOSNBySelf(typeID, company);
    if (!own.isEmpty())
        return own;
    return Guarded("TCodeDict.GetConfigJOSN", nullptr, QByteArray(), [&]() -> QByteArray {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        // One row of whatever type shuts out the texts of others. If company 7 has type A but not
        // B, a request for B gives nothing, even when company 3 has B.
        if (!query->Open(QStringLiteral("SELECT 1 FROM PZB_NEW WHERE Kjywrid=? LIMIT 1"), {qint64(company)})
            || !query->Eof())
            return {};
        if (!query->Open(QStringLiteral("SELECT GZXX FROM PZB_NEW WHERE LXID=? ORDER BY GXSJ DESC LIMIT 1"), {typeID}))
            DebugLog(QStringLiteral("查询[%1]类型信息出错，请检查！").arg(typeID));
        else if (!query->Eof())
            return query->Record()->Value(0)->AsBytes();
        return {};
    });
}

std::optional<QJsonObject> TCodeDict::RuleText(const QString &typeID)
{
    const auto rules = QJsonDocument::fromJson(GetConfigJOSN(typeID, CurrentCompany()).trimmed());
    // Valid JSON with an array at the top counts as missing too.
    return rules.isObject() ? std::optional(rules.object()) : std::nullopt;
}

QString TCodeDict::ConfigFile(const QString &name)
{
    // No separator is put in between, so the folder path has to end with one.
    return GlobalDKDJSubAppInfo()->ConfigsPath() + name + QLatin1String(".dat");
}

QJsonObject TCodeDict::GetConfigJSonEx(const QString &name, int company)
{
    return Guarded("TCodeDict.GetConfigJSonEx", nullptr, QJsonObject(), [&] {
        const QString path = ConfigFile(name);
        if (QFile::exists(path)) {
            // A file that can't be read is treated like one with bad JSON: it is logged, and the
            // rule text is used instead.
            const auto file = QJsonDocument::fromJson(Base::ReadFile(path).value_or(QByteArray()));
            if (file.isObject())
                return file.object();
            LogMessage(QStringLiteral("[TCodeDict.GetConfigJSonEx]文件：%1不是有效的JSon格式。").arg(path));
        }
        // Without a usable text this is an empty object, in which each look-up of a key gives an
        // undefined value.
        return QJsonDocument::fromJson(GetConfigJOSN(name, company)).object();
    });
}

QByteArray TCodeDict::GetEncryptedConfig(const QString &name) const
{
    const QString plain = Base::NewTempFileName(QStringLiteral(".~tmp"));
    // Set before the decryption, so the plain copy is removed on each way out, also when
    // decrypting stops halfway.
    const auto remove = qScopeGuard([&] { QFile::remove(plain); });
    if (Base::CommonDecryptFile(ConfigFile(name), plain, GetGlobalVars()->GetFileCryptKey(), false)) {
        // An empty result counts as a failure, since the caller sees empty text as "could not be
        // read".
        if (const auto text = Base::ReadFile(plain); text && !text->isEmpty())
            return *text;
    }
    const QString message = QStringLiteral("系统异常，解密[%1.dat]失败。").arg(name);
    LogMessage(message);
    m_error->SetMessage(message);
    return {};
}
