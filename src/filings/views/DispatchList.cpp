/*
 * Lists the dispatch reports of one year and starts what can be done with them: adding, opening,
 * deleting, declaring and fetching feedback. The year field decides what ReadReports asks the
 * manager for; Load also fetches feedback for the reports still waiting, which Search doesn't.
 * Send hands the undeclared reports to the manager and fetches the feedback for those received
 * after a pause. The outcome of a manager call is read from GetErrorInfo() before the next call is
 * made. Adding and opening go to the report page through CallFunc, with key and year in a
 * parameter string.
 */
#include "DispatchForms.h"
#include "FilingPage.h"
#include "Views.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/Items.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QLabel>

namespace {

constexpr int NumberColumn = 2;

// The reports about persons abroad of one year.
class Tfrm_PYCJDeclare final : public TFilingList {
public:
    // The month may be longer than a year: of 202305, left(4) keeps 2023. An empty one leaves
    // m_opened empty, and Reset then picks the year itself.
    explicit Tfrm_PYCJDeclare(const QString &month)
        : TFilingList("Tfrm_PYCJDeclare", QStringLiteral("frmPYCJDeclare"),
                      QStringLiteral("派员出境个人所得税事项报告表")),
          m_manager(*GetYHBAPYCJBGBManager()), m_opened(month.left(4))
    {
        setWindowTitle(QStringLiteral("派员出境个人所得税事项报告表"));
        m_month->hide(); // it's about a year
        AddTool(m_tools, "btnAdd", "添加", [this] { OpenReport(QStringLiteral("CloseOldForm=1;")); });
        m_delete = AddTool(m_tools, "btnDel", "删除", [this] { DeleteChosen(); });
        m_declare = AddTool(m_tools, "btnDeclare", "发送申报", [this] { Send(); });
        m_feedback = AddTool(m_tools, "btnHQFK", "获取反馈", [this] { FetchFeedback(); });
        m_tools->addStretch();
        // This can come before the grid exists, because the Reset inside it touches the year field
        // alone and reads no reports.
        AddYear();

        m_grid = AddGrid(m_layout, "pnlClientPanel");
        SetColumns({
            {"备案编号", 200, [](const IFiling &filing) -> PropertyValue { return filing.BABH(); }, Qt::AlignLeft,
             true},
            {"派出年度", 120, [](const IFiling &filing) -> PropertyValue { return filing.BALB(); }, Qt::AlignHCenter},
            {"备案人数", 120, [](const IFiling &filing) -> PropertyValue { return filing.BARS(); }, Qt::AlignRight},
            {"备案时间", 200, [](const IFiling &filing) -> PropertyValue { return TimeText(filing.BASJ()); }},
            {"申报状态", 150,
             [](const IFiling &filing) -> PropertyValue { return GetYHBAPYCJBGBManager()->GetSBZTName(filing.ZT()); }},
        });
        m_grid->SetAutoSizeColumn(NumberColumn, 200);
        m_grid->SetEmptyText(QStringLiteral("该年度没有报告，点击【添加】开始。"));
        m_grid->OnDblClick = [this](const TVSTCell &cell) {
            Run("vstDataDblClick", [&] { OpenReport(*As<IFiling>(cell.Row)); });
        };
        m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &) {
            Run("vstDataClick", [&] { OpenReport(*As<IFiling>(cell.Row)); });
        };
    }

private:
    void AddYear()
    {
        auto *const line = new QHBoxLayout;
        line->setSpacing(Look::Gap);
        auto *const label = new QLabel(QStringLiteral("* 派出年度："));
        label->setBuddy(m_year);
        m_year->setObjectName(QStringLiteral("edtPCSSND"));
        m_year->SetCalendarMode(cmYears);
        m_year->setFixedWidth(140);
        m_year->SetDateFmt(QStringLiteral("yyyy"));
        m_year->setPlaceholderText(QStringLiteral("请选择年度"));
        // Answers false for a year before FirstDispatchYear, after telling the user why. Search
        // repeats the check on whatever the field holds by then.
        m_year->OnSelectDate = [](const QDate &date) {
            const bool isGood = date.year() >= FirstDispatchYear;
            if (!isGood)
                ShowInfo(TooEarly());
            return isGood;
        };
        line->addWidget(label);
        line->addWidget(m_year);
        TKRVSpeedButton *const search = AddTool(line, "btnSearch", "查询", [this] { Search(); });
        search->SetButtonKind(TKRVSpeedButton::mbkClose);
        AddTool(line, "btnReset", "重置", [this] { Reset(); });
        line->addStretch();
        m_layout->addLayout(line);
        SearchOnEnter(this, search);
        Reset();
    }

    // The message names the last year that is not supported: if FirstDispatchYear were 2019, it
    // would speak of 2018 and before.
    static QString TooEarly() { return QStringLiteral("系统不支持%1年及之前年度的操作。").arg(FirstDispatchYear - 1); }

    // Goes back to the year the page was opened with, or else to last year, but not before
    // FirstDispatchYear. Opened without a year during 2024, it gives 2023. The list stays as it is
    // until the next search.
    void Reset()
    {
        const int last = std::max(QDate::currentDate().year() - 1, FirstDispatchYear);
        m_year->SetDate(QDate(m_opened.isEmpty() ? last : m_opened.toInt(), 1, 1));
        m_year->SetCustomedHintText({});
    }

    // The old hint is cleared before the checks, so it doesn't outlive the mistake it was about. A
    // missing or too early year sets a new hint and leaves the rows alone.
    void Search()
    {
        if (HasWrongDate(this))
            return;
        m_year->SetCustomedHintText({});
        if (m_year->text().trimmed().isEmpty())
            return m_year->SetCustomedHintText(QStringLiteral("请选择[派出年度]。"));
        if (m_year->Date().year() < FirstDispatchYear)
            return m_year->SetCustomedHintText(TooEarly());
        ReadReports();
    }

    // The rows are read first and shown as stored, then the waiting reports are asked about. With
    // none waiting, the manager isn't called for feedback.
    void Load() override
    {
        ReadReports();
        if (const Ref<IItems> open = Waiting(); open->GetCount() > 0)
            Fetch(open);
    }

    void ReadReports()
    {
        const Ref<IKRV_YHBA_PYCJQueryCondition> condition = m_manager.NewQueryCondition();
        condition->SetYear(QString::number(m_year->Date().year()));
        const Ref<IItems> reports = m_manager.NewSBInfos();
        // A failed query is reported, but the rows are still replaced by whatever the list holds,
        // so the old ones don't stay under a different year.
        if (m_manager.QueryReports(reports.Get(), condition.Get(), ProgressWindow()) != 0)
            ShowInfo(m_manager.GetErrorInfo()->GetMessage());
        ShowRows(reports.Get());
        if (reports->GetCount() == 1) // mostly
            m_grid->Select(reports->At<IBusinessObject>(0));
    }

    // The buttons depend on there being rows, not on a selection. DeleteChosen, Send and
    // FetchFeedback therefore each check for an empty choice themselves.
    void UpdateButtons() override
    {
        for (TKRVSpeedButton *button : {m_delete, m_declare, m_feedback})
            button->setEnabled(m_grid->RowCount() > 0);
    }

    // The tail of this function number, 10-06-01-00, is the one under which the report page
    // registers its view.
    void OpenReport(const QString &parameters) { CallFunc(QStringLiteral("M9300-10-06-01-00"), parameters, Id()); }

    void OpenReport(const IFiling &report)
    {
        // The page finds the stored report by WYSBH. SDYF carries the report's year, and because
        // it is given the page won't let the user choose another.
        QString parameters = QStringLiteral("CloseOldForm=1;");
        GetBaseFuncs()->SetValue(parameters, QStringLiteral("WYSBH"), report.WYSBH());
        GetBaseFuncs()->SetValue(parameters, QStringLiteral("SDYF"), report.BALB());
        OpenReport(parameters);
    }

    void DeleteChosen()
    {
        const Ref<IItems> chosen = Chosen();
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择需要删除的数据。"));
        if (!GlobalUIService()->Confirm(QStringLiteral("确认要删除这%1条信息？").arg(chosen->GetCount())))
            return;
        (void)m_manager.DeleteReports(chosen.Get(), ProgressWindow());
        // The return value is dropped because the outcome list tells what happened. Search follows
        // either way and goes by the year now in the field, which may differ from the year of the
        // rows just deleted.
        ShowOutcome("删除结果", m_manager.GetErrorInfo());
        Search();
    }

    // Splits the choice into reports already declared and free ones. Of three chosen with one
    // declared, the user sees a list with that one line and the other two are sent. If none is
    // free, a short message replaces the list and nothing is sent.
    void Send()
    {
        const Ref<IItems> chosen = Chosen(), free = MakeRef<TItems>();
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择待申报数据。"));
        QStringList declared;
        for (int index = 0; index < chosen->GetCount(); ++index) {
            if (const auto &report = *chosen->At<IFiling>(index); IsDeclared(report))
                declared
                    << QStringLiteral("备案时间为%1的记录 为已申报数据，不可再次申报。").arg(TimeText(report.BASJ()));
            else
                free->Add(chosen->Get(index));
        }
        if (free->GetCount() == 0)
            return ShowInfo(QStringLiteral("已申报数据，请勿再次申报。"));
        if (!declared.isEmpty())
            GlobalUIService()->ShowResultList(declared.join(QStringLiteral("\r\n")), QStringLiteral("关闭"),
                                              QStringLiteral("提示"));
        (void)m_manager.Declare(free.Get(), ProgressWindow());
        // Repainting comes before the outcome is shown, so the new states are already in the grid
        // behind the message.
        m_grid->Refresh();
        ShowOutcome("发送申报结果", m_manager.GetErrorInfo());
        // A true answer from OfferAccepted calls for another repaint, here as in Fetch.
        if (OfferAccepted(*free, m_manager, m_manager.GetErrorInfo()))
            m_grid->Refresh();
        // Feedback is fetched only for what Received picks from the reports just sent. With none,
        // there is no wait.
        const Ref<IItems> received = Received(*free);
        if (received->GetCount() == 0)
            return;
        WaitForAnswer();
        Fetch(received);
    }

    // Shared by Load, Send and the feedback button. Callers pass a list that isn't empty.
    void Fetch(const Ref<IItems> &reports)
    {
        (void)m_manager.GetFeedback(reports.Get(), ProgressWindow());
        m_grid->Refresh();
        ShowOutcome("反馈结果", m_manager.GetErrorInfo());
        if (OfferAccepted(*reports, m_manager, m_manager.GetErrorInfo()))
            m_grid->Refresh();
    }

    void FetchFeedback()
    {
        const Ref<IItems> chosen = Chosen();
        chosen->GetCount() > 0 ? Fetch(chosen) : ShowInfo(QStringLiteral("请选择待反馈的数据。"));
    }

    IKRV_YHBA_PYCJBGBManager &m_manager;
    const QString m_opened; // the year that the page came with, often none
    TKRVDateEdit *const m_year = new TKRVDateEdit;
    // These have no initial value; the constructor has to set them before UpdateButtons runs,
    // which dereferences each of them.
    TKRVSpeedButton *m_delete, *m_declare, *m_feedback;
};

// Constructing this object at start-up registers the page. The report page comes back here with
// its year in SDYF, which becomes m_opened.
const FilingView view("10-06-00-00", [](const QString &parameters) {
    return OpenView<Tfrm_PYCJDeclare>("ShowPYCJDetail", GetBaseFuncs()->GetValue(parameters, QStringLiteral("SDYF")));
});

} // namespace
