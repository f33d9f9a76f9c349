#include "Views.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/WebAddress.h"
#include "controls/style/Look.h"
#include "frame/Items.h"
#include "frame/PaymentMenu.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/IUserConfig.h"
#include "payment/common/PayForm.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QLabel>
#include <QUrl>

namespace {

const QString Settings = QStringLiteral("SysConfig");

// A text with its buttons; the first one is the answer that it is about.
bool ShowNotice(const QString &title, const QString &text, const char *yes, const char *no)
{
    Tfrm_CustomedDlg dialog;
    dialog.setWindowTitle(title);
    dialog.SetBodySize({560, 240});
    auto *const rows = new QVBoxLayout(dialog.Body());
    rows->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    auto *const label = new QLabel(text);
    label->setWordWrap(true);
    rows->addWidget(label);
    rows->addStretch();
    QObject::connect(dialog.AddButton("btnOK", QString::fromUtf8(yes)), &QAbstractButton::clicked, &dialog,
                     &QDialog::accept);
    if (no) { // what Enter answers, as there is no way back from the other
        auto *const keep = dialog.AddButton("btnCancel", QString::fromUtf8(no), TKRVSpeedButton::mbkClose);
        QObject::connect(keep, &QAbstractButton::clicked, &dialog, &QDialog::reject);
        keep->setDefault(true);
        keep->setFocus();
    }
    return dialog.ShowModal() == mrOk;
}

// The platform's page opens in the user's browser; this window waits until he has paid.
void ShowPayTaxOperate(const TPayPage &page)
{
    const PayForm form(page);
    const bool opened = QDesktopServices::openUrl(form.Url());
    Tfrm_CustomedDlg dialog(QStringLiteral("frmPayTaxOperate"));
    dialog.setWindowTitle(QStringLiteral("税款缴纳"));
    dialog.SetBodySize({620, 150});
    auto *const rows = new QVBoxLayout(dialog.Body());
    rows->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    auto *const text = new QLabel(
        (opened ? QStringLiteral("支付页面已在浏览器中打开。如果当前页面无法正常操作，您可以")
                : QStringLiteral("浏览器未能打开，请您"))
        + QStringLiteral("【<a href='copy'>复制链接</a>】到浏览器地址栏"
                         "粘贴后缴款（三方协议缴税需点击【立即支付】后才能选择缴款账号）。支付完成后请关闭本窗口。"));
    text->setObjectName(QStringLiteral("lblCopy"));
    text->setTextFormat(Qt::RichText);
    text->setWordWrap(true);
    rows->addWidget(text);
    rows->addStretch();
    QObject::connect(text, &QLabel::linkActivated, &dialog,
                     [&] { QGuiApplication::clipboard()->setText(form.Url().toString()); });
    QObject::connect(dialog.AddButton("btnClose", QStringLiteral("关闭")), &QAbstractButton::clicked, &dialog,
                     &QDialog::accept);
    dialog.ShowModal();
}

// All debts of the company, several of which can be paid at once.
class TfrmPayTaxThirdMainView final : public TPaymentPage {
public:
    TfrmPayTaxThirdMainView()
        : TPaymentPage("TfrmPayTaxThirdMainView", QStringLiteral("frmPayTaxThird")), m_manager(GetTaxPayThirdManager())
    {
        if (!m_manager)
            throw Error(QStringLiteral("创建第三方支付管理接口失败！"));
        m_pay = AddTool("btnTaxPay", "立即缴税", [this] { Pay(); });
        AddTool("btnRefund", "退付手续费核对", [this] { CallFunc(QStringLiteral("07-04-00-00"), {}, Id()); });
        m_tools->addStretch();
        AddTool("btnChange", "切换缴税功能", [this] { SwitchBack(); });
        CreateGrid();
        auto *const hint = new QLabel(QStringLiteral("提示：如果您进行了立即缴税操作，但未完成税款缴纳，可能会造成申报"
                                                     "表无法更正和作废。如需更正和作废，请30分钟后操作，"
                                                     "或通过【<a href='orders'>支付订单管理</a>】作废订单后再操作。"));
        hint->setObjectName(QStringLiteral("lblZfdd"));
        hint->setTextFormat(Qt::RichText);
        hint->setWordWrap(true);
        connect(hint, &QLabel::linkActivated, this, [this] {
            Run("lblZfddClick", [this] {
                ShowPayOrderManager();
                Load(); // an order may have been paid or have run out meanwhile
            });
        });
        m_layout->addWidget(hint);
    }

private:
    void CreateGrid()
    {
        m_grid = AddGrid(m_layout, "pnlVST");
        TVSTColumn month = Column("税款所属月份", "SDYF", 120);
        month.Fixed = true;
        month.Footer = {smCount, QStringLiteral("记录数：0"), Qt::AlignLeft};
        m_grid->SetColumns({{.Width = 30, .Fixed = true},
                            month,
                            Column("报表类型", "BBLB", 170),
                            AmountColumn("应补/退税额", "SBSE", 130),
                            AmountColumn("欠税金额", "YBTSE", 130),
                            AmountColumn("滞纳金", "ZNJ", 130),
                            Column("缴税期限", "JKQX", 100),
                            Column("收款国库", "SKGKMC", 200),
                            Column("税款所属税务机关", "SWJGMC", 240),
                            Column("登记注册类型", "DJZCLXMC", 160)});
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            const std::optional<QString> text =
                PayableText(*As<IPayable>(cell.Row), m_grid->Columns.GetItem(cell.Column)->PropName);
            return text ? *text : m_grid->PropertyText(cell);
        };
    }

    void Open() override
    {
        ShowUpgrade();
        Load();
    }

    void ShowUpgrade()
    {
        const QString key = QStringLiteral("HasShowPayTaxUpgrade"), seen = QStringLiteral("1");
        if (GlobalUserConfig()->ReadValue(Settings, key, {}) != seen
            && ShowNotice(
                QStringLiteral("税款缴纳功能升级通知"),
                QStringLiteral(
                    "尊敬的扣缴义务人：\n      您好！\n      税款缴纳功能已全新升级，升级后将支持单位所有扣缴申"
                    "报欠税记录的税款缴纳。\n      该功能尚在试运行期间，如您需要使用原缴税功能，可点击【切换缴税"
                    "功能】按钮进行切换。\n      试运行结束后，原缴税功能将停用，请您知晓。"),
                "立即体验", nullptr))
            GlobalUserConfig()->WriteValue(Settings, key, seen);
    }

    void Load()
    {
        if (!FetchDue(
                *m_grid, m_manager->GetErrorInfo(),
                [this] { return m_manager->LoadQsxx(m_payables.Get(), ProgressWindow()); }, [this] { Load(); }))
            return;
        m_grid->SetRows(m_payables.Get());
        m_pay->setFocus();
    }

    static bool CheckSelectedQsxx(const IItems &payables)
    {
        if (payables.GetCount() == 0) {
            ShowInfo(QStringLiteral("请选择需要缴税的记录。"));
            return false;
        }
        const std::pair<const char *, const char *> equals[] = {
            {"SKGK", "收款国库"}, {"SWJGDM", "税款所属税务机关"}, {"DJZCLX", "登记注册类型"}, {"JKQX", "缴税期限"}};
        const auto value = [&](int index, const char *property) {
            return payables.At<IPayable>(index)->GetPropValueByName(QLatin1String(property));
        };
        for (int index = 1; index < payables.GetCount(); ++index) {
            for (const auto &[property, caption] : equals) {
                if (value(index, property) == value(0, property))
                    continue;
                ShowInfo(QStringLiteral("勾选的记录存在%1不一致的记录，请重新选择。").arg(QString::fromUtf8(caption)));
                return false;
            }
        }
        return ConfirmLateFee(payables);
    }

    void Pay()
    {
        const Ref<IItems> chosen = SelectedRows(*m_grid);
        if (!CheckSelectedQsxx(*chosen)
            || !GlobalUIService()->Confirm(QStringLiteral("是否确认要对勾选记录进行缴税？")))
            return;
        const auto fail = [this] {
            ShowInfo(QStringLiteral("缴款失败：%1").arg(m_manager->GetErrorInfo()->GetMessage()));
            Load();
        };
        TPayPage page;
        if (m_manager->CreatePayOrder(chosen.Get(), page, ProgressWindow()) != 0)
            return fail();
        startHotTrack(QStringLiteral("dkdjx"), QStringLiteral("0"));
        if (!IsWebAddress(page.action))
            return ShowInfo(QStringLiteral("支付地址不正确，请联系主管税务机关。"));
        ShowPayTaxOperate(page);
        m_grid->SetRows(std::vector<IBusinessObject *>()); // what was paid doesn't stand there as owed
        if (m_manager->CompletePayOrder(chosen.Get(), ProgressWindow()) != 0)
            return fail();
        Load();
    }

    void SwitchBack()
    {
        if (!ShowNotice(
                QStringLiteral("切  换  提  醒"),
                QStringLiteral(
                    "建议在新功能有问题情况下才使用该功能。\n1. 切换后将无法手动切换回新功能，需在试运行结束后统"
                    "一切换回新功能。\n2. 切换前，如您进行了“立即缴税”操作，且未完成税款缴纳，建议您先通过“支付订"
                    "单管理”功能将已有订单作废，以避免切换后，可能无法对该笔申报表进行更正或作废操作。"),
                "立即切换", "暂不切换"))
            return;
        GlobalSysConfig()->SetPayType(0);
        GlobalUserConfig()->WriteValue(Settings, QStringLiteral("payTax"), QStringLiteral("0"));
        GlobalUserConfig()->WriteValue(Settings, QStringLiteral("payTaxModeChangeTime"),
                                       QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")));
        UpdatePaymentFunction();
        close();
    }

    ITaxPayThirdManager *m_manager;
    const Ref<IItems> m_payables = MakeRef<TItems>();
    TVSTGridViewer *m_grid = nullptr;
    TKRVSpeedButton *m_pay;
};

} // namespace

static int ShowPayTaxThirdView()
{
    return OpenView<TfrmPayTaxThirdMainView>("ShowPayTaxThirdView");
}
static const PaymentView offered("20-00-00-00", &ShowPayTaxThirdView, PaymentView::Never);
