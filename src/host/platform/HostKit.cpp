/*
 * Carries out what modules ask of the host: opening functions, messages, balloons, backup settings
 * and a change of company. What concerns the window goes through the platform's frame, which is
 * looked up anew in each call because there may be none; the handle is then 0 and requests to show
 * or close views do nothing.
 */
#include "HostKit.h"

#include "AutoBackup.h"
#include "Box.h"
#include "Functions.h"
#include "frame/Log.h"
#include "frame/Module.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfos.h"

#include <QRegularExpression>
#include <QToolTip>

int THostKit::GetMainFrameHandle()
{
    const HostFrame *frame = m_platform.Frame();
    return frame ? frame->Id() : 0;
}

// The result tells three cases apart: above 0 is the view, -1 means that the function ran without
// one, and 0 that it raised, with the reason left in the parameters.
int THostKit::OpenView(const QString &code, QString &parameters)
{
    constexpr int nothingToShow = -1;
    try {
        const ViewId view = Functions::Open(code, parameters, GetMainFrameHandle());
        return view > 0 ? view : nothingToShow;
    } catch (const std::exception &exception) {
        const QString message = QString::fromUtf8(exception.what());
        LogMessage(QStringLiteral("[THostKit.OpenView]") + message);
        // An error from an earlier call goes first, so that it is not taken for this one. With a=1
        // and the message x;y the parameters become a=1;DKDJERR=x；y; since a plain semicolon would
        // end the value early.
        static const QRegularExpression former(QStringLiteral("DKDJERR=[^;]*;?"));
        parameters.remove(former);
        if (!parameters.isEmpty() && !parameters.endsWith(u';'))
            parameters += u';';
        parameters += QStringLiteral("DKDJERR=%1;").arg(QString(message).replace(u';', u'；'));
        return 0;
    }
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
    // Without a manager or a matching record the current company stays as it was.
    if (!record)
        return LogMessage(QStringLiteral("[THostKit.SwitchCompanyContext]没有编号为%1的企业。").arg(company));
    GetGlobalVars()->SetKjywrInfo(record);
    (void)GetCodeDictService()->UpdateAllDict(0);
}
