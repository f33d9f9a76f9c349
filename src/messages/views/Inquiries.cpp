/*
 * Shows an inquiry of the tax authority with its appeals in a grid, and lets the user send proofs
 * for each appeal in a second window. TfrmXsxzView loads the task, builds its grid from it and
 * opens a row through ShowXsxzMxView. That fetches the proofs when needed, runs TfrmXsxzMxView and
 * reports whether something was sent. Both windows work on the same detail object, so what one
 * stores the other shows.
 */
#include "Dialogs.h"
#include "MessageDialog.h"
#include "ProofPanel.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/messages/IXsxzItem.h"

#include <QJsonDocument>
#include <QPlainTextEdit>
#include <QTreeView>

namespace {

// One appeal of the inquiry, with the proofs for it.
class TfrmXsxzMxView final : public TMessageDialog {
public:
    explicit TfrmXsxzMxView(IXsxzMxItem *detail) : TMessageDialog("frmXsxzMxView"), m_detail(detail)
    {
        setWindowTitle(QStringLiteral("【%1】异议申诉证明材料提供").arg(detail->ssrXm()));
        QWidget *const area = AddArea("pnlZmcl", "证明材料");
        m_proofs = new TProofPanel(QStringLiteral("请上传证明材料："));
        m_proofs->AskFor(detail->xsczmcl());
        m_proofs->SetText(detail->zmclList());
        LayoutOf(area)->addWidget(m_proofs);
        m_remark = TFieldLines(m_layout, 1).Add(QStringLiteral("edtBz"), "备注");
        m_remark->setText(detail->bz());
        m_save = AddButton("btnSave", QStringLiteral("提交"));
        connect(m_save, &QAbstractButton::clicked, this,
                [this] { Handle("TfrmXsxzMxView.btnSaveClick", [this] { Submit(); }); });
        // Details with this sssxDm get no button for the original appeal.
        if (detail->sssxDm() != u"40") {
            auto *const original = AddButton("btnYyss", QStringLiteral("查看原异议申诉"), TKRVSpeedButton::mbkClose);
            connect(original, &QAbstractButton::clicked, this, [this] { ShowAppeal(); });
        }
        auto *const close = AddButton("btnClose", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose);
        connect(close, &QAbstractButton::clicked, this, &QWidget::close);
        // Proofs and remark can be changed only while the detail carries the code for not
        // eliminated; otherwise the window is for reading.
        const bool isOpen = detail->fxsfxc() == GetXSXZFXXCLXCodeDict()->GetNotEliminatedCode();
        m_proofs->SetEditable(isOpen);
        m_remark->setReadOnly(!isOpen);
        m_save->setEnabled(isOpen);
        m_proofs->setFocus();
    }

    bool IsSent() const { return m_isSent; }

    void reject() override
    {
        if (!m_proofs->HasNewProofs() || Confirm(QStringLiteral("存在已上传的证明材料，是否确认关闭？")))
            TMessageDialog::reject();
    }

private:
    void ShowAppeal()
    {
        // The original appeal is found by these two members, and the id -1 opens it for viewing
        // only.
        const QJsonObject details{{"fxmxxh", m_detail->fxmxxh()}, {"pcxh", m_detail->pcxh()}};
        ShowYyssFxView(QStringLiteral("来自【%1】的申诉").arg(m_detail->ssrXm()), m_detail->ssrq(),
                       QString::fromUtf8(QJsonDocument(details).toJson(QJsonDocument::Compact)), -1);
    }

    void Submit()
    {
        // Off before the checks and the sending, so that a second click can't send twice. The
        // guard turns it on again on every way out except after success.
        m_save->setEnabled(false);
        bool isSent = false;
        const auto enableAgain = qScopeGuard([&] { m_save->setEnabled(!isSent); });
        if (m_proofs->Proofs().isEmpty())
            return ShowInfo(QStringLiteral("请上传证明材料。"));
        // The detail belongs to the inquiry too. If the sending fails the former list is put back,
        // or ShowXsxzMxView would take the unsent proofs for known ones the next time.
        const QString former = m_detail->zmclList();
        m_detail->SetzmclList(m_proofs->Text());
        m_detail->Setbz(m_remark->text().trimmed());
        if (GetNoticeManager()->SaveXsxzxq(m_detail, ProgressWindow()) != 0) {
            m_detail->SetzmclList(former);
            return ShowFailure(QStringLiteral("提交线上询证反馈失败，原因："),
                               QStringLiteral("提交线上询证反馈失败，请稍后重试。"));
        }
        // The local flag keeps the button off; the member lasts until the window has closed and
        // tells ShowXsxzMxView the outcome.
        isSent = m_isSent = true;
        m_proofs->MarkSent();
        ShowInfo(QStringLiteral("提交反馈成功。"));
        findChild<QWidget *>(QStringLiteral("btnClose"))->setFocus();
    }

    Ref<IXsxzMxItem> m_detail;
    TProofPanel *m_proofs;
    TKRVEdit *m_remark;
    TKRVSpeedButton *m_save;
    bool m_isSent = false;
};

// An inquiry of the tax authority with the appeals that it is about.
class TfrmXsxzView final : public TMessageDialog {
public:
    explicit TfrmXsxzView(bool firstRead) : TMessageDialog("frmXsxzView"), m_firstRead(firstRead) { }

    bool OpenInquiry(const QString &details, qint64 id)
    {
        INoticeManager *const manager = GetNoticeManager();
        if (manager->OpenXsxzxq(details, m_task, id, ProgressWindow()) != 0) {
            ShowFailure({}, QStringLiteral("获取线上询证详情失败，请稍后重试。"));
            return false;
        }
        // A finished task is still shown, so this returns true; only the user is told, and the
        // notice no longer waits for an answer.
        if (m_task->rwzt() == u"32") {
            ShowInfo(QStringLiteral("风险任务已办结，无需提交反馈。"));
            (void)manager->MarkCurrentNoticeRead();
        }
        return true;
    }

    // Needs the task that OpenInquiry has loaded, because the facts and the rows are read from it
    // right here.
    void Build(const QString &content)
    {
        constexpr int memoHeight = 90, gridHeight = 220;
        QWidget *const area = AddArea("pnlTask", "");
        TFieldLines lines(LayoutOf(area), 2);
        lines.AddFact("edtrwdh", "任务单号", m_task->rwdh());
        lines.AddFact("edtrwbjqx", "任务办结期限", m_task->rwbjqx());
        lines.AddFact("edtfxzt", "风险主题", m_task->fxzt());
        lines.AddFact("edtzgswry", "主管税务人员", m_task->zgswry());
        AddText(area, QStringLiteral("请在任务办结期限内如实提供证明材料以便税务机关核实。"));
        AddText(area, QStringLiteral("消息内容"));
        auto *const memo = new QPlainTextEdit(ContentOf(content));
        memo->setObjectName(QStringLiteral("mmoXxnr"));
        memo->setReadOnly(true);
        memo->setTabChangesFocus(true);
        memo->setFixedHeight(memoHeight);
        LayoutOf(area)->addWidget(memo);
        m_grid = AddGrid(AddArea("pnlDetails", ""), "vstInfo", gridHeight);
        TVSTColumn action = TextColumn("操作", 90);
        action.Links = true;
        m_grid->SetColumns({TextColumn("申诉编号", 130, "zyssxh"), TextColumn("申诉人姓名", 100, "ssrXm"),
                            TextColumn("申诉人证件号码", 175, "ssrSfzjhm"), TextColumn("申诉事项", 100, "sssxMc"),
                            TextColumn("申诉类型", 150, "sslxMc"), TextColumn("申诉日期", 105, "ssrq"),
                            TextColumn("已提供证明材料数量", 150), action});
        m_grid->SetAutoSizeColumn(4, 120);
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            // Columns 6 and 7 have no property behind them: one is counted, the other is a fixed
            // link text. Both numbers follow the order in SetColumns.
            if (cell.Column == 7)
                return QStringLiteral("查看详情");
            if (cell.Column != 6)
                return m_grid->PropertyText(cell);
            const auto *const detail = As<IXsxzMxItem>(cell.Row);
            // Before an answer the count comes from ysczmcl, afterwards from the list just sent.
            // With two proofs there and three in the sent list, the cell changes from 2 to 3.
            // Empty text counts as 0.
            const QString sent = m_answered.contains(detail) ? detail->zmclList() : detail->ysczmcl();
            return QString::number(QJsonDocument::fromJson(sent.toUtf8()).array().size());
        };
        // Serves the link and the double click alike. A row is remembered as answered only if
        // something was sent, so closing the window without sending leaves its count alone.
        const auto open = [this](const TVSTCell &cell) {
            if (ShowXsxzMxView(As<IXsxzMxItem>(cell.Row)))
                m_answered.insert(As<IXsxzMxItem>(cell.Row));
            m_grid->Refresh();
        };
        m_grid->OnLinkClick = [open](const TVSTCell &cell, const QString &) { open(cell); };
        m_grid->OnDblClick = open;
        m_grid->SetRows(m_task->xsxzmxList());
        m_grid->Select(m_grid->Row(0));
        m_grid->Main()->setFocus();
        connect(AddButton("btnClose", QStringLiteral("确定")), &QAbstractButton::clicked, this, [this] { Finish(); });
    }

private:
    void Finish()
    {
        const QString question =
            QStringLiteral("请确认证明材料是否已全部上传完毕？若已上传完毕将从待处理事项中移除，后续可通过【消息中心】"
                           "的【查看历史】进行查看。");
        // Asked only at the first reading, since afterwards the message leaves the pending ones.
        // Any answer but the first button keeps the window open.
        if (m_firstRead
            && GlobalUIService()->ShowButtons(QStringLiteral("提示"), question, QStringLiteral("已上传;未上传;")) != 1)
            return;
        // A failure is reported but doesn't hold the window open.
        if (GetNoticeManager()->MarkCurrentNoticeRead() != 0)
            ShowFailure({}, QStringLiteral("设置为已读失败。"));
        close();
    }

    const bool m_firstRead;
    QSet<const IXsxzMxItem *> m_answered; // here, so that the task doesn't know it yet
    Ref<IXsxzItem> m_task = GetNoticeManager()->NewXsxzItem();
    TVSTGridViewer *m_grid = nullptr;
};

} // namespace

void ShowXsxzView(const QString &caption, const QString &sendTime, const QString &details, const QString &content,
                  qint64 id, bool firstRead)
{
    constexpr int width = 1060;
    Handle("ShowXsxzView", [&] {
        TfrmXsxzView dialog(firstRead);
        // The order matters: Build reads the task that OpenInquiry loads, and the window is shown
        // last.
        if (!dialog.OpenInquiry(details, id))
            return;
        dialog.Build(content);
        dialog.SetHead(caption, sendTime);
        dialog.Show(width);
    });
}

bool ShowXsxzMxView(IXsxzMxItem *detail)
{
    constexpr int width = 860;
    bool isSent = false;
    Handle("ShowXsxzMxView", [&] {
        Ref<IXsxzMxItem> item = detail;
        // A list that is already there may hold proofs sent in this session, and fetching again
        // could replace them.
        const bool isKnown = !item->zmclList().isEmpty(); // with what was added since
        // Fetched only if the list is empty and ysczmcl says that there are proofs. Without any,
        // the window opens with an empty list; after a failed download it doesn't open at all.
        if (!isKnown && !item->ysczmcl().isEmpty() && GetNoticeManager()->DownLoadZmcl(item, ProgressWindow()) != 0)
            return ShowFailure({}, QStringLiteral("获取证明材料失败，请稍后重试。"));
        TfrmXsxzMxView dialog(detail);
        if (detail->fxsfxc() != GetXSXZFXXCLXCodeDict()->GetNotEliminatedCode())
            ShowInfo(QStringLiteral("风险已消除，无需提交反馈。"));
        dialog.Show(width);
        // Can be read only now, because Show returns when the window has closed. On the earlier
        // ways out the result stays false.
        isSent = dialog.IsSent();
    });
    return isSent;
}
