#pragma once

#include "interfaces/taxpayer/INsrItem.h"

#include <QWidget>

#include <functional>

class TIntelligentSearch;
class TKRVEdit;

// A line on which somebody of the register is picked by name or number.
class PersonPick final : public QWidget {
public:
    PersonPick();

    std::function<void(INsrItem *person)> OnPicked; // null when a field was emptied

    void Fill(bool onlyEmployees); // anew with whoever works here in the year
    void Show(const INsrItem *person); // null empties the fields
    void SetFocusToName();

private:
    void Pick(IInterface *person);

    TIntelligentSearch *m_name;
    TKRVEdit *m_paper;
    TIntelligentSearch *m_number;
};
