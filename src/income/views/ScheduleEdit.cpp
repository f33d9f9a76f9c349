/*
 * Runs the dialog that edits the items of one record after the other, leaving what is special
 * about a record to a TScheduleForm. LoadCurrent gives the record at m_position to the form,
 * ShowItems puts the form's items into the grid, and a typed value goes through OnNewText to the
 * form's Take. Save drops rows that nobody began, lets the form store the rest and calls onSaved.
 * Stepping and closing both go through CanLeave, which looks at m_modified. The base methods of
 * TScheduleForm handle plain texts, amounts and dates for forms that don't override them.
 */
#include "ScheduleEdit.h"

#include "RowChange.h"
#include "ScheduleParts.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/EditLink.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Dates.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "ui_ScheduleEdit.h"

#include <QHeaderView>
#include <QTreeView>

#include <set>

namespace {

constexpr int FirstColumn = 1;
constexpr int TextLength = 256;

// A cleared date is stored as 0100-01-01 and shows as empty. Of 2024-05-01 00:00:00 the first 10
// characters stay; the minimum is needed because first() must not be asked for more than the text
// has.
QString DateText(const QString &text)
{
    return text.startsWith(QLatin1String("0100-01-01")) ? QString() : text.first(std::min<qsizetype>(text.size(), 10));
}

// The form and the vector of records are only referred to and must outlive the dialog. The
// position must be an index into the records, as the constructor already loads the one it names.
class TfrmScheduleEdit final : public Tfrm_CustomedDlg {
public:
    TfrmScheduleEdit(TScheduleForm &form, const std::vector<IBusinessObject *> &records, int position,
                     std::function<void()> onSaved);

    int Position() const { return m_position; }
    void reject() override;

private:
    void BuildGrid();
    void LoadCurrent();
    void ShowItems(IBusinessObject *selected = nullptr);
    void Step(int step);

    QString CellText(const TVSTCell &cell) const;
    const QString &PropertyOf(const TVSTCell &cell) const { return m_grid->Columns.GetItem(cell.Column)->PropName; }
    void AddItem();
    void DeleteItem(const TVSTCell &cell);
    bool IsComplete(); // else the user is told what is missing
    void EditEmptyCell();
    bool Save();
    bool CanLeave(bool byStep);

    TScheduleForm &m_form;
    const std::vector<IBusinessObject *> &m_records;
    int m_position;
    std::function<void()> m_onSaved;
    const TScheduleForm::TTexts m_texts = m_form.Texts();
    const bool m_editable = m_form.IsOpen();
    std::set<const IBusinessObject *> m_untouched; // new items that nobody has begun
    // Set when a value is taken or a row is added or deleted by the user; cleared by loading a
    // record and by a successful save.
    bool m_modified = false;

    Ui::ScheduleEdit m_ui;
    TVSTGridViewer *m_grid = nullptr;
    TKRVSpeedButton *m_previous;
    TKRVSpeedButton *m_next;
};

TfrmScheduleEdit::TfrmScheduleEdit(TScheduleForm &form, const std::vector<IBusinessObject *> &records, int position,
                                   std::function<void()> onSaved)
    : Tfrm_CustomedDlg(QStringLiteral("frmScheduleEdit")), m_form(form), m_records(records), m_position(position),
      m_onSaved(std::move(onSaved))
{
    SetupUi(m_ui);
    setWindowTitle(m_editable ? m_texts.Title : m_texts.ViewTitle);
    m_ui.pnlZJMSE->setText(m_texts.TotalCaption);
    m_previous = AddButton("btnPrev", QStringLiteral("上一条"), TKRVSpeedButton::mbkClose);
    m_next = AddButton("btnNext", QStringLiteral("下一条"), TKRVSpeedButton::mbkClose);
    m_previous->IsStepper = m_next->IsStepper = true;
    TKRVSpeedButton *const save = AddButton("btnSave", QStringLiteral("保存"));
    TKRVSpeedButton *const back = AddButton("btnBack", m_texts.Leave, TKRVSpeedButton::mbkClose);
    save->setEnabled(m_editable);
    (m_editable ? save : back)->setDefault(true);

    connect(m_previous, &QAbstractButton::clicked, this, [this] { Step(-1); });
    connect(m_next, &QAbstractButton::clicked, this, [this] { Step(1); });
    connect(save, &QAbstractButton::clicked, this, [this] {
        Handle("TfrmScheduleEdit.btnSaveClick", [this] {
            if (m_grid->EndEdit()) // unchanged items may no longer add up
                Save();
        });
    });
    connect(back, &QAbstractButton::clicked, this, &QWidget::close);
    BuildGrid();
    LoadCurrent();
}

void TfrmScheduleEdit::BuildGrid()
{
    m_grid = new TVSTGridViewer(m_ui.pnlMain);
    TVstUtils::InitVst(m_grid, false, false);
    BuildScheduleColumns(m_grid, m_form.Layout(), m_form.WidestColumn());
    // Can only be measured once the columns are built. The body grows when they need more than it
    // has, and never shrinks.
    const int columns = m_grid->Main()->header()->length() + 2 * Look::Margin + 2; // with the frame
    SetBodySize({std::max(Body()->width(), columns), Body()->height()});
    m_grid->SetEditable(m_editable);
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    m_grid->OnCreateEditor = [this](const TVSTCell &cell) { return m_form.NewEditor(*cell.Row, PropertyOf(cell)); };
    m_grid->OnNewText = [this](const TVSTCell &cell, const QString &value) {
        const QString typed = value.trimmed();
        // A wrong date is turned away before Take sees it. An empty one goes on, as that is how a
        // date is cleared.
        if (cell.Row->GetPropDataTypeByName(PropertyOf(cell)) == pdtDate && !typed.isEmpty()
            && !StrToDateTimeDefEx(typed, {}).isValid()) {
            GlobalUIService()->ShowInfo(QStringLiteral("%1不是有效的时间。").arg(typed));
            return true; // the day before stays
        }
        // Take is true only for a real change, so opening a cell and leaving it as it was marks
        // neither the record as modified nor a new row as begun.
        if (m_form.Take(*cell.Row, PropertyOf(cell), value)) {
            m_modified = true;
            m_untouched.erase(cell.Row);
        }
        m_grid->Refresh();
        return true;
    };
    m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &word) {
        Handle("TfrmScheduleEdit.GridMouseUp", [&] { word == AddWord ? AddItem() : DeleteItem(cell); });
    };
}

void TfrmScheduleEdit::LoadCurrent()
{
    m_form.Load(m_records.at(static_cast<size_t>(m_position)));
    m_modified = false;
    m_untouched.clear();
    // Of 3 records, position 0 has no previous one and position 2 no next one. The disabled
    // buttons are what keeps Step within the range.
    m_previous->setEnabled(m_position > 0);
    m_next->setEnabled(m_position + 1 < static_cast<int>(m_records.size()));

    const INsrItem *const person = m_form.Person();
    m_ui.lblXM->setText(GetPersonText(person, QStringLiteral("XM")));
    m_ui.lblZZLX->setText(GetPersonText(person, QStringLiteral("ZZLX")));
    m_ui.lblZZHM->setText(GetPersonText(person, QStringLiteral("ZZHM")));
    m_ui.pnlSDXM->setVisible(!m_form.IncomeItem().isEmpty());
    m_ui.lblSDXM->setText(m_form.IncomeItem());
    m_ui.lblJMSE->setText(FormatMoney(m_form.Required()));
    ShowItems();
    m_grid->Main()->setCurrentIndex(m_grid->Main()->model()->index(0, FirstColumn)); // Enter opens it
    m_grid->Main()->setFocus();
}

// There is always a row to fill in.
void TfrmScheduleEdit::ShowItems(IBusinessObject *selected)
{
    // This row doesn't set m_modified, so a record that was only looked at can be left without a
    // question. Where nothing may be edited no row is added and the grid can be empty.
    if (m_editable && m_form.Items().GetCount() == 0) {
        const Ref<IBusinessObject> item = m_form.NewItem();
        m_form.Items().Add(item.Get());
        m_untouched.insert(item.Get());
    }
    m_grid->SetRows(&m_form.Items());
    if (selected)
        m_grid->Select(selected);
}

QString TfrmScheduleEdit::CellText(const TVSTCell &cell) const
{
    const QString &property = PropertyOf(cell);
    if (property == QLatin1String("XH"))
        return QString::number(cell.Index.row() + 1);
    if (property == QLatin1String("CZ"))
        return GetRowWords(cell, *m_grid, m_editable);
    return m_form.Text(*cell.Row, property);
}

bool TfrmScheduleEdit::IsComplete()
{
    for (int index = 0; index < m_form.Items().GetCount(); ++index) {
        const QString missing = m_form.MissingIn(*m_form.Items().At<IBusinessObject>(index));
        if (missing.isEmpty())
            continue;
        GlobalUIService()->ShowInfo(missing);
        return false;
    }
    return true;
}

// What is missing in the first row that isn't complete.
void TfrmScheduleEdit::EditEmptyCell()
{
    for (int row = 0; row < m_grid->RowCount(); ++row) {
        for (int column = 0; column < m_grid->Columns.Count(); ++column) {
            const TVSTCell cell{m_grid->Row(row), column, 0, nullptr, m_grid->Main()->model()->index(row, column)};
            // What counts is the text the grid shows, and only in columns that can be edited. If
            // none of them is empty, no editor opens.
            if (m_grid->Columns.GetItem(column)->Editable && m_grid->CellText(cell).isEmpty()) {
                m_grid->EditCell(cell);
                return;
            }
        }
    }
}

void TfrmScheduleEdit::AddItem()
{
    // Where the form's MissingIn asks for whole rows, a new one can't be begun before the others
    // are finished.
    if (!IsComplete())
        return EditEmptyCell();
    const Ref<IBusinessObject> item = m_form.NewItem();
    m_form.Items().Add(item.Get());
    m_untouched.insert(item.Get());
    m_modified = true;
    ShowItems(item.Get());
}

void TfrmScheduleEdit::DeleteItem(const TVSTCell &cell)
{
    // The place in the grid also serves as the index into Items(), so both must have the same
    // order. When the only row is deleted, ShowItems puts a fresh one in its place.
    const int row = cell.Index.row();
    const QString question = m_form.DeleteQuestion(row + 1);
    if (!question.isEmpty() && !GlobalUIService()->Confirm(question))
        return;
    m_untouched.erase(cell.Row);
    m_form.Items().Delete(row);
    m_modified = true;
    ShowItems();
}

bool TfrmScheduleEdit::Save()
{
    // Those that nobody began are no items.
    const int least = m_form.CanBeEmpty() ? 0 : 1;
    // Backwards, so that a deletion doesn't shift the items still to come. With a least of 1 and
    // three rows, the last two untouched, both go and one stays; if all three are untouched, the
    // first stays and is checked and saved like any other.
    for (int index = m_form.Items().GetCount() - 1; index >= 0 && m_form.Items().GetCount() > least; --index) {
        if (m_untouched.erase(m_form.Items().At<IBusinessObject>(index)) > 0)
            m_form.Items().Delete(index);
    }
    if (!IsComplete()) {
        ShowItems();
        EditEmptyCell();
        return false;
    }
    const TScheduleForm::TOutcome outcome = m_form.Save(m_records.at(static_cast<size_t>(m_position)));
    // Comes after the form has saved, so that the fresh row for a record without items isn't saved
    // with it.
    ShowItems();
    if (!outcome.Done) {
        // The form can name the cell at fault by row and property; otherwise the cell is looked
        // for by the message.
        const int column = m_grid->Columns.IndexOfPropName(outcome.Property);
        if (outcome.Row >= 0 && column >= 0)
            m_grid->EditCell({m_form.Items().At<IBusinessObject>(outcome.Row), column, 0, nullptr,
                              m_grid->Main()->model()->index(outcome.Row, column)});
        else
            TVstUtils::EditNamedCell(m_grid, outcome.Message);
        return false;
    }
    m_modified = false;
    m_onSaved();
    GlobalUIService()->ShowInfo(QStringLiteral("保存成功。"));
    return true;
}

bool TfrmScheduleEdit::CanLeave(bool byStep)
{
    // The open editor ends first, as its value may be what sets m_modified.
    if (!m_grid->EndEdit())
        return false;
    if (!m_modified || !m_editable)
        return true;
    // Such a form saves without asking, but only on a step; closing with changes still asks. If
    // the save fails, the user stays on this record.
    if (byStep && m_form.SavesOnStep())
        return Save();
    const TLeaving leaving = AskBeforeLeaving(m_texts.Question);
    return leaving == lvDiscard || (leaving == lvSave && Save());
}

void TfrmScheduleEdit::Step(int step)
{
    Handle("TfrmScheduleEdit.Step", [&] {
        if (!CanLeave(true))
            return;
        // Moves only once leaving is agreed, because Save in CanLeave still writes to the record
        // at the old position.
        m_position += step;
        LoadCurrent();
    });
}

void TfrmScheduleEdit::reject()
{
    if (CanLeave(false))
        Tfrm_CustomedDlg::reject();
}

} // namespace

QString TScheduleForm::Text(const IBusinessObject &item, const QString &property) const
{
    const QString text = item.GetPropValueByName(property);
    switch (item.GetPropDataTypeByName(property)) {
    case pdtMoney:
        return FormatMoney(Money::FromDouble(text.toDouble()));
    case pdtDate:
        return DateText(text);
    default:
        return text;
    }
}

std::unique_ptr<TVSTEditLink> TScheduleForm::NewEditor(const IBusinessObject &item, const QString &property) const
{
    const TPropDataType type = item.GetPropDataTypeByName(property);
    if (type == pdtDate)
        return std::make_unique<TPropertyEditLink>(etDate);
    const bool isAmount = type == pdtMoney;
    auto link = std::make_unique<TPropertyEditLink>(isAmount ? etAmount : etText);
    // The field exists only once the editor is opened, so its limits are set then. It must be a
    // TKRVEdit, as the cast to a reference throws otherwise.
    link->OnEditorCreated = [isAmount](TPropertyEditLink &created) {
        auto &edit = dynamic_cast<TKRVEdit &>(*created.Editor());
        if (isAmount)
            SetAmountInput(edit);
        else
            edit.setMaxLength(TextLength);
    };
    return link;
}

bool TScheduleForm::Take(IBusinessObject &item, const QString &property, const QString &value) const
{
    QString text = value.trimmed();
    // Brings the input into the form in which it is stored, so that the comparison below finds
    // only real differences: abc with spaces around it equals a stored abc, and an emptied date
    // becomes ClearedDate.
    if (item.GetPropDataTypeByName(property) == pdtMoney)
        text = Money::FromDouble(text.toDouble()).ToText(); // 0 when it was emptied
    else if (item.GetPropDataTypeByName(property) == pdtDate && text.isEmpty())
        text = PropertyText::FromDate(PropertyText::ClearedDate);
    if (text == item.GetPropValueByName(property))
        return false;
    item.SetPropValueByName(property, text);
    return true;
}

int ShowScheduleEdit(TScheduleForm &form, const std::vector<IBusinessObject *> &records, int position,
                     std::function<void()> onSaved)
{
    TfrmScheduleEdit dialog(form, records, position, std::move(onSaved));
    dialog.ShowModal();
    return dialog.Position();
}
