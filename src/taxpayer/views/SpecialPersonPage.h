#pragma once

#include "interfaces/taxpayer/INsrItem.h"

#include <QWidget>

#include <functional>

class QFormLayout;
class QLabel;
class TIntelligentSearch;
class TKRVCheckListEdit;
class TKRVComboBox;
class TKRVDateEdit;
class TKRVEdit;
class TKRVRadioButton;
class TKRVSpeedButton;

// Adds a person with what the tax authority knows: one whose identity card doesn't follow the rule, which it has to
// vouch for, or one who has got a taxpayer number there without such a card. The second kind is entered in two steps,
// the first of which finds the record.
class SpecialPersonPage final : public QWidget {
    Q_OBJECT

public:
    SpecialPersonPage();

    std::function<void()> OnChanged; // the register
    std::function<void()> OnCancel;

    void Start();

private:
    enum Step { ByCard, ByNumber, Found };

    template <class Control>
    Control *Add(const char *name, const QString &caption, std::initializer_list<Step> steps);
    void AddButtons();
    void FillLists();
    void Clear();

    void GoTo(Step step);
    void UpdateMarks();
    bool IsEmployee() const;
    bool IsChinese() const;

    void ReadFirst(); // into a new person
    void ReadFound();
    void ShowFound();
    QString FaultOf(const INsrItem &person) const;
    bool Check() const;
    bool Query();
    void ChangeStep();
    void Save();
    bool Store();

    struct Row {
        QLabel *label;
        QWidget *control;
        QString caption;
        QList<Step> steps;
    };

    Step m_step = ByCard;
    Ref<INsrItem> m_person;
    QFormLayout *m_form;
    QList<Row> m_rows;
    TKRVRadioButton *m_byCard;
    TKRVRadioButton *m_byNumber;
    TKRVEdit *m_taxNumber;
    TKRVEdit *m_name;
    TKRVEdit *m_document;
    TKRVEdit *m_cardNumber;
    TIntelligentSearch *m_nationality;
    TKRVComboBox *m_employment;
    TKRVEdit *m_phone;
    TKRVDateEdit *m_hired;
    TKRVCheckListEdit *m_reasons;
    TIntelligentSearch *m_birthPlace;
    TKRVDateEdit *m_born;
    TKRVDateEdit *m_entered;
    TKRVDateEdit *m_leaving;
    TKRVComboBox *m_sex;
    TKRVSpeedButton *m_change;
    TKRVSpeedButton *m_save;
};
