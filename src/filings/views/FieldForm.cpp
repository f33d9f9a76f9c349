#include "FieldForm.h"

#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVLabel.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/FollowHelp.h"
#include "controls/forms/FrontWindow.h"
#include "controls/style/Look.h"
#include "frame/PropertyText.h"

#include <QGridLayout>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QScopedValueRollback>

namespace {

// Drops typed characters that a field doesn't take. What is pasted is the user's own business.
class KeyFilter final : public QObject {
public:
    KeyFilter(QWidget *field, FormField::Keys keys) : QObject(field), m_keys(keys) { field->installEventFilter(this); }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::KeyPress) {
            const QString typed = static_cast<QKeyEvent *>(event)->text();
            return !typed.isEmpty() && typed.front().isPrint() && !Takes(typed.front());
        }
        return event->type() == QEvent::InputMethod && m_keys != FormField::PlainKeys
            && !static_cast<QInputMethodEvent *>(event)->commitString().isEmpty();
    }

private:
    bool Takes(QChar character) const
    {
        const char16_t code = character.unicode();
        if (m_keys == FormField::PlainKeys)
            return !QStringLiteral("&'<>").contains(character);
        return code < 128
            && (character.isDigit() || code == u'-' || (m_keys == FormField::CodeKeys && character.isLetter()));
    }

    const FormField::Keys m_keys;
};

constexpr int MostShown = 185; // pixels: room for the number of a company
const QString LongNumber = QStringLiteral("9999999999.99");

// Two fields fill a line where the window is small, or everything in it large.
bool IsNarrow()
{
    constexpr int enough = 1150;
    const QWidget *const window = FrontWindow();
    return window && window->width() < enough;
}

bool IsNumber(FormField::Type type)
{
    return type == FormField::Whole || type == FormField::Amount || type == FormField::Rate;
}

} // namespace

QLabel *NewHeading(const QString &caption)
{
    auto *const heading = new QLabel(caption);
    heading->setFont(Look::Font(14, true));
    heading->setProperty("Tag", 1);
    heading->setMinimumHeight(Look::ControlHeight);
    return heading;
}

FieldForm::FieldForm(std::span<const FormField> fields, int columns) : m_usualColumns(columns)
{
    auto *const parts = new QVBoxLayout(this);
    parts->setContentsMargins(0, 0, 0, 0);
    parts->setSpacing(Look::Gap);
    for (const FormField &field : fields)
        Add(field);
}

void FieldForm::StartPart(int columns)
{
    m_columns = columns > 0 ? columns : m_usualColumns;
    if (IsNarrow())
        m_columns = std::min(m_columns, 2);
    m_column = 0;
    m_grid = new QGridLayout;
    m_grid->setHorizontalSpacing(Look::Gap);
    m_grid->setVerticalSpacing(Look::Gap);
    for (int column = 0; column < m_columns; ++column)
        m_grid->setColumnStretch(2 * column + 1, 1);
    static_cast<QVBoxLayout *>(layout())->addLayout(m_grid);
}

void FieldForm::Add(const FormField &field)
{
    const QString caption = QString::fromUtf8(field.caption);
    if (field.type == FormField::Heading) {
        layout()->addWidget(NewHeading(caption));
        return StartPart(field.length);
    }
    if (!m_grid)
        StartPart(0);
    const bool hasChoices = field.type == FormField::Options || field.type == FormField::Checks;
    const int width = std::min(m_columns, field.width > 0 ? field.width : hasChoices ? m_columns : 1);
    if (m_column + width > m_columns)
        m_column = 0;
    const int row = m_column == 0 ? m_grid->rowCount() : m_grid->rowCount() - 1;
    QWidget *const control = NewControl(field);
    const QString property = QString::fromLatin1(field.property);
    auto *const label = new TKRVLabel(caption + QStringLiteral("："));
    label->setObjectName(QStringLiteral("lbl_") + property); // what its help is found by
    label->SetMarked(field.isMust);
    label->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    label->setBuddy(control);
    m_grid->addWidget(label, row, 2 * m_column);
    m_grid->addWidget(control, row, 2 * m_column + 1, 1, 2 * width - 1);
    m_column += width;
    if (field.help) {
        label->setProperty("Tag", 1); // needs no other
        (new TFollowHintMgr(this))->Explain(label, QString::fromUtf8(field.help));
    }
    if (field.type == FormField::Checks) {
        for (auto *const box : control->findChildren<TKRVCheckBox *>()) {
            const QString own = box->property("value").toString();
            m_fields.insert(own, {field.type, false, box, label});
            m_order.append(own);
        }
        return;
    }
    m_fields.insert(property, {field.type, field.isShown, control, label});
    m_order.append(property);
}

QWidget *FieldForm::NewControl(const FormField &field)
{
    const QString property = QString::fromLatin1(field.property);
    const auto changed = [this, property] { Changed(property); };
    QWidget *control = nullptr;
    const char *prefix = "edt";
    switch (field.type) {
    case FormField::Date: {
        auto *const edit = new TKRVDateEdit;
        edit->SetDateFmt(QStringLiteral("yyyy-mm-dd"));
        edit->setPlaceholderText(QStringLiteral("请选择日期"));
        edit->clear();
        connect(edit, &QLineEdit::textChanged, this, [this, edit, property] {
            if (edit->text().isEmpty() || edit->Read(edit->text()))
                Changed(property);
        });
        control = edit;
        break;
    }
    case FormField::List: {
        auto *const list = new TKRVComboBox;
        connect(list, &QComboBox::currentIndexChanged, this, changed);
        control = list;
        prefix = "cbb";
        break;
    }
    case FormField::Search: {
        auto *const search = new TIntelligentSearch;
        search->setPlaceholderText(QStringLiteral("－请选择－"));
        connect(search, &TIntelligentSearch::CompleteSelect, this, changed);
        control = search;
        prefix = "cbb";
        break;
    }
    case FormField::Options:
    case FormField::Checks: {
        control = new QWidget;
        auto *const line = new QHBoxLayout(control);
        line->setContentsMargins(0, 0, 0, 0);
        line->setSpacing(2 * Look::Gap);
        for (const FieldOption &option : field.options) {
            const bool isBox = field.type == FormField::Checks;
            QAbstractButton *const button =
                isBox ? static_cast<QAbstractButton *>(new TKRVCheckBox) : new TKRVRadioButton;
            button->setText(QString::fromUtf8(option.caption));
            button->setObjectName(QString::fromLatin1(option.name));
            button->setProperty("value", QString::fromLatin1(option.value));
            connect(button, &QAbstractButton::toggled, this, [=, this](bool isChosen) {
                if (isBox)
                    Changed(button->property("value").toString());
                else if (isChosen)
                    Changed(property);
            });
            line->addWidget(button);
            button->setHidden(option.isHidden); // now that it is no window any more
        }
        line->addStretch();
        prefix = "pnl";
        break;
    }
    default: {
        auto *const edit = new TKRVEdit;
        if (IsNumber(field.type)) {
            edit->SetInputStyle(field.type == FormField::Rate ? TKRVEdit::ISPercent : TKRVEdit::ISNumber);
            edit->SetDecimalLength(field.type == FormField::Whole ? 0 : field.type == FormField::Amount ? 2 : 4);
            edit->setAlignment(Qt::AlignRight);
            if (!field.isShown) // cut at the left, it would be another number
                edit->setMinimumWidth(edit->fontMetrics().horizontalAdvance(LongNumber) + 2 * Look::Gap);
        }
        if (field.length > 0)
            edit->setMaxLength(field.length);
        if (field.keys != FormField::AnyKey)
            new KeyFilter(edit, field.keys);
        connect(edit, &QLineEdit::textEdited, this, changed);
        control = edit;
    }
    }
    control->setObjectName(field.name ? QString::fromLatin1(field.name) : QLatin1String(prefix) + property);
    control->setEnabled(!field.isShown);
    return control;
}

void FieldForm::Changed(const QString &property)
{
    if (!m_isFilling && OnChange)
        OnChange(property);
}

QWidget *FieldForm::Control(const QString &property) const
{
    return m_fields.value(property).control;
}

QLabel *FieldForm::Label(const QString &property) const
{
    return m_fields.value(property).label;
}

void FieldForm::SetEntries(const QString &property, const QList<std::pair<QString, QString>> &entries)
{
    const QScopedValueRollback filling(m_isFilling, true);
    if (auto *const search = qobject_cast<TIntelligentSearch *>(Control(property))) {
        m_entries[property] = entries;
        search->ClearItems();
        for (const auto &[caption, value] : entries)
            search->AddItem(caption);
        return;
    }
    auto *const list = static_cast<TKRVComboBox *>(Control(property));
    list->clear();
    for (const auto &[caption, value] : entries)
        list->addItem(caption, value);
}

QString FieldForm::Value(const QString &property) const
{
    const Field field = m_fields.value(property);
    switch (field.type) {
    case FormField::Date: {
        const QDate date = static_cast<TKRVDateEdit *>(field.control)->Date();
        return date == PropertyText::ClearedDate ? QString() : date.toString(Qt::ISODate);
    }
    case FormField::List:
        return static_cast<TKRVComboBox *>(field.control)->currentData().toString();
    case FormField::Search: {
        const QString chosen = static_cast<TIntelligentSearch *>(field.control)->ContentText();
        for (const auto &[caption, value] : m_entries.value(property)) {
            if (caption == chosen)
                return value;
        }
        return {};
    }
    case FormField::Checks:
        return static_cast<TKRVCheckBox *>(field.control)->isChecked() ? QStringLiteral("1") : QStringLiteral("0");
    case FormField::Options:
        for (const auto *button : field.control->findChildren<QAbstractButton *>()) {
            if (button->isChecked())
                return button->property("value").toString();
        }
        return {};
    default: {
        const auto *const edit = static_cast<TKRVEdit *>(field.control);
        return edit->InputStyle() == TKRVEdit::ISText ? edit->text().trimmed() : edit->NumberText();
    }
    }
}

void FieldForm::SetValue(const QString &property, const QString &value)
{
    const QScopedValueRollback filling(m_isFilling, true);
    const Field field = m_fields.value(property);
    if (!field.control)
        return;
    switch (field.type) {
    case FormField::Date: {
        const QDate date = QDate::fromString(value, Qt::ISODate);
        static_cast<TKRVDateEdit *>(field.control)->SetDate(date.isValid() ? date : PropertyText::ClearedDate);
        break;
    }
    case FormField::List: {
        auto *const list = static_cast<TKRVComboBox *>(field.control);
        list->setCurrentIndex(list->findData(value));
        break;
    }
    case FormField::Search: {
        QString shown;
        for (const auto &[caption, each] : m_entries.value(property)) {
            if (each == value)
                shown = caption;
        }
        static_cast<TIntelligentSearch *>(field.control)->setText(shown);
        break;
    }
    case FormField::Checks:
        static_cast<TKRVCheckBox *>(field.control)->setChecked(value == u'1');
        break;
    case FormField::Options:
        for (auto *button : field.control->findChildren<QAbstractButton *>()) {
            if (button->property("value").toString() == value)
                button->setChecked(true);
        }
        break;
    default:
        if (auto *const edit = static_cast<TKRVEdit *>(field.control); edit->InputStyle() == TKRVEdit::ISText) {
            edit->setMaxLength(std::max(edit->maxLength(), static_cast<int>(value.size()))); // what came by a sheet
            edit->setText(value);
            edit->setCursorPosition(0); // a long text shows its beginning
            if (field.isShown) // others can be narrower
                edit->setMinimumWidth(
                    std::min(MostShown, edit->fontMetrics().horizontalAdvance(value) + 4 * Look::Gap));
        } else
            edit->SetNumberText(value);
    }
}

void FieldForm::SetShown(const QString &property, bool isShown)
{
    const Field field = m_fields.value(property);
    field.control->setVisible(isShown);
    field.label->setVisible(isShown);
}

void FieldForm::SetOpen(const QString &property, bool isOpen)
{
    Control(property)->setEnabled(isOpen);
}

void FieldForm::SetReadOnly()
{
    for (const Field &field : std::as_const(m_fields)) {
        if (auto *const edit = qobject_cast<TKRVEdit *>(field.control))
            edit->setReadOnly(true); // can be read to the end, and copied
        else
            field.control->setEnabled(false);
    }
}

void FieldForm::FocusOn(const QString &property)
{
    if (QWidget *const control = Control(property))
        control->setFocus();
}

void FieldForm::FocusOnFirst()
{
    for (const QString &property : std::as_const(m_order)) {
        if (QWidget *const control = Control(property); control->isEnabled())
            return control->setFocus();
    }
}

void FieldForm::Show(IBusinessObject *object)
{
    for (const QString &property : std::as_const(m_order)) {
        if (object->HasProperty(property))
            SetValue(property, object->GetPropValueByName(property));
    }
    Remember(object);
}

void FieldForm::Remember(IBusinessObject *object)
{
    m_remembered.clear();
    for (const QStringList &properties : {m_order, Others}) {
        for (const QString &property : properties) {
            if (object->HasProperty(property))
                m_remembered.insert(property, object->GetPropValueByName(property));
        }
    }
}

void FieldForm::Store(IBusinessObject *object) const
{
    for (const QString &property : m_order) {
        if (!object->HasProperty(property) || m_fields.value(property).isShown)
            continue;
        if (const QString value = Value(property); value != object->GetPropValueByName(property))
            object->SetPropValueByName(property, value); // else it keeps the decimals that aren't shown
    }
}

bool FieldForm::IsModified(const IBusinessObject *object) const
{
    for (auto value = m_remembered.cbegin(); value != m_remembered.cend(); ++value) {
        if (object->GetPropValueByName(value.key()) != *value)
            return true;
    }
    return false;
}

bool FieldForm::HasNewValue(const QString &property) const
{
    return Value(property) != m_remembered.value(property);
}

void FieldForm::Restore(IBusinessObject *object) const
{
    for (auto value = m_remembered.cbegin(); value != m_remembered.cend(); ++value) {
        if (const auto field = m_fields.constFind(value.key()); field == m_fields.cend() || !field->isShown)
            object->SetPropValueByName(value.key(), *value);
    }
}
