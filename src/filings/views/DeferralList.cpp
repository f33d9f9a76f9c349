/*
 * Lists the deferral filings and starts what is done with them: opening, adding, deleting, sending
 * and fetching feedback. Load queries by table and number, narrows the result by day itself and
 * shows it; Search and Exchange both end there. UpdateButtons derives the state of the buttons
 * from the first selected row and from the time since the last exchange, and a timer repeats it
 * each second until the wait is over.
 */
#include "DeferralPages.h"
#include "FilingPage.h"
#include "Views.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/Items.h"
#include "frame/PropertyText.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/IUserConfig.h"

#include <QLabel>
#include <QTimer>

namespace {

// The place of the last column in SetColumns, counted from 0. The link setting and CellText both
// go by it, so it has to move along when a column is added before it.
constexpr int ReportColumn = 8;

// The deferral filings of all months, by the day when they were made.
class Tfrm_DYBADeclareViewMgr final : public TFilingList {
public:
    Tfrm_DYBADeclareViewMgr()
        : TFilingList("Tfrm_DYBADeclareViewMgr", QStringLiteral("frmDYBADeclareViewMgr"),
                      QStringLiteral("递延备案申报表")),
          m_manager(GetYHBADYBAManager())
    {
        // Tested before anything else is built, because the handlers and Load use the manager
        // without a test.
        if (!m_manager)
            throw Error(QStringLiteral("创建递延备案管理接口失败！"));
        setWindowTitle(QStringLiteral("递延备案申报"));
        AddTool(m_tools, "btn_Add", "添加", [this] { Open(NewDeferralPage(nullptr, false)); });
        // The handler may use m_grid although the grid is made further down, since it runs only on
        // a click. Of several chosen rows it opens the first.
        m_modify = AddTool(m_tools, "btn_Modify", "修改", [this] {
            const std::vector<IBusinessObject *> chosen = m_grid->GetSelectedList();
            chosen.empty() ? ShowInfo(QStringLiteral("请选择需要修改的数据项。")) : OpenFiling(chosen.front());
        });
        m_delete = AddTool(m_tools, "btn_Del", "删除", [this] {
            Delete(
                [this](IItems *filings) {
                    return m_manager->SaveDeclareItems(filings, QStringLiteral("SAVETYPE=DELETE;"), ProgressWindow());
                },
                m_manager->GetErrorInfo());
        });
        m_send = AddTool(m_tools, "btnFSSB", "发送申报", [this] { Exchange(true); });
        m_feedback = AddTool(m_tools, "btnHQFK", "获取反馈", [this] { Exchange(false); });
        m_left->setObjectName(QStringLiteral("lbltime"));
        m_tools->addWidget(m_left);
        m_tools->addStretch();
        AddConditions();

        m_grid = AddGrid(m_layout, "pnlClientPanel");
        m_grid->SetColumns({{.Width = 30, .Fixed = true},
                            PlainColumn("序号", 44, Qt::AlignCenter),
                            PlainColumn("备案编号", 132),
                            PlainColumn("备案类别", 220),
                            PlainColumn("备案人数", 74, Qt::AlignRight),
                            PlainColumn("备案时间", 150),
                            PlainColumn("申报时间", 150),
                            PlainColumn("申报状态", 100),
                            PlainColumn("操作", 88, Qt::AlignCenter)});
        m_grid->Columns.GetItem(ReportColumn)->Links = true;
        m_grid->BuildColumns();
        m_grid->SetAutoSizeColumn(3, 145);
        m_grid->SetEmptyText(QStringLiteral("没有符合条件的递延备案，点击【添加】开始。"));
        m_grid->OnGetText = [](const TVSTCell &cell) { return CellText(cell); };
        m_grid->OnChange = [this](IBusinessObject *) { UpdateButtons(); };
        m_grid->OnDblClick = [this](const TVSTCell &cell) { Run("vstDataDblClick", [&] { OpenFiling(cell.Row); }); };
        // The column isn't tested, as ReportColumn is the only one that has links.
        m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &) {
            Run("vstDataClick", [&] { ShowReport(*As<IKRV_YHBA_DYBADeclareItem>(cell.Row)); });
        };
        m_timer.setInterval(1000);
        connect(&m_timer, &QTimer::timeout, this, &Tfrm_DYBADeclareViewMgr::UpdateButtons);
    }

private:
    static QString TableName(const IFiling &filing) { return GetDYBASBLBCodeDict()->GetNameByCode(filing.BALB()); }

    static QString CellText(const TVSTCell &cell)
    {
        const auto &filing = *As<IKRV_YHBA_DYBADeclareItem>(cell.Row);
        switch (cell.Column) {
        case 1:
            // The number is the row's place in the shown list, counted from 1, and not a stored
            // value.
            return QString::number(cell.Index.row() + 1);
        case 2:
            return filing.BABH();
        case 3:
            return TableName(filing);
        case 4:
            return QString::number(filing.BARS());
        case 5:
            return TimeText(filing.BASJ());
        case 6:
            return TimeText(filing.SBSJ());
        case 7:
            return StateText(filing);
        case ReportColumn:
            return HasReport(filing) ? QStringLiteral("反馈信息") : QString();
        default:
            return {};
        }
    }

    // The order of the tests matters: a void filing reads 作废 whatever its other marks say, and
    // SBFKBZ counts only once SBZT is 2. So SBZT 2 with SBFKBZ 3 gives 申报成功, with 4 申报失败, and with
    // another value 申报处理中.
    static QString StateText(const IKRV_YHBA_DYBADeclareItem &filing)
    {
        if (filing.ZT() == fisVoid) // by the tax office
            return QStringLiteral("作废");
        if (filing.SBZT() != 2)
            return QStringLiteral("未申报");
        return filing.SBFKBZ() == 4 ? QStringLiteral("申报失败")
            : filing.SBFKBZ() == 3  ? QStringLiteral("申报成功")
                                    : QStringLiteral("申报处理中");
    }

    // Goes by ZT and not by SBFKBZ, so a filing that was sent has its link even before an answer
    // has come.
    static bool HasReport(const IKRV_YHBA_DYBADeclareItem &filing)
    {
        return filing.ZT() == fisSent || filing.ZT() == fisRefused;
    }

    void AddConditions()
    {
        // This entry carries no code, so Load passes an empty BALB to the condition while it is
        // chosen.
        m_table->addItem(QStringLiteral("－请选择－"));
        const Ref<IDYBASBLBCodeDict> tables = GetDYBASBLBCodeDict();
        for (const QString &code : tables->GetCodeList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts))
            m_table->addItem(tables->GetNameByCode(code), code);
        m_table->setMinimumWidth(130); // so that the tables can be told apart
        for (TKRVDateEdit *edit : {m_from, m_to})
            edit->SetDateFmt(QStringLiteral("yyyy-mm-dd"));
        ResetDays();
        AddSearch(
            {{"备案类别：", m_table, "cbxBALB"},
             {"备案编号：", m_number, "edtBABH"},
             {"备案时间：", m_from, "dtSBSJQ"},
             {"—", m_to, "dtSBSJZ"}},
            [this] { Search(); }, [this] { ResetDays(); });
    }

    // From the first to the last day of the current month: on 10 February of a leap year that is 1
    // to 29 February. It changes only the fields and doesn't load.
    void ResetDays()
    {
        const QDate today = QDate::currentDate();
        m_from->SetDate(QDate(today.year(), today.month(), 1));
        m_to->SetDate(QDate(today.year(), today.month(), today.daysInMonth()));
    }

    // Wrongly typed dates are looked for only here; the Load after an exchange goes on without
    // this test.
    void Search()
    {
        if (!HasWrongDate(this))
            Load();
    }

    void Load() override
    {
        const QDate from = m_from->Date(), to = m_to->Date();
        // A cleared end date comes back as ClearedDate. It must not be compared like a real day,
        // neither with the start here nor with the filings below.
        const bool isOpenEnd = to == PropertyText::ClearedDate;
        if (!isOpenEnd && to < from)
            return ShowInfo(QStringLiteral("备案时间止不能早于备案时间起。"));
        // The days aren't part of the condition; they are applied to the result below, because
        // they don't hold for all filings.
        const Ref<IKRV_YHBA_DYBAQueryCondition> condition = m_manager->NewQueryCondition();
        condition->SetBALB(m_table->currentData().toString());
        condition->SetBABH(m_number->text().trimmed());
        const Ref<IItems> found = m_manager->NewDeclareItems(), shown = m_manager->NewDeclareItems();
        if (m_manager->QueryDeclareItems(found.Get(), condition.Get(), ProgressWindow()) != 0)
            return ShowInfo(m_manager->GetErrorInfo()->GetErrorText());
        for (int index = 0; index < found->GetCount(); ++index) {
            const auto &filing = *found->At<IFiling>(index);
            const QDate day = filing.BASJ().date();
            // The days limit only filings for which IsSettled is true; the others stay listed
            // whatever their day. With 1 to 31 May chosen, an unsettled filing of April is shown
            // and a settled one isn't.
            if (!IsSettled(filing) || (day >= from && (isOpenEnd || day <= to)))
                shown->Add(found->Get(index));
        }
        ShowRows(shown.Get());
        if (shown->GetCount() == 1)
            m_grid->Select(shown->At<IBusinessObject>(0));
    }

    // After an exchange the authority wants some time, in whatever page the user waits.
    int SecondsLeft() const
    {
        // The time is kept in the user's settings and not in this page, so the wait goes on when
        // the page is closed and opened again.
        const qint64 passed = GlobalUserConfig()->LastSBFKTime().secsTo(QDateTime::currentDateTime());
        const int interval = GlobalSysConfig()->FkInterval();
        // With an interval of 60, 15 seconds passed leave 45, and 60 or more leave 0. A negative
        // time, as after the clock was set back, also gives 0; otherwise the wait would be longer
        // than the interval.
        return passed < 0 || passed >= interval ? 0 : interval - static_cast<int>(passed);
    }

    void UpdateButtons() override
    {
        const bool hasRows = m_grid->RowCount() > 0;
        const std::vector<IBusinessObject *> chosen = m_grid->GetSelectedList();
        // With rows but none chosen the buttons stay enabled, and the handler of 修改 then asks for
        // a choice. Of several chosen rows only the first decides.
        const bool isOpen = hasRows && (chosen.empty() || !IsDeclared(*As<IFiling>(chosen.front())));
        m_modify->setEnabled(isOpen);
        m_delete->setEnabled(isOpen);
        const int left = SecondsLeft();
        m_send->setEnabled(hasRows && left == 0);
        m_feedback->setEnabled(hasRows && left == 0);
        m_left->setText(left > 0 ? QString::number(left) : QString());
        // The timer calls this method again each second, so the countdown runs on and stops itself
        // when nothing is left.
        left > 0 ? m_timer.start() : m_timer.stop();
    }

    // A filing that was declared opens for reading only.
    void OpenFiling(IBusinessObject *row)
    {
        const auto *const filing = As<IFiling>(row);
        Open(NewDeferralPage(filing, IsDeclared(*filing)));
    }

    void Exchange(bool isSending)
    {
        if (!ConfirmUnverifiedPersons())
            return;
        const Ref<IItems> chosen = Chosen(), fitting = m_manager->NewDeclareItems();
        if (chosen->GetCount() == 0)
            return ShowInfo(isSending ? QStringLiteral("请选择申报的数据。")
                                      : QStringLiteral("请勾选要获取反馈的备案。"));
        for (int index = 0; index < chosen->GetCount(); ++index) {
            // Sending takes the filings not yet declared, feedback the declared ones. With two
            // declared and one undeclared filing chosen, sending passes on just the one, without a
            // word about the others.
            if (IsDeclared(*chosen->At<IFiling>(index)) != isSending)
                fitting->Add(chosen->Get(index));
        }
        if (fitting->GetCount() == 0) {
            ShowInfo(isSending ? QStringLiteral("您所选数据都已申报，无需重复申报。")
                               : QStringLiteral("您的报表还没有申报，无需反馈。"));
            // Nothing chosen was of use, so the choice is taken back.
            return m_grid->SelectAll(false);
        }
        const int result = isSending ? int(m_manager->SendDeclare(fitting.Get(), ProgressWindow()))
                                     : int(m_manager->GetFeedback(fitting.Get(), ProgressWindow()));
        if (isSending)
            GlobalUIService()->ShowResultList(m_manager->GetErrorInfo()->GetMessage(), QStringLiteral("关闭"),
                                              QStringLiteral("发送申报"));
        else
            ShowOutcome("获取反馈", m_manager->GetErrorInfo());
        // Only a successful exchange starts the wait; after a failed one the user can try again at
        // once.
        if (result == 0)
            GlobalUserConfig()->SetLastSBFKTime(QDateTime::currentDateTime());
        if (isSending)
            (void)OfferAccepted(*fitting, *m_manager, m_manager->GetErrorInfo());
        // Runs after a failure too, so that the list shows the states as they are now stored.
        Load();
    }

    void ShowReport(IKRV_YHBA_DYBADeclareItem &filing)
    {
        if (filing.SBFKBZ() != 4)
            filing.SetFKXX(QStringLiteral("申报处理中"));
        const QString end = QStringLiteral("\r\n");
        QString report = QStringLiteral("“获取反馈”操作完成。") + end + QStringLiteral("【%1】").arg(TableName(filing))
            + end + QString(66, u'-') + end + QStringLiteral("申报反馈信息如下：") + end + QStringLiteral("所得月份：")
            + MonthCaption(filing.SDYF()) + end;
        // Only a filing with SBFKBZ 4 can still lack a text here, as the others were just given
        // one; the line is then left out.
        if (!filing.FKXX().isEmpty())
            report += QStringLiteral("申报反馈信息：") + filing.FKXX() + end;
        GlobalUIService()->ShowResultList(report + QString(66, u'*') + end, QStringLiteral("关闭"),
                                          QStringLiteral("反馈结果"));
    }

    IKRV_YHBA_DYBAManager *const m_manager;
    TKRVSpeedButton *m_modify, *m_delete, *m_send, *m_feedback;
    // Shows the seconds left of the wait and is empty when there is none.
    QLabel *const m_left = new QLabel;
    TKRVComboBox *const m_table = new TKRVComboBox;
    TKRVEdit *const m_number = new TKRVEdit;
    TKRVDateEdit *const m_from = new TKRVDateEdit, *const m_to = new TKRVDateEdit;
    QTimer m_timer;
};

// Built when the program starts, which ties the code to this list without a call from elsewhere.
const FilingView view("10-02-00-00", [](const QString &) { return OpenView<Tfrm_DYBADeclareViewMgr>("ShowDYNSBA"); });

} // namespace
