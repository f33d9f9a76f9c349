/*
 * Shows one row of an instalment filing in a modal dialog to be added, changed or viewed. Store()
 * writes the form into the row, Check() verifies it, and SaveRow() hands it to the caller's save
 * function; Save(), Leave() and Move() all build on these. Since the row is written before
 * anything is asked, the form keeps the former values, by which IsModified() finds changes and
 * Restore() takes them back.
 */
#include "InstalmentEdit.h"

#include "FilingPage.h"
#include "InstalmentForms.h"
#include "PersonPanel.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QLabel>

namespace {

class Tfrm_FQBAEdit final : public TFilingEdit {
public:
    // The row must not be null, as its kind is read here. The form is made once from that kind and
    // the basis, and rows reached later by Move() are shown in the same form.
    explicit Tfrm_FQBAEdit(const InstalmentEditing &editing)
        : TFilingEdit("Tfrm_FQBAEdit", QStringLiteral("frmFQBAEdit"), Title(editing.mode)), m_editing(editing),
          m_person(new PersonPanel("edt_")), m_form(new InstalmentRowForm(editing.row->Kind(), editing.basis))
    {
        const bool isAdding = editing.mode == RowMode::Add;
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
        layout->setSpacing(Look::Gap);
        layout->addWidget(m_person);
        layout->addWidget(m_form);
        layout->addStretch();
        SetBodySize({768, 0});

        m_previous = AddTool("btnPrev", "上一条", [this] { Move(false); });
        m_previous->SetButtonKind(TKRVSpeedButton::mbkClose);
        m_next = AddTool("btnNext", "下一条", [this] { Move(true); });
        m_previous->IsStepper = m_next->IsStepper = true;
        m_save = AddTool("btnSave", "保存", [this] { Save(); });
        m_save->SetButtonKind(TKRVSpeedButton::mbkNormal);
        m_save->setDefault(true);
        AddTool("btnCancel", "关闭", [this] { Leave(); });
        // While adding there are no neighbouring rows to step to.
        m_previous->setHidden(isAdding);
        m_next->setHidden(isAdding);

        m_person->Fill(*GetTaxNsrManager()->GetNormalNsrItems(), isAdding);
        m_save->setEnabled(!IsReadOnly());
        if (IsReadOnly())
            m_form->SetRowReadOnly();
        ShowRow();
        // Adding starts with the choice of a person; otherwise he is already given.
        isAdding ? m_person->TakeFocus() : m_save->setFocus();
    }

private:
    bool IsReadOnly() const { return m_editing.mode == RowMode::View; }
    IKRV_YHBA_FQBAItem *Row() const { return m_editing.row.Get(); }

    static QString Title(RowMode mode)
    {
        return mode == RowMode::Add ? QStringLiteral("分期备案新增")
            : mode == RowMode::View ? QStringLiteral("分期备案查看")
                                    : QStringLiteral("分期备案修改");
    }

    void ShowRow()
    {
        m_person->SetMonth(m_editing.month);
        m_person->Show(Row()->Person());
        m_form->ShowRow(Row());
    }

    // While adding, a chosen person alone counts as a change. It compares the row with the form's
    // former values, so Store() has to run first.
    bool IsModified() const
    {
        return m_editing.mode == RowMode::Add ? m_person->Person() != nullptr || m_form->IsModified(Row())
                                              : m_form->IsModified(Row());
    }

    // What stands in the form goes into the row; tells what there is no value.
    QString Store()
    {
        m_form->EndEdit();
        // Leaves before the row is touched, so a wrong date does not store half of the form.
        if (const QString wrong = FindWrongDate(m_form); !wrong.isEmpty())
            return QStringLiteral("%1不是有效的时间。").arg(wrong);
        // The person of an existing row is not changed here.
        if (m_editing.mode == RowMode::Add)
            Row()->SetPerson(m_person->Person());
        m_form->StoreRow(Row());
        return {};
    }

    // Unlike the incentive report's, this Verify() gives true when all is well. A fault without a
    // property is taken to be the person's, and the focus goes there.
    bool Check()
    {
        QString message, property;
        if (Row()->Verify(message, property))
            return true;
        ShowInfo(message);
        property.isEmpty() ? m_person->TakeFocus() : m_form->FocusOnRow(property);
        return false;
    }

    // The row keeps its former values in mind until it is stored: the next try asks again.
    bool SaveRow()
    {
        const INsrItem *const person = Row()->Person();
        // A changed row needs a person whose NSRZT() is 0; otherwise neither the check nor save()
        // is reached.
        if (m_editing.mode == RowMode::Change && (!person || person->NSRZT() != 0)) {
            ShowInfo(QStringLiteral("当前纳税人信息不全，系统不能进行保存，请检查！"));
            return false;
        }
        // A row that fails the check is not handed to save(). If save() refuses, the former values
        // are kept, so the row still counts as changed.
        if (!Check() || !m_editing.save(m_editing.row))
            return false;
        if (m_editing.mode == RowMode::Add) {
            ShowRow(); // the next person
            m_person->TakeFocus();
        } else {
            m_form->Remember(Row());
        }
        return true;
    }

    void Save()
    {
        if (const QString fault = Store(); !fault.isEmpty())
            return ShowInfo(fault);
        // While adding it goes to SaveRow() even with nothing filled in, so that Check() can tell
        // what is missing. An existing row without changes is checked but not handed to save()
        // again.
        if (IsModified() || m_editing.mode == RowMode::Add)
            SaveRow();
        else if (Check())
            ShowInfo(QStringLiteral("保存成功。"));
    }

    void Leave()
    {
        if (!IsReadOnly()) {
            const QString fault = Store();
            // A fault counts as a change, since Store() could not take what was typed. The user
            // may still discard it, but choosing to save shows the fault and keeps the dialog
            // open.
            const TLeaving leaving = !fault.isEmpty() || IsModified() ? AskBeforeLeaving(SaveQuestion) : lvDiscard;
            if (leaving == lvStay)
                return;
            if (leaving == lvSave) {
                if (!fault.isEmpty())
                    return ShowInfo(fault);
                if (!SaveRow())
                    return;
            }
        }
        done(mrCancel);
    }

    // Store() has already written the form into the row, so discarding has to restore it before
    // moving on. Unlike in Leave(), a fault stops the move without a question.
    void Move(bool isForward)
    {
        if (!IsReadOnly()) {
            if (const QString fault = Store(); !fault.isEmpty())
                return ShowInfo(fault);
            if (m_form->IsModified(Row())) {
                const TLeaving leaving = AskBeforeLeaving(SaveQuestion);
                if (leaving == lvDiscard)
                    m_form->Restore(Row());
                else if (leaving == lvStay || !SaveRow())
                    return;
            }
        }
        // Without a row from move() the present one stays shown, but the buttons are still set.
        bool hasMore = false;
        const Ref<IKRV_YHBA_FQBAItem> row = m_editing.move(isForward, hasMore);
        if (row) {
            m_editing.row = row;
            ShowRow();
        }
        // The way back is open after any step. Going forward to the last row gives hasMore false:
        // the next button is closed and the previous one open.
        m_previous->setEnabled(isForward || hasMore);
        m_next->setEnabled(!isForward || hasMore);
    }

    // A copy, so stepping to another row does not change the caller's own.
    InstalmentEditing m_editing;
    PersonPanel *const m_person;
    InstalmentRowForm *const m_form;
    TKRVSpeedButton *m_previous, *m_next, *m_save;
};

} // namespace

// Returns nothing: what was saved has reached the caller through its save function.
void ShowFQBAEdit(const InstalmentEditing &editing)
{
    Tfrm_FQBAEdit(editing).ShowModal();
}
