#include "NsrEditView.h"

#include "Public.h"
#include "RareCharacters.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVLabel.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/Patience.h"
#include "frame/PropertyText.h"
#include "frame/Waiting.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Deductions.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QApplication>
#include <QBoxLayout>
#include <QLabel>
#include <QScrollArea>

namespace {

constexpr QSize UsualSize(1060, 760);
const QString Close = QStringLiteral("关闭");
const QString ChooseEmployment = QStringLiteral("请选择[任职受雇从业类型]。");

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

} // namespace

QString ShowNsrEditView(INsrItem *person)
{
    return Guarded("ShowNsrEditView", nullptr, QString(), [&] {
        TfrmNsrEditView editor(GetTaxNsrManager()->GetQueryCondition()->SFWJR() == 1);
        return editor.Execute(person) ? editor.SavedId() : QString();
    });
}

TfrmNsrEditView::TfrmNsrEditView(bool foreign)
    : Tfrm_CustomedDlg(QStringLiteral("frmNsrEditView")), m_persons(GetTaxNsrManager()),
      m_form(new PersonForm(PersonColumns(foreign), foreign)), m_closed(new QLabel), m_scroller(new QScrollArea)
{
    setObjectName(QStringLiteral("frmNsrEditView"));
    setWindowTitle(foreign ? QStringLiteral("境外人员信息") : QStringLiteral("境内人员信息"));
    auto *const rareCharacters =
        new RareCharacters(Body(), static_cast<TKRVEdit *>(m_form->Control("XM")), m_form->RareCharacters());
    auto *const layout = new QVBoxLayout(Body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(rareCharacters->NewTipBar());
    m_closed->setObjectName(QStringLiteral("lblClosed"));
    m_closed->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, 0);
    m_closed->hide();
    layout->addWidget(m_closed);
    m_scroller->setWidgetResizable(true);
    m_scroller->setFrameShape(QFrame::NoFrame);
    m_scroller->setFocusPolicy(Qt::NoFocus);
    m_scroller->setWidget(m_form);
    layout->addWidget(m_scroller);
    SetBodySize(UsualSize);
    m_help.BindForm(QStringLiteral("RYXX"), m_form);

    m_save = AddButton("btnSave", QStringLiteral("保存"));
    connect(m_save, &QAbstractButton::clicked, this, &TfrmNsrEditView::Save);
    connect(AddButton("btnCancel", Close, TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this, &QWidget::close);
    connect(m_form, &PersonForm::Changed, this, [this] {
        Read();
        RecheckFaults();
    });
    for (QLineEdit *edit : m_form->findChildren<QLineEdit *>()) // typed, or chosen from a list
        connect(edit, &QLineEdit::textChanged, this, [this, edit] { RecheckFault(edit); });
    for (QComboBox *box : m_form->findChildren<QComboBox *>())
        connect(box, &QComboBox::currentIndexChanged, this, [this, box] { RecheckFault(box); });
    // A message or a list that opens leaves no field.
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *left, QWidget *entered) {
        if (left && entered && left->window() == this && entered->window() == this)
            Guarded("TfrmNsrEditView.onKRVEditExit", nullptr, 0, [&] { return CheckField(left), 0; });
    });
}

bool TfrmNsrEditView::Execute(INsrItem *person)
{
    m_stored = person;
    m_person = m_persons->NewNsrItem();
    if (person)
        m_person->AssignFrom(person);
    m_corrected = m_form->Show(*m_person, !person);
    m_form->ShowBankCardState(m_person->YHZH(), m_person->YHZH_YZZT());
    const bool isAwaiting = m_person->SBZT() == nssAwaitingFeedback;
    m_save->setEnabled(!isAwaiting);
    m_closed->setText(isAwaiting ? QStringLiteral("该人员待反馈，暂不能修改。请稍后再次点击【报送】。")
                                 : QStringLiteral("姓名已交税务局验证，不能直接修改。写错的，请通过【更多操作】的"
                                                  "【特殊情形处理】进行【信息更新】。"));
    m_closed->setVisible(!m_form->Control(QStringLiteral("XM"))->isEnabled());
    m_content = GetDialogContentText(this);
    m_status = m_form->Status();
    const std::vector<QWidget *> fields = m_form->Fields();
    QWidget *const number = m_form->Control(QStringLiteral("ZZHM"));
    const bool isChosen = !person && !m_form->Code("ZZLX").isEmpty(); // the kind of document
    if (isChosen || !fields.empty())
        GoTo(isChosen ? number : fields.front());
    return ShowModal() == mrOk;
}

bool TfrmNsrEditView::IsChanged() const
{
    return m_corrected || m_form->Status() != m_status || GetDialogContentText(this) != m_content;
}

void TfrmNsrEditView::reject()
{
    if (m_save->isEnabled() && IsChanged()) {
        const TLeaving leaving = AskBeforeLeaving();
        if (leaving == lvSave && !HasWrongDate(this) && DoSave())
            return accept();
        if (leaving != lvDiscard)
            return;
    }
    Tfrm_CustomedDlg::reject();
}

void TfrmNsrEditView::Read()
{
    m_form->Read(*m_person);
    // Of those whose card tells it: a stored person stays as he is until his number changes.
    const bool isOwed = m_person->XB() == -1 || m_person->CSNY() == PropertyText::ClearedDate;
    if (m_person->ZZLX() == GetZZLXCodeDict()->GetCode201() && (isOwed || !ChangedIdentity().isEmpty())) {
        m_person->DeriveFromProp(QStringLiteral("ZZHM"));
        m_form->ShowDerived(*m_person);
    }
    const QString content = GetDialogContentText(this);
    if (m_declared.done && content == m_declared.content)
        m_person->SetSBZT(m_declared.state);
    else // the tax authority isn't told of the status alone
        m_person->SetSBZT(m_stored && content == m_content && m_form->Status() != m_status ? m_stored->SBZT()
                                                                                           : nssToSubmit);
}

QString TfrmNsrEditView::SaveParameters() const
{
    return m_stored ? QStringLiteral("SAVETYPE=UPDATE;") : QStringLiteral("SAVETYPE=INSERT;");
}

QString TfrmNsrEditView::ChangedIdentity() const
{
    if (!m_stored || m_person->ZZHM() != m_stored->ZZHM())
        return QStringLiteral("COL_USERCHANGE=ZZHM;");
    return m_person->ZZLX() == m_stored->ZZLX() ? QString() : QStringLiteral("COL_USERCHANGE=ZZLX;");
}

// Somebody else who has the document already.
QString TfrmNsrEditView::OtherOwner() const
{
    const INsrItem *const owner = m_persons->FindNsrByCertificate(m_person->ZZLX(), m_person->ZZHM());
    if (!owner || (m_stored && owner->NSRID() == m_stored->NSRID()))
        return {};
    return QStringLiteral("人员 [证件类型:%1] [证件号码:%2]已存在。")
        .arg(GetZZLXCodeDict()->GetPersonNameByCode(m_person->ZZLX()), m_person->ZZHM());
}

QString TfrmNsrEditView::FaultOf(const QString &column)
{
    if (column == QLatin1String("RZSGLX") && m_form->Code("RZSGLX").isEmpty())
        return ChooseEmployment;
    QString question;
    if (m_person->VerifyByParams(question, QStringLiteral("VERIFY_PROP=%1;").arg(column) + ChangedIdentity()) == -1)
        return m_person->ErrorInfo()->GetMessage();
    return column == QLatin1String("ZZHM") ? OtherOwner() : QString();
}

void TfrmNsrEditView::CheckField(QWidget *control)
{
    const QString column = m_form->ColumnOf(control);
    if (column.isEmpty() || !control->isEnabled() || !m_save->isEnabled())
        return;
    Read();
    if (column == QLatin1String("YHZH")) {
        const bool isKnown = m_stored && m_stored->YHZH() == m_person->YHZH();
        m_form->ShowBankCardState(m_person->YHZH(), isKnown ? m_stored->YHZH_YZZT() : int(nvsNone));
    }
    dynamic_cast<TField &>(*control).SetCustomedHintText(FaultOf(column));
    RecheckFaults();
}

// What is wrong follows every key and choice, and goes with the one that puts it right.
void TfrmNsrEditView::RecheckFault(QWidget *control)
{
    auto *const field = dynamic_cast<TField *>(control);
    if (!field || !field->HasError())
        return;
    Read();
    field->SetCustomedHintText(FaultOf(m_form->ColumnOf(control)));
}

// A field may be wrong only as long as another one is as it was.
void TfrmNsrEditView::RecheckFaults()
{
    for (QWidget *control : m_form->Fields()) {
        if (auto &field = dynamic_cast<TField &>(*control); field.HasError())
            field.SetCustomedHintText(FaultOf(m_form->ColumnOf(control)));
    }
}

void TfrmNsrEditView::GoTo(QWidget *control)
{
    control->setFocus();
    if (isVisible())
        m_scroller->ensureWidgetVisible(control);
}

// Marks every wrong field and tells about the first.
bool TfrmNsrEditView::CheckAll()
{
    Read();
    QWidget *wrong = nullptr;
    for (QWidget *control : m_form->Fields()) {
        auto &field = dynamic_cast<TField &>(*control);
        field.SetCustomedHintText(FaultOf(m_form->ColumnOf(control)));
        if (!wrong && field.HasError())
            wrong = control;
    }
    const auto refuse = [&](const QString &message) {
        ShowInfo(message);
        if (wrong)
            GoTo(wrong);
        return false;
    };
    QString question;
    if (m_person->VerifyByParams(question, SaveParameters() + ChangedIdentity()) == -1)
        return refuse(m_person->ErrorInfo()->GetMessage());
    if (const QString owner = OtherOwner(); !owner.isEmpty())
        return refuse(QStringLiteral("保存失败，") + owner);
    if (wrong)
        return refuse(dynamic_cast<TField &>(*wrong).CustomedHintText());
    return m_persons->CheckSaveConfirm(m_person.Get(), question) || GlobalUIService()->Confirm(question);
}

bool TfrmNsrEditView::CheckBeforeSave()
{
    if (m_stored && m_stored->RZZT() == nvsFailed && m_person->XM() != m_stored->XM()
        && m_person->ZZHM() != m_stored->ZZHM()) {
        ShowInfo(QStringLiteral("姓名和证件号码只能修改其一，同时需要修改的请前往办税服务厅。"));
        return false;
    }
    const bool isNumbered = m_stored ? m_person->GH() != m_stored->GH() : !m_person->GH().isEmpty();
    const int answer =
        m_persons->CheckBeforeSave(m_person.Get(),
                                   SaveParameters() + ChangedIdentity()
                                       + (isNumbered ? QStringLiteral("EDITGH=1;") : QStringLiteral("EDITGH=0;")));
    const QString message = m_persons->GetErrorInfo()->GetMessage();
    if (answer == ITaxNsrManager::HasToAsk)
        return GlobalUIService()->Confirm(message);
    if (answer != 0)
        ShowInfo(message);
    return answer == 0 || answer == 1;
}

void TfrmNsrEditView::Save()
{
    if (HasWrongDate(this))
        return;
    if (!IsChanged())
        ShowInfo(QStringLiteral("当前未修改信息，无需保存。"));
    else if (DoSave())
        accept();
}

// Somebody whom the company has reported before, mostly one who has left, is taken over as the tax authority knows him:
// entered anew, he would seem to work here still. True when the form shows him now.
bool TfrmNsrEditView::TakeReported()
{
    Read();
    const QString document = m_person->ZZLX() + u'/' + m_person->ZZHM();
    QString question;
    if (m_stored || m_asked == document || GlobalKjywrInfo()->DJXH().isEmpty() || m_person->XM().isEmpty()
        || m_person->VerifyByParams(question, QStringLiteral("VERIFY_PROP=ZZHM;") + ChangedIdentity()) == -1
        || !OtherOwner().isEmpty())
        return false;
    const Ref<INsrItems> list = m_persons->NewNsrItems();
    const Ref<INsrItem> reported = m_persons->NewNsrItem();
    reported->AssignFrom(m_person.Get());
    list->AddNsrItem(reported.Get());
    constexpr int fromHere = 3;
    static Patience patience; // of who enters one after the other
    // Without an answer he is new, as far as anybody knows.
    const bool isAnswered = !patience.IsOver() && patience.Ask([&] {
        return m_persons->QueryNsrFromTaxBureau(fromHere, list.Get(), GlobalUIService()->GetProgressView()) == 0;
    });
    if (!isAnswered) {
        GoOnWithoutAnswer();
        return false;
    }
    m_asked = document;
    m_reported = nullptr;
    if (reported->GetValue(QStringLiteral("sfbmd")) != QLatin1String("Y")
        || !GlobalUIService()->Confirm(
            QStringLiteral("本单位已向税务局报送过%1%2。是否取回税务局的信息？")
                .arg(reported->XM(),
                     HasLeft(*reported) ? QStringLiteral("，离职日期为") + reported->LZRQ().toString(Qt::ISODate)
                                        : QString())))
        return false;
    m_reported = reported;
    m_person->AssignFrom(reported.Get());
    m_form->Show(*m_person, true);
    ShowInfo(QStringLiteral("已取回，请核对后保存。"));
    return true;
}

// A new employment has a first day of its own, from which its months count.
bool TfrmNsrEditView::AskSinceWhen()
{
    const Ref<INsrItem> known = m_stored ? m_stored : m_reported;
    if (!known)
        return true;
    Read();
    // A day of leaving alone changes no state: he may be changed otherwise.
    const bool isBack = m_person->NSRZT() == 0 && HasLeft(*known)
        && (known->NSRZT() != 0 || m_person->LZRQ() == PropertyText::ClearedDate);
    if (isBack)
        return AskReturn(*known);
    if (!m_stored)
        return true;
    const QDate before = m_stored->RZSGRQ();
    if (m_person->RZSGLX() == m_stored->RZSGLX() || before == PropertyText::ClearedDate
        || (m_person->RZSGRQ() != before && m_person->RZSGRQ() != PropertyText::ClearedDate))
        return true;
    const Ref<IRZSGCYLXCodeDict> kinds = GetRZSGCYLXCodeDict();
    const auto name = [&](const INsrItem &person) { return kinds->GetNameByCode(QString::number(person.RZSGLX())); };
    bool isCorrection = false;
    if (!AskNewDay(QStringLiteral("任职受雇从业类型由【%1】改为【%2】。从某日起改变的，请填写该日期，之前的月份仍按"
                                  "【%1】申报；原来选错的，保留原日期。")
                       .arg(name(*m_stored), name(*m_person)),
                   QStringLiteral("保留原日期"), isCorrection))
        return false;
    if (isCorrection)
        static_cast<TKRVDateEdit *>(m_form->Control(QStringLiteral("RZSGRQ")))->SetDate(before);
    return true;
}

bool TfrmNsrEditView::AskReturn(const INsrItem &known)
{
    const QDate left = known.LZRQ(), now = m_person->LZRQ();
    if (now != left && now != PropertyText::ClearedDate) // it is corrected
        return true;
    bool hasNeverLeft = false;
    if (m_person->RZSGRQ() <= left
        && !AskNewDay(QStringLiteral("%1已于%2离职。重新入职的，请填写重新入职的日期，离职期间不累计减除费用；从未离职"
                                     "的，将清空离职日期。")
                          .arg(known.XM(), left.toString(Qt::ISODate)),
                      QStringLiteral("从未离职"), hasNeverLeft))
        return false;
    if (now == left)
        static_cast<TKRVDateEdit *>(m_form->Control(QStringLiteral("LZRQ")))->SetDate(PropertyText::ClearedDate);
    return true;
}

// False when the user wants to enter a day or goes back to the form.
bool TfrmNsrEditView::AskNewDay(const QString &question, const QString &otherwise, bool &isOther)
{
    constexpr int enterDay = 1, keep = 2;
    const int answer = GlobalUIService()->ShowButtons(QStringLiteral("提示消息"), question,
                                                      QStringLiteral("填写日期;%1;取消").arg(otherwise));
    isOther = answer == keep;
    if (answer == enterDay) {
        QWidget *const hired = m_form->Control(QStringLiteral("RZSGRQ"));
        static_cast<TKRVDateEdit *>(hired)->SetDate(PropertyText::ClearedDate);
        GoTo(hired);
    }
    return isOther;
}

bool TfrmNsrEditView::NeedsDeclaring() const
{
    const bool isCorrected = m_stored && m_stored->RZZT() == nvsFailed
        && (m_person->XM() != m_stored->XM() || m_person->ZZHM() != m_stored->ZZHM());
    return isCorrected
        && !(m_declared.done && m_declared.name == m_person->XM() && m_declared.number == m_person->ZZHM());
}

bool TfrmNsrEditView::DeclareNsr()
{
    const Ref<INsrItems> list = m_persons->NewNsrItems();
    list->AddNsrItem(m_person.Get());
    const int result = ReportPersons(list.Get(), QStringLiteral("IsSingleNsr=1;"));
    ShowErrorInfoResult(QStringLiteral("人员信息报送结果"), m_persons->GetErrorInfo(), QStringLiteral("保存;关闭"));
    if (result != 0)
        return false;
    m_declared = {m_person->XM(), m_person->ZZHM(), GetDialogContentText(this), m_person->SBZT(), true};
    return true;
}

QStringList TfrmNsrEditView::IdentityChanges() const
{
    if (!m_declared.done)
        return {};
    const QString person =
        QStringLiteral("纳税人：【%1】（%2-%3）")
            .arg(m_stored->XM(), GetZZLXCodeDict()->GetPersonNameByCode(m_stored->ZZLX()), m_stored->ZZHM());
    QStringList changes;
    if (m_person->XM() != m_stored->XM())
        changes << person + QStringLiteral("的姓名改为【%1】").arg(m_person->XM());
    if (m_person->ZZHM() != m_stored->ZZHM())
        changes << person + QStringLiteral("的证件号码改为【%1】").arg(m_person->ZZHM());
    return changes;
}

bool TfrmNsrEditView::DoSave()
{
    return Succeeds("TfrmNsrEditView.DoSave", [&] {
        if (TakeReported() || !AskSinceWhen() || !CheckAll() || !CheckBeforeSave()
            || (NeedsDeclaring() && !DeclareNsr()))
            return false;
        // The register changes the stored person itself.
        const QStringList changes = IdentityChanges();
        const bool hasNewArchive =
            m_stored && !m_stored->ZRRDZDAH().isEmpty() && m_stored->ZRRDZDAH() != m_person->ZRRDZDAH();
        const Ref<INsrItems> list = m_persons->NewNsrItems();
        list->AddNsrItem(m_person.Get());
        const bool isSaved = m_persons->SaveNsrItems(list.Get(), SaveParameters(), nullptr) == 0;
        IErrorInfo *const answer = m_persons->GetErrorInfo();
        if (isSaved && hasNewArchive) {
            QString note = QStringLiteral("请下载更新或重新采集报送该人员的专项附加扣除信息。");
            if (GlobalKjywrInfo()->FBMSBBABZ() == 1)
                note += QStringLiteral("且若该人员在其他部门也有采集，请通知其他部门同步变更该人员信息。");
            answer->SetMessage(answer->GetMessage() + note);
        }
        ShowErrorInfoResult({}, answer, Close);
        if (!isSaved)
            return false;
        for (const QString &change : changes)
            GetGlobalVars()->WriteDKDJLog(change);
        return true;
    });
}
