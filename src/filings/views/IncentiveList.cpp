/*
 * Lists the share incentive reports made within a time and lets the user add, open, delete, void
 * them or fetch their feedback. Search() checks the conditions and hands over to Load(), which
 * queries the manager and shows the rows. Adding and opening both go through Edit() and the modal
 * editor. Deleting and voiding work on the chosen rows and then search again, while feedback only
 * redraws the rows already shown.
 */
#include "FilingPage.h"
#include "IncentiveForms.h"
#include "Views.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/Items.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QLabel>

namespace {

// The grid hands its columns a plain IFiling. The cast to a reference throws for a filing of
// another kind, so the list may hold these reports alone.
const IKRV_YHBA_GQJLQKBGBSBInfo &ReportOf(const IFiling &filing)
{
    return dynamic_cast<const IKRV_YHBA_GQJLQKBGBSBInfo &>(filing);
}

// The reports of incentives with shares that were made in a time.
class Tfrm_GQJLQKBGBDeclare final : public TFilingList {
public:
    Tfrm_GQJLQKBGBDeclare()
        : TFilingList("Tfrm_GQJLQKBGBDeclare", QStringLiteral("frmGQJLQKBGBDeclare"),
                      QStringLiteral("股权激励情况报告表")),
          m_manager(*GetYHBAGQJLQKBGBManager())
    {
        setWindowTitle(QStringLiteral("股权激励情况报告表"));
        m_month->hide(); // the reports are of no month
        // The temporary Ref lives until Edit() returns, which keeps the new report alive while the
        // modal editor works on it.
        AddTool(m_tools, "btnAdd", "添加", [this] { Edit(m_manager.NewSBInfo().Get()); });
        m_delete = AddTool(m_tools, "btnDel", "删除", [this] { DeleteChosen(); });
        m_void = AddTool(m_tools, "btnZFSB", "作废", [this] { VoidChosen(); });
        m_feedback = AddTool(m_tools, "btnHQFK", "获取反馈", [this] { FetchFeedback(); });
        m_tools->addStretch();
        for (TKRVDateEdit *edit : {m_from, m_to}) {
            edit->SetDateFmt(QStringLiteral("yyyy-mm-dd"));
            edit->setPlaceholderText(QStringLiteral("请选择日期"));
        }
        AddSearch(
            {{"报告时间：", m_from, "edtBGSJQ"},
             {"至", m_to, "edtBGSJZ"},
             {"企业名称：", m_company, "edtQYMC"},
             {"申报状态:", m_state, "cbbSBZT_Search"}},
            [this] { Search(); }, [this] { Reset(); });
        m_state->addItem(QStringLiteral("－请选择－"));
        // The names come from the manager because Load() turns the chosen text back into a code
        // with GetSBZTCode(); texts written by hand might not be found there.
        for (const int state : {fisSent, fisRefused, fisAccepted, fisVoid})
            m_state->addItem(m_manager.GetSBZTName(state));
        // Comes after the states are added, as it chooses the first of them.
        Reset();

        m_grid = AddGrid(m_layout, "pnlClientPanel");
        SetColumns({
            {"报告编号", 138, [](const IFiling &filing) -> PropertyValue { return filing.BABH(); }},
            {"实施企业名称", 150, [](const IFiling &filing) -> PropertyValue { return ReportOf(filing).SSQYMC(); }},
            {"标的企业名称", 120, [](const IFiling &filing) -> PropertyValue { return ReportOf(filing).BDQYMC(); }},
            {"报告时间", 155, [](const IFiling &filing) -> PropertyValue { return TimeText(filing.BASJ()); }},
            {"报告人数", 78, [](const IFiling &filing) -> PropertyValue { return filing.BARS(); }, Qt::AlignRight},
            {"申报类型", 85,
             [](const IFiling &filing) -> PropertyValue {
                 return filing.GZBZ() ? QStringLiteral("更正申报") : QStringLiteral("正常申报");
             }},
            {"申报状态", 95,
             [](const IFiling &filing) -> PropertyValue {
                 return GetYHBAGQJLQKBGBManager()->GetSBZTName(filing.ZT());
             }},
        });
        m_grid->SetAutoSizeColumn(4, 120);
        m_grid->SetEmptyText(QStringLiteral("没有符合条件的报告，点击【添加】开始。"));
        // Opens a report in whatever state it is; the editor itself decides whether it can be
        // changed.
        m_grid->OnDblClick = [this](const TVSTCell &cell) {
            Run("vstDataDblClick", [&] { Edit(As<IKRV_YHBA_GQJLQKBGBSBInfo>(cell.Row)); });
        };
    }

private:
    // Goes back to the first of this month until today: on 17 May that is 1 May to 17 May, which
    // CheckConditions() accepts. It does not search; the rows stay until the next search.
    void Reset()
    {
        const QDate today = QDate::currentDate();
        m_from->SetDate(QDate(today.year(), today.month(), 1));
        m_to->SetDate(today);
        m_company->clear();
        m_state->setCurrentIndex(0);
        for (TKRVDateEdit *edit : {m_from, m_to})
            edit->SetCustomedHintText({});
    }

    // What is wrong stands at the field.
    bool CheckConditions()
    {
        // Gives false in every case, so that a check can set the hint and fail in one statement.
        const auto refuse = [](std::initializer_list<TKRVDateEdit *> edits, const char *reason) {
            for (TKRVDateEdit *edit : edits)
                edit->SetCustomedHintText(QString::fromUtf8(reason));
            return false;
        };
        // Clears the hints of the last try; the false it returns means nothing here.
        refuse({m_from, m_to}, "");
        const QDate from = m_from->Date(), to = m_to->Date();
        // Empty fields are refused before the comparisons, which need two dates.
        if (m_from->text().isEmpty())
            return refuse({m_from}, "请选择[报告时间起]。");
        if (m_to->text().isEmpty())
            return refuse({m_to}, "请选择[报告时间止]。");
        if (to < from)
            return refuse({m_from}, "[报告时间起]不能大于[报告时间止]。");
        if (to > QDate::currentDate())
            return refuse({m_to}, "[报告时间止]不能超过系统当前时间。");
        // 20 December to 5 January is refused, and the hint stands at both fields as either could
        // be changed. Within one year refuse() is not called at all.
        return from.year() == to.year() || refuse({m_from, m_to}, "报告时间起止必须为同一年度。");
    }

    // Edit(), DeleteChosen() and VoidChosen() come here too, so with wrong conditions in the
    // fields the old rows stay even after such a change.
    void Search()
    {
        if (!HasWrongDate(this) && CheckConditions())
            Load();
    }

    void Load() override
    {
        const Ref<IKRV_YHBA_BJLDXJBQKQueryCondition> condition = m_manager.NewQueryCondition();
        condition->SetBGSJ_Q(m_from->Date().toString(Qt::ISODate));
        condition->SetBGSJ_Z(m_to->Date().toString(Qt::ISODate));
        condition->SetQYMC(m_company->text().trimmed());
        condition->SetSBZT(m_manager.GetSBZTCode(m_state->currentText()));
        const Ref<IItems> reports = m_manager.NewSBInfos();
        // A failed query is told, but the list is still shown with what it got, so the rows of an
        // earlier search do not stay.
        if (m_manager.QueryReports(reports.Get(), condition.Get(), ProgressWindow()) != 0)
            ShowInfo(m_manager.GetErrorInfo()->GetMessage());
        ShowRows(reports.Get());
    }

    void UpdateButtons() override
    {
        // Goes by the rows there are and not by those chosen, which is why each of the three
        // handlers checks for an empty choice.
        for (TKRVSpeedButton *button : {m_delete, m_void, m_feedback})
            button->setEnabled(m_grid->RowCount() > 0);
    }

    void Edit(IKRV_YHBA_GQJLQKBGBSBInfo *report)
    {
        // The key is copied before the search, which replaces the rows; the report is then found
        // again by it and not by its pointer.
        const QString key = report->WYSBH();
        if (!ShowGQJLQKBGBEditor(report))
            return;
        Search();
        Choose(key); // its feedback is next
    }

    // The outcome is told from the error info, not from the result, and the list is loaded again
    // whatever it was.
    void DeleteChosen()
    {
        const Ref<IItems> chosen = Chosen();
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择需要删除的数据项。"));
        if (!GlobalUIService()->Confirm(QStringLiteral("确认要删除这%1条信息？").arg(chosen->GetCount())))
            return;
        (void)m_manager.DeleteReports(chosen.Get(), ProgressWindow());
        ShowOutcome("删除结果", m_manager.GetErrorInfo());
        Search();
    }

    void VoidChosen()
    {
        const Ref<IItems> chosen = Chosen(), accepted = MakeRef<TItems>();
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择需要作废的数据项。"));
        if (!GlobalUIService()->Confirm(QStringLiteral("确认要作废这%1条信息？").arg(chosen->GetCount())))
            return;
        // Only accepted reports can be voided. Of five chosen with three accepted, those three go
        // to VoidReports(); with none accepted it ends with a message before the manager is
        // called.
        for (int index = 0; index < chosen->GetCount(); ++index) {
            if (chosen->At<IFiling>(index)->ZT() == fisAccepted)
                accepted->Add(chosen->Get(index));
        }
        if (accepted->GetCount() == 0)
            return ShowInfo(QStringLiteral("只有申报成功的数据项才能作废。"));
        const bool isVoid = m_manager.VoidReports(accepted.Get(), ProgressWindow()) == 0;
        // Redraws before the message, so that the rows behind it already show their new state; the
        // search then loads them anew.
        m_grid->Refresh();
        ShowInfo(isVoid ? QStringLiteral("作废成功！") : m_manager.GetErrorInfo()->GetMessage());
        Search();
    }

    // Does not search, so the rows and the choice are not replaced. The outcome is told before
    // accepted versions are offered, and taking them over needs a second redraw.
    void FetchFeedback()
    {
        const Ref<IItems> chosen = Chosen();
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择已申报数据。"));
        (void)m_manager.GetFeedback(chosen.Get(), ProgressWindow());
        m_grid->Refresh();
        ShowOutcome("反馈结果", m_manager.GetErrorInfo());
        if (OfferAccepted(*chosen, m_manager, m_manager.GetErrorInfo()))
            m_grid->Refresh();
    }

    IKRV_YHBA_GQJLQKBGBManager &m_manager;
    // These have no value until the constructor makes them, so UpdateButtons() must not run before
    // that.
    TKRVSpeedButton *m_delete, *m_void, *m_feedback;
    TKRVDateEdit *const m_from = new TKRVDateEdit, *const m_to = new TKRVDateEdit;
    TKRVEdit *const m_company = new TKRVEdit;
    TKRVComboBox *const m_state = new TKRVComboBox;
};

// Made at program start, as it stands outside any function. It passes on how to open the list
// under this code; the opener's argument is not used.
const FilingView view("10-05-00-00",
                      [](const QString &) { return OpenView<Tfrm_GQJLQKBGBDeclare>("ShowGQJLQKBGBDetail"); });

} // namespace
