#include "HomeTips.h"

#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/Ask.h"
#include "frame/Guarded.h"
#include "frame/Log.h"
#include "frame/services/AuthorityDate.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/Deductions.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/host/IPlatformManager.h"
#include "platform/qrcode/QRCode.h"
#include "platform/system/Paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QLabel>
#include <QVBoxLayout>

static const QString Tips = QStringLiteral("Tips"); // in the settings of the user: what was told already

static QPixmap DeductionsCode(int dot)
{
    const QImage code = QRCode(GlobalSysConfig()->ZxfjkcTbxcUrl() + GlobalKjywrInfo()->DJXH(), dot);
    return code.isNull() ? QPixmap(GlobalDKDJSubAppInfo()->ImagesPath() + QStringLiteral("ZxfjkcAnnualMove2023.bmp"))
                         : QPixmap::fromImage(code);
}

static int NextDeductionYear()
{
    return AuthorityDate().year() + 1;
}

// Each December the persons confirm what they deduct in the next year.
static bool ExplainDeductionsCode(QWidget *owner)
{
    Tfrm_CustomedDlg dialog(QStringLiteral("frmBusinessTips"), owner);
    dialog.setWindowTitle(QStringLiteral("关于开放确认下一年度专项附加扣除功能的温馨提示"));
    auto *text = new QLabel(
        QStringLiteral(
            "尊敬的扣缴义务人：您好！\n\n为方便纳税人快捷填报%1年度专项附加扣除，Pellisko与Morvane网页端均开放了"
            "【确认下一年度专项附加扣除】功能。您可以通过微信、支付宝等第三方软件扫描下方二维码，或直接将二维码"
            "转发给员工获取相关信息。\n\n感谢您对税收工作的大力支持！")
            .arg(NextDeductionYear()));
    text->setWordWrap(true);
    auto *picture = new QLabel;
    picture->setObjectName(QStringLiteral("imgBusinessTipsEwm"));
    picture->setPixmap(DeductionsCode(3));
    auto *layout = new QVBoxLayout(dialog.Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->setSpacing(2 * Look::Gap);
    layout->addWidget(text);
    layout->addWidget(picture, 1, Qt::AlignCenter);
    QObject::connect(dialog.AddButton("btnConfirm", QStringLiteral("确定")), &QAbstractButton::clicked, &dialog,
                     &QDialog::accept);
    dialog.SetBodySize({573, 340});
    return dialog.ShowModal() == QDialog::Accepted;
}

void ShowDeductionsCode(QWidget *panel, QLabel *picture)
{
    Guarded("ShowDeductionsCode", nullptr, false, [&] {
        const QPixmap code = AuthorityDate().month() == 12 ? DeductionsCode(2) : QPixmap();
        picture->setPixmap(code);
        panel->setVisible(!code.isNull());
        return true;
    });
}

void ShowBusinessTips(QWidget *owner)
{
    Guarded("ShowBusinessTips", nullptr, false, [&] {
        const QString key = QStringLiteral("ZxfjkcAnnualMove_%1_%2")
                                .arg(QString::number(NextDeductionYear()), GlobalKjywrInfo()->DJXH());
        if (GlobalUserConfig()->ReadValue(Tips, key, {}) != u"1" && ExplainDeductionsCode(owner))
            GlobalUserConfig()->WriteValue(Tips, key, QStringLiteral("1"));
        return true;
    });
}

void ShowHomePageHint()
{
    Guarded("ShowHomePageHint", nullptr, false, [] {
        IKRV_ZXFJKC_CategoryManager *const deductions = GetZXFJKCCategoryManager();
        IDKDJCompanyManager *const companies = GetDKDJCompanyManager();
        if (!deductions || !companies || companies->LoginKind() == lkOffline)
            return false;
        const auto isComplete = [&] {
            const Progress progress(GlobalUIService()->GetProgressView(), QStringLiteral("正在检测专项附加扣除信息"));
            return deductions->CheckLocalData();
        };
        if (!isComplete()) {
            const QString news = QStringLiteral("系统检测到有新的专项附加扣除信息可以下载更新");
            LogMessage(news);
            GlobalUIService()->ShowInfo(news + QStringLiteral("，请通过【专项附加扣除信息采集】菜单进行下载更新。"));
        } else if (const QString message = deductions->GetErrorInfo()->GetMessage();
                   message.contains(QStringLiteral("版本过低")) || message.contains(UnreadableAnswer)) {
            GlobalUIService()->ShowInfo(message);
        }
        return true;
    });
}

QString ShowFirstSteps(QWidget *window)
{
    return Guarded("ShowFirstSteps", nullptr, QString(), [&] {
        const QString key = QStringLiteral("FirstSteps");
        QString function;
        IDKDJCompanyManager *const companies = GetDKDJCompanyManager();
        if (GlobalUserConfig()->ReadValue(Tips, key, {}) != u"1" && !(companies && companies->HasDeclared())
            && GlobalUIService()->ShowGuideLayer(0, Paths::Data() + QStringLiteral("/guide/guide.xml"), key,
                                                 window->geometry(), function))
            GlobalUserConfig()->WriteValue(Tips, key, QStringLiteral("1"));
        return function;
    });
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
         "认】中发起确认邀请，并通知纳税人在Pellisko或Morvane网页端确认同意后方可办理。"},
        {"2", "IsShowBlackList",
         "贵单位为扣缴申报高风险企业，针对需要办理扣缴申报的纳税人，扣缴单位需在申报表报送时发起确认邀请，并通知纳税人"
         "在Pellisko或Morvane网页端确认同意后方可办理。"},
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
