/*
 * Runs the editing of one cell at a time inside the tree. Start first ends the edit that is open,
 * then asks the grid for permission and for an editor, and puts it over the cell. From there the
 * event filter on the editor decides: keys and lost focus lead to End, which saves, or to Cancel,
 * which drops the input, and GoOn looks for the next cell to open. Both ways of closing pass
 * through Close, and m_ending keeps them from interrupting a save that is still running.
 */
#include "EditLink.h"
#include "GridParts.h"
#include "controls/fields/KRVEdit.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QKeyEvent>

TVSTEditing::TVSTEditing(TVSTGridViewer::Parts &parts) : m(parts)
{
    connect(m.tree, &TVSTTree::Moved, this, &TVSTEditing::Place);
    connect(m.tree->header(), &QHeaderView::sectionResized, this, &TVSTEditing::Place);
    // Both signals come before the rows change, so the editor is gone before its index is moved or
    // invalidated. What was typed is dropped, unless End is just saving it.
    connect(&m.model, &QAbstractItemModel::modelAboutToBeReset, this, &TVSTEditing::Cancel);
    connect(&m.model, &QAbstractItemModel::layoutAboutToBeChanged, this, &TVSTEditing::Cancel);
}

TVSTEditing::~TVSTEditing() = default;

bool TVSTEditing::Start(const QPersistentModelIndex &index)
{
    // End is true when nothing was open, and false when the input was refused or is still being
    // saved, so a second editor can't open over the first. The index is persistent because a save
    // may sort or reload the rows; it follows its row or turns invalid.
    if (!End() || !index.isValid()) // saving may have brought new rows
        return false;
    const TVSTCell cell = m.model.Cell(index);
    const TVSTColumn *column = m.grid.Columns.GetItem(cell.Column);
    if (!m.editable || !column || !column->Editable || (m.grid.OnEditing && !m.grid.OnEditing(cell)))
        return false;
    std::unique_ptr<TVSTEditLink> link =
        m.grid.OnCreateEditor ? m.grid.OnCreateEditor(cell) : std::make_unique<TVSTEditLink>();
    if (!link)
        return false;
    m.tree->selectionModel()->setCurrentIndex(index, QItemSelectionModel::NoUpdate);
    m.tree->scrollTo(index);
    link->m_grid = &m.grid;
    link->m_cell = cell;
    link->m_row = cell.Row;
    link->m_editor = link->PrepareEdit(m.tree->viewport());
    if (!link->m_editor)
        return false;
    // Only a link that has an editor becomes the current one; on the earlier returns it is
    // destroyed with the local pointer. Place needs both m_link and m_index, so they are set
    // before it.
    m_link = std::move(link);
    m_index = index;
    m_link->Editor()->installEventFilter(this);
    Place();
    m_link->BeginEdit();
    return true;
}

void TVSTEditing::Place()
{
    // The editor leaves the last pixel free at the right and at the bottom: a cell of 120 by 30
    // gets an editor of 119 by 29.
    if (m_link && m_link->Editor() && m_index.isValid())
        m_link->Editor()->setGeometry(m.tree->visualRect(m_index).adjusted(0, 0, -1, -1));
}

void TVSTEditing::FocusEditor()
{
    m_link->Editor()->setFocus(Qt::OtherFocusReason);
}

void TVSTEditing::Type(QKeyEvent *event)
{
    if (m_link && m_link->Editor())
        QCoreApplication::sendEvent(m_link->Editor(), event);
}

void TVSTEditing::OpenList()
{
    if (auto *const list = m_link ? qobject_cast<QComboBox *>(m_link->Editor()) : nullptr)
        list->showPopup();
}

bool TVSTEditing::End()
{
    // Nothing open counts as success. A call that arrives while EndEdit is running, say because a
    // message took the focus, gets false and changes nothing.
    if (!m_link || m_ending)
        return !m_link;
    // What the link shows to the user meanwhile takes the focus away.
    m_ending = true;
    const QString before = m_link->CellText();
    bool accepted = false;
    try {
        accepted = m_link->EndEdit();
    } catch (...) {
        m_ending = false;
        throw;
    }
    m_ending = false;
    // Close takes the link out of m_link before AfterEdit runs, so AfterEdit may start another
    // edit; the old link lives until the statement ends. After a refusal the focus goes back only
    // once the current event is done, as it may be the very loss of focus that called End, and by
    // then the link may be gone.
    if (accepted) {
        if (m_index.isValid() && m_link->CellText() != before)
            m.grid.DeselectVisited();
        Close()->AfterEdit();
    } else
        QMetaObject::invokeMethod(
            this, [this] { m_link ? FocusEditor() : void(); }, Qt::QueuedConnection);
    return accepted;
}

void TVSTEditing::Cancel()
{
    if (m_link && !m_ending)
        Close();
}

std::unique_ptr<TVSTEditLink> TVSTEditing::Close()
{
    // With m_link empty the event filter ignores whatever hiding the editor sets off, so closing
    // can't lead to another End.
    std::unique_ptr<TVSTEditLink> link = std::move(m_link);
    QWidget *editor = link->Editor();
    if (!editor)
        return link;
    editor->removeEventFilter(this);
    // Asked before hide, which takes the focus away. Only an editor that had it passes it on to
    // the tree; focus that is already elsewhere stays there.
    const bool focused = editor->isAncestorOf(QApplication::focusWidget()) || editor->hasFocus();
    editor->hide();
    if (focused)
        m.tree->setFocus(Qt::OtherFocusReason);
    m.tree->viewport()->update();
    return link;
}

// Steps cell by cell, forward with 1 and back with -1, until Start opens one or the rows run out.
// With 5 columns, a step forward from column 4 goes to column 0 of the row below, and a step back
// from column 0 to column 4 of the row above. Hidden columns and those that Start turns down are
// passed over.
void TVSTEditing::GoOn(QModelIndex index, int step)
{
    const int columns = m.model.columnCount();
    while (index.isValid()) {
        const int column = index.column() + step;
        if (column < 0 || column >= columns) {
            const QModelIndex row = step > 0 ? m.tree->indexBelow(index) : m.tree->indexAbove(index);
            index = row.siblingAtColumn(step > 0 ? 0 : columns - 1);
            if (!index.isValid())
                return;
            m.tree->selectionModel()->setCurrentIndex(index, QItemSelectionModel::NoUpdate);
        } else {
            index = index.siblingAtColumn(column);
        }
        if (!m.tree->header()->isSectionHidden(index.column()) && Start(index))
            return;
    }
}

bool TVSTEditing::eventFilter(QObject *watched, QEvent *event)
{
    if (!m_link || watched != m_link->Editor())
        return false;
    switch (event->type()) {
    // Accepting the override makes Escape arrive as a key press, where it cancels the edit,
    // instead of setting off a shortcut of the window.
    case QEvent::ShortcutOverride:
        if (static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape)
            event->accept();
        return false;
    case QEvent::KeyPress:
        return KeyPressed(static_cast<QKeyEvent *>(event));
    case QEvent::MouseButtonDblClick:
        if (m.grid.OnDblClick) {
            // Saving may release or move the row, so a reference keeps it alive and a persistent
            // index follows it; the cell then gets the index as it is after the save.
            TVSTCell cell = m_link->Cell();
            const Ref<IBusinessObject> row(cell.Row);
            const QPersistentModelIndex index = m_index;
            if (End()) {
                cell.Index = index;
                m.grid.OnDblClick(cell);
            }
            return true;
        }
        return false;
    case QEvent::FocusOut: {
        // When the window is switched or a popup or menu opens, the focus comes back, and the edit
        // stays open. Any other loss saves it.
        const Qt::FocusReason reason = static_cast<QFocusEvent *>(event)->reason();
        const bool returns = reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason
            || reason == Qt::MenuBarFocusReason || QApplication::activePopupWidget(); // such as its own list
        if (!returns)
            End();
        return false;
    }
    default:
        return false;
    }
}

// A column that was copied from a workbook is no number.
bool TVSTEditing::RefusesBlock()
{
    const auto *const edit = qobject_cast<const TKRVEdit *>(m_link->Editor());
    // Trimming drops the line break that ends a copied cell: "5\n" counts as one line and may be
    // pasted, "1\n2\n3\n" as three.
    const auto lines = QGuiApplication::clipboard()->text().trimmed().count(u'\n') + 1;
    if (!edit || edit->InputStyle() == TKRVEdit::ISText || lines == 1)
        return false;
    // Closed before the message appears, since the message takes the focus and the loss would save
    // the edit.
    Cancel();
    GlobalUIService()->ShowInfo(
        QStringLiteral("复制的内容有%1行，一次只能粘贴一个单元格。整列数据请通过【导入】录入。").arg(lines));
    return true;
}

bool TVSTEditing::KeyPressed(QKeyEvent *event)
{
    if (event->matches(QKeySequence::Paste) && RefusesBlock())
        return true;
    // Row and column are noted as plain numbers too: if the save resets the model, the persistent
    // index turns invalid and GoOn continues from the same position among the new rows.
    const QPersistentModelIndex index = m_index;
    const int row = index.row();
    const int column = index.column();
    const bool plain = !(event->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier));
    switch (event->key()) {
    case Qt::Key_Escape:
        Cancel();
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
        // The form may have shown its rows anew.
        if (End()) {
            m.grid.DeselectVisited();
            GoOn(index.isValid() ? QModelIndex(index) : m.model.index(row, column),
                 event->key() == Qt::Key_Backtab ? -1 : 1);
        }
        return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
        // Other editors, such as a combo box, need the arrow keys themselves. Here the value is
        // saved first and the tree then gets the same key, to move on by a row.
        if (!plain || !qobject_cast<TKRVEdit *>(m_link->Editor()))
            return false;
        if (End())
            QCoreApplication::sendEvent(m.tree, event);
        return true;
    default:
        return false;
    }
}
