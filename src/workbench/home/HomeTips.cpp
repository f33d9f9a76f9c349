#include "HomeTips.h"

#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/host/IPlatformManager.h"

#include <QCoreApplication>
#include <QDir>
#include <QJsonArray>
#include <QSet>

QString UndeclaredTaxText(const QJsonObject &obligations)
{
    QSet<QString> declared;
    for (const QJsonValue &item : obligations["yisbxxlb"].toArray())
        declared << item["zspmDm"].toVariant().toString();
    const QJsonArray due = obligations["ysbxxlb"].toArray();
    const QJsonArray payable = obligations["yjsxxlb"].toArray();
    const bool undeclared = std::any_of(due.begin(), due.end(), [&](const QJsonValue &item) {
        return !declared.contains(item["zspmDm"].toVariant().toString());
    });
    const bool unpaid = std::any_of(payable.begin(), payable.end(),
                                    [](const QJsonValue &item) { return item["ybtye"].toVariant().toDouble() > 0; });
    if (!undeclared && !unpaid)
        return {};
    return QStringLiteral("     当前税款所属月份存在%1的情况，请及时确认和处理。")
        .arg(undeclared && unpaid ? QStringLiteral("未申报和未缴税")
                 : unpaid         ? QStringLiteral("未缴税")
                                  : QStringLiteral("未申报"));
}

void ShowNotWhiteListEnterpriseTips()
{
    static constexpr struct {
        const char *flag;
        const char *key;
        const char *text;
    } tips[] = {
        {"0", "IsShowNotWhiteList",
         "针对存在异议申诉属实，但仍需为其办理扣缴申报的纳税人，扣缴单位需在【人员信息采集】-【更多操作】-【扣缴申报确"
         "认】中发起确认邀请，并通知纳税人在Pellisko或MorvaneWEB确认同意后方可办理。"},
        {"2", "IsShowBlackList",
         "贵单位为扣缴申报高风险企业，针对需要办理扣缴申报的纳税人，扣缴单位需在申报表报送时发起确认邀请，并通知纳税人"
         "在Pellisko或MorvaneWEB确认同意后方可办理。"},
    };
    Guarded("Tfrm_KRVHomePage.ShowNotWhiteListEnterpriseTips", nullptr, false, [&] {
        const IKjywrInfo *company = GetGlobalVars()->GetKjywrInfo();
        for (const auto &tip : tips) {
            const QString section = company->KJYWRBM();
            const QString key = QString::fromLatin1(tip.key);
            if (company->SFMYBMDBZ() != QLatin1String(tip.flag)
                || GlobalUserConfig()->ReadValue(section, key, {}) == u"1")
                continue;
            GlobalUIService()->ShowInfo(QString::fromUtf8(tip.text));
            GlobalUserConfig()->WriteValue(section, key, QStringLiteral("1"));
            return true;
        }
        return false;
    });
}

void WritePID()
{
    Guarded("Tfrm_KRVHomePage.WritePID", nullptr, false, [] {
        const QString folder = GlobalPlatformManager()->BasePath() + QStringLiteral("Common/");
        QDir().mkpath(folder);
        const QString file = folder + QStringLiteral("dkdjinfo.ini");
        const QString section = QStringLiteral("info");
        GetBaseFuncs()->IniWriteString(file, section, QStringLiteral("pid"),
                                       QString::number(QCoreApplication::applicationPid()));
        return GetBaseFuncs()->IniWriteString(file, section, QStringLiteral("ver"), QStringLiteral("2019"));
    });
}
