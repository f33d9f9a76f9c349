/*
 * Asks which property of the selected persons is to change, and to what, and checks the answer
 * against those persons. Choosing a property, and then a status, shows the fields that belong to
 * it and hides the others. Confirm starts a new m_change and passes it to one of the Take methods,
 * which fill it and return false to keep the dialog open. The persons are read here but not
 * changed: AskNsrChange returns the answer, and its caller applies it.
 */
#include "NsrPlxg.h"

#include "Public.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/PropertyText.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/globals/IUserConfig.h"

#include <QGridLayout>
#include <QLabel>

namespace {

const QDate NoDate = PropertyText::ClearedDate;

class TfrmNsrPlxg final : public Tfrm_CustomedDlg {
public:
    TfrmNsrPlxg(IColumnInfos *columns, const INsrItems *persons);

    // Of use only after the dialog was accepted; before that it may hold a half-filled or refused
    // answer.
    const TNsrChange &Change() const { return m_change; }

private:
    template <class Control>
    Control *Add(const char *name, QLabel *caption);
    // Empty as long as nothing is chosen, which ChooseProperty and Confirm rely on.
    QString Property() const { return m_properties->currentData().toString(); }
    bool IsStatus() const { return Property() == QLatin1String("NSRZT"); }
    bool IsDate() const { return Property() == QLatin1String("RZSGRQ") || Property() == QLatin1String("LZRQ"); }

    void ChooseProperty();
    void ChooseStatus();
    bool HasNormalPerson() const;
    int CountLeft() const;
    void ShowNoTipMessage(const QString &key, const QString &text);

    void Confirm();
    bool TakeNumber();
    bool TakeDate();
    bool TakeStatus();
    bool TakeReturn();
    bool TakeCode();
    bool Refuse(const QString &message, QWidget *control);
    template <class Fault>
    bool CheckDates(Fault &&isWrong, const char *rule, QWidget *control);

    // Borrowed from the caller, and has to outlive the dialog.
    const INsrItems *m_persons;
    TNsrChange m_change;
    QGridLayout *m_grid;
    TKRVComboBox *m_properties;
    QLabel *m_caption = new QLabel;
    QLabel *m_numberCaption = new QLabel(QStringLiteral("顺序号"));
    QLabel *m_leftCaption = new QLabel(QStringLiteral("离职日期"));
    QLabel *m_hiredCaption = new QLabel(QStringLiteral("重新入职日期"));
    QLabel *m_note;
    TKRVEdit *m_front;
    TKRVEdit *m_number;
    // Serves status, XL and KHYH in turn; ChooseProperty changes its entries.
    TKRVComboBox *m_codes;
    // The new value when the property itself is a date. The two below belong to a change of
    // status.
    TKRVDateEdit *m_date;
    TKRVDateEdit *m_left;
    TKRVDateEdit *m_hired;
    TKRVCheckBox *m_clearLeft;
};

TfrmNsrPlxg::TfrmNsrPlxg(IColumnInfos *columns, const INsrItems *persons)
    : Tfrm_CustomedDlg(QStringLiteral("frmNsrPlxg")), m_persons(persons), m_grid(new QGridLayout(Body()))
{
    setWindowTitle(QStringLiteral("人员批量修改"));
    m_grid->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    m_grid->setHorizontalSpacing(2 * Look::Gap);
    m_grid->setVerticalSpacing(12);
    m_grid->setColumnStretch(1, 1);
    auto *const count = new QLabel(QStringLiteral("已选择人数      %1人").arg(persons->GetCount()));
    count->setObjectName(QStringLiteral("lblSelectNsr"));
    m_grid->addWidget(count, 0, 0, 1, 2);
    m_properties = Add<TKRVComboBox>("cbxEditProp", new QLabel(QStringLiteral("待修改属性")));
    for (const char *property : {"GH", "NSRZT", "RZSGRQ", "LZRQ", "XL", "KHYH"}) {
        // A property without a caption in the given columns isn't offered.
        const QString caption = columns->CaptionOfPropName(QLatin1String(property));
        if (!caption.isEmpty())
            m_properties->addItem(caption, QLatin1String(property));
    }
    // Nothing is preset, so the user has to choose knowingly what will change for everybody
    // selected.
    m_properties->setCurrentIndex(-1);

    m_codes = Add<TKRVComboBox>("cbxProp", m_caption);
    m_front = Add<TKRVEdit>("edtProp", nullptr);
    m_date = Add<TKRVDateEdit>("dtpEdtProp", nullptr);
    m_number = Add<TKRVEdit>("edtProp2", m_numberCaption);
    // Ten digits fit into the 64-bit number that TakeNumber converts to, so length alone can't
    // make the conversion fail.
    m_number->setMaxLength(10);
    m_left = Add<TKRVDateEdit>("dtpEdtLZRQ", m_leftCaption);
    m_clearLeft = Add<TKRVCheckBox>("chkClearLZRQ", nullptr);
    m_clearLeft->setText(QStringLiteral("同时清空离职日期"));
    m_hired = Add<TKRVDateEdit>("dtpEdtRZSGRQ", m_hiredCaption);
    m_note = new QLabel(QStringLiteral("如上分别输入RD，0001，则从RD0001开始给所选人员自动生成工号！"));
    m_note->setObjectName(QStringLiteral("lblNote"));
    m_note->setWordWrap(true);
    m_grid->addWidget(m_note, m_grid->rowCount(), 0, 1, 2);
    m_grid->setRowStretch(m_grid->rowCount(), 1);
    SetBodySize({420, 260});
    // Called by hand, as the signal is connected further down; it hides the fields that don't
    // apply yet.
    ChooseProperty();

    connect(m_properties, &QComboBox::currentIndexChanged, this,
            [this] { Guarded("TfrmNsrPlxg.cbxEditPropChange", nullptr, 0, [this] { return ChooseProperty(), 0; }); });
    // The activated signal comes from the user's choice alone, so filling the box in
    // ChooseProperty doesn't set it off.
    connect(m_codes, &QComboBox::activated, this, [this] {
        if (IsStatus())
            ChooseStatus();
    });
    connect(AddButton("btnOK", QStringLiteral("修改")), &QAbstractButton::clicked, this, &TfrmNsrPlxg::Confirm);
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
}

// Below the others; without a caption of its own it takes the place of the one before.
template <class Control>
Control *TfrmNsrPlxg::Add(const char *name, QLabel *caption)
{
    auto *const control = new Control;
    control->setObjectName(QLatin1String(name));
    // rowCount() is the first free row. With rows 0 and 1 taken it is 2: cbxProp with its caption
    // opens row 2, then edtProp and dtpEdtProp, having none, go to 3 - 1 = 2 as well. Controls in
    // one cell must therefore not be visible together.
    const int row = m_grid->rowCount() - (caption ? 0 : 1);
    if (caption)
        m_grid->addWidget(caption, row, 0);
    m_grid->addWidget(control, row, 1);
    return control;
}

void TfrmNsrPlxg::ChooseProperty()
{
    const bool isNumber = Property() == QLatin1String("GH");
    // Three of the six properties are left: NSRZT, XL and KHYH. The bank dictionary is the last
    // case below and is also fetched for numbers and dates, but its entries are used for codes
    // only.
    const bool isCode = !isNumber && !IsDate() && !Property().isEmpty();
    m_caption->setText(isNumber ? QStringLiteral("前缀") : m_properties->currentText());
    m_caption->setVisible(!Property().isEmpty());
    for (QWidget *control : std::initializer_list<QWidget *>{m_front, m_number, m_numberCaption, m_note})
        control->setVisible(isNumber);
    m_date->SetDate(NoDate);
    m_date->setVisible(IsDate());
    m_codes->setVisible(isCode);
    const Ref<IBaseCodeDict> codes = IsStatus() ? Ref<IBaseCodeDict>(GetNSRZTCodeDict())
        : Property() == QLatin1String("XL")     ? Ref<IBaseCodeDict>(GetXELICodeDict())
                                                : Ref<IBaseCodeDict>(GetBanksCodeDict());
    if (isCode) {
        m_codes->SetItems(codes->GetNameList());
        m_codes->SetRelateItems(codes->GetCodeList());
    }
    // What belongs to a status is emptied and hidden, so that nothing entered earlier gets into
    // the new answer. It appears again once ChooseStatus runs.
    m_left->SetDate(NoDate);
    m_hired->SetDate(NoDate);
    m_clearLeft->setChecked(false);
    for (QWidget *control :
         std::initializer_list<QWidget *>{m_left, m_leftCaption, m_clearLeft, m_hired, m_hiredCaption})
        control->hide();
}

bool TfrmNsrPlxg::HasNormalPerson() const
{
    for (int index = 0; index < m_persons->GetCount(); ++index) {
        if (m_persons->GetNsrItem(index)->NSRZT() == 0)
            return true;
    }
    return false;
}

int TfrmNsrPlxg::CountLeft() const
{
    int left = 0;
    for (int index = 0; index < m_persons->GetCount(); ++index)
        left += HasLeft(*m_persons->GetNsrItem(index));
    return left;
}

void TfrmNsrPlxg::ChooseStatus()
{
    const bool isNormal = m_codes->currentData() == QLatin1String("0");
    const bool isReturn = isNormal && CountLeft() > 0;
    // Of five persons two of whom have left, status 0 shows both the check box and the day of
    // return. If all five have left, the box is hidden, since a return clears the day of leaving
    // anyway; if none has, the box alone appears.
    m_clearLeft->setVisible(isNormal && CountLeft() < m_persons->GetCount());
    m_hired->setVisible(isReturn);
    m_hiredCaption->setVisible(isReturn);
    m_left->setVisible(!isNormal);
    m_leftCaption->setVisible(!isNormal);
    // The tip concerns persons who stop being normal, so it is left out if nobody selected is
    // normal now.
    if (!isNormal && HasNormalPerson())
        ShowNoTipMessage(QStringLiteral("RYZTTip"),
                         QStringLiteral("【非正常】人员离职当月及以前的收入仍需申报；离职后不再自动生成工资。"));
}

void TfrmNsrPlxg::ShowNoTipMessage(const QString &key, const QString &text)
{
    const QString section = QStringLiteral("NoTip");
    // "-1" stands for nothing stored; whatever else is found there silences the tip for good.
    if (GlobalUserConfig()->ReadValue(section, key, QStringLiteral("-1")) != QLatin1String("-1"))
        return;
    bool isEnough = false;
    GlobalUIService()->ConfirmOkCheck(text, isEnough, QStringLiteral("下次不再提示。"));
    if (isEnough)
        GlobalUserConfig()->WriteValue(section, key, QStringLiteral("0"));
}

// The result is always false, so a check can end in "isRight || Refuse(...)".
bool TfrmNsrPlxg::Refuse(const QString &message, QWidget *control)
{
    GlobalUIService()->ShowInfo(message);
    control->setFocus();
    return false;
}

template <class Fault>
bool TfrmNsrPlxg::CheckDates(Fault &&isWrong, const char *rule, QWidget *control)
{
    // Gathers a line for each person who breaks the rule, so the user sees them in one message
    // instead of one at a time.
    QString faults;
    for (int index = 0; index < m_persons->GetCount(); ++index) {
        const INsrItem *const person = m_persons->GetNsrItem(index);
        if (isWrong(*person))
            faults += QStringLiteral("纳税人姓名[%1]证件号码[%2], %3\r\n")
                          .arg(person->XM(), person->ZZHM(), QString::fromUtf8(rule));
    }
    return faults.isEmpty() || Refuse(faults, control);
}

bool TfrmNsrPlxg::TakeNumber()
{
    const QString front = m_front->text().trimmed(), number = m_number->text().trimmed();
    // Joined as text, so leading zeros stay: RD and 0001 give RD0001. If both fields are empty,
    // the empty value clears the numbers, hence the question.
    m_change.value = front + number;
    if (m_change.value.isEmpty())
        return GlobalUIService()->Confirm(QStringLiteral("是否清空所有工号？"));
    bool isNumber = false;
    number.toLongLong(&isNumber);
    // The conversion would also take a sign, as in -5 or +5; the test of the first character
    // refuses it. An empty number fails the conversion, so front() isn't called on it.
    return (isNumber && number.front().isDigit()) || Refuse(QStringLiteral("请输入正确的工号顺序号！"), m_number);
}

bool TfrmNsrPlxg::TakeDate()
{
    const QDate date = m_date->Date();
    if (date == NoDate)
        return Refuse(QStringLiteral("请填写纳税人正确的%1！").arg(m_properties->currentText()), m_date);
    m_change.value = date.toString(Qt::ISODate);
    if (Property() == QLatin1String("LZRQ"))
        return CheckDates([&](const INsrItem &person) { return date < person.RZSGRQ(); },
                          "[离职日期]必须晚于[任职受雇从业日期]！", m_date);
    // Persons without a day of leaving pass. For the others the new day of hiring must come before
    // it; the same day is refused.
    return CheckDates([&](const INsrItem &person) { return person.LZRQ() != NoDate && person.LZRQ() <= date; },
                      "[离职日期]必须大于[任职受雇从业日期]！", m_date);
}

bool TfrmNsrPlxg::TakeCode()
{
    // Also used by TakeStatus, which needs the code stored before it looks at the dates.
    m_change.value = m_codes->currentData().toString();
    return m_codes->currentIndex() >= 0
        || Refuse(QStringLiteral("请选择%1的属性值！").arg(m_properties->currentText()), m_codes);
}

bool TfrmNsrPlxg::TakeStatus()
{
    if (!TakeCode())
        return false;
    if (m_codes->currentData() == QLatin1String("0")) {
        // A set left that holds NoDate means "clear it"; an unset one means "leave it as it is".
        // The caller tells the two apart.
        if (m_clearLeft->isChecked())
            m_change.left = NoDate;
        return !m_hired->isVisible() || TakeReturn();
    }
    const QDate date = m_left->Date();
    if (date == NoDate)
        return Refuse(QStringLiteral("请选择离职日期。"), m_left);
    m_change.left = date;
    // The same day is refused: for somebody hired on 2024-05-01, the first day accepted is
    // 2024-05-02.
    return CheckDates([&](const INsrItem &person) { return person.RZSGRQ() >= date; },
                      "[离职日期]必须大于[任职受雇从业日期]！", m_left);
}

// The months away don't count: who comes back has a new day of hiring.
bool TfrmNsrPlxg::TakeReturn()
{
    const QDate date = m_hired->Date();
    const int left = CountLeft();
    if (date != NoDate) {
        m_change.hired = date;
        // Only those who have left are compared: after leaving on 2024-05-31, the earliest return
        // is 2024-06-01.
        return CheckDates([&](const INsrItem &person) { return HasLeft(person) && date <= person.LZRQ(); },
                          "[重新入职日期]必须晚于原[离职日期]！", m_hired);
    }
    // Without a day of return, those who have left will be skipped. If that is the whole
    // selection, nothing would remain to change, so the day is required; if it is two out of five,
    // the user may go on with the other three.
    if (left == m_persons->GetCount())
        return Refuse(QStringLiteral("所选人员均已离职，请填写重新入职日期。从未离职的，请逐人修改。"), m_hired);
    return GlobalUIService()->Confirm(
        QStringLiteral("所选人员中有%1人已离职。未填写重新入职日期，这些人员不作修改，是否继续？").arg(left));
}

void TfrmNsrPlxg::Confirm()
{
    const bool isTaken = Guarded("TfrmNsrPlxg.CheckData", nullptr, false, [this] {
        // Begins anew at each click, or a date from a refused attempt could stay in the answer.
        m_change = {.property = Property()};
        if (Property().isEmpty())
            return Refuse(QStringLiteral("请选择待修改属性！"), m_properties);
        if (Property() == QLatin1String("GH"))
            return TakeNumber();
        return IsDate() ? TakeDate() : IsStatus() ? TakeStatus() : TakeCode();
    });
    if (isTaken)
        accept();
}

} // namespace

std::optional<TNsrChange> AskNsrChange(IColumnInfos *columns, const INsrItems *persons)
{
    return Guarded("TfrmNsrPlxg.Execute", nullptr, std::optional<TNsrChange>(), [&] {
        TfrmNsrPlxg dialog(columns, persons);
        // Whatever ends the dialog other than its OK gives nullopt, which the caller takes as no
        // change.
        return dialog.ShowModal() == mrOk ? std::optional(dialog.Change()) : std::nullopt;
    });
}
