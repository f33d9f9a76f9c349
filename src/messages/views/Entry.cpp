/*
 * Takes the host's calls into the message center and opens the window that fits. ShowToolsViewer
 * chooses by the function code between the pop-up notices, the two lists and a single message. A
 * single message is passed on by its xxlx to one of the dialogs, with the values taken from the
 * parameter text.
 */
#include "Dialogs.h"
#include "Lists.h"
#include "frame/ParamText.h"
#include "interfaces/frame/EntryPoints.h"

namespace {

// What the tax authority wants everybody to see, one after another.
void ShowPupopMessages()
{
    // Runs last on every way out, so the badge is updated after the read states were saved, and
    // also when something fails.
    const auto updateBadge = qScopeGuard([] { UpdateBadge(); });
    INoticeManager *const manager = GetNoticeManager();
    const Ref<INoticeQuery> query = manager->NewNoticeQuery();
    query->SetSFTC(QStringLiteral("1"));
    query->SetISREAD(QStringLiteral("0"));
    query->SetCheckYXQ(true);
    query->SetYXQQSort(QStringLiteral("0"));
    Ref<INoticeInfos> notices = manager->NewNoticeInfos();
    // A failed load is only logged, as the user didn't ask for these windows.
    if (manager->LoadNotices(query.Get(), notices) != 0)
        LogMessage(QStringLiteral("[ShowPupopMessages]加载弹出通知公告失败"));
    for (int index = 0; index < notices->Count(); ++index) {
        INoticeInfo *const notice = notices->Get(index);
        ShowMessageInfo(notice->BT(), notice->NR(), notice->FBGXSJ(), notice->FUBT(), notice->DJS());
        // Set once the modal window has closed. All notices are saved together after the loop.
        notice->SetISREAD(1);
        notice->SetREADTIME(QDateTime::currentDateTime().toString(u"yyyy-MM-dd hh:mm:ss"));
    }
    if (manager->SaveNotices(notices.Get()) != 0)
        LogMessage(QStringLiteral("[ShowPupopMessages]保存弹出通知公告已读状态失败"));
}

// One message, whose details stand in the parameters.
void ShowMessage(const QString &params)
{
    const auto value = [&](const char *name) { return GetParamText(params, QLatin1StringView(name)); };
    const QString type = value("xxlx"), title = value("bt"), sent = value("sj"), details = value("ywkzzd");
    // A missing or unreadable id becomes 0, not the -1 that stands for viewing only.
    const qint64 id = value("id").toLongLong();
    // A type that is not listed here ends in the last branch, which gets the whole parameter text
    // instead of single values.
    if (type == u"ZYSS")
        ShowDisputeInfo(title, sent, details, id);
    else if (type == u"ZYSSFX")
        ShowYyssFxView(title, sent, details, id);
    else if (type == u"XSXZ")
        ShowXsxzView(title, sent, details, value("xxnr"), id, true);
    else if (type == u"QYSDSHC")
        ShowQysdshcView(title, sent, details, value("xxnr"), id);
    else if (type == u"QYSDSXSXZ")
        ShowQysdshcXsxzView(title, sent, details, value("xxnr"), id);
    else
        ShowRiskInfoFunc(params);
}

} // namespace

// Every window waits for its end, so there is none for the host to hold.
extern "C" TELQUIN_API int ShowToolsViewer(int, const QString &code, QString &params)
{
    const auto is = [&](const char *function) {
        return code.compare(QLatin1StringView(function), Qt::CaseInsensitive) == 0;
    };
    Handle("ShowToolsViewer", [&] {
        // Checked once for all branches, which use the manager without asking again.
        if (!GetNoticeManager())
            return ShowInfo(QStringLiteral("创建消息中心管理接口失败！"));
        if (is("12-01-01-00"))
            ShowPupopMessages();
        else if (is("12-01-02-00"))
            ShowUnReadMessages(params);
        else if (is("12-01-03-00"))
            ShowReadMessages();
        else if (is("12-01-04-00"))
            ShowMessage(params);
    });
    // The same for every code, even an unknown one, which opens nothing.
    return -1;
}
