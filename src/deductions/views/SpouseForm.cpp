/*
 * Edits the spouse of a taxpayer on a family record of its own, which Load fills from the item and
 * WriteBack hands back. The fields write to that record through Store as soon as they are left or
 * chosen, and Refresh shows the record again. Whether there is a spouse, the state of verification
 * and the kind of document together decide in Enable what can be changed. Load must run first, as
 * the other methods use the record without a test.
 */
#include "KindForm.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVLabel.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "deductions/common/Codes.h"
#include "deductions/common/Papers.h"
#include "frame/services/Deductions.h"

#include <QBoxLayout>
#include <QFormLayout>
#include <QLabel>

namespace {

class TSpouseForm final : public TKindForm {
public:
    TSpouseForm()
        : m_has(new TKRVRadioButton), m_none(new TKRVRadioButton), m_name(new TKRVEdit), m_paper(new TKRVComboBox),
          m_number(new TKRVEdit), m_country(new TIntelligentSearch), m_remark(new TKRVEdit),
          m_remarkLabel(new TKRVLabel(QStringLiteral("备注："))), m_state(new QLabel)
    {
        auto *const layout = new QFormLayout(this);
        layout->setContentsMargins(Look::Margin, Look::Margin, Look::Margin, Look::Margin);
        layout->setVerticalSpacing(12);
        layout->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
        m_has->setText(QStringLiteral("有配偶"));
        m_none->setText(QStringLiteral("无配偶"));
        m_has->setObjectName(QStringLiteral("RBtnHas"));
        m_none->setObjectName(QStringLiteral("RBtnNo"));
        auto *const choice = new QHBoxLayout;
        choice->setSpacing(2 * Look::Gap);
        choice->addWidget(m_has);
        choice->addWidget(m_none);
        choice->addStretch();
        layout->addRow(QStringLiteral("配偶情况："), choice);
        // The property name travels with the field as its extra tag, and Store reads it there to
        // know what to write. The cast to a reference throws if a widget isn't a TField too.
        const auto add = [&](TKRVLabel *label, QWidget *field, const char *name, const char *property) {
            label->setBuddy(field);
            field->setObjectName(QLatin1String(name));
            field->setMaximumWidth(360);
            dynamic_cast<TField &>(*field).SetExtraTag(QLatin1String(property));
            layout->addRow(label, field);
            m_fields.append(field);
        };
        const auto marked = [](const char *caption) {
            auto *const label = new TKRVLabel(QString::fromUtf8(caption));
            label->SetMarked(true);
            return label;
        };
        add(marked("姓名："), m_name, "edtPOXM", "XM");
        add(marked("证件类型："), m_paper, "cbxPOZZLX", "ZZLX");
        add(marked("证件号码："), m_number, "edtPOZZHM", "ZZHM");
        add(marked("国籍(地区)："), m_country, "cbxPOGJ", "GJDQ");
        add(m_remarkLabel, m_remark, "edtPOBZ", "BZ");
        m_state->setObjectName(QStringLiteral("lblYZZT"));
        layout->addRow(QStringLiteral("身份验证状态："), m_state);

        // The empty code must stay at index 0: Refresh falls back to it for an unknown code, and
        // Choose resets to it.
        m_paper->addItem(QStringLiteral("－请选择－"), QString());
        for (const Codes::Entry &entry : Codes::Of(CodeList::Paper))
            m_paper->addItem(entry.name, entry.code);
        m_country->setPlaceholderText(QStringLiteral("请输入国籍或地区"));
        // clicked comes only from the user, not from setChecked, so Refresh can set the buttons
        // without running Choose again.
        for (TKRVRadioButton *button : {m_has, m_none})
            connect(button, &QAbstractButton::clicked, this, [this] { Handle("RBtnHasClick", [this] { Choose(); }); });
        for (TKRVEdit *edit : {m_name, m_number, m_remark})
            connect(edit, &QLineEdit::editingFinished, this, [this, edit] {
                Handle("Tfrm_ZXFJKCJTCYEdit.edtPOXMExit", [&] { Store(*edit, edit->text().trimmed()); });
            });
        // Likewise, activated isn't sent when the index is set by code. Store goes first because
        // TakePaper reads the type from the record.
        connect(m_paper, &QComboBox::activated, this, [this] {
            Handle("Tfrm_ZXFJKCJTCYEdit.cbxPOZZLXChange", [this] {
                Store(*m_paper, m_paper->currentData().toString());
                TakePaper();
            });
        });
        connect(m_country, &TIntelligentSearch::CompleteSelect, this, [this] {
            Handle("Tfrm_ZXFJKCJTCYEdit.cbxPOGJCompleteSelect",
                   [this] { Store(*m_country, Codes::CodeOf(CodeList::Country, m_country->ContentText())); });
        });
    }

    // Takes in text that is still being typed. A wrong value only gets a hint and doesn't keep
    // anybody here, so the result is always true.
    bool Leave() override
    {
        for (TKRVEdit *edit : {m_name, m_number, m_remark})
            Store(*edit, edit->text().trimmed());
        return true;
    }
    void WriteBack(IKRV_ZXFJKC_ZRRXXItem &item) override { item.SetFamily(m_family.Get()); }
    void TakeFocus() override
    {
        (m_family->HasSpouse() && m_name->isEnabled() ? static_cast<QWidget *>(m_name) : m_none)->setFocus();
    }

protected:
    void Load(IKRV_ZXFJKC_ZRRXXItem &item) override
    {
        // A new record is filled from the stored one, so the item stays unchanged until WriteBack.
        // Person and year are set after the copying, to win over the stored ones.
        m_family = GetZXFJKCJTCYManager()->NewFamilyRecord();
        if (IKRV_ZXFJKC_JTCY *const stored = item.GetFamily())
            m_family->AssignFrom(stored);
        if (Person())
            m_family->SetPerson(Person(), Year());
        Refresh();
    }

    void Refresh() override
    {
        (m_family->HasSpouse() ? m_has : m_none)->setChecked(true);
        m_name->setText(m_family->XM());
        m_paper->setCurrentIndex(std::max(0, m_paper->findData(m_family->ZZLX())));
        m_number->setText(m_family->ZZHM());
        m_remark->setText(m_family->BZ());
        FillCountries();
        m_country->setText(Codes::NameOf(CodeList::Country, m_family->GJDQ()));
        static const QStringList states = {QStringLiteral("未验证"), QStringLiteral("验证通过"),
                                           QStringLiteral("验证不通过")};
        m_state->setText(states.value(m_family->YZZT()));
        Enable();
    }

private:
    void Enable()
    {
        constexpr int verified = 1;
        // A confirmed spouse, or one for whom IsOfTaxpayer holds, locks the form, choice included.
        // Without a spouse neither counts, so the choice stays open.
        const bool isOpen = Mode() != EditMode::Browse && Person()
            && !(m_family->HasSpouse() && (m_family->YZZT() == verified || m_family->IsOfTaxpayer()));
        m_has->setEnabled(isOpen);
        m_none->setEnabled(isOpen);
        for (QWidget *field : std::as_const(m_fields)) {
            field->setEnabled(isOpen && m_family->HasSpouse());
            dynamic_cast<TField &>(*field).SetCustomedHintText({});
        }
        const QString paper = m_family->ZZLX();
        // The loop above has opened or closed all fields alike; these two lines can only close
        // more. A document that settles the country closes that field even while the others are
        // open.
        m_country->setEnabled(m_country->isEnabled() && Papers::CountryOf(paper).isEmpty());
        m_remark->setEnabled(m_remark->isEnabled() && Papers::NeedsRemark(paper));
        m_remarkLabel->SetMarked(Papers::NeedsRemark(paper));
    }

    // Offers only countries that the current document allows, so it must run again whenever the
    // type changes.
    void FillCountries()
    {
        m_country->ClearItems();
        for (const Codes::Entry &entry : Codes::Of(CodeList::Country)) {
            if (Papers::Allow(m_family->ZZLX(), entry.code))
                m_country->AddItem(entry.name);
        }
    }

    // Without a spouse the fields are empty, but nothing is forgotten until somebody saves.
    void Choose()
    {
        SetChanged();
        if (m_has->isChecked()) {
            m_family->SetHasSpouse(true);
            // The record kept its values while the fields were empty, so switching back to a
            // spouse shows them again.
            Refresh();
            m_name->setFocus();
            return;
        }
        // The flag is cleared before the fields, as Store ignores everything without a spouse. The
        // emptied fields therefore can't overwrite the record, not even when Leave stores them.
        m_family->SetHasSpouse(false);
        for (TKRVEdit *edit : {m_name, m_number, m_remark})
            edit->clear();
        m_country->setText({});
        m_paper->setCurrentIndex(0);
        Enable();
    }

    void Store(TField &field, const QString &value)
    {
        const QString property = field.ExtraTag();
        if (!m_family->HasSpouse())
            return;
        // A wrong value is stored all the same and only gets a hint. An unchanged one is checked
        // again, except when empty: passing through a blank field brings no complaint, but
        // emptying a filled one is checked.
        if (value != m_family->GetPropValueByName(property)) {
            m_family->SetPropValueByName(property, value);
            SetChanged();
        } else if (value.isEmpty()) {
            return; // not yet filled in
        }
        const bool isWrong = m_family->Verify(QStringLiteral("VERIFY_PROP=%1;").arg(property)) != 0;
        field.SetCustomedHintText(isWrong ? m_family->ErrorInfo()->GetMessage() : QString());
    }

    // The document settles the country, or leaves a choice of some.
    void TakePaper()
    {
        const QString paper = m_family->ZZLX();
        QString country = Papers::CountryOf(paper);
        // These types get a country to start with. Whether it can be changed is up to Enable,
        // which asks CountryOf alone.
        if (paper == QLatin1String("291")) // a birth certificate of here
            country = GetGJDQCodeDict()->GetCode156();
        else if (paper == QLatin1String("210") || paper == QLatin1String("237"))
            country = GetGJDQCodeDict()->GetCode344();
        // Written straight to the record, without the check in Store. A country chosen earlier is
        // replaced, or cleared when the document settles none.
        m_family->SetPropValueByName(QStringLiteral("GJDQ"), country);
        // A remark left from another document would otherwise remain in a closed field.
        if (!Papers::NeedsRemark(paper))
            m_family->SetPropValueByName(QStringLiteral("BZ"), {});
        m_remark->setText(m_family->BZ());
        FillCountries();
        m_country->setText(Codes::NameOf(CodeList::Country, country));
        Enable();
    }

    Ref<IKRV_ZXFJKC_JTCY> m_family;
    TKRVRadioButton *m_has;
    TKRVRadioButton *m_none;
    TKRVEdit *m_name;
    TKRVComboBox *m_paper;
    TKRVEdit *m_number;
    TIntelligentSearch *m_country;
    TKRVEdit *m_remark;
    TKRVLabel *m_remarkLabel;
    QLabel *m_state;
    QList<QWidget *> m_fields;
};

} // namespace

// The class is local to these lines, so this is the way to get one. The form has no parent yet;
// the caller must give it one or delete it.
TKindForm *NewSpouseForm()
{
    return new TSpouseForm;
}
