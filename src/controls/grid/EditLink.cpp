/*
 * Creates the control for editing one grid cell, fills it with the cell's text and hands the
 * result back. A link goes through PrepareEdit, BeginEdit, EndEdit and AfterEdit in that order.
 * TVSTEditLink only shows text, while TPropertyEditLink picks a control by its type and passes
 * changed text to the grid's StoreText.
 */
#include "EditLink.h"

#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "frame/Dates.h"

TVSTEditLink::~TVSTEditLink()
{
    if (m_editor)
        m_editor->deleteLater(); // its own key press may be what ends the edit
}

// Dereferences without a test, so the link's cell must name an existing column.
const TVSTColumn &TVSTEditLink::Column() const
{
    return *m_grid->Columns.GetItem(m_cell.Column);
}

TKRVEdit *TVSTEditLink::NewEdit(QWidget *parent) const
{
    auto *edit = new TKRVEdit(parent);
    edit->setAlignment(Column().Alignment | Qt::AlignVCenter);
    edit->setText(CellText());
    return edit;
}

QWidget *TVSTEditLink::PrepareEdit(QWidget *parent)
{
    TKRVEdit *edit = NewEdit(parent);
    edit->setReadOnly(true);
    return edit;
}

void TVSTEditLink::BeginEdit()
{
    m_editor->show();
    m_editor->setFocus(Qt::OtherFocusReason);
    if (auto *edit = qobject_cast<QLineEdit *>(m_editor))
        edit->selectAll();
}

bool TVSTEditLink::EndEdit()
{
    return true;
}

QString TVSTEditLink::GetEditorText() const
{
    const auto *edit = qobject_cast<TKRVEdit *>(m_editor);
    // Other controls are asked for their "text" property, which lets a derived link use its own
    // control without overriding this.
    if (!edit)
        return m_editor ? m_editor->property("text").toString() : QString();
    // An emptied number field stays empty and isn't passed through NumberText.
    if (edit->InputStyle() == TKRVEdit::ISText || edit->text().isEmpty())
        return edit->text();
    return edit->NumberText();
}

QWidget *TPropertyEditLink::PrepareEdit(QWidget *parent)
{
    if (IsReadOnly())
        return nullptr;
    const QString text = CellText();
    switch (m_type) {
    case etText:
    case etWideText:
        return NewEdit(parent);
    case etAmount:
    case etRate: {
        TKRVEdit *edit = NewEdit(parent);
        edit->SetInputStyle(TKRVEdit::IsFloat);
        edit->SetDecimalLength(m_type == etAmount ? 2 : 6);
        // The cell's text may have thousands separators: "1,234.50" goes in as "1234.50".
        edit->SetNumberText(QString(text).remove(u','));
        return edit;
    }
    case etList:
        return new TKRVComboBox(parent);
    case etSearch: {
        auto *search = new TIntelligentSearch(parent);
        search->setText(text);
        return search;
    }
    case etPlainDate:
    case etDate:
    case etMonthStart:
    case etMonthEnd: {
        auto *edit = new TKRVDateEdit(parent);
        const bool days = m_type == etPlainDate || m_type == etDate;
        edit->SetCalendarMode(days ? cmDays : cmMonths);
        edit->SetDateFmt(days ? QStringLiteral("yyyy-mm-dd") : QStringLiteral("yyyy-mm"));
        edit->SetDate(days ? StrToDateTimeDefEx(text, {}).date() : MonthStartDate(text).date());
        edit->OnSelectDate = OnSelectDate;
        return edit;
    }
    default:
        // etCustom ends here too, so without an override of PrepareEdit the edit is refused.
        return nullptr;
    }
}

// The handlers run before the base shows and focuses the editor, so its content is ready when it
// appears and selectAll covers it.
void TPropertyEditLink::BeginEdit()
{
    if (OnEditorCreated)
        OnEditorCreated(*this);
    if (auto *list = qobject_cast<TKRVComboBox *>(Editor()); list && OnComboPopup)
        OnComboPopup(*list, Cell());
    if (auto *search = qobject_cast<TIntelligentSearch *>(Editor()); search && OnSearchPopup)
        OnSearchPopup(*search, Cell());
    TVSTEditLink::BeginEdit();
}

// Unchanged text is not stored, but OnEndEdit still runs. If StoreText refuses, the editor stays
// open and OnEndEdit isn't called.
bool TPropertyEditLink::EndEdit()
{
    const QString text = GetEditorText();
    if (text != CellText() && !Grid()->StoreText(Cell(), text))
        return false;
    if (OnEndEdit)
        OnEndEdit(*this);
    return true;
}

void TPropertyEditLink::AfterEdit()
{
    if (OnAfterEdit)
        OnAfterEdit(*this);
}

QString TPropertyEditLink::GetEditorText() const
{
    if (const auto *list = qobject_cast<TKRVComboBox *>(Editor()))
        return list->currentText();
    const auto *edit = qobject_cast<TKRVDateEdit *>(Editor());
    if (!edit)
        return TVSTEditLink::GetEditorText();
    // What is no date goes on as it was typed: whoever stores it says what is wrong.
    const std::optional<QDate> date = edit->Read(edit->text());
    if (!date)
        return edit->text();
    // For a month's end the day becomes the last one: February 2024 gives 2024-02-29. Other types
    // keep the day that was read.
    const int lastDay = m_type == etMonthEnd ? date->daysInMonth() : date->day();
    return PropertyText::FromDate(QDate(date->year(), date->month(), lastDay));
}

// Takes characters 0 to 3 as the year and 5 to 6 as the month, whatever stands between them. Text
// without numbers there gives month 0, and so an invalid result.
QDateTime MonthStartDate(const QString &month)
{
    return QDate(month.left(4).toInt(), month.mid(5, 2).toInt(), 1).startOfDay();
}

// The last millisecond of the month: "2024-02" gives 2024-02-29 23:59:59.999. An invalid start is
// returned as it is.
QDateTime MonthEndDate(const QString &month)
{
    const QDateTime start = MonthStartDate(month);
    return start.isValid() ? start.addMonths(1).addMSecs(-1) : start;
}
