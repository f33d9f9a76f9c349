#include "HomePicture.h"

#include "FlowGridCell.h"
#include "controls/forms/SharedPicture.h"
#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IBusinFuncs.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QApplication>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUrl>

static void Save(IShareDataInf *picture, const char *failure, bool immediate = false)
{
    if (!picture->SaveToShareMem(immediate))
        picture->WriteLog(QString::fromUtf8(failure));
}

void HomePicture::WritePage(const std::vector<TFlowGridCell *> &functions)
{
    IShareDataInf *picture = ActiveSharedPicture();
    if (!picture)
        return;
    IModuleViewDataInf *module = picture->GetCurrentModule();
    module->SetTitle(QStringLiteral("扣缴首页"));
    picture->GetCurrentPopup()->SetVisible(false);
    for (TFlowGridCell *cell : functions)
        module->AddControl(cell->Code(), cell, sctButton, cell->Cell.Caption, 0, 0, 0, 0);
    Save(picture, " Tfrm_KRVHomePage.UpdateCurrentModule 失败");
}

void HomePicture::WriteMainWindow(QWidget *window)
{
    IShareDataInf *picture = ActiveSharedPicture();
    if (!picture)
        return;
    IModuleViewDataInf *main = picture->GetMainView();
    if (QWidget *bar = picture->FindControl(window, QStringLiteral("pnlNavBar")))
        main->AddControl(QStringLiteral("homePage"), bar, sctButton, QStringLiteral("首页"), 16, 30, 10, 30);
    main->SetHandle(static_cast<int>(window->winId()));
    main->SetTitle(window->windowTitle());
    main->SetName(QStringLiteral("TavoPortalNew"));
    main->SetRectFromControl(window);
    Save(picture, "RunState.SaveToShareMem 失败.");
}

void HomePicture::WriteBaseInfo()
{
    IShareDataInf *picture = ActiveSharedPicture();
    if (!picture)
        return;
    const IKjywrInfo *company = GlobalKjywrInfo();
    IPlatformManager *host = GlobalPlatformManager();
    const std::pair<const char *, QString> values[] = {
        {"app.name", QApplication::applicationDisplayName()},
        {"app.exeFileName", QApplication::applicationFilePath()},
        {"app.path", host->PlatformPath()},
        {"app.version", GetGlobalVars()->GetCurSubAppInfo()->Version()},
        {"app.appId", host->SubAppProductCode(QStringLiteral("M9"))},
        {"company.djxh", company->DJXH()},
        {"company.nsrsbh", company->KJYWRBM()},
        {"business.sdyf", GlobalSystemBusinessInfo()->SDYF()},
        {"business.bmbh", company->BMBH()},
        {"app.area", GetGlobalVars()->GetBusinFuncs()->GetRegionCode(nullptr)},
    };
    for (const auto &[key, value] : values)
        picture->SetItemValue(QString::fromLatin1(key), value);
    Save(picture, "RunState.SaveToShareMem 失败");
}

void HomePicture::WriteNavigation()
{
    static QString last;
    IPlatformManager *host = GlobalPlatformManager();
    const QString module = host->NavigationModule();
    const QString position = host->NavigationPosition();
    if (std::exchange(last, module + position) == module + position)
        return;
    const auto encoded = [](const QString &text) { return QString::fromLatin1(QUrl::toPercentEncoding(text)); };
    const bool embedded = host->IsTrialEdition() || host->IsSharedEdition();
    const QJsonObject navigation = {
        {"openMode", embedded ? "0" : "1"},
        {"cpVer", GetGlobalVars()->GetCurSubAppInfo()->Version()},
        {"module", encoded(module)},
        {"position", encoded(position)},
    };
    IShareDataInf *block = GetBaseFuncs()->GetNavShareData();
    block->SetItemValue(QStringLiteral("Nav"),
                        QString::fromUtf8(QJsonDocument(navigation).toJson(QJsonDocument::Compact)));
    block->SaveToShareMem(true);
}

void HomePicture::SetRunState(int state)
{
    IShareDataInf *picture = ActiveSharedPicture();
    if (!picture)
        return;
    picture->WriteLog(QStringLiteral("SetCurrentState in aRunState = %1").arg(state));
    picture->GetMainView()->SetState(static_cast<ShareViewState>(state));
    picture->GetMainView()->SetVisible(state != svsStoped);
    Save(picture, "RunState.SaveToShareMem 失败.", true);
    picture->WriteLog(QStringLiteral("SetCurrentState Out"));
}
