/*
 * Runs a modal window that searches tax orders by name and issue date, lists them in a grid and
 * voids the ticked ones. The first load, the query button and the end of a voiding all go through
 * LoadPayOrders, which checks the dates, fills a condition from the fields and gives the rows
 * found to the grid. VoidOrders takes the ticked rows of that grid, shows the manager's message
 * and then loads again.
 */
#include "PayTaxReceipts.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/FetchList.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/services/AuthorityDate.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "payment/common/PayPage.h"

#include <QLabel>
#include <QTimer>

namespace {

// Orders that were issued and aren't paid: each keeps its tax from being paid in another way.
class TfrmPayTaxOrderView final : public Tfrm_CustomedDlg {
public:
    TfrmPayTaxOrderView() : Tfrm_CustomedDlg(QStringLiteral("frmPayTaxOrder"))
    {
        setWindowTitle(QStringLiteral("支付订单管理"));
        SetBodySize({952, 440});
        auto *const rows = new QVBoxLayout(Body());
        rows->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        auto *const line = new QHBoxLayout;
        line->setSpacing(Look::Gap);
        m_name->setMaxLength(40);
        AddField(line, "姓名：", m_name, "edtXM");
        AddMonths(line, "开票日期：", *m_from, *m_to);
        TKRVSpeedButton *const query = AddTool(line, "btnQuery", "查询", [this] {
            if (!HasWrongDate(this))
                LoadPayOrders();
        });
        AddTool(line, "btnClear", "重置", [this] { ResetSearchCondition(); })->SetButtonKind(TKRVSpeedButton::mbkClose);
        line->addStretch();
        AddTool(line, "btnZF", "作废", [this] { VoidOrders(); })->SetButtonKind(TKRVSpeedButton::mbkClose);
        rows->addLayout(line);
        SearchOnEnter(Body(), query);
        auto *const hint = new QLabel(QStringLiteral("温馨提示：只查询已开票未缴税的电子税票。"));
        rows->addWidget(hint);
        auto *const panel = new QWidget;
        panel->setObjectName(QStringLiteral("pnlVST"));
        rows->addWidget(panel, 1);
        AutoCreateVST(panel);
        ResetSearchCondition();
        // The first query waits until the constructor has ended and the event loop of the dialog
        // runs. As the dialog is the context object, the call is dropped if the dialog is gone by
        // then.
        QTimer::singleShot(1, this, [this] { Handle("TfrmPayTaxOrderView.tmInitTimer", [this] { LoadPayOrders(); }); });
    }

private:
    TKRVSpeedButton *AddTool(QBoxLayout *line, const char *name, const char *caption, std::function<void()> handler)
    {
        auto *const button = new TKRVSpeedButton(QString::fromUtf8(caption));
        button->setObjectName(QLatin1StringView(name));
        // Qt makes push buttons in a dialog auto-default, so Enter could otherwise press one the
        // user didn't mean, such as 作废.
        button->setAutoDefault(false);
        // The name is joined into a QByteArray, such as TfrmPayTaxOrderView.btnQueryClick, and
        // kept with the handler in the connection, so both still exist at the time of the click.
        connect(button, &QAbstractButton::clicked, this,
                [operation = QByteArray("TfrmPayTaxOrderView.") + name + "Click", handler = std::move(handler)] {
                    Handle(operation.constData(), handler);
                });
        line->addWidget(button);
        return button;
    }

    void AutoCreateVST(QWidget *panel)
    {
        m_grid = new TVSTGridViewer(panel);
        TVstUtils::InitVst(m_grid, true, false);
        m_grid->SetShowSelectAll(true);
        m_grid->SetAllowSort(false);
        m_grid->SetColumns({{.Width = 30, .Fixed = true},
                            PlainColumn("序号", 50, Qt::AlignCenter),
                            PlainColumn("报表类型", 170),
                            PlainColumn("电子税票号", 180),
                            PlainColumn("姓名", 100),
                            PlainColumn("缴税期限", 100),
                            PlainColumn("合计金额", 140, Qt::AlignRight),
                            PlainColumn("开票日期", 100)});
        m_grid->SetAutoSizeColumn(2, 120);
        m_grid->OnGetText = [](const TVSTCell &cell) {
            const auto &order = *As<ISCJYTaxPayJSPZItem>(cell.Row);
            // The texts stand in the order of SetColumns and are picked by column number, so a new
            // column needs an entry at the same place in both; with fewer texts the index would
            // run past the array. Column 0 has no text, and the row number starts at 1.
            const QString texts[] = {{},
                                     QString::number(cell.Index.row() + 1),
                                     order.BBLX(),
                                     order.DZSPH(),
                                     order.XM(),
                                     order.JKQX(),
                                     order.HJJE().ToText(),
                                     order.KPRQ()};
            return texts[cell.Column];
        };
    }

    // This month and the two before it.
    void ResetSearchCondition()
    {
        // On 15 May this gives 1 March to 31 May. The hints go too, since they were about the
        // dates replaced here.
        const QDate today = AuthorityDate();
        m_name->clear();
        m_from->SetDate(QDate(today.year(), today.month(), 1).addMonths(-2));
        m_to->SetDate(QDate(today.year(), today.month(), today.daysInMonth()));
        for (TKRVDateEdit *month : {m_from, m_to})
            month->SetCustomedHintText({});
    }

    bool CheckKjrqqz()
    {
        for (TKRVDateEdit *month : {m_from, m_to})
            month->SetCustomedHintText({});
        const auto firstOf = [](const QDate &day) { return QDate(day.year(), day.month(), 1); };
        const QDate first = firstOf(m_from->Date()), last = firstOf(m_to->Date());
        constexpr double daysOfMonth = 30.4375;
        const int months = static_cast<int>(static_cast<double>(first.daysTo(last.addMonths(1))) / daysOfMonth);
        const auto refuse = [](TKRVDateEdit *field, const char *reason) {
            field->SetCustomedHintText(QString::fromUtf8(reason));
            return false;
        };
        // The first refusal wins, so at most one field gets a hint; empty fields are tested before
        // the dates are compared.
        return m_from->text().isEmpty() ? refuse(m_from, "请选择开票日期起")
            : m_to->text().isEmpty()    ? refuse(m_to, "请选择开票日期止")
            : first > last              ? refuse(m_from, "开票日期起不能大于开票日期止")
            : months > 3                ? refuse(m_to, "开票日期起止不可超过3个月")
                                        : true;
    }

    void LoadPayOrders()
    {
        // A refused date leaves the rows of the last search in the grid.
        if (!CheckKjrqqz())
            return;
        const Ref<ISCJYTaxPayCondition> condition = m_manager.NewCondition();
        condition->SetKPRQQ(FirstDayOf(*m_from));
        condition->SetKPRQZ(LastDayOf(*m_to));
        condition->SetXM(m_name->text());
        Ref<ISCJYTaxPayJSPZItems> orders;
        // The query inside the lambda fills orders, so they are read only after FetchList has
        // returned true.
        if (FetchList(*m_grid, QStringLiteral("支付订单"), QStringLiteral("没有已开票未缴税的电子税票。"),
                      m_manager.GetErrorInfo(),
                      [&] { return m_manager.QueryPayOrders(orders, condition.Get(), ProgressWindow()); }))
            m_grid->SetRows(orders.Get());
    }

    void VoidOrders()
    {
        const Ref<ISCJYTaxPayJSPZItems> chosen = m_manager.NewPayOrders();
        for (IBusinessObject *order : m_grid->GetCheckedList())
            chosen->Add(order);
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择需要作废的记录。"));
        if (!GlobalUIService()->Confirm(QStringLiteral("确认需要作废选中的电子税票吗？")))
            return;
        (void)m_manager.VoidPayOrders(chosen.Get(), ProgressWindow());
        // The result of the call isn't tested: the manager's message is shown either way and the
        // list is loaded again.
        ShowReport(m_manager.GetErrorInfo()->GetMessage());
        m_grid->SetRows(std::vector<IBusinessObject *>()); // which of them still wait is known with the next answer
        // Uses the search fields as they stand now. If their dates are refused, the grid stays
        // empty rather than showing orders that may be void.
        LoadPayOrders();
    }

    ISCJYTaxPayManager &m_manager = *GetSCJYTaxPayManager();
    TKRVEdit *const m_name = new TKRVEdit;
    TKRVDateEdit *const m_from = new TKRVDateEdit, *const m_to = new TKRVDateEdit;
    // Null until AutoCreateVST has run; the constructor calls it before it sets up the first load.
    TVSTGridViewer *m_grid = nullptr;
};

} // namespace

void ShowPayTaxOrderView()
{
    // The temporary lives to the end of the statement, so through the whole modal run.
    TfrmPayTaxOrderView().ShowModal();
}
