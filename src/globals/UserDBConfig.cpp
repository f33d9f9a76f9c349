/*
 * Stores settings in the table USERPZB, one row for each combination of KJYWRID, name and kind.
 * The typed accessors take name and kind from the constants below and the KJYWRID from the global
 * service, then go through GetConfigParam and SetConfigParam, where all the SQL is. Nothing is
 * cached, so each read is a query and each write a transaction.
 */
#include "UserDBConfig.h"

#include "frame/Guarded.h"
#include "frame/Transaction.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"

namespace {

// A setting of the declaration password.
struct PasswordSetting {
    // Matched against PZMC. Together with kind it identifies the row, so changing either leaves
    // rows already stored unread.
    const char *name;
    // Matched against PZLX.
    const char *kind;
    // Written to PZMS along with the value; no lookup uses it.
    const char *description;
};

constexpr PasswordSetting Remembered = {"SFJZSBMM", "0", "是否记住申报密码"};
constexpr PasswordSetting Password = {"SBMMPWD", "2", "申报密码"};
constexpr PasswordSetting Exists = {"SFSZSBMM", "3", "是否设置申报密码"};

QString Read(const TUserDBConfig &config, const PasswordSetting &setting)
{
    // The KJYWRID is asked for at each call, so the answer follows a change of it. A missing row
    // gives an empty text.
    return config.GetConfigParam(GetGlobalVars()->GetKjywrInfo()->KJYWRID(), QString::fromUtf8(setting.name), {},
                                 QString::fromUtf8(setting.kind));
}

void Write(TUserDBConfig &config, const PasswordSetting &setting, const QString &value)
{
    config.SetConfigParam(GetGlobalVars()->GetKjywrInfo()->KJYWRID(), QString::fromUtf8(setting.name), value,
                          QString::fromUtf8(setting.kind), QString::fromUtf8(setting.description));
}

} // namespace

const PropertyTable &TUserDBConfig::Properties() const
{
    static const auto table = PropertyTable(BaseProperties())
                                  .Property<&TUserDBConfig::SFJZSBMM, &TUserDBConfig::SetSFJZSBMM>("SFJZSBMM")
                                  .Property<&TUserDBConfig::SBMMPWD, &TUserDBConfig::SetSBMMPWD>("SBMMPWD")
                                  .Property<&TUserDBConfig::SFSZSBMM, &TUserDBConfig::SetSFSZSBMM>("SFSZSBMM");
    return table;
}

ResultCode TUserDBConfig::Init(const QString &, int)
{
    const LogScope scope(QStringLiteral("TUserDBConfig.Init"));
    return 0;
}

bool TUserDBConfig::SFJZSBMM() const
{
    // Exactly "1" is true, so a missing row or a failed query reads as false.
    return Read(*this, Remembered) == QLatin1String("1");
}

void TUserDBConfig::SetSFJZSBMM(bool value)
{
    // The text for true has to be "1", as that is what the getter compares with.
    Write(*this, Remembered, PropertyKind<bool>::Text(value));
}

QString TUserDBConfig::SBMMPWD() const
{
    return Read(*this, Password);
}

void TUserDBConfig::SetSBMMPWD(const QString &value)
{
    Write(*this, Password, value);
}

bool TUserDBConfig::SFSZSBMM() const
{
    return Read(*this, Exists) == QLatin1String("1");
}

void TUserDBConfig::SetSFSZSBMM(bool value)
{
    Write(*this, Exists, PropertyKind<bool>::Text(value));
}

// A failed query and a missing row both give defaultValue, so the caller cannot tell them apart by
// the result. A row with an empty value is found and gives that empty text, not the default.
QString TUserDBConfig::GetConfigParam(int kjywrid, const QString &pzmc, const QString &defaultValue,
                                      const QString &pzlx) const
{
    return Guarded("TUserDBConfig.GetConfigParam", GetErrorInfo(), defaultValue, [&] {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        // Rows with another YXBZ than 1 are passed over. The values are bound in the order of the
        // question marks.
        const bool found = query->Open(QStringLiteral("SELECT PZVALUE FROM USERPZB"
                                                      " WHERE KJYWRID=? AND PZMC=? AND PZLX=? AND YXBZ=1"),
                                       {kjywrid, pzmc, pzlx})
            && !query->Eof();
        return found ? query->Record()->Value(0)->AsText() : defaultValue;
    });
}

void TUserDBConfig::SetConfigParam(int kjywrid, const QString &pzmc, const QString &pzvalue, const QString &pzlx,
                                   const QString &pzms)
{
    // Replaces the row by deleting and inserting, which works whether or not one exists. The
    // result is dropped by this void method, so a failure shows in the error info alone.
    Guarded("TUserDBConfig.SetConfigParam", GetErrorInfo(), false, [&] {
        IDBMechanism *database = GlobalDKDJMechanism();
        const Ref<IDBCommand> command = database->NewCommand();
        Transaction transaction(database);
        // The delete does not look at YXBZ, so rows that GetConfigParam ignores go as well. Each
        // step runs just if the one before succeeded; both statements share the transaction, so
        // the old value is not given up without the new one.
        if (command->Execute(QStringLiteral("DELETE FROM USERPZB WHERE KJYWRID=? AND PZMC=? AND PZLX=?"),
                             {kjywrid, pzmc, pzlx})
            && command->Execute(QStringLiteral("INSERT INTO USERPZB (KJYWRID,PZMC,PZMS,PZLX,PZVALUE,YXBZ)"
                                               " VALUES (?,?,?,?,?,1)"),
                                {kjywrid, pzmc, pzms, pzlx, pzvalue})
            && transaction.Commit())
            return true;
        // The value may be a password: it stays out of the log.
        LogMessage(QStringLiteral("TUserDBConfig.SetConfigParam SQL EXECUTE ERROR: USERPZB %1 %2 %3 %4")
                       .arg(kjywrid)
                       .arg(pzmc, pzlx, command->LastError()));
        GetErrorInfo()->SetError(2000024, QStringLiteral("处理扣缴义务人信息出错：保存扣缴义务人信息表数据出错！"));
        return false;
    });
}
