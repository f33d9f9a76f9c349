#pragma once

#include "controls/fields/IntelligentSearch.h"
#include "interfaces/taxpayer/INsrItems.h"

// Two boxes that find a person of the register, one by name and one by document number. Both show the same one.
class TPersonBoxes {
public:
    TPersonBoxes()
    {
        name->setPlaceholderText(QStringLiteral("请输入姓名"));
        number->setPlaceholderText(QStringLiteral("请输入证件号码"));
        for (TIntelligentSearch *box : {name, number})
            QObject::connect(box, &TIntelligentSearch::CompleteSelect, box, [this](IInterface *data, int) {
                Choose(As<INsrItem>(data));
                if (OnChosen)
                    OnChosen();
            });
    }
    Q_DISABLE_COPY_MOVE(TPersonBoxes)

    void Clear()
    {
        name->ClearItems();
        number->ClearItems();
        Choose(nullptr);
    }
    void Add(INsrItem *person)
    {
        if (!person->XM().isEmpty())
            name->AddItem(person->GH().isEmpty() ? person->XM()
                                                 : QStringLiteral("%1[%2]").arg(person->XM(), person->GH()),
                          person);
        number->AddItem(QStringLiteral("%1[%2]").arg(person->ZZHM(), person->XM()), person);
    }
    // Null for nobody.
    void Choose(INsrItem *person)
    {
        m_person = person;
        name->setText(person ? person->XM() : QString());
        number->setText(person ? person->ZZHM() : QString());
    }
    INsrItem *Person() const { return m_person.Get(); }

    std::function<void()> OnChosen; // by the user
    TIntelligentSearch *const name = new TIntelligentSearch, *const number = new TIntelligentSearch; // the form's

private:
    Ref<INsrItem> m_person;
};
