#include "Views.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/FollowHelp.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QLabel>

namespace {

// What an account is chosen by, each box from what the ones above it leave.
struct AccountLevel {
    const char *name;
    const char *caption;
    QString (IPayAccount::*value)() const;
};
constexpr AccountLevel Levels[] = {{"cbxKHYH", "开户银行", &IPayAccount::KHYHMC},
                                   {"cbxYHZH", "银行账号", &IPayAccount::FKRZH},
                                   {"cbxKHYHWD", "开户银行网点", &IPayAccount::KHYHWD},
                                   {"cbxPayee", "收款人名称", &IPayAccount::FKRMC}};
constexpr int LevelCount = std::size(Levels);

// The application for a refund: what was paid, what comes back of it and to which account.
class Tfrm_SXFTFSQ final : public Tfrm_CustomedDlg {
public:
    explicit Tfrm_SXFTFSQ(const IItems &accounts)
        : Tfrm_CustomedDlg(QStringLiteral("frmSXFTFSQ")), m_accounts(accounts), m_refund(*GetHdTfSxfManager())
    {
        setWindowTitle(QStringLiteral("代扣代缴手续费退费申请"));
        CloseButton()->hide();
        SetBodySize({750, 540});
        auto *const rows = new QVBoxLayout(Body());
        rows->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        rows->setSpacing(Look::Gap);
        AddHeading(rows, "基础信息");
        rows->addWidget(new QLabel(QStringLiteral("扣缴义务人：") + GlobalKjywrInfo()->KJYWRMC()));
        rows->addWidget(
            new QLabel(QStringLiteral("统一社会信用代码（纳税人识别号）：") + GlobalKjywrInfo()->KJYWRBM()));
        AddHeading(rows, "原完税情况");
        AddTickets(rows);
        AddFee(rows);
        AddHeading(rows, "接收手续费的银行账户");
        AddChoices(rows);
        m_commit = AddButton("btnCommit", QStringLiteral("提交"));
        connect(m_commit, &QAbstractButton::clicked, this,
                [this] { Handle("Tfrm_SXFTFSQ.btnCommitClick", [this] { Commit(); }); });
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
        Offer(0);
        m_boxes[0]->setFocus();
    }

    IPayAccount *Chosen() const { return Matching(LevelCount).value(0); }

private:
    static void AddHeading(QBoxLayout *rows, const char *caption)
    {
        auto *const label = new QLabel(QString::fromUtf8(caption));
        label->setFont(Look::Font(14, true));
        rows->addWidget(label);
    }

    void AddTickets(QBoxLayout *rows)
    {
        auto *const panel = new QWidget;
        panel->setObjectName(QStringLiteral("pnlVST"));
        rows->addWidget(panel, 1);
        auto *const grid = new TVSTGridViewer(panel);
        TVstUtils::InitVst(grid, false, true);
        grid->SetAllowSort(true);
        grid->SetColumns({{.Caption = QStringLiteral("品目名称"),
                           .PropName = QStringLiteral("zspmmc"),
                           .Width = 160,
                           .SortType = stText,
                           .Footer = {smCount, QStringLiteral("合计"), Qt::AlignLeft}},
                          {.Caption = QStringLiteral("税款所属时期"),
                           .PropName = QStringLiteral("zsNd"),
                           .Width = 120,
                           .SortType = stText},
                          {.Caption = QStringLiteral("税票号码"),
                           .PropName = QStringLiteral("dzsphm"),
                           .Width = 220,
                           .SortType = stText},
                          {.Caption = QStringLiteral("实缴金额"),
                           .PropName = QStringLiteral("sjtje"),
                           .Width = 160,
                           .Alignment = Qt::AlignRight,
                           .Footer = {smSum, QStringLiteral("#,##0.00;-#,##0.00"), Qt::AlignRight}}});
        grid->SetRows(m_refund.CheckList());
    }

    void AddFee(QBoxLayout *rows)
    {
        auto *const line = new QHBoxLayout;
        line->addWidget(new QLabel(QStringLiteral("申请手续费金额")));
        auto *const fee = new QLabel(QStringLiteral("￥") + FormatMoney(m_refund.Refund().fee.value_or(Money())));
        fee->setObjectName(QStringLiteral("lbSXFJE"));
        fee->setFont(Look::Font(16, true));
        line->addWidget(fee);
        auto *const info = new QLabel;
        info->setPixmap(
            Look::Icon(QStringLiteral("info"), QColor(Look::TextMuted)).pixmap(QSize(18, 18), devicePixelRatioF()));
        m_help.Explain(info, QStringLiteral("手续费金额=实缴金额合计*2%"));
        line->addWidget(info);
        line->addStretch();
        rows->addLayout(line);
    }

    void AddChoices(QBoxLayout *rows)
    {
        auto *const form = new QGridLayout;
        for (int level = 0; level < LevelCount; ++level) {
            auto *const box = new TKRVComboBox;
            box->setObjectName(QLatin1String(Levels[level].name));
            connect(box, &QComboBox::activated, this,
                    [this, level] { Handle("Tfrm_SXFTFSQ.cbxChange", [&] { Offer(level + 1); }); });
            const int column = level % 2 * 2;
            form->addWidget(new QLabel(QString::fromUtf8(Levels[level].caption)), level / 2, column);
            form->addWidget(box, level / 2, column + 1);
            form->setColumnStretch(column + 1, 1);
            m_boxes[level] = box;
        }
        rows->addLayout(form);
    }

    // The accounts that the first boxes leave.
    QList<IPayAccount *> Matching(int levels) const
    {
        QList<IPayAccount *> matching;
        for (int index = 0; index < m_accounts.GetCount(); ++index) {
            auto *const account = m_accounts.At<IPayAccount>(index);
            bool isMatch = true;
            for (int level = 0; level < levels; ++level)
                isMatch = isMatch && (account->*Levels[level].value)() == m_boxes[level]->currentText();
            if (isMatch)
                matching << account;
        }
        return matching;
    }

    // Fills the boxes from this one on; where only one answer is left, it is given.
    void Offer(int first)
    {
        for (int level = first; level < LevelCount; ++level) {
            QStringList values;
            for (const IPayAccount *account : Matching(level))
                values << (account->*Levels[level].value)();
            values.removeDuplicates();
            m_boxes[level]->SetItems(GetBaseFuncs()->AddPleaseSelect(values.join(u'\n')));
            m_boxes[level]->setCurrentIndex(values.size() == 1 ? 1 : 0);
        }
        for (TKRVComboBox *box : m_boxes)
            box->setToolTip(box->currentText().size() > 20 ? box->currentText() : QString());
        const IPayAccount *const chosen = Chosen();
        m_commit->setEnabled(chosen && chosen->IsCompany());
        if (chosen && !chosen->IsCompany())
            ShowInfo(QStringLiteral("当前账号的收款人名称与贵单位名称不同，请更换账号或前往办税服务厅办理。"));
    }

    void Commit()
    {
        if (QStringList{"001", "011", "201", "202"}.contains(Chosen()->KHYHDM()))
            return ShowInfo(QStringLiteral("当前开户银行的银行卡不支持办理该业务，请确认。"));
        if (GlobalUIService()->Confirm(
                QStringLiteral("税务局将以您确认的结报单和退费申请作为退付手续费的依据，是否确认提交？")))
            accept();
    }

    const IItems &m_accounts;
    const IHdTfSxfManager &m_refund;
    TFollowHintMgr m_help;
    std::array<TKRVComboBox *, LevelCount> m_boxes{};
    TKRVSpeedButton *m_commit = nullptr;
};

} // namespace

Ref<IPayAccount> ShowTFSXFConfirmInfo(const IItems &accounts)
{
    Tfrm_SXFTFSQ dialog(accounts);
    return dialog.ShowModal() == mrOk ? Ref<IPayAccount>(dialog.Chosen()) : Ref<IPayAccount>();
}

bool ShowExportOptionFrm(bool hasApplied, int &kind)
{
    Tfrm_CustomedDlg dialog(QStringLiteral("frmTFSXFExport"));
    dialog.setWindowTitle(QStringLiteral("导出"));
    dialog.SetBodySize({480, 190});
    auto *const rows = new QVBoxLayout(dialog.Body());
    rows->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    rows->addWidget(new QLabel(QStringLiteral("请选择导出内容")));
    const auto add = [&](const char *name, const char *caption, const char *use) {
        auto *const button = new TKRVRadioButton;
        button->setText(QString::fromUtf8(caption));
        button->setObjectName(QLatin1String(name));
        button->SetTabOnEnter(false); // goes on with the chosen one
        rows->addWidget(button);
        auto *const note = new QLabel(QString::fromUtf8(use));
        note->setIndent(24);
        rows->addWidget(note);
        return button;
    };
    auto *const statement = add("RBtnJBD", "结报单和单户核对清册", "用于核对与确认手续费信息");
    auto *const application = add("RBtnSXF", "代扣代缴手续费申请表", "用于申请代扣代缴个人所得税手续费的办理");
    statement->setChecked(true);
    QObject::connect(dialog.AddButton("btnOk", QStringLiteral("确认")), &QAbstractButton::clicked, &dialog, [&] {
        if (hasApplied && application->isChecked())
            return ShowInfo(QStringLiteral("您的退付手续费核对已发起申请退库，不支持导出代扣代缴手续费申请表！"));
        dialog.accept();
    });
    QObject::connect(dialog.AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose),
                     &QAbstractButton::clicked, &dialog, &QDialog::reject);
    if (dialog.ShowModal() != mrOk)
        return false;
    kind = statement->isChecked() ? 0 : 1;
    return true;
}
