/*
 * Exports the vouchers with which tax is paid at a bank counter, and manages those already issued.
 * The page lists the month's debts; Export checks the one chosen row, asks for a file and an
 * optional bank account, and has the manager write the workbook. A row without a local declaration
 * goes to TakeOver instead, which fetches the record. The second dialog lists unpaid vouchers or,
 * by a flag set at construction, platform orders; it can void an entry and, for vouchers, export
 * it again. Both exports get their account through AskForAccount, where a null account is a valid
 * answer.
 */
#include "Views.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Exported.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/FetchList.h"
#include "controls/grid/VstUtils.h"
#include "controls/import/ExcelImport.h"
#include "controls/style/Look.h"
#include "frame/Items.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxPayment.h"
#include "income/ReportKinds.h"
#include "income/declare/DeclareTime.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/income/IKRV_DeclareInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

#include <QBoxLayout>
#include <QLabel>
#include <QTimer>
#include <QTreeView>

namespace {

const QString Close = QStringLiteral("关闭");
const QString NoChoice = QStringLiteral("－请选择－");

// Which account the voucher names. It may name none.
class TfrmYHXXSelectView final : public Tfrm_CustomedDlg {
public:
    explicit TfrmYHXXSelectView(const IItems &accounts)
        : Tfrm_CustomedDlg(QStringLiteral("frmYHXX")), m_accounts(accounts)
    {
        setWindowTitle(QStringLiteral("请选择银行信息"));
        SetBodySize({520, 170});
        auto *const form = new QGridLayout(Body());
        form->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        // The controls already exist here, because member initializers create them; the layout
        // then makes them children of the body.
        const std::pair<const char *, QWidget *> rows[] = {
            {"开户银行名称：", m_bank}, {"付款人账号：", m_account}, {"付款人名称：", m_payer}};
        for (const auto &[caption, control] : rows) {
            // Read once for each pair, since adding the label grows the grid and a second call
            // would put the control one row lower.
            const int row = form->rowCount();
            form->addWidget(new QLabel(QString::fromUtf8(caption)), row, 0, Qt::AlignRight | Qt::AlignVCenter);
            form->addWidget(control, row, 1);
        }
        m_bank->setObjectName(QStringLiteral("cbbKHYHMC"));
        m_account->setObjectName(QStringLiteral("cbbFKRZH"));
        // The payer only follows from the chosen account, so it can be neither edited nor reached
        // by the keyboard.
        m_payer->setReadOnly(true);
        m_payer->setFocusPolicy(Qt::NoFocus);
        QStringList banks;
        for (int index = 0; index < accounts.GetCount(); ++index)
            banks << accounts.At<IPayAccount>(index)->KHYHMC();
        // A bank with several accounts appears once here; ShowAccounts lists its accounts.
        banks.removeDuplicates();
        // The prompt takes index 0, so throughout this dialog an index above 0 means a real
        // choice.
        m_bank->SetItems(GetBaseFuncs()->AddPleaseSelect(banks.join(u'\n')));
        m_bank->setCurrentIndex(0);
        connect(m_bank, &QComboBox::currentIndexChanged, this, [this] { ShowAccounts(); });
        connect(m_account, &QComboBox::currentIndexChanged, this, [this] { ShowPayer(); });
        // The signals were connected after the bank box got its first index, so the dependent
        // fields are filled by hand once. ChooseLast comes after the connections because it relies
        // on them.
        ShowAccounts();
        ChooseLast();
        connect(AddButton("btnOK", QStringLiteral("确认")), &QAbstractButton::clicked, this,
                [this] { Handle("TfrmYHXXSelectView.btnOKClick", [this] { Choose(); }); });
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
    }

    // Null until Choose has found an account, and still null when the user confirmed going on
    // without one.
    IPayAccount *Chosen() const { return m_chosen; }

private:
    static QString Section() { return QStringLiteral("YHDJKPZ_FKRZH"); }
    // The last account is remembered separately for each of these ids.
    static QString Key() { return QString::number(GlobalKjywrInfo()->KJYWRID()); }

    IPayAccount *Find(const QString &number) const
    {
        // The first account with the number wins. A text that matches no number, such as the
        // prompt, gives null, which callers treat as "nothing chosen".
        for (int index = 0; index < m_accounts.GetCount(); ++index) {
            if (auto *const account = m_accounts.At<IPayAccount>(index); account->FKRZH() == number)
                return account;
        }
        return nullptr;
    }
    void ShowAccounts()
    {
        QStringList numbers;
        for (int index = 0; index < m_accounts.GetCount(); ++index) {
            // While the bank box shows its prompt no account matches, so the account box offers
            // only its own prompt.
            if (const auto *const account = m_accounts.At<IPayAccount>(index);
                m_bank->currentIndex() > 0 && account->KHYHMC() == m_bank->currentText())
                numbers << account->FKRZH();
        }
        m_account->SetItems(GetBaseFuncs()->AddPleaseSelect(numbers.join(u'\n')));
        // A single account is chosen at once, at index 1 behind the prompt. With none or with two
        // or more the prompt stays, and the user has to decide.
        m_account->setCurrentIndex(numbers.size() == 1 ? 1 : 0);
        // Called directly because setCurrentIndex sends no signal when the index stays the same.
        ShowPayer();
    }
    void ShowPayer()
    {
        const IPayAccount *const account = Find(m_account->currentText());
        m_payer->setText(account ? account->FKRMC() : QString());
    }
    void ChooseLast()
    {
        // The number is stored encrypted by Choose. An empty value, as on first use, is passed on
        // without decrypting, and a number no longer in the list leaves the fields as they are.
        const QString stored = GlobalUserConfig()->ReadValue(Section(), Key(), {});
        const IPayAccount *const last = Find(stored.isEmpty() ? stored : GetBaseFuncs()->DecryptString(stored));
        if (!last)
            return;
        // The bank has to come first: its change signal fills the account box, and the number can
        // be selected only once it is in there.
        m_bank->setCurrentText(last->KHYHMC());
        m_account->setCurrentText(last->FKRZH());
    }
    void Choose()
    {
        // There are three ways on. A found account is remembered and accepted; a bank without an
        // account keeps the dialog open; with neither, the user must confirm a voucher without
        // bank details.
        m_chosen = Find(m_account->currentText());
        if (m_chosen)
            GlobalUserConfig()->WriteValue(Section(), Key(), GetBaseFuncs()->EncryptString(m_chosen->FKRZH()));
        else if (m_bank->currentIndex() > 0)
            return ShowInfo(QStringLiteral("请选择付款人账号。"));
        else if (!GlobalUIService()->Confirm(
                     QStringLiteral("未选择[开户银行名称]和[付款人账号]，是否确定直接打印银行端查询缴税凭证？")))
            return;
        // Also reached without an account, so mrOk alone doesn't promise that Chosen gives one.
        done(mrOk);
    }

    // Only a reference: the caller's list must outlive the dialog.
    const IItems &m_accounts;
    TKRVComboBox *m_bank = new TKRVComboBox;
    TKRVComboBox *m_account = new TKRVComboBox;
    TKRVEdit *m_payer = new TKRVEdit;
    IPayAccount *m_chosen = nullptr;
};

// False when the user gave up.
bool AskForAccount(Ref<IPayAccount> &account)
{
    // Any other answer returns true and leaves the account null, so the export goes on without
    // bank details. False is kept for a failed fetch or a cancelled dialog, both of which stop the
    // export.
    constexpr int yes = 1;
    if (GlobalUIService()->ConfirmYesNo(QStringLiteral("是否需要导出缴款银行信息？")) != yes)
        return true;
    const Ref<IItems> accounts = MakeRef<TItems>();
    ITaxPayG3Manager &manager = *GetTaxPayG3Manager();
    if (manager.LoadBankInfos(accounts.Get(), ProgressWindow()) != 0) {
        ShowErrorInfo(manager.GetErrorInfo());
        return false;
    }
    TfrmYHXXSelectView dialog(*accounts);
    if (dialog.ShowModal() != mrOk)
        return false;
    // Handed to the caller's Ref while the local list still exists. It may be null when the user
    // confirmed having no account.
    account = dialog.Chosen();
    return true;
}

// The tax of the month that can be paid at the counter of a bank.
class Tfrm_PayTaxYHDJKPZView final : public TPaymentPage {
public:
    Tfrm_PayTaxYHDJKPZView()
        : TPaymentPage("Tfrm_PayTaxYHDJKPZView", QStringLiteral("frmYHDJKPZ"), GlobalSystemBusinessInfo()->SDYF(),
                       QStringLiteral("银行端查询缴税凭证")),
          m_manager(GetTaxPayG3Manager()), m_month(GlobalSystemBusinessInfo()->SDYF())
    {
        // Checked once here; the methods below use the pointer without asking again.
        if (!m_manager)
            throw Error(QStringLiteral("创建税款缴纳管理接口失败！"));
        m_export = AddTool("btnExport", "导出", [this] { Export(); });
        AddTool("btnYKJCX", "已开具查询", [this] {
            ShowIssuedVouchers();
            Load(); // a voucher may have been paid meanwhile
        });
        m_tools->addStretch();
        CreateGrid();
        auto *const hint = new QLabel(QStringLiteral(
            "温馨提示：\n"
            "1、若企业未与税务局、银行签订《委托银行代缴税款三方协议书》，请导出【银行端查询缴税凭证】，并打印此凭证"
            "前往商业银行网点完成税款缴纳；\n"
            "2、缴税凭证导出后，请及时打印前往银行缴纳税款，逾期则需要作废凭证重新导出，并且可能会产生滞纳金；\n"
            "3、已开具未缴税的银行端查询缴税凭证可通过【已开具查询】功能查询。"));
        hint->setWordWrap(true);
        m_layout->addWidget(hint);
    }

private:
    void CreateGrid()
    {
        m_grid = AddGrid(m_layout, "pnlVST");
        m_grid->SetMultiSelect(false);
        TVSTColumn kind = PlainColumn("申报种类", 200);
        // The footer shows a count of zero until rows arrive.
        kind.Footer = {smCount, QStringLiteral("记录数：0"), Qt::AlignLeft};
        m_grid->SetColumns({{.Width = 30, .Fixed = true},
                            kind,
                            PlainColumn("申报类型", 100),
                            PlainColumn("欠税金额", 160, Qt::AlignRight),
                            PlainColumn("滞纳金", 150, Qt::AlignRight),
                            PlainColumn("缴款期限", 135)});
        m_grid->OnGetText = [](const TVSTCell &cell) {
            const auto &row = *As<IPayVoucherRow>(cell.Row);
            // A row without a debt is shown blank instead of being read through a null pointer.
            const IPayable *const payable = row.Payable();
            if (!payable)
                return QString();
            // Indexed by column, so the order must match SetColumns. The empty first entry stands
            // for the narrow fixed column.
            const QString texts[] = {{},
                                     GetDebtName(*payable),
                                     DeclareTypeName(payable->SBLX()),
                                     payable->YBTSE().ToText(),
                                     payable->ZNJ().ToText(),
                                     payable->JKQX().toString(Qt::ISODate)};
            return texts[cell.Column];
        };
    }

    void Open() override { Load(); }

    void Load()
    {
        // Load passes itself along, so a repeated fetch also sets the rows and the focus anew.
        // When false comes back, the method leaves without touching either.
        if (!FetchDue(
                *m_grid, m_manager->GetErrorInfo(),
                [this] { return m_manager->LoadBankVouchers(m_rows.Get(), m_month, ProgressWindow()); },
                [this] { Load(); }))
            return;
        m_grid->SetRows(m_rows.Get());
        m_rows->GetCount() > 0 ? m_grid->Main()->setFocus() : m_export->setFocus();
    }

    void Export()
    {
        const QString title = QStringLiteral("导出银行端查询缴税凭证");
        const Ref<IItems> chosen = SelectedRows(*m_grid);
        // None and several are both refused, each with its own message, so the code below can rely
        // on exactly one row.
        if (chosen->GetCount() != 1)
            return ShowInfo(chosen->GetCount() > 1 ? QStringLiteral("一次导出只能勾选一条记录。")
                                                   : QStringLiteral("请选择需要导出银行端查询缴税凭证的记录。"));
        auto *const row = chosen->At<IPayVoucherRow>(0);
        // Must come before the export steps, because the file name further down is built from the
        // declaration.
        if (!row->Declaration())
            return TakeOver(*row->Payable());
        if (m_manager->CheckVoucherExport(row) != 0)
            return ShowErrorInfoResult(title, m_manager->GetErrorInfo(), Close);
        // ConfirmLateFee takes a list, so the one debt is wrapped in a list of its own.
        const Ref<IItems> payable = MakeRef<TItems>(); // of this row alone
        payable->Add(row->Payable());
        if (!ConfirmLateFee(*payable))
            return;
        // Only a proposal: with month 202403 and a kind named X it reads 202403_X_缴税凭证.
        // AskExportWorkbook gets the variable and the export then uses what it holds.
        QString fileName =
            QStringLiteral("%1_%2_缴税凭证").arg(m_month, GetReportKindName(row->Declaration()->GetBBLB()));
        Ref<IPayAccount> account;
        // The account is asked for only once a file is settled. Giving up at either question ends
        // here, before the use is counted and before the manager is asked to export.
        if (!AskExportWorkbook(QStringLiteral("银行端缴款凭证"), fileName) || !AskForAccount(account))
            return;
        startHotTrack(QStringLiteral("dkdjj"), QStringLiteral("21"));
        if (m_manager->ExportBankVoucher(row, account.Get(), fileName, ProgressWindow()) != 0)
            ShowErrorInfoResult(title, m_manager->GetErrorInfo(), Close);
        else
            ShowExported(fileName);
        // Runs whether the export succeeded or failed, so the list shows the state after the
        // attempt.
        Load();
    }

    // Declared on another computer, or here by data that were restored since.
    void TakeOver(const IPayable &payable)
    {
        // Two things can be missing: the kind may be unknown, or it may have no declaration
        // manager. Both end in the same message, since there is nothing to fetch the record with.
        const ReportKind *const kind = FindReportKind(payable.BBLB());
        IKRV_DeclareManager *const declarations = kind ? kind->Declarations() : nullptr;
        if (!declarations)
            return ShowInfo(QStringLiteral("本机没有该笔税款的申报记录。"));
        if (!GlobalUIService()->Confirm(QStringLiteral("本机没有该笔税款的申报记录，是否获取税务局的申报记录？")))
            return;
        // The month is taken from the debt itself, not from the page. After the attempt the user
        // is shown the manager's error info, and the list is loaded again because the row may now
        // have its declaration.
        const Ref<IKRV_DeclareInfo> record = declarations->LoadData(payable.SDYF());
        (void)declarations->TakeOver(record.Get(), ProgressWindow());
        ShowErrorInfo(declarations->GetErrorInfo());
        Load();
    }

    ITaxPayG3Manager *m_manager;
    const QString m_month;
    // Kept for the life of the page, because the grid shows these rows and Load refills the same
    // list.
    const Ref<IItems> m_rows = MakeRef<TItems>();
    TVSTGridViewer *m_grid = nullptr;
    TKRVSpeedButton *m_export;
};

// Vouchers for a bank, or orders on a payment page, that are not paid yet.
class TfrmPayTaxYHDYDYView final : public Tfrm_CustomedDlg {
public:
    explicit TfrmPayTaxYHDYDYView(bool isPlatform)
        : Tfrm_CustomedDlg(QStringLiteral("frmYKJCX")), m_manager(*GetTaxPayG3Manager()), m_isPlatform(isPlatform)
    {
        setWindowTitle(isPlatform ? QStringLiteral("支付订单管理") : QStringLiteral("已开具查询"));
        SetBodySize({1000, 420});
        auto *const rows = new QVBoxLayout(Body());
        rows->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        auto *const tools = new QHBoxLayout;
        tools->setSpacing(Look::Gap);
        tools->addWidget(new QLabel(QStringLiteral("税款所属月份：")));
        m_month->setObjectName(QStringLiteral("dtSkssyf"));
        m_month->SetCalendarMode(cmMonths);
        tools->addWidget(m_month);
        // Each button is paired with its method, so the loop can create and connect them alike.
        const std::tuple<const char *, const char *, void (TfrmPayTaxYHDYDYView::*)()> buttons[] = {
            {"btnQuery", "查询", &TfrmPayTaxYHDYDYView::Query},
            {"btnPrint", "重新导出", &TfrmPayTaxYHDYDYView::ExportAgain},
            {"btnZF", "作废", &TfrmPayTaxYHDYDYView::VoidVoucher}};
        for (const auto &[name, caption, handler] : buttons) {
            // Platform orders have no voucher workbook to write again, so that mode gets only the
            // query and void buttons.
            if (isPlatform && handler == &TfrmPayTaxYHDYDYView::ExportAgain)
                continue;
            auto *const button = new TKRVSpeedButton(QString::fromUtf8(caption));
            button->setObjectName(QLatin1String(name));
            // Otherwise Enter in the dialog could press whichever button has the focus or comes
            // first; the key is tied to the query button below.
            button->setAutoDefault(false);
            if (handler != &TfrmPayTaxYHDYDYView::Query)
                button->SetButtonKind(TKRVSpeedButton::mbkClose);
            // The click comes after this local table is gone, so the lambda keeps its own copy of
            // the method pointer.
            connect(button, &QAbstractButton::clicked, this, [this, handler = handler] {
                Handle("TfrmPayTaxYHDYDYView.ButtonClick", [&] { (this->*handler)(); });
            });
            tools->addWidget(button);
        }
        tools->addStretch();
        rows->addLayout(tools);
        // Has to follow addLayout: only then do the buttons become children of the body, where
        // findChild looks for them.
        SearchOnEnter(Body(), Body()->findChild<QAbstractButton *>(QStringLiteral("btnQuery")));
        auto *const panel = new QWidget;
        panel->setObjectName(QStringLiteral("VSTJKList"));
        rows->addWidget(panel, 1);
        m_grid = new TVSTGridViewer(panel);
        TVstUtils::InitVst(m_grid, false, false);
        m_grid->SetColumns({PlainColumn("序号", 50), PlainColumn("申报种类", 270),
                            PlainColumn(isPlatform ? "电子税票号码" : "银行端查询缴税凭证序号", 190),
                            PlainColumn("缴税期限", 100), PlainColumn("合计金额", 120, Qt::AlignRight),
                            PlainColumn("开具日期", 100), PlainColumn("缴款状态", 70)});
        m_grid->OnGetText = [](const TVSTCell &cell) {
            const auto &voucher = *As<IPayOrder>(cell.Row);
            // Indexed by column in the order of SetColumns. The first text is the position in the
            // list, so row 0 shows 1.
            const QString texts[] = {QString::number(cell.Index.row() + 1),
                                     voucher.ReportKinds(),
                                     voucher.DZSPHM(),
                                     voucher.JKQX().toString(Qt::ISODate),
                                     voucher.HJJE().ToText(),
                                     voucher.KPRQ(),
                                     voucher.StateCaption()};
            return texts[cell.Column];
        };
        // The first query waits for the event loop instead of running inside the constructor. With
        // the dialog as context, the call is dropped if the dialog is destroyed first.
        QTimer::singleShot(1, this,
                           [this] { Handle("TfrmPayTaxYHDYDYView.tmInitTimer", [this] { ShowThisMonth(); }); });
    }

private:
    void ShowThisMonth()
    {
        // The business month is turned into its first day because the field holds a full date.
        // Query then reads the month back from the field, just as it does for a month picked by
        // the user.
        m_month->SetDate(GetBaseFuncs()->PeriodFirstDay(GlobalSystemBusinessInfo()->SDYF()));
        Query();
    }
    void Query()
    {
        // A date that can't be used stops here, before the field is read.
        if (HasWrongDate(this))
            return;
        // The day is dropped: 15 March 2024 becomes 202403. Months outside FirstDeclaredMonth are
        // refused locally, without a request.
        const QString month = m_month->Date().toString(QStringLiteral("yyyyMM"));
        if (!FirstDeclaredMonth.HoldsIn(month))
            return ShowInfo(
                m_isPlatform
                    ? QStringLiteral("系统不支持该税款所属期的支付订单查询。")
                    : QStringLiteral("系统不支持查询当前税款所属期（一般为2019年9月之前）的银行端查询缴税凭证。"));
        // One request serves both modes; the flag handed to the manager is true for vouchers and
        // false for platform orders. The texts differ in the same way, and without a usable result
        // the method leaves before SetRows.
        if (!FetchList(*m_grid, m_isPlatform ? QStringLiteral("支付订单") : QStringLiteral("已开具的缴税凭证"),
                       m_isPlatform ? QStringLiteral("该月份没有未支付的订单。")
                                    : QStringLiteral("该月份没有已开具未缴税的凭证。"),
                       m_manager.GetErrorInfo(), [&] {
                           return m_manager.LoadIssuedVouchers(m_vouchers.Get(), month, !m_isPlatform,
                                                               ProgressWindow());
                       }))
            return;
        m_grid->SetRows(m_vouchers.Get());
        m_grid->First();
    }
    void ExportAgain()
    {
        // Works on the focused row, as this list has no column for ticks; without a focused row
        // the result is null.
        const Ref<IPayOrder> voucher = As<IPayOrder>(m_grid->GetFocusedData());
        if (!voucher)
            return ShowInfo(QStringLiteral("请选择需要重新导出的记录。"));
        if (!GlobalUIService()->Confirm(QStringLiteral(
                "本功能是对凭证原始内容的重新导出，如需重新开具（如税款限缴日期已过还未缴税的），请先作废后再"
                "使用【导出】功能。")))
            return;
        // The names of the kinds make the better file name, but a voucher can cover many. At 100
        // characters they are still used; from 101 on the number takes their place.
        QString fileName = voucher->ReportKinds().size() > 100 ? voucher->DZSPHM() : voucher->ReportKinds();
        Ref<IPayAccount> account;
        if (!AskExportWorkbook(QStringLiteral("银行端缴款凭证"), fileName) || !AskForAccount(account))
            return;
        startHotTrack(QStringLiteral("dkdjj"), QStringLiteral("22"));
        // Success ends here. The list isn't loaded again, since the export repeats the voucher's
        // existing content.
        if (m_manager.ReExportIssuedVoucher(voucher.Get(), account.Get(), fileName, ProgressWindow()) == 0)
            return ShowExported(fileName);
        GlobalUIService()->ShowResultList(QStringLiteral("导出失败，失败原因：")
                                              + m_manager.GetErrorInfo()->GetMessage(),
                                          QStringLiteral("保存;确定"), QStringLiteral("提示信息"));
    }
    void VoidVoucher()
    {
        const Ref<IPayOrder> voucher = As<IPayOrder>(m_grid->GetFocusedData());
        if (!voucher)
            return ShowInfo(QStringLiteral("请选择需要作废的记录。"));
        // Asked only after a row is known, and nothing is sent to the manager unless the user
        // agrees.
        if (!GlobalUIService()->Confirm(m_isPlatform ? QStringLiteral("确定要作废该订单吗？")
                                                     : QStringLiteral("确认需要作废选中的银行端查询缴税凭证吗？")))
            return;
        (void)m_manager.VoidIssuedVoucher(voucher.Get(), ProgressWindow());
        // The message decides what is shown, not the return value: with an empty one the dialog
        // goes straight on to the new query.
        if (const QString message = m_manager.GetErrorInfo()->GetMessage(); !message.isEmpty())
            GlobalUIService()->ShowResultList(message, QStringLiteral("保存;确定"), QStringLiteral("提示信息"));
        // Emptied before the query, so the voided entry can't stay on show or be picked again if
        // that query brings no rows.
        m_grid->SetRows(std::vector<IBusinessObject *>()); // whether it still waits is known with the next answer
        ShowThisMonth();
    }

    ITaxPayG3Manager &m_manager;
    const Ref<IItems> m_vouchers = MakeRef<TItems>();
    TKRVDateEdit *m_month = new TKRVDateEdit;
    TVSTGridViewer *m_grid;
    // Set once by the constructor; it selects the buttons, captions and messages as well as the
    // kind of entries requested.
    bool m_isPlatform;
};

} // namespace

static int PayTaxYHDJKPZ()
{
    return OpenView<Tfrm_PayTaxYHDJKPZView>("PayTaxYHDJKPZ");
}
// Registered while the program starts, under the code by which PaymentView::Show finds the page.
static const PaymentView offered("07-03-00-00", &PayTaxYHDJKPZ);

void ShowIssuedVouchers()
{
    // The temporary dialog lives until ShowModal returns, so the page's button handler loads its
    // list only after the dialog has closed.
    TfrmPayTaxYHDYDYView(false).ShowModal();
}

void ShowPayOrderManager()
{
    // Same dialog with the flag set: orders instead of vouchers, and no button to export again.
    TfrmPayTaxYHDYDYView(true).ShowModal();
}
