/*
 * Lets a company answer two kinds of tax tasks, one with lines about its corrections, the other
 * with pictures as proof. ShowTask runs both in a fixed order: Query loads the task and decides
 * whether it can be answered, Build creates the fields from it, and then the dialog is shown. The
 * shared base holds the task, the list of persons, the buttons and the rules for closing; the two
 * dialogs supply the reason for locking, the question on closing and the sending. What the user
 * enters goes back into the same task object before it is sent.
 */
#include "Dialogs.h"
#include "MessageDialog.h"
#include "ProofPanel.h"
#include "controls/grid/EditLink.h"
#include "controls/style/Look.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/DKDJCompanyManager.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/messages/IQysdshcInfo.h"

#include <QPlainTextEdit>
#include <QTreeView>

namespace {

// States of a task as rwzt returns them. Finished locks both dialogs; InWork is the one state in
// which the lines can be edited.
const QString Finished = QStringLiteral("32"), InWork = QStringLiteral("15");

// Dates that mean none.
QString DateText(const QString &date)
{
    // A text such as 1899-12-30, the zero of Delphi's dates, becomes empty, while 2023-05-31 stays
    // as it is.
    return date.startsWith(u"1899-12") || date.startsWith(u"0100-01") ? QString() : date;
}

// What the verification of a company's own income tax and the inquiry after it have in common: the task, and the
// persons whose appeals were right.
class TTaskDialog : public TMessageDialog {
public:
    // False when there is nothing to show.
    bool Query(const char *type, const QString &details, qint64 id)
    {
        INoticeManager *const manager = GetNoticeManager();
        if (manager->QueryQysdshcInfo(QLatin1StringView(type), details, id, m_task, ProgressWindow()) != 0) {
            ShowFailure({}, QStringLiteral("获取任务详情失败，请稍后重试。"));
            return false;
        }
        const QString note = NoteOf(*m_task);
        // A note means that the task can only be read. Build takes this flag for its fields and
        // AddButtons for the submit button, so Query must come first.
        m_isEditable = note.isEmpty();
        if (!m_isEditable) {
            // The task is still shown after the note, so the result is true. The notice is marked
            // as read here because no answer can follow.
            ShowInfo(note);
            (void)manager->MarkCurrentNoticeRead();
        }
        return true;
    }
    // Called once after Query, as it reads m_task. It can't be part of the base constructor, where
    // the derived class doesn't exist yet.
    virtual void Build(const QString &content) = 0;

    void reject() override
    {
        // Asks only while an answer could still be lost: not after sending, and not when the task
        // is locked.
        if (!m_isSent && m_isEditable && !MayClose())
            return;
        TMessageDialog::reject();
    }

protected:
    explicit TTaskDialog(const char *moduleCode) : TMessageDialog(moduleCode) { }

    virtual QString NoteOf(const IQysdshcInfo &task) const = 0; // why nothing can be answered
    virtual bool MayClose() = 0; // asks when something would be lost

    static QString Indented(const QString &content)
    {
        const QString space(8, u' ');
        // Line breaks arrive as the literal text #13#10. A#13#10B becomes two lines, each set in
        // by eight spaces.
        return space + ContentOf(content).trimmed().replace(QStringLiteral("#13#10"), u'\n' + space);
    }

    void AddPersons()
    {
        constexpr int height = 170;
        QWidget *const area = AddArea("pnlPersons", "异议申诉属实人员名单");
        TVSTGridViewer *const grid = AddGrid(area, "vstInfo", height);
        grid->SetColumns({TextColumn("序号", 60), TextColumn("税款所属期", 100), TextColumn("所得项目", 120),
                          TextColumn("姓名", 90), TextColumn("证件类型", 110), TextColumn("证件号码", 180),
                          TextColumn("国籍（地区）", 110), TextColumn("收入额", 100, "", Qt::AlignRight),
                          TextColumn("申诉日期", 110)});
        grid->SetAutoSizeColumn(2, 100);
        grid->OnGetText = [](const TVSTCell &cell) {
            const auto *const person = As<IYyssRyxxItem>(cell.Row);
            // The order must be that of the columns above, because the column number picks the
            // text. The period is cut to its month, so 2023-05-01 shows as 2023-05, and an empty
            // amount shows as 0.00.
            const QString texts[] = {QString::number(cell.Index.row() + 1),
                                     person->skssqq().left(7),
                                     person->sdxm(),
                                     person->xm(),
                                     person->sfzjlx(),
                                     person->sfzjhm(),
                                     person->gj(),
                                     person->sre().isEmpty() ? QStringLiteral("0.00") : person->sre(),
                                     person->ssclrq()};
            return texts[cell.Column];
        };
        grid->SetRows(m_task->ydxxList());
    }

    void AddButtons(const char *operation)
    {
        m_save = AddButton("btnSave", QStringLiteral("提交"));
        m_save->setEnabled(m_isEditable);
        // The button is off while Submit runs, so that a second click can't send the answer twice,
        // and on again for another try. The operation is kept as a plain pointer, so callers must
        // pass a literal.
        connect(m_save, &QAbstractButton::clicked, this, [this, operation] {
            m_save->setEnabled(false);
            Handle(operation, [this] { Submit(); });
            m_save->setEnabled(true);
        });
        auto *const close = AddButton("btnClose", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose);
        // Closing a dialog's window ends in reject, so the question about unsent data is asked
        // here too.
        connect(close, &QAbstractButton::clicked, this, &QWidget::close);
    }
    // Checks the input, asks the user, and hands the result of saving to Sent. Returning early
    // leaves the dialog open with its input.
    virtual void Submit() = 0;
    void Sent(ResultCode result)
    {
        if (result != 0)
            return ShowFailure(QStringLiteral("提交反馈失败，原因："), QStringLiteral("系统异常，请稍后再试。"));
        // Must be set before close, or reject would ask about data that has just been sent.
        m_isSent = true;
        ShowInfo(QStringLiteral("提交反馈成功。"));
        close();
    }

    // Filled by Query, and sent as the answer by Submit.
    Ref<IQysdshcInfo> m_task = GetNoticeManager()->NewQysdshcInfo();
    TKRVSpeedButton *m_save = nullptr;
    bool m_isEditable = true;

private:
    bool m_isSent = false;
};

// How the company has corrected its income tax, line by line.
class TFrmQysdshcView final : public TTaskDialog {
public:
    TFrmQysdshcView() : TTaskDialog("FrmQysdshcView") { }

    void Build(const QString &content) override
    {
        constexpr int height = 200;
        AddText(AddArea("pnlSM", ""), Indented(content))->setObjectName(QStringLiteral("lbSM"));
        AddPersons();
        m_grid = AddGrid(AddArea("pnlEdit", "企业所得税整改情况说明"), "VSTEdit", height);
        const auto editable = [](const char *caption, int width, const char *property,
                                 Qt::Alignment alignment = Qt::AlignLeft) {
            TVSTColumn column = TextColumn(caption, width, property, alignment);
            column.Editable = true;
            return column;
        };
        TVSTColumn action = TextColumn("操作", 120);
        action.Links = true;
        action.Visible = m_isEditable;
        // The order must match the enum Column, by which CellText, NewEditor and Store tell the
        // columns apart. Store also needs the property names given here.
        m_grid->SetColumns({editable("申报表所属期起", 130, "SKSSQQ"), editable("申报表所属期止", 130, "SKSSQZ"),
                            editable("申报/更正申报日期", 160, "SBRQ"),
                            editable("调减成本/费用金额（元）", 190, "JE", Qt::AlignRight),
                            editable("其他情况说明", 150, "QTQKSM"), action});
        m_grid->SetAutoSizeColumn(4, 150);
        m_grid->SetEditable(m_isEditable);
        m_grid->OnGetText = [](const TVSTCell &cell) { return CellText(cell); };
        m_grid->OnCreateEditor = [this](const TVSTCell &cell) { return NewEditor(cell.Column); };
        m_grid->OnNewText = [this](const TVSTCell &cell, const QString &text) { return Store(cell, text); };
        m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &word) {
            // The two words are those CellText returns for the action column; anything but 新增
            // deletes the row.
            if (word == u"新增")
                DoAddItem();
            else
                DoDeleteItem(cell.Row);
        };
        // An editable list starts with a line to fill in, as the link for adding one is itself
        // part of a line.
        if (m_isEditable && Lines()->GetCount() == 0)
            DoAddItem();
        m_grid->SetRows(Lines());
        m_grid->Main()->setFocus();
        AddButtons("TFrmQysdshcView.btnSaveClick");
    }

protected:
    QString NoteOf(const IQysdshcInfo &task) const override
    {
        // Compared as text, which works while both sides are written year first in the same form.
        // With the time added, 2024-03-31 09:00:00 is still before the end of 2024-03-31; without
        // it the longer text would count as later.
        QString deadline = task.bjqx();
        if (deadline.size() == 10) // the day counts as well
            deadline += QStringLiteral(" 23:59:59");
        if (!deadline.isEmpty() && GetDKDJCompanyManager()->CurrentDateTime() > deadline)
            return QStringLiteral("已超过限期反馈日期，不能通过系统提交反馈，如有疑问，请联系主管税务机关。");
        if (task.rwzt() == Finished)
            return QStringLiteral("风险任务已办结，无需提交反馈。");
        return task.rwzt() == InWork ? QString()
                                     : QStringLiteral("当前渠道已不支持提交反馈，如有疑问，请联系主管税务机关。");
    }
    bool MayClose() override
    {
        // Ends the editing first, so that HasData sees the text still in the editor. If it can't
        // be ended, the dialog stays open.
        return m_grid->EndEdit() && (!HasData() || Confirm(QStringLiteral("存在已填写的数据，是否确认关闭？")));
    }
    void Submit() override
    {
        if (!m_grid->EndEdit())
            return;
        // Store looks at one changed property at a time, so the lines are checked again here
        // before the user is asked.
        if (m_task->CheckQysdsZgqkItem() != 0)
            return ShowInfo(m_task->GetErrorInfo()->GetMessage());
        if (Confirm(QStringLiteral("整改说明提交后将无法修改，请确认是否提交？")))
            Sent(GetNoticeManager()->SaveQysdshcInfo(m_task.Get(), ProgressWindow()));
    }

private:
    enum Column { FirstMonth, LastMonth, Declared, Amount, Explanation, Action };

    // The lines belong to the task itself, so what Store changes is sent without being copied
    // back.
    IQysdsZgqkItems *Lines() const { return m_task->cgqkList(); }

    static QString CellText(const TVSTCell &cell)
    {
        const auto *const line = As<IQysdsZgqkItem>(cell.Row);
        switch (cell.Column) {
        case FirstMonth:
            return DateText(line->SKSSQQ()).left(7);
        case LastMonth:
            return DateText(line->SKSSQZ()).left(7);
        case Declared:
            return DateText(line->SBRQ());
        case Amount:
            return line->JE().ToText();
        case Explanation:
            return line->QTQKSM();
        default:
            return QStringLiteral("新增  删除");
        }
    }

    std::unique_ptr<TVSTEditLink> NewEditor(int column) const
    {
        // One editor for each column before Action, in the order of the enum. Action isn't
        // editable and has no entry.
        static constexpr TVSTEditorType types[] = {etMonthStart, etMonthStart, etDate, etAmount, etText};
        auto link = std::make_unique<TPropertyEditLink>(types[column]);
        // Only the first month is bound to the year of the task. toInt returns 0 for an empty or
        // unreadable year, and then any date can be chosen.
        if (column == FirstMonth)
            link->OnSelectDate = [year = m_task->ssnd().toInt()](const QDate &date) {
                return year == 0 || date.year() == year;
            };
        return link;
    }

    // A copy takes the new value first: what isn't acceptable leaves the line as it was.
    bool Store(const TVSTCell &cell, const QString &text)
    {
        const QString property = m_grid->Columns.GetItem(cell.Column)->PropName;
        const bool isMonth = cell.Column == FirstMonth || cell.Column == LastMonth;
        const bool isDate = isMonth || cell.Column == Declared;
        if (isDate && !text.isEmpty() && !QDate::fromString(text, Qt::ISODate).isValid()) {
            ShowInfo(QStringLiteral("%1不是有效的时间。").arg(text));
            // The user has been told and the line is unchanged. The result is true here as well as
            // after a stored value.
            return true;
        }
        const Ref<IQysdsZgqkItem> changed = GetNoticeManager()->NewQysdsZgqkItem();
        changed->AssignFrom(cell.Row);
        // A month keeps seven characters and a day ten: 2023-05-01 is stored as 2023-05 for a
        // month and in full for the date of declaration.
        changed->SetPropValueByName(property, isDate ? DateText(text).left(isMonth ? 7 : 10) : text);
        QString params;
        GetBaseFuncs()->SetValue(params, QStringLiteral("VERIFY_PROP"), property);
        if (changed->Verify(params) != 0)
            ShowInfo(changed->GetErrorInfo()->GetMessage());
        else
            cell.Row->AssignFrom(changed.Get());
        return true;
    }

    void DoAddItem()
    {
        const Ref<IQysdsZgqkItem> line = GetNoticeManager()->NewQysdsZgqkItem();
        // With 2023 as the year of the task a new line begins with 2023-01.
        if (!m_task->ssnd().isEmpty())
            line->SetSKSSQQ(m_task->ssnd() + QStringLiteral("-01"));
        Lines()->Add(line.Get());
        m_grid->SetRows(Lines());
        m_grid->Select(line.Get());
    }

    void DoDeleteItem(IBusinessObject *row)
    {
        // Looks for the very object of the clicked row, since only its position can be deleted,
        // and stops at once because the positions have shifted by then.
        for (int index = 0; index < Lines()->GetCount(); ++index) {
            if (Lines()->Get(index) != row)
                continue;
            Lines()->Delete(index);
            break;
        }
        // Deleting the last line puts a new one in its place, so there is still a row with the
        // link for adding.
        if (Lines()->GetCount() == 0)
            DoAddItem();
        m_grid->SetRows(Lines());
    }

    bool HasData() const
    {
        // No line means no data and several lines mean data; a single one may be the line
        // DoAddItem put there, so its fields decide.
        if (Lines()->GetCount() != 1)
            return Lines()->GetCount() > 1;
        const IQysdsZgqkItem *const line = Lines()->GetItem(0);
        // The first month is left out on purpose: DoAddItem may have filled it in, so it doesn't
        // show that the user entered something.
        return line->JE() > Money() || !line->QTQKSM().trimmed().isEmpty() || !line->SBRQ().trimmed().isEmpty()
            || !line->SKSSQZ().trimmed().isEmpty();
    }

    TVSTGridViewer *m_grid = nullptr;
};

// Proofs for what was corrected.
class TFrmQysdshcXsxzView final : public TTaskDialog {
public:
    TFrmQysdshcXsxzView() : TTaskDialog("FrmQysdshcXsxzView") { }

    void Build(const QString &content) override
    {
        constexpr int memoHeight = 80;
        QWidget *const task = AddArea("pnlTask", "");
        TFieldLines lines(LayoutOf(task), 2);
        lines.AddFact("edtrwdh", "任务单号", m_task->rwdh());
        lines.AddFact("edtbjqx", "任务办结期限", m_task->bjqx());
        lines.AddFact("edtrwfs", "任务方式", m_task->rwfs());
        lines.AddFact("edtzgswry", "主管税务人员", m_task->zgswry());
        auto *const memo = new QPlainTextEdit(Indented(content));
        memo->setObjectName(QStringLiteral("mmoXxnr"));
        memo->setReadOnly(true);
        memo->setTabChangesFocus(true);
        memo->setFixedHeight(memoHeight);
        LayoutOf(task)->addWidget(memo);
        AddPersons();
        QWidget *const area = AddArea("pnlZmcl", "上传证明材料");
        m_proofs = new TProofPanel(QStringLiteral("请上传证明材料："));
        m_proofs->AskFor(m_task->xsczmcl());
        LayoutOf(area)->addWidget(m_proofs);
        QList<TProof> proofs;
        for (int index = 0; index < m_task->ysczmcl()->GetCount(); ++index) {
            const IZmclItem *const file = m_task->ysczmcl()->GetItem(index);
            // Files that are not new came with the task and can't be removed. Submit writes the
            // same flag back as IsNew.
            proofs << TProof{file->fileName(), file->fileBytes(), file->IsNew()};
        }
        m_proofs->SetProofs(proofs);
        m_proofs->SetEditable(m_isEditable);
        m_remark = TFieldLines(LayoutOf(area), 1).Add(QStringLiteral("edtBz"), "备注");
        m_remark->setText(m_task->bz());
        m_remark->setEnabled(m_isEditable);
        m_proofs->setFocus();
        AddButtons("TFrmQysdshcXsxzView.btnSaveClick");
    }

protected:
    QString NoteOf(const IQysdshcInfo &task) const override
    {
        // Unlike the other dialog, this one is locked by the finished state alone; the deadline is
        // just shown.
        return task.rwzt() == Finished ? QStringLiteral("风险任务已办结，无需提交反馈。") : QString();
    }
    bool MayClose() override
    {
        return !m_proofs->HasNewProofs() || Confirm(QStringLiteral("存在已上传的证明材料，是否确认关闭？"));
    }
    void Submit() override
    {
        // Counts the files sent earlier too, so a task that has some can be submitted without a
        // new one.
        if (m_proofs->Proofs().isEmpty())
            return ShowInfo(QStringLiteral("请上传证明材料。"));
        if (!Confirm(QStringLiteral("是否确认提交证明材料？")))
            return;
        m_task->Setbz(m_remark->text().trimmed());
        // The list is built anew from the panel. Files the user removed disappear, and a second
        // try after a failure doesn't add the others twice.
        m_task->ysczmcl()->Clear();
        for (const TProof &proof : m_proofs->Proofs()) {
            const Ref<IZmclItem> file = GetNoticeManager()->NewZmclItem();
            file->SetfileName(proof.fileName);
            file->SetfileBytes(proof.fileBytes);
            file->SetIsNew(proof.canDel);
            m_task->ysczmcl()->Add(file.Get());
        }
        Sent(GetNoticeManager()->SaveQysdshcXsxzInfo(m_task.Get(), ProgressWindow()));
    }

private:
    TProofPanel *m_proofs = nullptr;
    TKRVEdit *m_remark = nullptr;
};

template <class Dialog>
void ShowTask(const char *type, const QString &caption, const QString &sendTime, const QString &details,
              const QString &content, qint64 id)
{
    constexpr int width = 1040;
    Handle("ShowQysdshcView", [&] {
        Dialog dialog;
        // When the task can't be loaded, Query has already said so, and the dialog is dropped
        // without being shown.
        if (!dialog.Query(type, details, id))
            return;
        dialog.Build(content);
        dialog.SetHead(caption, sendTime);
        dialog.Show(width);
    });
}

} // namespace

void ShowQysdshcView(const QString &caption, const QString &sendTime, const QString &details, const QString &content,
                     qint64 id)
{
    ShowTask<TFrmQysdshcView>("QYSDSHC", caption, sendTime, details, content, id);
}

void ShowQysdshcXsxzView(const QString &caption, const QString &sendTime, const QString &details,
                         const QString &content, qint64 id)
{
    ShowTask<TFrmQysdshcXsxzView>("QYSDSXSXZ", caption, sendTime, details, content, id);
}
