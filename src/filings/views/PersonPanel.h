#pragma once

#include "interfaces/taxpayer/INsrItems.h"

#include <QHash>
#include <QWidget>

#include <functional>

class TIntelligentSearch;
class TKRVDateEdit;
class TKRVEdit;

// The upper part of an editor: somebody of the register, found by work number, name or document, and mostly the period
// of the filing.
class PersonPanel final : public QWidget {
public:
    explicit PersonPanel(const char *prefix, bool hasMonth = true); // of the controls' names

    std::function<void(INsrItem *person)> OnPick; // null when a field was emptied

    void Fill(const INsrItems &persons, bool isOpen); // closed it only shows
    void SetMonth(const QString &month);
    void MarkWanted(); // what somebody has to be found by
    void Show(INsrItem *person); // null empties the fields
    INsrItem *Person() const { return m_person.Get(); }
    void TakeFocus();

private:
    TIntelligentSearch *AddSearch(const char *prefix, const char *property, const char *caption, const char *help);
    void GoOn();

    Ref<INsrItem> m_person;
    Ref<INsrItems> m_persons; // whom the fields offer live as long
    QHash<QString, TIntelligentSearch *> m_searches;
    TKRVEdit *m_document;
    TKRVDateEdit *m_from, *m_to; // null without a period
};
