/*
 * Shows an appeal in a modal window and sends the company's answer to it. TAppealDialog holds the
 * common path: FillIn copies m_dispute into the fields and rows, SetEditable opens or locks them,
 * and Submit checks the input, writes it back into m_dispute and calls Save. The two derived
 * dialogs decide how the appeal is loaded, when it can still be answered and what goes along with
 * the answer. ShowAppeal calls OpenAppeal first and shows the window only when that returns true.
 */
#include "Dialogs.h"
#include "MessageDialog.h"
#include "ProofPanel.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/grid/EditLink.h"
#include "controls/style/Look.h"
#include "frame/Dates.h"
#include "frame/Items.h"
#include "frame/services/AuthorityDate.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/messages/IDispute.h"

#include <QJsonDocument>
#include <QRegularExpression>

#include <algorithm>
#include <span>

namespace {

const QString Open = QStringLiteral("20"), Closed = QStringLiteral("60"), Withdrawn = QStringLiteral("80");
// Values of sssxDm. Income brings up the grid of incomes; every other value brings up the yes/no
// choice, which Check demands only for Employment.
const QString Income = QStringLiteral("10"), Employment = QStringLiteral("30");
// Shown for a czbz that is neither Y nor N, and offered in the list so that a choice can be taken
// back.
const QString Undecided = QStringLiteral("－请选择－");
const QString LeaveFirst = QStringLiteral("请先通过人员信息采集菜单，为该人员填写离职日期并报送成功后，再予以提交。");

// An income that a person says he never got.
class TDisputeRow final : public TBusinessObject {
public:
    // Takes each writable property from the JSON member of the same name. Numbers and booleans
    // become text, and a missing member becomes an empty string.
    explicit TDisputeRow(const QJsonObject &detail)
    {
        for (int index = 0; index < Properties().Count(); ++index) {
            const PropertyInfo &property = Properties().At(index);
            if (property.Writable())
                SetPropValueByInfo(property, detail[property.name].toVariant().toString());
        }
        // A JSON boolean arrives here as the text "true" or "false" and is turned into Y or N, the
        // only two values that IsDecided accepts. Anything else stays as it is and counts as
        // undecided.
        czbz = czbz == u"true" ? QStringLiteral("Y") : czbz == u"false" ? QStringLiteral("N") : czbz;
    }

    const PropertyTable &Properties() const override
    {
        using T = TDisputeRow;
        // The names must match the JSON members that the constructor reads and the property names
        // of the grid columns in BuildGrid.
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&T::ssmxxh>("ssmxxh")
                                      .Field<&T::sdxmMc>("sdxmMc")
                                      .Field<&T::skssq>("skssq")
                                      .Field<&T::sre>("sre")
                                      .Field<&T::sbrq>("sbrq")
                                      .Field<&T::czbz>("czbz");
        return table;
    }
    // Writes just these six members, all as strings; further members of the line that was read are
    // not carried over.
    QJsonObject ToJson() const
    {
        return {{"ssmxxh", ssmxxh}, {"sdxmMc", sdxmMc}, {"skssq", skssq}, {"sre", sre}, {"sbrq", sbrq}, {"czbz", czbz}};
    }
    bool IsDecided() const { return czbz == u"Y" || czbz == u"N"; }

    QString ssmxxh, sdxmMc, skssq, sre, sbrq, czbz;
};

// The property name does double duty: it names the property of the dispute, and with "edt" in
// front it is the object name by which Edit finds the field.
struct AppealField {
    const char *property;
    const char *caption;
    bool isWide = false;
};
constexpr AppealField AppealFields[] = {
    {"zyssxh", "申诉编号"},          {"sslxMc", "申诉类型"},        {"xqfkrq", "限期反馈日期"}, {"ssrXm", "申诉人"},
    {"ssrSfzjlxMc", "身份证件类型"}, {"ssrSfzjhm", "身份证件号码"}, {"ssrq", "申诉日期"},       {"lzrq", "离职日期"},
    {"bcsm", "补充说明", true},
};
constexpr AppealField AnswerFields[] = {
    {"fksm", "反馈说明", true}, {"fkrxm", "反馈人"}, {"fkrlxdh", "反馈人联系电话"}, {"fkrq", "反馈时间"}};

QString JsonText(const QJsonArray &array)
{
    return QString::fromUtf8(QJsonDocument(array).toJson(QJsonDocument::Compact));
}

// Text that is empty, broken or no JSON array gives an empty array, so callers need no check of
// their own.
QJsonArray ArrayIn(const QString &text)
{
    return QJsonDocument::fromJson(text.toUtf8()).array();
}

// An appeal with the company's answer to it: about incomes, line by line, or about the employment itself.
class TAppealDialog : public TMessageDialog {
public:
    // Loads the appeal and fills the window. False means that there is nothing to show.
    virtual bool OpenAppeal(const QString &details, qint64 id) = 0;

protected:
    explicit TAppealDialog(const char *moduleCode);

    virtual ResultCode Save() = 0;
    // Only the length counts here; TFrmDisputeInfo replaces this with a stricter form.
    virtual bool IsPhone(const QString &number) const { return number.size() == 11; }
    // An override that returns false has to tell the user why, since Check then stops without a
    // message.
    virtual bool CheckProofs() { return true; }
    // Becomes the new ssmxlb for an Employment appeal. TfrmYyssFxView keeps this empty result and
    // carries its answer in CzclJg instead.
    virtual QString EmploymentDetails() const { return {}; }
    virtual void TakeMore() { } // of what was entered

    bool IsAboutIncome() const { return m_dispute->sssxDm() == Income; }
    bool IsOver() const { return IsPastDeadline(m_dispute->xqfkrq()); }
    // Null when the window has no such field, as for the answer fields until AddAnswerArea has
    // run.
    TKRVEdit *Edit(const char *property) const
    {
        return Body()->findChild<TKRVEdit *>(QStringLiteral("edt") + QLatin1StringView(property));
    }
    void FillIn();
    void SetEditable(bool editable);
    void reject() override; // asks first when an answer was typed

    Ref<IDispute> m_dispute = GetNoticeManager()->NewDispute();
    const Ref<TItems> m_rows = MakeRef<TItems>();
    QWidget *m_explanation, *m_appeal, *m_details, *m_check;
    TKRVRadioButton *m_yes, *m_no;
    QWidget *m_answer = nullptr;
    TKRVSpeedButton *m_save;
    QString m_failure; // in front of the reason

    // Called by the derived constructors and not by the one here, so that TfrmYyssFxView can add
    // its proofs before the answer.
    void AddAnswerArea();

private:
    // FillIn puts nothing but TDisputeRow objects into m_rows, so the cast holds for every index
    // below GetCount().
    TDisputeRow *Row(int index) const { return dynamic_cast<TDisputeRow *>(m_rows->Get(index)); }
    void BuildGrid();
    // Always returns false, so that Check can show the message, move the focus and leave in one
    // statement.
    bool Refuse(const QString &message, QWidget *field = nullptr);
    bool Check(QString &details);
    bool HasLeft() const; // in the register, and reported so
    bool ConfirmLeaving();
    void Submit();

    TVSTGridViewer *m_grid;
    bool m_isEditable = false;
};

TAppealDialog::TAppealDialog(const char *moduleCode) : TMessageDialog(moduleCode)
{
    m_explanation = AddArea("pnlSM", "");
    AddText(m_explanation,
            QStringLiteral("您单位被申诉个人所得税扣缴申报任职受雇信息有误，请自行核实处理，并于限期反馈日前将核实结果"
                           "反馈给主管税务机关。逾期仍未反馈的，税务机关将就该申诉事项实施调查。"));
    m_appeal = AddArea("pssTop", "申诉信息");
    TFieldLines lines(LayoutOf(m_appeal), 3);
    for (const AppealField &field : AppealFields)
        lines.Add(QStringLiteral("edt") + QLatin1StringView(field.property), field.caption, field.isWide);
    // An identity number can have 18 characters, so the field gets the width of 18 zeros and three
    // gaps as a margin.
    TKRVEdit *const number = Edit("ssrSfzjhm"); // is read to its last digit
    number->setMinimumWidth(number->fontMetrics().horizontalAdvance(QString(18, u'0')) + 3 * Look::Gap);
    m_details = AddArea("pssCent", "申诉明细");
    m_grid = AddGrid(m_details, "vstInfo", 170);
    m_check = AddArea("pssBot2", "自查");
    auto *const line = new QHBoxLayout;
    LayoutOf(m_check)->addLayout(line);
    line->addWidget(new QLabel(QStringLiteral("处理结果：")));
    const auto addChoice = [&](const char *name, const char *caption) {
        auto *const choice = new TKRVRadioButton;
        choice->setObjectName(QLatin1StringView(name));
        choice->setText(QString::fromUtf8(caption));
        line->addWidget(choice);
        return choice;
    };
    m_yes = addChoice("rYes", "申诉不属实，该申诉人现在本单位任职。");
    m_no = addChoice("rNo", "申诉属实，已做离职处理。");
    // Listens to clicked and not to toggled, because setChecked in OpenAppeal would otherwise
    // raise this hint while the window is being filled. It is only an early hint; Submit asks
    // HasLeft again.
    connect(m_no, &QAbstractButton::clicked, this, [this] { // before the rest is typed
        Handle("TFrmDisputeInfo.rNoClick", [this] {
            if (m_dispute->sssxDm() == Employment && !HasLeft())
                ShowInfo(LeaveFirst);
        });
    });
    line->addStretch();
    m_save = AddButton("btnSave", QStringLiteral("提交"));
    connect(m_save, &QAbstractButton::clicked, this,
            [this] { Handle("TFrmDisputeInfo.SaveDispute", [this] { Submit(); }); });
    auto *const close = AddButton("btnClose", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose);
    connect(close, &QAbstractButton::clicked, this, &QWidget::close);
    // Needs m_grid, which is created further up with its area.
    BuildGrid();
}

void TAppealDialog::AddAnswerArea()
{
    m_answer = AddArea("pssBot", "反馈信息");
    TFieldLines lines(LayoutOf(m_answer), 3);
    for (const AppealField &field : AnswerFields)
        lines.Add(QStringLiteral("edt") + QLatin1StringView(field.property), field.caption, field.isWide);
    // The date is never typed; Submit fills it from the dispute after a successful save.
    Edit("fkrq")->setReadOnly(true);
}

void TAppealDialog::BuildGrid()
{
    TVSTColumn exists = TextColumn("是否存在该笔收入", 148, "czbz");
    exists.Editable = true;
    // OnGetText below goes by position: column 0 is the running number and column 5 the choice.
    // Moving a column means changing those numbers too.
    m_grid->SetColumns({TextColumn("序号", 60), TextColumn("所得项目", 168, "sdxmMc"),
                        TextColumn("税款所属期", 130, "skssq"), TextColumn("收入额", 100, "sre", Qt::AlignRight),
                        TextColumn("申报日期", 120, "sbrq"), exists});
    m_grid->SetAutoSizeColumn(1, 120);
    const auto shown = [](const TDisputeRow &row) {
        return row.czbz == u"Y" ? QStringLiteral("是") : row.czbz == u"N" ? QStringLiteral("否") : Undecided;
    };
    // The first row has index 0 and shows 1. Column 5 shows the words for czbz instead of the
    // stored letter.
    m_grid->OnGetText = [this, shown](const TVSTCell &cell) {
        if (cell.Column == 0)
            return QString::number(cell.Index.row() + 1);
        const auto &row = dynamic_cast<const TDisputeRow &>(*cell.Row);
        return cell.Column == 5 ? shown(row) : m_grid->PropertyText(cell);
    };
    m_grid->OnCreateEditor = [shown](const TVSTCell &) {
        auto link = std::make_unique<TPropertyEditLink>(etList);
        // The three entries must be the same texts that shown returns, or the current value would
        // not be found in the list.
        link->OnComboPopup = [shown](TKRVComboBox &list, const TVSTCell &cell) {
            list.SetItems(Undecided + QStringLiteral("\r\n是\r\n否"));
            list.setCurrentText(shown(dynamic_cast<const TDisputeRow &>(*cell.Row)));
        };
        return link;
    };
    // The reverse of shown: 是 is stored as Y and 否 as N. The text of Undecided is stored
    // unchanged, which IsDecided refuses and shown displays as Undecided again.
    m_grid->OnNewText = [](const TVSTCell &cell, const QString &text) {
        dynamic_cast<TDisputeRow &>(*cell.Row).czbz = text == u"是" ? QStringLiteral("Y")
            : text == u"否"                                         ? QStringLiteral("N")
                                                                    : text;
        return true;
    };
}

void TAppealDialog::FillIn()
{
    const auto value = [this](const AppealField &field) {
        return m_dispute->GetPropValueByName(QLatin1StringView(field.property));
    };
    // What the appeal already states is locked, while an empty field can be filled in and goes
    // back with the answer in Submit.
    for (const AppealField &field : AppealFields) {
        TKRVEdit *const edit = Edit(field.property);
        edit->setText(value(field));
        // A long text would otherwise show its end instead of its beginning.
        edit->setCursorPosition(0);
        edit->setReadOnly(!edit->text().isEmpty());
    }
    // The leaving date stays locked even when empty; it has to come from the personnel register,
    // as HasLeft expects.
    Edit("lzrq")->setReadOnly(true);
    for (const AppealField &field : AnswerFields)
        Edit(field.property)->setText(value(field));
    // Emptied first, so that filling the window again doesn't double the lines.
    m_rows->Clear();
    for (const QJsonValue &detail : ArrayIn(m_dispute->ssmxlb()))
        m_rows->Add(MakeRef<TDisputeRow>(detail.toObject()).Get());
    m_grid->SetRows(m_rows.Get());
    // The grid and the choice exclude each other: an appeal about income is answered line by line,
    // any other by one of the two radio buttons.
    m_details->setVisible(IsAboutIncome());
    m_check->setVisible(!IsAboutIncome());
    m_explanation->setVisible(!IsAboutIncome());
}

// Runs after FillIn and only ever tightens its read-only marks: calling it with true later would
// not make a field writable that was locked before.
void TAppealDialog::SetEditable(bool editable)
{
    m_isEditable = editable;
    m_save->setEnabled(editable);
    m_check->setEnabled(editable);
    m_grid->SetEditable(editable);
    // One long text in each group stays enabled but read-only in a locked window, so that it can
    // still be scrolled and copied. With editable false, bcsm and fksm are readable and all the
    // other fields are disabled.
    const auto enable = [&](std::span<const AppealField> fields, const char *readable) {
        for (const AppealField &field : fields) {
            const bool isReadable = QLatin1StringView(field.property) == readable;
            Edit(field.property)->setEnabled(editable || isReadable);
            if (isReadable && !editable)
                Edit(field.property)->setReadOnly(true);
        }
    };
    enable(AppealFields, "bcsm");
    enable(AnswerFields, "fksm");
    if (editable)
        Edit("fksm")->setFocus();
}

// Asks only while the answer can still be sent and one of the answer fields was modified; a choice
// in the grid or of a radio button alone doesn't count. After a successful Submit the save button
// is off, so the window closes without a question.
void TAppealDialog::reject()
{
    constexpr int close = 2;
    const auto isTyped = [this](const AppealField &field) {
        const TKRVEdit *const edit = Edit(field.property); // some have no answer
        return edit && edit->isModified();
    };
    if (!m_save->isEnabled() || std::ranges::none_of(AnswerFields, isTyped)
        || GlobalUIService()->ShowButtons(QStringLiteral("提示消息"),
                                          QStringLiteral("尚未提交，关闭后已填写的内容将丢失，是否关闭？"),
                                          QStringLiteral("取消;;关闭"))
            == close)
        TMessageDialog::reject();
}

bool TAppealDialog::Refuse(const QString &message, QWidget *field)
{
    ShowInfo(message);
    if (field)
        field->setFocus();
    return false;
}

// Stops at the first thing that is missing and has told the user by then. The details are written
// only after everything in front of them has passed, and stay empty for an appeal that is neither
// Income nor Employment.
bool TAppealDialog::Check(QString &details)
{
    QString message;
    const QString name = Edit("fkrxm")->text().trimmed(), phone = Edit("fkrlxdh")->text().trimmed();
    if (Edit("fksm")->text().trimmed().isEmpty())
        return Refuse(QStringLiteral("请输入反馈说明"), Edit("fksm"));
    if (name.isEmpty())
        return Refuse(QStringLiteral("请输入反馈人"), Edit("fkrxm"));
    // A result other than 0 means refused, with the reason in message.
    if (GetTaxNsrManager()->CheckContactName(name, message) != 0)
        return Refuse(message, Edit("fkrxm"));
    if (phone.isEmpty())
        return Refuse(QStringLiteral("请输入反馈人联系电话"), Edit("fkrlxdh"));
    if (!IsPhone(phone))
        return Refuse(QStringLiteral("请填写反馈人联系电话正确的11位手机号码"), Edit("fkrlxdh"));
    if (!CheckProofs())
        return false;
    if (IsAboutIncome()) {
        QJsonArray rows;
        // The first undecided line is selected and gets the focus. With three lines of which the
        // second is undecided, nothing is sent and line two stands selected.
        for (int index = 0; index < m_rows->GetCount(); ++index) {
            if (!Row(index)->IsDecided()) {
                m_grid->Select(Row(index));
                return Refuse(QStringLiteral("请选择是否存在该笔收入"), m_grid->Main());
            }
            rows << Row(index)->ToJson();
        }
        details = JsonText(rows);
    } else if (m_dispute->sssxDm() == Employment) {
        // FillIn leaves both buttons unchecked when the appeal brings no earlier answer, so one
        // has to be chosen here.
        if (!m_yes->isChecked() && !m_no->isChecked())
            return Refuse(QStringLiteral("请选择目前是否在职"), m_yes);
        details = EmploymentDetails();
    }
    return true;
}

bool TAppealDialog::HasLeft() const
{
    // The appeal has only the name of the certificate type, while the register is searched by its
    // code.
    const QString type = GetZZLXCodeDict()->GetCodeByName(Edit("ssrSfzjlxMc")->text().trimmed());
    const INsrItem *const person = GetTaxNsrManager()->FindNsrByCertificate(type, Edit("ssrSfzjhm")->text().trimmed());
    // Somebody who is not in the register counts as having left. Somebody who is there needs both
    // a leaving date and the submitted state; a date that was entered but not reported is not
    // enough.
    return !person || (person->SBZT() == nssSubmitted && HasDate(person->LZRQ()));
}

bool TAppealDialog::ConfirmLeaving()
{
    // Confirmation is asked for even here, because HasLeft is also true for a person that the
    // register doesn't know.
    if (HasLeft())
        return Confirm(QStringLiteral("请确认已通过人员信息采集菜单，为该人员填写了离职日期并报送成功。"));
    ShowInfo(LeaveFirst);
    return false;
}

void TAppealDialog::Submit()
{
    // An open cell editor is ended first, so that Check sees the last choice. If it can't be
    // ended, nothing is sent.
    if (!m_save->isEnabled() || !m_grid->EndEdit())
        return;
    // Off before the checks, since the message boxes and the sending could let a second click
    // through and send the answer twice.
    m_save->setEnabled(false);
    bool isSent = false;
    // Runs on every way out, exceptions included. The button comes back after a refusal or failure
    // and stays off once the answer was sent.
    const auto enableAgain = qScopeGuard([&] { m_save->setEnabled(!isSent); });
    QString details;
    if (!Check(details))
        return;
    if (m_dispute->sssxDm() == Employment && m_no->isChecked() && !ConfirmLeaving())
        return;
    for (const auto fields : {std::span<const AppealField>(AppealFields), std::span<const AppealField>(AnswerFields)}) {
        for (const AppealField &field : fields) {
            // The number identifies the appeal and is never written back. Comparing with a
            // QByteArray compares the characters; two bare pointers would only compare addresses.
            if (field.property != QByteArray("zyssxh"))
                m_dispute->SetPropValueByName(QLatin1StringView(field.property),
                                              Edit(field.property)->text().trimmed());
        }
    }
    // Has to come after Check, because EmploymentDetails still reads the former list to build the
    // new one.
    m_dispute->Setssmxlb(details);
    TakeMore();
    if (Save() != 0)
        return ShowFailure(m_failure + QStringLiteral("，原因："), m_failure + QStringLiteral("，请稍后重试。"));
    isSent = true;
    // Fetched again because the dispute may have got its date during the save.
    Edit("fkrq")->setText(m_dispute->fkrq());
    ShowInfo(QStringLiteral("提交反馈成功。"));
    Body()->window()->findChild<QWidget *>(QStringLiteral("btnClose"))->setFocus();
}

// An appeal that a person has made against the company.
class TFrmDisputeInfo final : public TAppealDialog {
public:
    TFrmDisputeInfo() : TAppealDialog("FrmDisputeInfo")
    {
        m_failure = QStringLiteral("提交申诉争议反馈失败");
        AddAnswerArea();
    }

    bool OpenAppeal(const QString &details, qint64 id) override
    {
        if (GetNoticeManager()->OpenDispute(details, m_dispute, id) != 0) {
            LogMessage(QStringLiteral("[TFrmDisputeInfo.OpenDispute]加载申诉争议失败"));
            return false;
        }
        // Checked before FillIn, as a withdrawn appeal is not shown at all.
        if (m_dispute->ssztDm() == Withdrawn) {
            ShowInfo(QStringLiteral("该异议申诉消息已撤销，无需处理。"));
            return false;
        }
        FillIn();
        // What the database has was typed here, and may never have arrived.
        const bool isAnswered = m_dispute->DataOrigin() == 1 && !m_dispute->fkrxm().isEmpty();
        // Sffk stops the answer as well, but unlike a local answer or a missed deadline it doesn't
        // lead to the notice being marked read below.
        const bool isOpen = m_dispute->ssztDm() == Open && !m_dispute->Sffk();
        SetEditable(isOpen && !isAnswered && !IsOver());
        // Nothing more can be done about these, so the notice is marked read. The result is
        // ignored because the window can be shown either way.
        if (isOpen && (isAnswered || IsOver()))
            (void)GetNoticeManager()->MarkCurrentNoticeRead();
        // An empty list gives an undefined value and so an empty string, which leaves both buttons
        // unchecked.
        const QString czbz = ArrayIn(m_dispute->ssmxlb()).at(0)["czbz"].toVariant().toString();
        m_yes->setChecked(czbz == u"true" || czbz == u"Y");
        m_no->setChecked(czbz == u"false" || czbz == u"N");
        // Appears before the window does, since ShowAppeal shows that only after this method has
        // returned.
        if (isOpen && IsOver())
            ShowInfo(QStringLiteral("已超过限期反馈日期，不能通过系统提交反馈，如有疑问，请联系主管税务机关。"));
        return true;
    }

protected:
    ResultCode Save() override { return GetNoticeManager()->SaveDispute(m_dispute); }
    bool IsPhone(const QString &number) const override
    {
        // A 1, then 3, 5, 7, 8 or 9, then nine more digits, which makes 11. A number that begins
        // with 12 is refused despite its right length.
        static const QRegularExpression form(QStringLiteral("^1[35789]\\d{9}$"));
        return form.match(number).hasMatch();
    }
    // The appeal's one line, or else the appeal itself.
    QString EmploymentDetails() const override
    {
        QJsonArray lines = ArrayIn(m_dispute->ssmxlb());
        // Without lines, the answer yes gives a single line with the appeal's zyssxh as ssmxxh and
        // Y as czbz. With lines, only czbz of the first one is replaced and the rest go back
        // unchanged.
        QJsonObject line = lines.isEmpty() ? QJsonObject{{"ssmxxh", m_dispute->zyssxh()}} : lines[0].toObject();
        line["czbz"] = m_yes->isChecked() ? "Y" : "N";
        if (lines.isEmpty())
            lines << line;
        else
            lines[0] = line;
        return JsonText(lines);
    }
};

// More that the tax authority wants to hear about an appeal.
class TfrmYyssFxView final : public TAppealDialog {
public:
    TfrmYyssFxView() : TAppealDialog("frmYyssFxView")
    {
        m_failure = QStringLiteral("提交异议申诉反馈失败");
        m_proofArea = AddArea("pnlZmcl", "证明材料");
        m_proofs = new TProofPanel(QStringLiteral("请上传证明材料：《劳动合同》、花名册或其他相关证明材料"));
        LayoutOf(m_proofArea)->addWidget(m_proofs);
        m_proofArea->hide();
        AddAnswerArea();
        // Here toggled is right, because Choose sets the button from code and the proofs have to
        // appear then too. They show only for the answer yes to an appeal that is not about
        // income.
        connect(m_yes, &QAbstractButton::toggled, this,
                [this](bool checked) { ShowArea(m_proofArea, checked && !IsAboutIncome()); });
    }

    bool OpenAppeal(const QString &details, qint64 id) override
    {
        INoticeManager *const manager = GetNoticeManager();
        if (manager->OpenDispute_fx(details, m_dispute, id, ProgressWindow()) != 0) {
            ShowFailure({}, QStringLiteral("获取异议申诉详情失败，请稍后重试。"));
            return false;
        }
        const QString state = m_dispute->ssztDm();
        if (state == Withdrawn) {
            ShowInfo(QStringLiteral("该异议申诉消息已撤销，无需处理。"));
            // With the id -1 the appeal was opened from an inquiry, so no notice may be marked
            // read for it.
            if (id != -1)
                (void)manager->MarkCurrentNoticeRead();
            return false;
        }
        FillIn();
        m_proofs->SetText(m_dispute->Zmcllb());
        // Comes after the dispute is loaded, since the handler of m_yes asks IsAboutIncome.
        Choose();
        // Viewing alone needs no explanation, so the id -1 suppresses the note; the window is
        // locked all the same.
        const QString note = id == -1 ? QString() : NoteOf(state);
        SetEditable(id != -1 && note.isEmpty());
        m_proofs->SetEditable(id != -1 && note.isEmpty());
        if (!note.isEmpty()) {
            ShowInfo(note);
            (void)manager->MarkCurrentNoticeRead();
        }
        return true;
    }

protected:
    ResultCode Save() override
    {
        const ResultCode result = GetNoticeManager()->SaveDispute_fx(m_dispute, ProgressWindow());
        // Only after a successful save; after a failed one the proofs have still to be sent.
        if (result == 0)
            m_proofs->MarkSent();
        return result;
    }
    bool CheckProofs() override
    {
        // Proofs are demanded only from a company that says the person works there.
        if (IsAboutIncome() || !m_yes->isChecked() || !m_proofs->Proofs().isEmpty())
            return true;
        ShowInfo(QStringLiteral("证明材料不能为空。"));
        return false;
    }
    void TakeMore() override
    {
        // Called by Submit between Check and Save, so the proofs have passed CheckProofs by now.
        m_dispute->SetZmcllb(m_proofs->Text());
        // Y only for the answer yes to an appeal that is not about income. An income appeal always
        // gets N here; its real answer stands in the lines.
        m_dispute->SetCzclJg(!IsAboutIncome() && m_yes->isChecked() ? QStringLiteral("Y") : QStringLiteral("N"));
    }

private:
    // Why nothing can be answered; empty when it can.
    QString NoteOf(const QString &state) const
    {
        // The first reason that fits wins: a closed appeal past its deadline is reported as
        // closed, not as late. A name in fkrxm is taken as a sign that an answer was already sent.
        if (state == Closed)
            return QStringLiteral("该异议申诉税务机关已处理并已反馈给纳税人，无需再反馈。");
        if (state != Open)
            return QStringLiteral("该异议申诉消息目前暂无法通过该渠道处理，请联系主管税务机关。");
        if (IsOver())
            return QStringLiteral("已超过限期反馈日期，不能通过系统提交反馈，如有疑问，请联系主管税务机关。");
        return m_dispute->fkrxm().isEmpty() ? QString() : QStringLiteral("该异议申诉消息已提交成功，无需再反馈。");
    }
    void Choose()
    {
        const QJsonArray lines = ArrayIn(m_dispute->ssmxlb());
        const bool exists = std::ranges::any_of(lines, [](const QJsonValue &line) {
            const QString czbz = line["czbz"].toVariant().toString();
            return czbz == u"true" || czbz == u"Y";
        });
        // With lines, one that exists is enough for yes, and none means no. Without lines CzclJg
        // decides, and if that is neither Y nor N both buttons stay unchecked.
        m_yes->setChecked(lines.isEmpty() ? m_dispute->CzclJg() == u"Y" : exists);
        m_no->setChecked(lines.isEmpty() ? m_dispute->CzclJg() == u"N" : !exists);
    }

    QWidget *m_proofArea;
    TProofPanel *m_proofs;
};

template <class Dialog>
void ShowAppeal(const char *operation, const QString &caption, const QString &sendTime, const QString &details,
                qint64 id)
{
    constexpr int width = 960;
    Handle(operation, [&] {
        Dialog dialog;
        if (!dialog.OpenAppeal(details, id))
            return;
        dialog.SetHead(caption, sendTime);
        dialog.Show(width);
    });
}

} // namespace

void ShowDisputeInfo(const QString &caption, const QString &sendTime, const QString &details, qint64 id)
{
    ShowAppeal<TFrmDisputeInfo>("ShowDisputeInfo", caption, sendTime, details, id);
}

void ShowYyssFxView(const QString &caption, const QString &sendTime, const QString &details, qint64 id)
{
    ShowAppeal<TfrmYyssFxView>("ShowYyssFxView", caption, sendTime, details, id);
}
