#include "PersonPick.h"

#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVLabel.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "deductions/common/Codes.h"
#include "frame/PersonNames.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Employment.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QBoxLayout>

PersonPick::PersonPick() : m_name(new TIntelligentSearch), m_paper(new TKRVEdit), m_number(new TIntelligentSearch)
{
    auto *const line = new QHBoxLayout(this);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(Look::Gap);
    const std::tuple<const char *, const char *, QWidget *> fields[] = {
        {"姓名：", "edtXM", m_name}, {"证件类型：", "edtZZLX", m_paper}, {"证件号码：", "edtZZHM", m_number}};
    for (const auto &[caption, name, field] : fields) {
        auto *const label = new TKRVLabel(QString::fromUtf8(caption));
        label->SetMarked(true);
        label->setBuddy(field);
        field->setObjectName(QLatin1String(name));
        line->addWidget(label);
        line->addWidget(field, field == m_number ? 4 : 3); // which has 18 digits
    }
    m_paper->setReadOnly(true);
    m_paper->setFocusPolicy(Qt::NoFocus);
    m_name->setPlaceholderText(QStringLiteral("请输入姓名"));
    m_number->setPlaceholderText(QStringLiteral("请输入证件号码"));
    for (TIntelligentSearch *search : {m_name, m_number})
        connect(search, &TIntelligentSearch::CompleteSelect, this,
                [this](IInterface *person) { Handle("edtXMCompleteSelect", [&] { Pick(person); }); });
}

void PersonPick::Fill(bool onlyEmployees)
{
    m_name->ClearItems();
    m_number->ClearItems();
    const INsrItems *const persons = GetTaxNsrManager()->GetAllNsrItems();
    const PersonNames names(*persons);
    const Employment employment = Employment::InYear(GlobalSystemBusinessInfo()->SDNF());
    for (int index = 0; index < persons->GetCount(); ++index) {
        INsrItem *const person = persons->GetNsrItem(index);
        if ((onlyEmployees ? employment.AsEmployee(*person) : employment.Of(*person)).none())
            continue;
        m_name->AddItem(names.Of(*person), person);
        m_number->AddItem(QStringLiteral("%1[%2]").arg(person->ZZHM(), person->XM()), person);
    }
}

void PersonPick::Show(const INsrItem *person)
{
    m_name->setText(person ? person->XM() : QString());
    m_paper->setText(person ? Codes::NameOf(CodeList::Paper, person->ZZLX()) : QString());
    m_number->setText(person ? person->ZZHM() : QString());
}

void PersonPick::SetFocusToName()
{
    m_name->setFocus();
}

void PersonPick::Pick(IInterface *person)
{
    INsrItem *const picked = As<INsrItem>(person);
    Show(picked);
    if (OnPicked)
        OnPicked(picked);
}
