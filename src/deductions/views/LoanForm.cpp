#include "Addresses.h"
#include "KindForm.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVLabel.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/fields/VertListControl.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "deductions/common/Codes.h"
#include "frame/PropertyText.h"
#include "frame/services/Deductions.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QApplication>
#include <QButtonGroup>
#include <QGridLayout>
#include <QLabel>

namespace {

constexpr int Columns = 3; // of captions with their fields

// One house and up to two loans on it.
class TLoanForm final : public TKindForm {
public:
    TLoanForm();

    bool Leave() override
    {
        StoreFields();
        return true;
    }
    void WriteBack(IKRV_ZXFJKC_ZRRXXItem &item) override
    {
        item.SetHeader(DeductionGroup::ZFDK, IsChanged() || HasLoan() ? m_header.Get() : nullptr);
    }
    void TakeFocus() override { m_paper->setFocus(); }
    bool OpenMissing() override;

protected:
    void Load(IKRV_ZXFJKC_ZRRXXItem &item) override;
    void Refresh() override;

private:
    template <class Field>
    Field *Add(QGridLayout &layout, int place, const char *caption, const char *name, const char *property,
               bool isMust = true);
    QGridLayout *AddPanel(const char *title);
    void AddLoan(const char *title, const QString &prefix);
    std::pair<QAbstractButton *, QAbstractButton *> AddChoice(QGridLayout &layout, int place, const char *caption,
                                                              const char *yes, const char *no);

    IKRV_ZXFJKC_SBMXB &House() const { return *m_house; }
    bool HasLoan() const;
    QString ValueOf(const QWidget *field) const;
    bool Store(QWidget *field); // false when nothing has changed
    void StoreFields();
    void Check(QWidget *field);
    void ShowWindows();
    void SetBorrower(bool isTaxpayer);
    void SetEachHome(bool each);
    void Clear();

    Ref<IKRV_ZXFJKC_SBZB> m_header;
    Ref<IKRV_ZXFJKC_SBMXB> m_house;
    QList<QWidget *> m_fields; // each with its property as tag
    TKRVComboBox *m_paper = nullptr;
    TVertListControl *m_address = nullptr;
    QLabel *m_state = nullptr, *m_changed = nullptr, *m_source = nullptr;
    std::pair<QAbstractButton *, QAbstractButton *> m_borrower, m_eachHome;
    TKRVSpeedButton *m_clear = nullptr;
};

template <class Field>
Field *TLoanForm::Add(QGridLayout &layout, int place, const char *caption, const char *name, const char *property,
                      bool isMust)
{
    auto *const field = new Field;
    field->setObjectName(QLatin1String(name));
    field->SetExtraTag(QLatin1String(property));
    auto *const label = new TKRVLabel(QString::fromUtf8(caption));
    label->SetMarked(isMust);
    label->setBuddy(field);
    layout.addWidget(label, place / Columns, place % Columns * 2, Qt::AlignRight);
    layout.addWidget(field, place / Columns, place % Columns * 2 + 1);
    m_fields.append(field);
    return field;
}

QGridLayout *TLoanForm::AddPanel(const char *title)
{
    auto *const lines = static_cast<QVBoxLayout *>(this->layout());
    auto *const heading = new QLabel(QString::fromUtf8(title));
    heading->setFont(Look::Font(14, true));
    lines->addWidget(heading);
    auto *const layout = new QGridLayout;
    layout->setHorizontalSpacing(Look::Gap);
    layout->setVerticalSpacing(12);
    for (int column = 0; column < Columns; ++column) {
        constexpr int captions = 150;
        layout->setColumnMinimumWidth(column * 2, captions); // one below the other in all panels
        layout->setColumnStretch(column * 2 + 1, 1);
    }
    lines->addLayout(layout);
    lines->addSpacing(Look::Gap);
    return layout;
}

std::pair<QAbstractButton *, QAbstractButton *>
TLoanForm::AddChoice(QGridLayout &layout, int place, const char *caption, const char *yes, const char *no)
{
    auto *const label = new TKRVLabel(QString::fromUtf8(caption));
    label->SetMarked(true);
    label->setWordWrap(true);
    layout.addWidget(label, place / Columns, place % Columns * 2, Qt::AlignRight);
    auto *const panel = new QWidget; // the two exclude each other
    auto *const line = new QHBoxLayout(panel);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(2 * Look::Gap);
    const auto add = [&](const char *name, const QString &text) {
        auto *const button = new TKRVRadioButton;
        button->setObjectName(QLatin1String(name));
        button->setText(text);
        line->addWidget(button);
        return button;
    };
    const std::pair<QAbstractButton *, QAbstractButton *> buttons = {add(yes, QStringLiteral("是")),
                                                                     add(no, QStringLiteral("否"))};
    line->addStretch();
    layout.addWidget(panel, place / Columns, place % Columns * 2 + 1);
    return buttons;
}

void TLoanForm::AddLoan(const char *title, const QString &prefix)
{
    QGridLayout &layout = *AddPanel(title);
    const auto name = [&](const char *part) { return (prefix + QLatin1String(part)).toLatin1(); };
    constexpr bool isMust = false; // one of the two loans is enough
    auto *const start =
        Add<TKRVDateEdit>(layout, 0, "首次还款日期：", "dtp" + name("_SCHKRQ"), name("_SCHKRQ"), isMust);
    start->SetCalendarMode(cmDays);
    auto *const months = Add<TKRVEdit>(layout, 1, "贷款期限(月数)：", "edt" + name("_DKQX"), name("_DKQX"), isMust);
    months->SetInputStyle(TKRVEdit::ISNumber);
    months->setMaxLength(3);
    Add<TKRVEdit>(layout, 2, "贷款合同编号：", "edt" + name("_DKHTBH"), name("_DKHTBH"), isMust);
    for (const auto &[place, caption, part] :
         {std::tuple{3, "扣除有效期起：", "_KCYXQQ"}, {4, "扣除有效期止：", "_KCYXQZ"}})
        Add<TKRVDateEdit>(layout, place, caption, "dtp" + name(part), name(part), isMust)->SetCalendarMode(cmMonths);
    Add<TKRVEdit>(layout, 5, "贷款银行：", "edt" + name("_JRJGMC"), name("_JRJGMC"), isMust);
}

TLoanForm::TLoanForm()
{
    auto *const lines = new QVBoxLayout(this);
    lines->setContentsMargins(0, Look::Gap, 0, 0);
    lines->setSpacing(Look::Gap);
    QGridLayout &house = *AddPanel("住房信息");
    m_paper = Add<TKRVComboBox>(house, 0, "证书类型：", "cbxFWZSLX", "FWZSLX");
    Add<TKRVEdit>(house, 1, "房屋证书号：", "edtFWZSBH", "FWZSBH");
    Add<TKRVEdit>(house, 2, "房屋楼牌号：", "edtFWZLDZ_XXDZ", "FWZLDZ_XXDZ");
    m_address = Add<TVertListControl>(house, 3, "房屋坐落地址：", "lstFWZLDZ_SHENG", "FWZLDZ_SHENG", false);
    m_address->setPlaceholderText(QStringLiteral("－请选择－"));
    m_borrower = AddChoice(house, 4, "本人是否借款人：", "rbJKR", "rbNotJKR");
    m_eachHome = AddChoice(house, 5, "是否婚前各自首套贷款，\n且婚后分别扣除50%：", "rbHQST", "rbNotHQST");
    const auto addText = [&](int place, const char *caption, const char *name) {
        auto *const text = new QLabel;
        text->setObjectName(QLatin1String(name));
        house.addWidget(new QLabel(QString::fromUtf8(caption)), place / Columns, place % Columns * 2, Qt::AlignRight);
        house.addWidget(text, place / Columns, place % Columns * 2 + 1);
        return text;
    };
    m_state = addText(6, "报送状态：", "lblBSZT");
    m_changed = addText(7, "更新日期：", "dtpGXSJ");
    m_source = addText(8, "采集来源：", "edtCJLY");
    AddLoan("公积金贷款信息（两种贷款至少填写一种）", QStringLiteral("GJJ"));
    AddLoan("商业贷款信息", QStringLiteral("SYD"));
    m_clear = new TKRVSpeedButton(QStringLiteral("删除贷款信息"));
    m_clear->setObjectName(QStringLiteral("btnClear"));
    m_clear->SetButtonKind(TKRVSpeedButton::mbkClose);
    lines->addWidget(m_clear, 0, Qt::AlignRight);
    lines->addStretch();

    m_paper->addItem(QStringLiteral("－请选择－"), QString());
    for (const Codes::Entry &entry : Codes::Of(CodeList::HousePaper))
        m_paper->addItem(entry.name, entry.code);
    connect(m_borrower.first, &QAbstractButton::clicked, this, [this] { SetBorrower(true); });
    connect(m_borrower.second, &QAbstractButton::clicked, this, [this] { SetBorrower(false); });
    connect(m_eachHome.first, &QAbstractButton::clicked, this, [this] { SetEachHome(true); });
    connect(m_eachHome.second, &QAbstractButton::clicked, this, [this] { SetEachHome(false); });
    connect(m_clear, &QAbstractButton::clicked, this,
            [this] { Handle("Tfrm_ZXFJKCZFDKEdit.btnClearClick", [this] { Clear(); }); });
    // A field is looked at when it is left for another one of the window.
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *left, QWidget *entered) {
        if (m_house && m_fields.contains(left) && entered && entered->window() == window())
            Handle("Tfrm_ZXFJKCZFDKEdit.OnKRVEditExit", [&] { Check(left); });
    });
}

void TLoanForm::Load(IKRV_ZXFJKC_ZRRXXItem &item)
{
    IKRV_ZXFJKC_ZFDKZCManager *const manager = GetZXFJKCZFDKZCManager();
    m_header = manager->NewHeader();
    if (IKRV_ZXFJKC_SBZB *const stored = item.GetHeader(DeductionGroup::ZFDK))
        m_header->AssignFrom(stored);
    m_header->SetNsr(Person());
    m_header->SetBSND(Year());
    Refresh();
}

void TLoanForm::Refresh()
{
    m_house = m_header->GetDetails()->At<IKRV_ZXFJKC_SBMXB>(0);
    if (!m_house) { // there is always something to fill in; it is stored only with a loan
        m_house = GetZXFJKCZFDKZCManager()->NewDetail();
        m_house->SetBSND(Year());
    }
    const IKRV_ZXFJKC_SBMXB &house = House();
    const bool isOpen = Mode() != EditMode::Browse && house.CJLY() != QLatin1String("0")
        && !(m_header->IsCollectedByTaxpayer() && !house.JLID().isEmpty());
    for (QWidget *field : std::as_const(m_fields)) {
        const QString property = dynamic_cast<TField *>(field)->ExtraTag();
        const QString value = house.GetPropValueByName(property);
        if (auto *const date = qobject_cast<TKRVDateEdit *>(field))
            date->SetDate(PropertyText::ToDate(value));
        else if (auto *const edit = qobject_cast<TKRVEdit *>(field))
            edit->setText(value == QLatin1String("0") ? QString() : value);
        const bool isShown = property.contains(QLatin1String("_KCYXQ")) || property == QLatin1String("GJJ_JRJGMC");
        field->setEnabled(isOpen && !isShown);
        dynamic_cast<TField *>(field)->SetCustomedHintText({});
    }
    m_paper->setCurrentIndex(std::max(0, m_paper->findData(house.FWZSLX())));
    Addresses::Show(house, *m_address);
    (house.SFJKR() == 1 ? m_borrower.first : m_borrower.second)->setChecked(true);
    (house.SFHQST() == 1 ? m_eachHome.first : m_eachHome.second)->setChecked(true);
    for (QAbstractButton *button : {m_borrower.first, m_borrower.second, m_eachHome.second})
        button->setEnabled(isOpen);
    m_eachHome.first->setEnabled(isOpen && house.SFJKR() == 1);
    m_clear->setEnabled(isOpen || house.CJLY() == QLatin1String("0"));
    m_state->setText(house.StateText());
    m_changed->setText(house.GXSJ().left(10));
    m_source->setText(house.CJLY() == QLatin1String("0") ? QStringLiteral("纳税人") : QStringLiteral("扣缴义务人"));
}

bool TLoanForm::HasLoan() const
{
    const IKRV_ZXFJKC_SBMXB &house = House();
    return house.GJJ_SCHKRQ() != PropertyText::ClearedDate || house.SYD_SCHKRQ() != PropertyText::ClearedDate
        || house.GJJ_DKQX() > 0 || house.SYD_DKQX() > 0 || !house.FWZSBH().isEmpty() || !house.JLID().isEmpty();
}

// Of the loans the one that was begun has to be whole, else the first.
bool TLoanForm::OpenMissing()
{
    QStringList needed{QStringLiteral("FWZSLX"), QStringLiteral("FWZSBH"), QStringLiteral("FWZLDZ_XXDZ")};
    const IKRV_ZXFJKC_SBMXB &house = House();
    const bool hasCommercial = house.SYD_SCHKRQ() != PropertyText::ClearedDate || house.SYD_DKQX() > 0;
    if (!hasCommercial || house.GJJ_SCHKRQ() != PropertyText::ClearedDate || house.GJJ_DKQX() > 0)
        needed += {QStringLiteral("GJJ_SCHKRQ"), QStringLiteral("GJJ_DKQX")};
    if (hasCommercial)
        needed += {QStringLiteral("SYD_SCHKRQ"), QStringLiteral("SYD_DKQX"), QStringLiteral("SYD_JRJGMC")};
    for (QWidget *const field : std::as_const(m_fields)) {
        const auto *const line = qobject_cast<const QLineEdit *>(field);
        const bool isEmpty = line ? line->text().trimmed().isEmpty() : field == m_paper && m_paper->currentIndex() <= 0;
        if (isEmpty && needed.contains(dynamic_cast<TField *>(field)->ExtraTag())) {
            field->setFocus();
            return true;
        }
    }
    return false;
}

QString TLoanForm::ValueOf(const QWidget *field) const
{
    if (const auto *const date = qobject_cast<const TKRVDateEdit *>(field))
        return PropertyText::FromDate(date->Date());
    if (field == m_paper)
        return m_paper->currentData().toString();
    const auto &edit = *qobject_cast<const TKRVEdit *>(field);
    return edit.InputStyle() == TKRVEdit::ISNumber ? QString::number(edit.text().toInt()) : edit.text().trimmed();
}

bool TLoanForm::Store(QWidget *field)
{
    if (!field->isEnabled())
        return false;
    const QString property = dynamic_cast<TField *>(field)->ExtraTag();
    if (field == m_address) {
        if (!Addresses::Take(PlaceCodes(*m_address), House()))
            return false;
    } else {
        const QString value = ValueOf(field);
        if (value == House().GetPropValueByName(property))
            return false;
        House().SetPropValueByName(property, value);
    }
    SetChanged();
    if (House().CZBZ() == dmDeleted) // whoever goes on with it wants it back
        House().SetCZBZ(dmModified);
    if (m_header->GetDetails()->GetCount() == 0)
        m_header->GetDetails()->Add(m_house.Get());
    return true;
}

void TLoanForm::StoreFields()
{
    for (QWidget *field : std::as_const(m_fields))
        Store(field);
    ShowWindows();
}

// What is wrong stays written: the field says so until it is right.
void TLoanForm::Check(QWidget *field)
{
    if (!Store(field))
        return;
    for (QWidget *other : std::as_const(m_fields)) { // which may have been wrong only beside this one
        auto &checked = *dynamic_cast<TField *>(other);
        if (other != field && !checked.HasError())
            continue;
        const bool isWrong = House().Verify(QStringLiteral("VERIFY_PROP=%1;").arg(checked.ExtraTag())) != 0;
        checked.SetCustomedHintText(isWrong ? House().ErrorInfo()->GetMessage() : QString());
    }
    ShowWindows();
}

void TLoanForm::ShowWindows()
{
    House().SetBSND(Year());
    if (House().CJLY() != QLatin1String("0"))
        House().SetWindow();
    for (QWidget *field : std::as_const(m_fields)) {
        const QString property = dynamic_cast<TField *>(field)->ExtraTag();
        if (property.contains(QLatin1String("_KCYXQ")))
            qobject_cast<TKRVDateEdit *>(field)->SetDate(PropertyText::ToDate(House().GetPropValueByName(property)));
    }
}

// Who isn't the borrower never has half of it.
void TLoanForm::SetBorrower(bool isTaxpayer)
{
    if ((House().SFJKR() == 1) != isTaxpayer) {
        House().SetSFJKR(isTaxpayer);
        SetChanged();
    }
    m_eachHome.first->setEnabled(isTaxpayer);
    if (!isTaxpayer) {
        m_eachHome.second->setChecked(true);
        SetEachHome(false);
    }
}

void TLoanForm::SetEachHome(bool each)
{
    if ((House().SFHQST() == 1) == each)
        return;
    House().SetSFHQST(each);
    House().SetKCBL(each ? 50 : 100);
    SetChanged();
}

void TLoanForm::Clear()
{
    StoreFields();
    if (m_header->IsCollectedByTaxpayer())
        return GlobalUIService()->ShowInfo(
            QStringLiteral("该信息由纳税人自行采集，请通知纳税人先自行修改或删除，成功后再通过【下载更新】按钮更新。"));
    if (!HasLoan())
        return GlobalUIService()->ShowInfo(QStringLiteral("无住房贷款信息，无需删除。"));
    if (House().JLID().isEmpty())
        m_header->GetDetails()->Clear();
    else if (GlobalUIService()->Confirm(QStringLiteral("该信息已报送成功，删除后需要重新报送方能真正删除。")))
        House().SetCZBZ(dmDeleted);
    else
        return;
    SetChanged();
    Refresh();
    TakeFocus();
}

} // namespace

TKindForm *NewLoanForm()
{
    return new TLoanForm;
}
