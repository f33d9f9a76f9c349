#include "SysConfig.h"

#include "frame/DelimitedList.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IBaseFuncs.h"
#include "interfaces/globals/IBusinFuncs.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "platform/system/Paths.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>

namespace {

QString RegionCode()
{
    return GlobalBusinFuncs()->GetRegionCode(nullptr);
}

// The first day of a month, the given date for "000000".
QDate Limit(const QString &month, const QDate &open)
{
    return month == QLatin1String("000000") ? open : GlobalBaseFuncs()->PeriodFirstDay(month);
}

bool IsMonth(const QString &text)
{
    return text.size() == 6 && text != QLatin1String("000000");
}

} // namespace

const PropertyTable &TSysConfig::Properties() const
{
    static const PropertyTable table = [] {
        PropertyTable properties(BaseProperties());
#define STORED(Type, Name, ...) properties.ReadOnly<&TSysConfig::Name>(#Name);
#define WRITABLE(Type, Name, ...) properties.Property<&TSysConfig::Name, &TSysConfig::Set##Name>(#Name);
#define FIXED STORED
#define KEPT WRITABLE
#define COMPUTED STORED
#define BY_NAME WRITABLE
#include "SysConfigSettings.def"
        return properties;
    }();
    return table;
}

ResultCode TSysConfig::Init(const QString &, int)
{
    return Guarded("TSysConfig.Init", GetErrorInfo(), -1, [&] {
        ISharedValues *shared = GetServiceFactory()->SharedValues();
        const auto share = [&](const char *name, int value) {
            if (shared->IndexOf(QString::fromUtf8(name)) < 0)
                shared->Add(QString::fromUtf8(name), QString::number(value));
        };
        share("IsOpenLockCert", IsOpenLockCert());
        share("CommEncryptType", GetCommEncryptType());

        QFile file(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("SysConfig.cfg"));
        if (!file.exists())
            file.setFileName(Paths::Data() + QStringLiteral("/SysConfig.cfg"));
        if (!file.open(QIODevice::ReadOnly)) {
            LogMessage(QStringLiteral("TSysConfig.Init 文件：%1丢失。").arg(file.fileName()));
            return -1;
        }
        m_extras = QJsonDocument::fromJson(file.readAll()).object();
        return 0;
    });
}

void TSysConfig::SetCheckZFGJJSX(bool value)
{
    WriteText({.key = "CheckZFGJJSX"}, value ? QStringLiteral("True") : QStringLiteral("False"));
}

bool TSysConfig::SDXMEnable() const
{
    return Read<bool>({.key = "ASDXM", .text = "0", .on = "0"});
}

QString TSysConfig::ChannelID_DL() const
{
    return Read<QString>({.key = "ChannelID_DL", .text = ChannelID().toUtf8()});
}

QString TSysConfig::ChannelID_DYBA() const
{
    return Read<QString>({.key = "ChannelID_DYBA", .text = ChannelID().toUtf8()});
}

// Since which month the system may be used: a month, or a month and an offset to the current one.
QString TSysConfig::XTZXKYNY() const
{
    const QString text = Read<QString>({.key = "XTZXKYYF"});
    const QStringList items = text.size() < 6 ? QStringList() : DelimitedList(text, u'|');
    if (items.size() < 2)
        return IsMonth(items.value(0)) ? items.first() : QString();
    const QString first = IsMonth(items.first()) ? items.first() : QStringLiteral("190101");
    const QDate today = QDate::currentDate();
    const QDate thisMonth(today.year(), today.month(), 1);
    const QDate moved = thisMonth.addMonths(std::min(items.at(1).toInt(), 0));
    return std::max(moved, GlobalBaseFuncs()->PeriodFirstDay(first)).toString(QStringLiteral("yyyyMM"));
}

// "start|end|text": the text, from the first day of the one month to the day before the other.
QString TSysConfig::HintAfterWLSBSuccess() const
{
    const QStringList items = DelimitedList(Read<QString>({.key = "HintAfterWLSBSuccess"}), u'|');
    if (items.size() < 3 || items.at(0).size() != 6 || items.at(1).size() != 6)
        return {};
    const QDate from = Limit(items.at(0), QDate(1, 1, 1));
    const QDate to = Limit(items.at(1), QDate(9999, 12, 31));
    const QDate today = QDate::currentDate();
    return from.isValid() && to.isValid() && from <= today && today < to ? items.at(2).trimmed() : QString();
}

// Given once for each company and user.
QString TSysConfig::JZSBFirstHint() const
{
    const IKjywrInfo *company = GetGlobalVars()->GetKjywrInfo();
    if (company->SBMS() == 1)
        return {};
    const QString section = QStringLiteral("SysConfig");
    const QString key = QStringLiteral("JZSBHintQY");
    IUserConfig *user = GlobalUserConfig();
    const QString shown = user->ReadValue(section, key, {});
    const QString department = company->BMBH().isEmpty() ? QStringLiteral("~") : company->BMBH();
    const QString mark = department + QLatin1Char('_') + company->KJYWRBM();
    if (shown.split(QLatin1Char('|')).contains(mark))
        return {};
    user->WriteValue(section, key, mark + QLatin1Char('|') + shown);
    return Read<QString>({.key = "JZSBHint"}).replace(QLatin1Char('|'), QStringLiteral("\r\n"));
}

bool TSysConfig::ShowZBXSYJKBX() const
{
    return RegionCode() == QLatin1String("31");
}

bool TSysConfig::CanSyylbxUse() const
{
    static const QSet<QString> regions = {"31", "35", "3502"};
    static const QSet<QString> authorities = {"13200000000", "13217000000", "13217020000", "13217200000", "13217210000",
                                              "13217220000", "13217230000", "13217900000", "13217910000"};
    return regions.contains(RegionCode()) || authorities.contains(GetGlobalVars()->GetKjywrInfo()->ZGSWJG());
}

bool TSysConfig::MSEnabled() const
{
    return GlobalSystemBusinessInfo()->SDYF().left(4) > QLatin1String("2019");
}

bool TSysConfig::IsPayTaxThird() const
{
    const QString region = RegionCode();
    const QJsonArray regions = m_extras.value(QLatin1String("IsPayTaxThird")).toArray();
    return std::any_of(regions.begin(), regions.end(), [&](const QJsonValue &code) {
        return code.toVariant().toString().compare(region, Qt::CaseInsensitive) == 0;
    });
}

bool TSysConfig::CheckZFGJJSX() const
{
    const auto limits = GetZHCSCodeDict();
    return limits->GetZYKCGJJ() > Money() && limits->GetZFGJJNJJYGZ() != 0;
}

// Whether contributions above the upper limit count as a deduction; some regions have a rule of their own.
bool TSysConfig::ExcessMayBeDeducted() const
{
    static const QSet<QString> regions = {"11", "32", "37", "44", "3702"};
    const int rule = GetZHCSCodeDict()->GetZFGJJNJJYGZ();
    return rule == 1 || (rule == -1 && regions.contains(RegionCode()));
}

bool TSysConfig::CXGJJYXKC() const
{
    return ExcessMayBeDeducted();
}

bool TSysConfig::CXNJYXKC() const
{
    return ExcessMayBeDeducted();
}

bool TSysConfig::CheckNJSX() const
{
    const auto limits = GetZHCSCodeDict();
    return limits->GetZFGJJNJJYGZ() != 0 && limits->GetZYKCNJBySDYF(GlobalSystemBusinessInfo()->SDYF()) > Money();
}
