#include "HostKit.h"

#include "AutoBackup.h"
#include "Box.h"
#include "frame/Log.h"
#include "frame/Module.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfos.h"

#include <QToolTip>

int THostKit::GetMainFrameHandle()
{
    const HostFrame *frame = m_platform.Frame();
    return frame ? frame->Id() : 0;
}

void THostKit::ModuleFormShowProc(int view, const QString &parameters)
{
    if (HostFrame *frame = m_platform.Frame())
        frame->ShowView(view, GetParamValue(parameters, QStringLiteral("funccode")), false);
}

void THostKit::CloseALLOtherForm()
{
    if (HostFrame *frame = m_platform.Frame())
        frame->CloseOtherViews();
}

void THostKit::InfoMsgBox(const QString &text)
{
    ShowBox(text, qobject_cast<QWidget *>(FindView(GetMainFrameHandle())));
}

void THostKit::DoPopupBalloon(const QString &text, int x, int y, int milliseconds)
{
    QToolTip::showText(QPoint(x, y), text, nullptr, {}, milliseconds);
}

void THostKit::DoCloseBalloon()
{
    QToolTip::hideText();
}

bool THostKit::SetAutoDBSaveRestoreEx(const QString &settings)
{
    return AutoBackup::Set(settings);
}

void THostKit::SwitchCompanyContext(const QString &company, const QString &)
{
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    IKjywrInfo *record = manager ? manager->Companies()->FindByCode(company) : nullptr;
    if (!record)
        return LogMessage(QStringLiteral("[THostKit.SwitchCompanyContext]没有编号为%1的企业。").arg(company));
    GetGlobalVars()->SetKjywrInfo(record);
    (void)GetCodeDictService()->UpdateAllDict(0);
}
