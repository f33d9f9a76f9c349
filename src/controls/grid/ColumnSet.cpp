/*
 * Lets the user choose which columns of a list are shown and totalled and in what order, then
 * stores the choice. All edits go into m_items, whose order must match the grid's rows, because
 * painting, clicks and moves address an item by its row number. Each edit sets m_modified and ends
 * in Changed, directly or through ShowItems, which brings the header's check box and the boxes in
 * the rows up to date. The caller's columns are changed only when Save has stored the items and
 * calls Apply.
 */
#include "ColumnSet.h"

#include "GridViewer.h"
#include "VstUtils.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/Log.h"
#include "frame/services/ColumnSetManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QHeaderView>
#include <QPainter>
#include <QStyleOptionButton>
#include <QToolButton>
#include <QTreeView>

namespace {

// The values are positions in the list given to SetColumns in BuildList, so both must be kept in
// the same order.
enum ListColumn { lcNumber, lcCaption, lcShown, lcTotal };

// An item that must show can still be switched on while it is hidden, but not off again. A locked
// one can't be switched at all.
bool CanToggleShown(const IColumnSetItem &item)
{
    return !item.Locked() && !(item.Shown() && item.MustShow());
}

// A negative TotalState means that the column can't be totalled; 0 is not totalled and 1 is
// totalled.
bool CanTotal(const IColumnSetItem &item)
{
    return !item.Locked() && item.TotalState() >= 0;
}

// Only paints a check box in the widget's style. There is no control behind it: the clicks arrive
// through the grid's OnClick.
void DrawBox(QPainter &painter, const QRect &rect, bool on, bool enabled, QWidget *widget)
{
    QStyleOptionButton box;
    box.initFrom(widget);
    box.rect = rect;
    box.state = (on ? QStyle::State_On : QStyle::State_Off) | (enabled ? QStyle::State_Enabled : QStyle::State_None);
    widget->style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &box, &painter, widget);
}

} // namespace

// The constructor throws when there are no settings to edit. That is caught and logged here, so to
// the caller it looks the same as a cancelled dialog.
bool Tfrm_ColumnSet::Execute(IColumnInfos *columns, const QString &key, IColumnInfos *defaults, bool showTotals)
{
    try {
        Tfrm_ColumnSet dialog(columns, key, defaults, showTotals);
        return dialog.ShowModal() == mrOk;
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("[Tfrm_ColumnSet.Execute]") + QString::fromUtf8(exception.what()));
        return false;
    }
}

Tfrm_ColumnSet::Tfrm_ColumnSet(IColumnInfos *columns, const QString &key, IColumnInfos *defaults, bool showTotals)
    : Tfrm_CustomedDlg(QStringLiteral("frmColumnSet")), m_columns(columns), m_defaults(defaults), m_key(key)
{
    IColumnSetManager *manager = GetColumnSetManager();
    m_items = manager ? manager->Load(key, columns) : nullptr;
    if (!m_items)
        throw Error(QStringLiteral("没有读到显示列设置。"));
    setWindowTitle(QStringLiteral("显示列设置"));

    auto *layout = new QHBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 16, 16, 16);
    layout->setSpacing(Look::Gap);
    auto *list = new QWidget;
    layout->addWidget(list, 1);
    m_grid = new TVSTGridViewer(list);
    BuildList(showTotals);

    auto *buttons = new QVBoxLayout;
    buttons->addStretch();
    // Each button keeps its own copy of step, since the click comes long after this lambda's
    // parameters are gone.
    const auto addMove = [&](const char *name, const char *icon, const QString &hint, int step,
                             const QKeySequence &keys) {
        auto *button = new QToolButton;
        button->setObjectName(QString::fromLatin1(name));
        button->setIcon(Look::Icon(QString::fromLatin1(icon)));
        button->setIconSize({18, 18});
        button->setFixedSize(32, 32);
        button->setAutoRaise(true);
        button->setToolTip(hint);
        button->setShortcut(keys);
        connect(button, &QToolButton::clicked, this, [this, step] { Move(step); });
        buttons->addWidget(button);
    };
    addMove("BtnUP", "arrow-up", QStringLiteral("上移（Alt+↑）"), -1, Qt::ALT | Qt::Key_Up);
    addMove("BtnDown", "arrow-down", QStringLiteral("下移（Alt+↓）"), 1, Qt::ALT | Qt::Key_Down);
    buttons->addStretch();
    layout->addLayout(buttons);

    connect(AddButton("btnOk", QStringLiteral("确认")), &QAbstractButton::clicked, this, &Tfrm_ColumnSet::Save);
    connect(AddButton("btnReset", QStringLiteral("重置"), TKRVSpeedButton::mbkCancel), &QAbstractButton::clicked, this,
            &Tfrm_ColumnSet::Reset);
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    SetBodySize({560, 480});
    ShowItems();
    m_grid->setFocus();
}

void Tfrm_ColumnSet::BuildList(bool showTotals)
{
    // The column for totals appears only if the caller wants totals and at least one item can have
    // one.
    bool anyTotal = false;
    for (int index = 0; index < m_items->GetCount(); ++index)
        anyTotal |= m_items->Item(index)->TotalState() >= 0;
    TVstUtils::InitVst(m_grid, false, false);
    m_grid->SetMultiSelect(false);
    m_grid->SetColumns({
        {.Caption = QStringLiteral("序号"), .Width = 60, .Alignment = Qt::AlignHCenter},
        {.Caption = QStringLiteral("可选信息"), .PropName = QStringLiteral("Caption"), .Width = 200},
        {.Caption = QStringLiteral("显示"), .Width = 90, .Alignment = Qt::AlignHCenter},
        {.Caption = QStringLiteral("合计"),
         .Width = 90,
         .Alignment = Qt::AlignHCenter,
         .Visible = showTotals && anyTotal},
    });
    m_grid->SetAutoSizeColumn(lcCaption);
    // The number is the row's place in the list, not its OrderNumber, so it runs from 1 without
    // gaps whatever the items hold.
    m_grid->OnGetText = [this](const TVSTCell &cell) {
        return cell.Column == lcNumber ? QString::number(cell.Index.row() + 1) : m_grid->PropertyText(cell);
    };
    // The box for "shown" is drawn in every row, greyed where it can't be switched. The box for
    // the total is left out where no total is possible, and greyed while the column is hidden,
    // just when Toggle would refuse the click.
    m_grid->OnAfterPaintCell = [this](const TVSTCell &cell, QPainter &painter, const QRect &rect) {
        const IColumnSetItem &item = *m_items->Item(cell.Index.row());
        if (cell.Column == lcShown)
            DrawBox(painter, rect, item.Shown(), CanToggleShown(item), m_grid);
        else if (cell.Column == lcTotal && CanTotal(item))
            DrawBox(painter, rect, item.TotalState() == 1, item.Shown(), m_grid);
    };
    m_grid->OnClick = [this](const TVSTCell &cell) { Toggle(cell.Index.row(), cell.Column); };
    // In the header, before the word.
    QHeaderView *header = m_grid->Main()->header();
    m_showAll = new QCheckBox(header);
    m_showAll->setObjectName(QStringLiteral("chkSFXS"));
    m_showAll->setToolTip(QStringLiteral("全部显示"));
    // The check box is a child of the header and not part of a section, so it has to be moved by
    // hand whenever a section changes its width.
    const auto place = [this, header] {
        m_showAll->move(header->sectionViewportPosition(lcShown) + 8, (header->height() - m_showAll->height()) / 2);
    };
    // Comes before the first place(), which needs the final height to centre the box.
    m_showAll->adjustSize();
    connect(header, &QHeaderView::sectionResized, this, place);
    place();
    // It has to be clicked: Changed calls setChecked, which emits toggled but not clicked, so
    // updating the box can't set off ToggleAll.
    connect(m_showAll, &QCheckBox::clicked, this, &Tfrm_ColumnSet::ToggleAll);
}

// Used whenever the order or the whole set of items has changed. The current row is set anew after
// SetRows, so that it is the one the caller names.
void Tfrm_ColumnSet::ShowItems(int current)
{
    m_grid->SetRows(m_items.Get());
    m_grid->Main()->setCurrentIndex(m_grid->Main()->model()->index(current, lcShown));
    Changed();
}

// The header's box is ticked only if every item is shown. It is worked out from the items each
// time and never trusted to keep its own state.
void Tfrm_ColumnSet::Changed()
{
    bool all = true;
    for (int index = 0; index < m_items->GetCount(); ++index)
        all &= m_items->Item(index)->Shown();
    m_showAll->setChecked(all);
    m_grid->Refresh();
}

// A click that may change nothing returns early, before m_modified is set, so it doesn't lead to a
// question on leaving.
void Tfrm_ColumnSet::Toggle(int row, int column)
{
    IColumnSetItem &item = *m_items->Item(row);
    if (column == lcShown && CanToggleShown(item))
        item.SetShown(!item.Shown());
    else if (column == lcTotal && CanTotal(item) && item.Shown())
        item.SetTotalState(item.TotalState() == 1 ? 0 : 1);
    else
        return;
    m_modified = true;
    Changed();
}

// Items that can't be switched are passed over, and Changed then corrects the header's box.
// Ticking it while a locked item is hidden, for example, shows the others and leaves the box
// unticked.
void Tfrm_ColumnSet::ToggleAll(bool shown)
{
    for (int index = 0; index < m_items->GetCount(); ++index) {
        IColumnSetItem &item = *m_items->Item(index);
        if (!CanToggleShown(item))
            continue;
        item.SetShown(shown);
        // A column that is hidden here loses its total too. The negative state of one that can't
        // be totalled is left as it is.
        if (!shown && item.TotalState() >= 0)
            item.SetTotalState(0);
    }
    m_modified = true;
    Changed();
}

void Tfrm_ColumnSet::Move(int step)
{
    const TVSTCell cell = m_grid->GetFocusedCell();
    if (!cell.Row) {
        GlobalUIService()->ShowInfo(step < 0 ? QStringLiteral("请选择需要上移的可选信息")
                                             : QStringLiteral("请选择需要下移的可选信息"));
        return;
    }
    const int row = cell.Index.row();
    IColumnSetItem *item = m_items->Item(row);
    // At either end of the list there is no neighbour, and a null one ends the move. Locked items
    // neither move nor let others pass.
    IColumnSetItem *neighbour = m_items->Item(row + step);
    if (!neighbour || item->Locked() || neighbour->Locked())
        return;
    // The numbers change hands as well as the places, so that they stay in the order of the rows.
    // With numbers 3 and 4 in rows 2 and 3, moving row 2 down puts it in row 3 with number 4.
    const int number = item->OrderNumber();
    item->SetOrderNumber(neighbour->OrderNumber());
    neighbour->SetOrderNumber(number);
    m_items->Exchange(row, row + step);
    m_modified = true;
    // The focus follows the moved item, so pressing the shortcut again moves the same one further.
    ShowItems(row + step);
}

// Only replaces the items being edited. Nothing is stored until Save, and m_modified makes sure
// that Save doesn't take the defaults for an unchanged list.
void Tfrm_ColumnSet::Reset()
{
    if (!GlobalUIService()->Confirm(QStringLiteral("确定重置显示列设定吗？")))
        return;
    m_items = GetColumnSetManager()->Defaults(m_defaults);
    m_modified = true;
    ShowItems();
}

// Without changes the dialog closes as cancelled, and Execute returns false. If storing fails it
// stays open with the edits intact, and the caller's columns are not touched.
void Tfrm_ColumnSet::Save()
{
    if (!m_modified) {
        done(mrCancel);
        return;
    }
    if (GetColumnSetManager()->Save(m_key, m_items.Get()) != 0) {
        GlobalUIService()->ShowInfo(QStringLiteral("显示列设定保存失败。"));
        return;
    }
    GlobalUIService()->ShowInfo(QStringLiteral("显示列设定保存成功。"));
    GetColumnSetManager()->Apply(m_key, m_columns);
    done(mrOk);
}

// The cancel button gets here too, although it is connected to QDialog::reject, because that slot
// is virtual. If the user wants to save and saving fails, the dialog stays open; if he says no,
// the edits are dropped.
void Tfrm_ColumnSet::reject()
{
    if (m_modified && GlobalUIService()->Confirm(QStringLiteral("是否保存当前修改？")))
        Save();
    else
        done(mrCancel);
}
