#pragma once

#include "interfaces/frame/IBusinessObject.h"

#include <QHash>
#include <QWidget>

#include <functional>
#include <span>

class QGridLayout;
class QLabel;

// One choice of a field with radio buttons, or one of its check boxes.
struct FieldOption {
    const char *name; // of its button
    const char *caption;
    const char *value;
    bool isHidden = false; // chosen only by old records
};

// A line of the table that describes a form.
struct FormField {
    enum Type {
        Text,
        Whole, // number without decimals
        Amount, // with two
        Rate, // percent, with four
        Date,
        List, // filled by the form's owner; its value is the entry's data
        Search, // the same for a long list: an entry is found by typing
        Options, // radio buttons over a whole line
        Checks, // boxes over a whole line; each option is a property of its own, named by its value
        Heading, // of the fields below it, which line up among themselves
    };
    enum Keys { AnyKey, PhoneKeys, CodeKeys, PlainKeys }; // digits and "-"; letters too; all but & ' < >

    const char *property;
    const char *caption;
    Type type = Text;
    int length = 0; // characters at most of a text; of a heading: fields in a line, where they are more than usual
    bool isMust = false; // with a "*"
    const char *help = nullptr; // shown by its label
    Keys keys = AnyKey;
    std::span<const FieldOption> options = {};
    const char *name = nullptr; // of the control, where it isn't "edt" and the property
    bool isShown = false; // only shown, never changed by the user
    int width = 0; // in fields; else one, and a whole line for options and boxes
};

// A form whose fields are properties of a business object. It remembers what the object had, so that it can tell
// whether something was changed, and take it back.
class FieldForm : public QWidget {
public:
    FieldForm(std::span<const FormField> fields, int columns);

    std::function<void(const QString &property)> OnChange; // by the user

    QWidget *Control(const QString &property) const; // null when there is none
    QLabel *Label(const QString &property) const;
    void SetEntries(const QString &property, const QList<std::pair<QString, QString>> &entries); // caption and value
    QString Value(const QString &property) const;
    void SetValue(const QString &property, const QString &value); // OnChange hears nothing
    void SetShown(const QString &property, bool isShown); // with its caption
    void SetOpen(const QString &property, bool isOpen);
    void SetReadOnly();
    void FocusOn(const QString &property);
    void FocusOnFirst(); // that the user can change

    void Show(IBusinessObject *object); // and remember its values
    void Remember(IBusinessObject *object);
    void Store(IBusinessObject *object) const;
    bool IsModified(const IBusinessObject *object) const;
    bool HasNewValue(const QString &property) const; // in the form
    void Restore(IBusinessObject *object) const;

protected:
    // Properties that are remembered besides those of the fields.
    QStringList Others;
    void Changed(const QString &property);

private:
    QWidget *NewControl(const FormField &field);
    void Add(const FormField &field);
    void StartPart(int columns);

    struct Field {
        FormField::Type type = FormField::Text;
        bool isShown = false;
        QWidget *control = nullptr;
        QLabel *label = nullptr;
    };
    const int m_usualColumns;
    QGridLayout *m_grid = nullptr; // of the part that is being made
    int m_columns = 0;
    QStringList m_order;
    QHash<QString, Field> m_fields;
    QHash<QString, QString> m_remembered;
    QHash<QString, QList<std::pair<QString, QString>>> m_entries; // of searches: caption and value
    int m_column = 0; // where the next field goes
    bool m_isFilling = false;
};

// The heading of a part of a form.
QLabel *NewHeading(const QString &caption);
