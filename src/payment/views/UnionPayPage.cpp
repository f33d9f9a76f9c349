/*
 * Lets the user pay one debt of the month on a web page in the browser and follow what became of
 * it. Load fills the list with the arrears the manager reports plus the payments recorded here,
 * and hands it to the grid. Pay asks the manager for the address of a page, opens it and, once the
 * user has answered, queries the state. UpdateStates repeats that query for ticked debts whose
 * outcome is still open. Both load the list again after talking to the manager, so the grid
 * follows the new states.
 */
#include "Views.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/WebAddress.h"
#include "frame/Items.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_DeclareInfo.h"
#include "payment/common/PayForm.h"

#include <QDesktopServices>
#include <QUrl>

namespace {

// What became of a payment; nothing while it is on its way.
QString Outcome(int state)
{
    // A debt that is still due after an attempt is reported like a failed one. States without a
    // case, psInProgress among them, give an empty text, which the callers take as "no result
    // yet".
    switch (state) {
    case psDue:
    case psFailed:
        return QStringLiteral("缴款失败，请重新缴款。");
    case psUnknown:
        return QStringLiteral("缴款状态不明，请确认账户是否扣款成功并联系税务局查询缴款情况。若缴款成功，可从申报表报送"
                              "界面更新缴款结果（建议第二天更新）。若缴款失败，请重新缴款。");
    case psPaid:
        return QStringLiteral("缴款成功。");
    default:
        return {};
    }
}

void ShowReport(const QString &report)
{
    // Empty means that no debt asked about has a final result, so the user is told to update the
    // state later.
    if (report.isEmpty())
        return ShowInfo(QStringLiteral("缴款处理中，请稍后更新状态。"));
    GlobalUIService()->ShowResultList(report, QStringLiteral("保存;确定"), QStringLiteral("提示信息"));
}

// The tax of the month, paid on the page of UnionPay in the user's browser.
class TfrmYLJKView final : public TPaymentPage {
public:
    TfrmYLJKView()
        : TPaymentPage("TfrmYLJKView", QStringLiteral("frmYLJK"), GlobalSystemBusinessInfo()->SDYF(),
                       QStringLiteral("银联缴款")),
          m_manager(GetTaxPayYLManager()), m_month(GlobalSystemBusinessInfo()->SDYF())
    {
        // Checked before the tools and the first Load, which use the manager without asking again.
        if (!m_manager)
            throw Error(QStringLiteral("创建银联缴款管理接口失败！"));
        m_pay = AddTool("btnTaxPay", "立即缴税", [this] { Pay(); });
        m_feedback = AddTool("btnFeedBack", "更新状态", [this] { UpdateStates(); });
        // Stays disabled until Load has found at least one debt.
        m_feedback->setEnabled(false);
        m_tools->addStretch();
        m_grid = AddGrid(m_layout, "pnlVST");
        m_grid->SetShowSelectAll(true);
        m_grid->SetColumns({{.Width = 30, .Fixed = true},
                            Column("报表类型", "BBLB", 170),
                            Column("申报类型", "SBLX", 85),
                            AmountColumn("欠税金额", "YBTSE", 140),
                            AmountColumn("滞纳金", "ZNJ", 140),
                            Column("缴款期限", "JKQX", 140),
                            Column("缴款状态", "JKZT", 150)});
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            const auto &payable = *As<IPayable>(cell.Row);
            // The column's property name selects the text; a column that PayableText has no answer
            // for stays blank.
            const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
            return PayableText(payable, property).value_or(QString());
        };
    }

private:
    void Open() override { Load(); }

    // What the tax authority lists, and what was begun here beside it.
    void Load()
    {
        // Read before the rows are replaced, so that ShowDebts can tick the same debts again.
        const QSet<QString> ticked = TickedDebts(*m_grid);
        if (!FetchDue(
                *m_grid, m_manager->GetErrorInfo(),
                [this] { return m_manager->LoadArrears(m_payables.Get(), m_month, ProgressWindow()); },
                [this] { Load(); }))
            return;
        // Recorded payments are added only for kinds missing from the arrears. With arrears of
        // kinds A and B and records of B and C, the list becomes A, B, C. The set isn't extended
        // in the second loop, so two records of C would both be added.
        QSet<QString> kinds;
        for (int index = 0; index < m_payables->GetCount(); ++index)
            kinds.insert(m_payables->At<IPayable>(index)->BBLB());
        const Ref<IItems> begun = MakeRef<TItems>();
        if (m_manager->LoadPayRecords(begun.Get(), m_month) != 0)
            return ShowInfo(m_manager->GetErrorInfo()->GetMessage());
        for (int index = 0; index < begun->GetCount(); ++index) {
            if (auto *const payable = begun->At<IPayable>(index); !kinds.contains(payable->BBLB()))
                m_payables->Add(payable);
        }
        ShowDebts(*m_grid, *m_payables, ticked);
        m_feedback->setEnabled(m_payables->GetCount() > 0);
        m_pay->setFocus();
    }

    void Pay()
    {
        const Ref<IItems> chosen = SelectedRows(*m_grid);
        if (chosen->GetCount() != 1)
            return ShowInfo(chosen->GetCount() > 1
                                ? QStringLiteral("当前缴款方式不支持批量缴款，请选择一笔待缴款记录。")
                                : QStringLiteral("请选择列表中需要缴款的记录。"));
        auto *const payable = chosen->At<IPayable>(0);
        // The checks stop at the first refusal, so the amount is confirmed only for a debt that
        // can be paid and whose late fee was accepted.
        if (!CanBePaid(*payable) || !ConfirmLateFee(*chosen)
            || !GlobalUIService()->Confirm(
                GetDebtTitle(*payable) + FormatMoney(payable->Total())
                + QStringLiteral(
                    "元\n是否确认要对当前勾选的记录进行缴款？若确认，请尽量保证缴款成功，否则可能需要等待较长"
                    "时间才能再次缴款。")))
            return;
        QString page;
        if (m_manager->RequestPayment(payable, page, ProgressWindow()) != 0) {
            ShowInfo(QStringLiteral("缴款请求失败，失败原因：") + m_manager->GetErrorInfo()->GetMessage());
        } else {
            m_grid->Refresh();
            startHotTrack(QStringLiteral("dkdjj"), QStringLiteral("3"));
            OpenPage(page, payable);
        }
        // Runs after a refused request as well. It comes last because OpenPage still works with
        // the debt from the old list.
        Load();
    }

    void OpenPage(const QString &page, IPayable *payable)
    {
        // The text must pass as a web address before the system is asked to open it. If either
        // step fails, the user gets the address to copy, and no state is queried.
        if (!IsWebAddress(page) || !QDesktopServices::openUrl(QUrl(page)))
            return ShowReport(QStringLiteral("浏览器未能打开，请将以下地址复制到浏览器地址栏后缴款：\n") + page);
        if (!AskWhetherPaid(page))
            return;
        // The payment happens outside this program, so the state is read from the debt only after
        // the query has succeeded; otherwise the manager's message is shown.
        const bool isKnown = m_manager->QueryPayState(payable, ProgressWindow()) == 0;
        ShowReport(isKnown ? Outcome(payable->JKZT()) : m_manager->GetErrorInfo()->GetMessage());
    }

    void UpdateStates()
    {
        const Ref<IItems> chosen = SelectedRows(*m_grid);
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请正确选择需要获取反馈的记录。"));
        QStringList report;
        QStringList answers; // below what could not be asked
        for (int index = 0; index < chosen->GetCount(); ++index) {
            auto *const payable = chosen->At<IPayable>(index);
            const QString name = GetDebtTitle(*payable);
            // Only payments under way or of unknown outcome are queried. If A is already paid, the
            // query for B fails and C turns out paid, the report names A first, then B and C. A
            // debt still in progress adds no line; if nothing else was ticked, the report is empty
            // and ShowReport says so.
            if (payable->JKZT() != psInProgress && payable->JKZT() != psUnknown)
                report << name + QStringLiteral("当前缴款状态无法获取反馈。");
            else if (m_manager->QueryPayState(payable, ProgressWindow()) != 0)
                answers << name
                        + QStringLiteral("更新缴款状态失败，失败原因：%1。")
                              .arg(m_manager->GetErrorInfo()->GetMessage());
            else if (const QString outcome = Outcome(payable->JKZT()); !outcome.isEmpty())
                answers << name + outcome;
        }
        ShowReport((report + answers).join(QStringLiteral("\r\n")));
        Load();
    }

    ITaxPayYLManager *m_manager;
    const QString m_month;
    // One list object for the life of the page; Load refills it instead of replacing it.
    const Ref<IItems> m_payables = MakeRef<TItems>();
    TVSTGridViewer *m_grid;
    TKRVSpeedButton *m_pay;
    TKRVSpeedButton *m_feedback;
};

} // namespace

static int ShowYLJKView()
{
    return OpenView<TfrmYLJKView>("ShowYLJKView");
}
// Constructed during static initialization, so no other code has to call into this file to offer
// the page.
static const PaymentView offered("07-05-00-00", &ShowYLJKView);
