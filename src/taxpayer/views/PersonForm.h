#pragma once

#include "interfaces/taxpayer/INsrItem.h"

#include <QWidget>

#include <vector>

class QGridLayout;
class QLabel;
class TKRVComboBox;
class TKRVDateEdit;
class TKRVEdit;
class TKRVLabel;
class TKRVSpeedButton;
struct IColumnInfos;

// The fields of one person and how they steer each other: the document decides about the nationality, the kind of
// employment about what has to be filled in. A person with a resident identity card has other fields than the rest.
class PersonForm final : public QWidget {
    Q_OBJECT

public:
    PersonForm(IColumnInfos *columns, bool foreign);

    // True when the nationality didn't fit the document: it is another one now, or has to be chosen.
    bool Show(INsrItem &person, bool isNew);
    void Read(INsrItem &person) const; // all but the states of submission and verification
    void ShowDerived(const INsrItem &person); // what follows from the number of an identity card
    // Beside the account; one that was changed has not been verified.
    void ShowBankCardState(const QString &account, int state);

    QWidget *Control(const QString &column) const; // null when the form has none
    QString ColumnOf(const QWidget *control) const; // empty for anything else
    QString Code(const char *column) const; // chosen in a list; empty for none
    std::vector<QWidget *> Fields() const; // that can be changed now, from top to bottom
    int Status() const; // 0 normal, 1 abnormal
    TKRVLabel *RareCharacters() const { return m_rareCharacters; } // the link beside the name

signals:
    void Changed(); // a choice that others depend on

private:
    enum Kind { Text, Number, Choice, Country, Bank, Date, Tick, Province, Address, Reasons };
    struct Field {
        const char *control; // the column's name follows the first six letters
        Kind kind;
        int limit = 0; // of characters, or the decimals of a number
        int span = 1;
    };
    struct Binding {
        Field field;
        QString column;
        QWidget *control;
        QLabel *label;
    };

    // From top to bottom, three fields on a line.
    void AddGroup(const char *caption, std::initializer_list<Field> fields);
    void AddFields(std::initializer_list<Field> fields);
    QLabel *AddCell(const QString &caption, QWidget *cell, int span = 1);
    QWidget *WithState(QWidget &account);
    void AddStatus();
    void AddSpecialCases();
    void AddAddress(const char *region, const char *details);
    QWidget *Bind(const Field &field, QLabel *label = nullptr);
    void FillList(TKRVComboBox &box, const QString &column) const;
    void ConnectRules();
    QString Caption(const char *column) const; // as in the lists and sheets

    QString ValueOf(const Binding &binding) const;
    void SetValue(const Binding &binding, const INsrItem &person);
    void ReadAddress(const Binding &binding, INsrItem &person) const;

    void ChooseDocument();
    void FillNationalities();
    void FillOtherDocuments();
    bool CorrectNationality(INsrItem &person);
    void UpdateStates();
    void SetCaption(const char *column, const QString &caption, bool marked);
    const Binding *Find(const QString &column) const;
    template <class Widget>
    Widget *At(const char *column) const;

    IColumnInfos *m_columns;
    const bool m_foreign;
    const int m_across; // captions and fields beside each other
    QGridLayout *m_grid;
    std::vector<Binding> m_bindings;
    TKRVSpeedButton *m_normal = nullptr;
    TKRVSpeedButton *m_abnormal = nullptr;
    TKRVLabel *m_rareCharacters = nullptr;
    QLabel *m_bankCard = nullptr; // its state
    int m_verifyState = 0;
    bool m_closed = false; // the person awaits feedback
    bool m_askNationality = false;
    bool m_showing = false;
};
