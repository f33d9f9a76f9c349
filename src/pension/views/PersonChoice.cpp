/*
 * Lets the user find a person through a name box or a document number box and keeps both boxes and
 * the document type in step. Fill loads the persons that can be found, and it has to run before a
 * search can succeed. A selection in either box is written to all three controls by Show and then
 * passed to OnChoose, which the owner must have set by then.
 */
#include "PersonChoice.h"

#include "controls/fields/IntelligentSearch.h"
#include "controls/forms/Handlers.h"
#include "frame/PersonNames.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GryljManager.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QGridLayout>
#include <QLabel>

void AddFormRow(QGridLayout *layout, const QString &caption, QWidget *control, bool isMust)
{
    // Adds below the rows already there. Qt counts one row even in an empty grid layout, so the
    // first call uses row 1.
    const int row = layout->rowCount();
    auto *const label = new QLabel((isMust ? QStringLiteral("* ") : QString())
                                   + caption + QStringLiteral("："));
    label->setBuddy(control);
    layout->addWidget(label, row, 0, Qt::AlignRight | Qt::AlignVCenter);
    layout->addWidget(control, row, 1);
}

TPersonChoice::TPersonChoice(QGridLayout *layout, QWidget *form)
    : QObject(form), m_name(new TIntelligentSearch(form)), m_type(new QLabel(form)),
      m_number(new TIntelligentSearch(form))
{
    m_name->setObjectName(QStringLiteral("edtXM"));
    m_name->setPlaceholderText(QStringLiteral("请输入姓名"));
    m_type->setObjectName(QStringLiteral("lblZZLX"));
    m_number->setObjectName(QStringLiteral("edtZZHM"));
    m_number->setPlaceholderText(QStringLiteral("请输入证件号码"));
    AddFormRow(layout, QStringLiteral("姓名"), m_name, true);
    AddFormRow(layout, QStringLiteral("证件类型"), m_type, true);
    AddFormRow(layout, QStringLiteral("证件号码"), m_number, true);
    for (TIntelligentSearch *box : {m_name, m_number})
        connect(box, &TIntelligentSearch::CompleteSelect, this, [this](IInterface *data, int) {
            Handle("TPersonChoice.CompleteSelect", [&] {
                const Ref<INsrItem> person = As<INsrItem>(data);
                // Both boxes are brought in line before the owner hears of the choice, so OnChoose
                // finds the controls already showing the new person.
                Show(person.Get());
                OnChoose(person.Get());
            });
        });
}

void TPersonChoice::Fill()
{
    // Emptied first, or a second Fill would list each person twice.
    m_name->ClearItems();
    m_number->ClearItems();
    const INsrItems *const persons = GetGryljManager()->GetChangedItems();
    const PersonNames names(*persons);
    for (int index = 0; index < persons->GetCount(); ++index) {
        INsrItem *const person = persons->GetNsrItem(index);
        // A person without a name can be found by number alone. Number 123 and name Li give the
        // entry "123[Li]".
        if (!person->XM().isEmpty())
            m_name->AddItem(names.Of(*person), person);
        m_number->AddItem(QStringLiteral("%1[%2]").arg(person->ZZHM(), person->XM()), person);
    }
}

void TPersonChoice::Show(const INsrItem *person)
{
    m_name->setText(person ? person->XM() : QString());
    m_number->setText(person ? person->ZZHM() : QString());
    m_type->setText(person ? GetZZLXCodeDict()->GetNameByCode(person->ZZLX()) : QString());
}

void TPersonChoice::SetEnabled(bool enabled)
{
    for (QWidget *control : std::initializer_list<QWidget *>{m_name, m_type, m_number})
        control->setEnabled(enabled);
}

void TPersonChoice::SetFocus()
{
    m_name->setFocus();
}
