/*
 * Shows messages page by page in a grid and opens each type in its own dialog. A derived list sets
 * m_grid, connects it and adds the page buttons; Load then fills m_notices, and SetCurrentPage or
 * ShowPage puts a part of it on screen. ShowPage fills the grid first and the buttons after it, so
 * both must exist by then. A click goes through Opened to the derived class's OpenRow, while
 * OpenMessage picks the dialog by the type of the message.
 */
#include "Lists.h"

#include "Dialogs.h"
#include "controls/style/Look.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QPainter>
#include <QPushButton>
#include <QTreeView>

QString TypeCaption(const QString &type)
{
    // A type that is not listed gets an empty caption.
    static const QHash<QString, QString> captions = {
        {QStringLiteral("TZGG"), QStringLiteral("【通知公告】")},
        {QStringLiteral("FXTS"), QStringLiteral("【风险提示】")},
        {QStringLiteral("ZYSS"), QStringLiteral("【异议申诉】")},
        {QStringLiteral("ZYSSFX"), QStringLiteral("【异议申诉】")},
        {QStringLiteral("XSXZ"), QStringLiteral("【线上询证】")},
        {QStringLiteral("QYSDSXSXZ"), QStringLiteral("【线上询证】")},
        {QStringLiteral("QYSDSHC"), QStringLiteral("【企业所得税核查】")},
    };
    return captions.value(type);
}

void UpdateBadge()
{
    GlobalPlatformManager()->SetBadge(QStringLiteral("KRV-ERVNU-MESSAGE"), GetNoticeManager()->UpdateXHDState());
}

// The office that has sent it, beside the one that is in charge now. The message itself stays as it came.
static QString DetailsOf(const INoticeInfo &notice)
{
    QJsonObject details = QJsonDocument::fromJson(notice.YWKZZD().toUtf8()).object();
    if (details.isEmpty())
        return notice.YWKZZD();
    // The old office has to be copied before the next line overwrites it. With "A" in the message
    // and "B" in charge now, qtSwjgDm becomes "A" and kjdswjgDm "B".
    details["qtSwjgDm"] = details["kjdswjgDm"];
    details["kjdswjgDm"] = GlobalKjywrInfo()->ZGSWSKFJ_DM();
    return QString::fromUtf8(QJsonDocument(details).toJson(QJsonDocument::Compact));
}

bool OpenMessage(const INoticeInfo &notice, const QString &caption, bool firstRead, bool confirmNote, int countdown)
{
    const QString type = notice.XXLX(), details = DetailsOf(notice), sent = notice.FBGXSJ();
    if (type == u"ZYSS")
        ShowDisputeInfo(caption, sent, details, notice.ID());
    else if (type == u"ZYSSFX")
        ShowYyssFxView(caption, sent, details, notice.ID());
    else if (type == u"XSXZ")
        ShowXsxzView(caption, sent, details, notice.NR(), notice.ID(), firstRead);
    else if (type == u"QYSDSHC")
        ShowQysdshcView(caption, sent, details, notice.NR(), notice.ID());
    else if (type == u"QYSDSXSXZ")
        ShowQysdshcXsxzView(caption, sent, details, notice.NR(), notice.ID());
    else if (type == u"FXTS")
        return ShowFXTSInfo(details, caption, sent, confirmNote);
    else {
        // TZGG and types unknown here end up as plain messages. Only this branch uses the
        // countdown.
        ShowMessageInfo(caption, notice.NR(), sent, notice.FUBT(), countdown);
        return true;
    }
    return false;
}

TMessageList::TMessageList(const char *moduleCode, int pageSize, int pageButtons)
    : TMessageDialog(moduleCode), m_notices(GetNoticeManager()->NewNoticeInfos()), m_pageSize(pageSize),
      m_pageButtons(pageButtons)
{ }

TVSTColumn TMessageList::TitleColumn()
{
    TVSTColumn column = TextColumn("消息标题", 400, "BT");
    column.Cursor = Qt::PointingHandCursor;
    return column;
}

void TMessageList::ConnectGrid()
{
    m_grid->SetEmptyText(QStringLiteral("暂无消息"));
    // Both handlers read m_titleColumn when they run, so a value set after this call still counts.
    m_grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        if (cell.Column == m_titleColumn)
            painter.setPen(QColor(Look::Accent));
    };
    m_grid->OnClick = [this](const TVSTCell &cell) {
        if (cell.Column == m_titleColumn)
            Opened(cell);
    };
    m_grid->OnDblClick = [this](const TVSTCell &cell) { Opened(cell); }; // Enter, too
}

void TMessageList::Opened(const TVSTCell &cell)
{
    const int row = cell.Index.row();
    // The Ref holds the notice while OpenRow runs, which may replace m_notices through Load.
    const Ref<INoticeInfo> notice = Row(row);
    if (!notice)
        return;
    Handle("TMessageList.OpenRow", [&] { OpenRow(*notice); });
    if (m_grid->RowCount() > 0) // the next one has moved up, or this one is still there
        m_grid->Select(m_grid->Row(std::min(row, m_grid->RowCount() - 1)));
    m_grid->Main()->setFocus();
}

void TMessageList::AddPages(QBoxLayout *line)
{
    const auto add = [&](const QString &name, const QString &caption, auto page) {
        auto *const button = new QPushButton(caption);
        button->setObjectName(name);
        // Otherwise Enter in the dialog could press a page button instead of opening the message.
        button->setAutoDefault(false);
        button->setFixedWidth(40);
        // The page is worked out at the click, not here: with m_firstButton at 6, the third button
        // leads to page 8.
        connect(button, &QAbstractButton::clicked, this, [this, page] { SetCurrentPage(page()); });
        line->addWidget(button);
        return button;
    };
    m_prior = add(QStringLiteral("btnPrior"), QStringLiteral("←"), [this] { return m_page - 1; });
    for (int index = 0; index < m_pageButtons; ++index)
        m_pages << add(QStringLiteral("btnPage%1").arg(index + 1), {}, [this, index] { return m_firstButton + index; });
    m_next = add(QStringLiteral("btnNext"), QStringLiteral("→"), [this] { return m_page + 1; });
}

void TMessageList::Load(INoticeQuery *query, const char *failure)
{
    // Starts from an empty collection, so nothing of the former list remains after a failure,
    // which is only logged. The grid keeps its rows until ShowPage is called.
    m_notices = GetNoticeManager()->NewNoticeInfos();
    if (GetNoticeManager()->LoadNotices(query, m_notices) != 0)
        LogMessage(QString::fromUtf8(failure));
}

int TMessageList::PageCount() const
{
    // Rounds up, and an empty list still has one page: with 10 to a page, 20 messages give 2
    // pages, 21 give 3 and 0 give 1.
    return std::max(1, (m_notices->Count() + m_pageSize - 1) / m_pageSize);
}

void TMessageList::SetCurrentPage(int page)
{
    if (page < 1 || page > PageCount())
        return;
    m_page = page;
    ShowPage();
}

void TMessageList::ShowPage()
{
    // Comes before the first use of Row, which counts from m_page. It turns the initial 0 into 1,
    // and steps back when the last page has lost its only message.
    m_page = std::clamp(m_page, 1, PageCount());
    std::vector<IBusinessObject *> rows;
    for (int index = 0; index < m_pageSize && Row(index); ++index)
        rows.push_back(Row(index));
    m_grid->SetRows(rows);
    if (!rows.empty())
        m_grid->Select(rows.front());
    ShowPageButtons();
}

void TMessageList::ShowPageButtons()
{
    // The buttons move only when the page lies outside them, or is page 1. With five buttons,
    // going from 5 to 6 shows 6 to 10, and going back to 5 shows 1 to 5 again.
    if (m_page == 1 || m_page >= m_firstButton + m_pageButtons)
        m_firstButton = m_page;
    else if (m_page < m_firstButton)
        m_firstButton = std::max(1, m_page - m_pageButtons + 1);
    for (int index = 0; index < m_pageButtons; ++index) {
        const int page = m_firstButton + index;
        m_pages[index]->setText(QString::number(page));
        // Numbers beyond the last page stay in place but cannot be pressed.
        m_pages[index]->setEnabled(page <= PageCount());
        Look::SetButtonLook(m_pages[index], page == m_page ? Look::ButtonLook::Primary : Look::ButtonLook::Plain);
    }
    m_prior->setEnabled(m_page > 1);
    m_next->setEnabled(m_page < PageCount());
}
