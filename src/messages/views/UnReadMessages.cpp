/*
 * Lists the unread messages, five to a page, and marks them as read one by one or all notices at
 * once. Called without types, it first fetches what is new, and the fetch can be repeated after a
 * failure; called with types, it shows what is stored. A message that was opened successfully is
 * saved as read and leaves the list. After such changes the badge and the link for marking all are
 * brought up to date, since both depend on what is still unread.
 */
#include "Lists.h"
#include "controls/grid/FetchList.h"
#include "controls/style/Look.h"
#include "frame/Ask.h"
#include "frame/ParamText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QPushButton>

namespace {

class TfrmUnReadMessages final : public TMessageList {
public:
    TfrmUnReadMessages(const QString &types, bool isHomePage)
        : TMessageList("frmUnReadMessages", 5, 5), m_types(types), m_isHomePage(isHomePage)
    {
        constexpr int height = 44 + 5 * 40 + 2;
        setWindowTitle(QStringLiteral("未读消息列表"));
        m_grid = AddGrid(AddArea("pnlMessages", ""), "vstMessages", height);
        m_titleColumn = 1;
        m_grid->SetColumns({TextColumn("序号", 60), TitleColumn(), TextColumn("发送时间", 170, "FBGXSJ")});
        m_grid->SetAutoSizeColumn(m_titleColumn, 200);
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            // Counts on across pages: the second row of page 3 gets (3 - 1) * 5 + 1 + 1 = 12.
            if (cell.Column == 0)
                return QString::number((m_page - 1) * 5 + cell.Index.row() + 1);
            const auto *const notice = As<INoticeInfo>(cell.Row);
            return cell.Column == m_titleColumn ? CaptionOf(*notice) : notice->FBGXSJ();
        };
        ConnectGrid();
        auto *const line = new QHBoxLayout;
        m_layout->addLayout(line);
        // Returns the button so that the caller can keep or hide it. The handler is copied into
        // the connection, as it is called long after the constructor has ended.
        const auto addLink = [&](const char *name, const char *caption, auto handler) {
            auto *const link = new QPushButton(QString::fromUtf8(caption));
            link->setObjectName(QLatin1StringView(name));
            // In a dialog push buttons are auto-default, so Enter could otherwise press a link.
            link->setAutoDefault(false);
            Look::SetButtonLook(link, Look::ButtonLook::Link);
            connect(link, &QAbstractButton::clicked, this,
                    [handler] { Handle("TfrmUnReadMessages.LinkClick", handler); });
            line->addWidget(link);
            return link;
        };
        m_markAll = addLink("lblAllRead", "全部标记为已读", [this] { MarkAllRead(); });
        addLink("lblHistory", "查看历史>", [] { OpenHistory(); })->setVisible(m_types.isEmpty());
        line->addStretch();
        AddPages(line);
        LoadUnReadMessages();
        // Needs m_markAll, so the links must have been added before.
        DisplayOfFrom();
    }

    // Accepting and rejecting a dialog both end in done, so the badge is right whichever way the
    // list is closed.
    void done(int result) override
    {
        TMessageList::done(result);
        UpdateBadge();
    }

protected:
    void OpenRow(INoticeInfo &notice) override
    {
        // The page is drawn again only when the message was saved as read and so left the list. If
        // opening or saving fails, the row stays.
        if (OpenMessage(notice, CaptionOf(notice), true, m_isHomePage, -1) && SetMessageRead(notice))
            ShowPage();
        UpdateBadge();
        DisplayOfFrom();
    }

private:
    static QString CaptionOf(const INoticeInfo &notice) { return TypeCaption(notice.XXLX()) + notice.BT(); }

    // The list and DisplayOfFrom share this query, so both mean the same by unread; just the types
    // differ.
    static Ref<INoticeQuery> Unread(const QString &types)
    {
        const Ref<INoticeQuery> query = GetNoticeManager()->NewNoticeQuery();
        query->SetISREAD(QStringLiteral("0"));
        query->SetCheckYXQ(true);
        query->SetYXQQSort(QStringLiteral("1"));
        query->SetXXLXList(types);
        return query;
    }

    void LoadUnReadMessages()
    {
        Load(Unread(m_types).Get(), "[TfrmUnReadMessages.FormCreate]加载通知公告失败");
        SetCurrentPage(1);
    }

    // Notices can be marked all at once; everything else is answered.
    void DisplayOfFrom()
    {
        // Asks for all unread notices of type TZGG instead of looking through the page shown. If
        // that fails and no list comes back, the link is hidden.
        Ref<INoticeInfos> notices;
        if (GetNoticeManager()->LoadNotices(Unread(QStringLiteral("TZGG")).Get(), notices) != 0)
            LogMessage(QStringLiteral("[TfrmUnReadMessages.DisplayOfFrom]加载通知公告失败"));
        m_markAll->setVisible(m_types.isEmpty() && notices && notices->Count() > 0);
    }

    void MarkAllRead()
    {
        // Kept because LoadUnReadMessages goes back to page 1; the user should stay on the same
        // page.
        const int page = m_page;
        if (GetNoticeManager()->MarkedNoticeRead() != 0) {
            ShowFailure(QStringLiteral("设置为已读失败："), QStringLiteral("设置为已读失败。"));
        } else {
            LoadUnReadMessages();
            m_page = page;
            ShowPage();
        }
        UpdateBadge();
        DisplayOfFrom();
    }

    static void OpenHistory()
    {
        QString parameters;
        const QString function = GlobalDKDJSubAppInfo()->Code() + QStringLiteral("300-12-01-03-00");
        // The parameters also serve as the way back: when the function can't be run, the reason is
        // read from them.
        if (!GlobalPlatformManager()->RunFunction(function, parameters))
            ShowInfo(GetBaseFuncs()->GetValue(parameters, QStringLiteral("ExecuteMsg")));
    }

    bool SetMessageRead(INoticeInfo &notice)
    {
        INoticeManager *const manager = GetNoticeManager();
        // The change is made to a copy, so when saving fails the notice in the list is still
        // unread.
        const Ref<INoticeInfo> read = manager->NewNoticeInfo();
        read->AssignFrom(&notice);
        read->SetISREAD(1);
        read->SetREADTIME(QDateTime::currentDateTime().toString(u"yyyy-MM-dd hh:mm:ss"));
        const Ref<INoticeInfos> changed = manager->NewNoticeInfos();
        changed->Add(read.Get());
        if (manager->SaveNotices(changed.Get()) != 0) {
            LogMessage(QStringLiteral("[TfrmUnReadMessages.SetMessageRead]保存通知公告已读状态失败"));
            return false;
        }
        // The list no longer holds the notice after this, so OpenRow must not use it once this
        // method has returned true.
        m_notices->Remove(&notice);
        return true;
    }

    const QString m_types;
    const bool m_isHomePage;
    QPushButton *m_markAll;
};

// Gets what is new. Who works online hears why that failed; the list shows what is there already.
void Refresh(const QString &params)
{
    const bool isOnline = GetDKDJCompanyManager()->LoginKind() != lkOffline;
    // Fetched once and read after each attempt, for the check below and for the question whether
    // to try again.
    const IErrorInfo *const error = GetNoticeManager()->GetErrorInfo();
    const auto fetch = [&] {
        const Progress progress(isOnline ? GlobalUIService()->GetProgressView() : nullptr,
                                QStringLiteral("正在获取最新消息，请稍候"));
        const bool isLoaded = GetNoticeManager()->GetNotices(params) == 0;
        // Online, an error text makes the attempt fail even if the result code is 0; offline, the
        // result code alone decides.
        return isLoaded && (!isOnline || error->GetMessage().isEmpty());
    };
    // Repeats until an attempt succeeds or the user gives up. Either way the caller goes on and
    // opens the list.
    while (!fetch() && WantsToFetchAgain(QStringLiteral("最新消息"), error)) { }
}

} // namespace

void ShowUnReadMessages(const QString &params)
{
    constexpr int width = 760;
    Handle("ShowUnReadMessages", [&] {
        const QString types = GetParamText(params, QStringLiteral("xxlx"));
        if (types.isEmpty())
            Refresh(params);
        // The fetch may have brought new messages, so the badge is set before the list opens.
        UpdateBadge();
        TfrmUnReadMessages(types, GetBaseFuncs()->HasValue(params, QStringLiteral("HomePageCall"))).Show(width);
    });
}
