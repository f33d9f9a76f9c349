#pragma once

#include "controls/fields/KRVSpeedButton.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QWidget>

#include <functional>

class QLineEdit;
class TIntelligentSearch;

// Picks a person of the register, whose identity is then put right.
class IdentityPage : public QWidget {
    Q_OBJECT

public:
    std::function<void()> OnChanged; // the register may have
    std::function<void()> OnCancel;

    void Start(); // with nobody chosen

protected:
    IdentityPage(const QString &explanation, const QString &action);

    INsrItem *Person() const { return m_person.Get(); } // a copy of the chosen one; null for none
    TKRVSpeedButton *Button() const { return m_action; }

    virtual void Chosen() { }
    virtual void Run() = 0;

private:
    TIntelligentSearch *AddSearch(const char *name, const QString &caption);
    void Choose(INsrItem *person);

    Ref<INsrItems> m_persons; // behind the entries
    Ref<INsrItem> m_person;
    TIntelligentSearch *m_name;
    TIntelligentSearch *m_number;
    QLineEdit *m_document;
    TKRVSpeedButton *m_action;
};

// Gives the person another identity that the tax authority knows.
class UpdateIdentityPage final : public IdentityPage {
public:
    UpdateIdentityPage();

private:
    void Run() override;
    bool CanTake(const INsrItem &identity) const;
    void Take(INsrItem &identity);
};

// Removes an identity under which the person was entered a second time.
class DeleteIdentityPage final : public IdentityPage {
public:
    DeleteIdentityPage();

private:
    void Chosen() override;
    void Run() override;
};
