/*
 * A combo box filled from texts with one entry a line, where a second text gives each entry its
 * related data by position. While the list is open, this object filters the events of the view and
 * its window, so that Tab can take an entry and a press outside can be handed on. SetItems has to
 * run before SetRelateItems, since clearing the box drops the related data.
 */
#include "KRVComboBox.h"

#include "DropDown.h"

#include <QAbstractItemView>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QStyle>
#include <QToolTip>
#include <QWheelEvent>

namespace {

QStringList Lines(const QString &text)
{
    QStringList lines = QString(text).remove(u'\r').split(u'\n');
    // Drops just the empty piece after a closing line break: "a\nb\n" gives two lines, an empty
    // text none. Blank lines further up stay, because entries and related texts are paired by line
    // number.
    if (lines.last().isEmpty())
        lines.removeLast();
    return lines;
}

} // namespace

TKRVComboBox::TKRVComboBox(QWidget *parent) : QComboBox(parent), TField(this)
{
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon); // one long entry must not stretch the form
    setMinimumContentsLength(6);
    setInsertPolicy(NoInsert); // what is typed into an editable box is no new entry
    connect(this, &QComboBox::highlighted, this, &TKRVComboBox::ShowItemHint);
}

void TKRVComboBox::SetItems(const QString &lines)
{
    clear();
    addItems(Lines(lines));
    // Qt makes the first entry current when an empty box is filled.
    setCurrentIndex(-1);
}

void TKRVComboBox::SetRelateItems(const QString &lines)
{
    const QStringList related = Lines(lines);
    // Where the related text has fewer lines, value() yields an empty string; surplus lines are
    // ignored.
    for (int i = 0; i < count(); ++i)
        setItemData(i, related.value(i));
}

QString TKRVComboBox::HintOfItem(int index) const
{
    const QString related = RelateItem(index);
    if (!ShowRelateItems || related.isEmpty())
        return itemText(index);
    return QStringLiteral("%1[%2]    %3[%4]").arg(ItemsHeaderWord, itemText(index), RelateItemsHeaderWord, related);
}

int TKRVComboBox::TextWidth(int index) const
{
    return fontMetrics().horizontalAdvance(itemText(index));
}

void TKRVComboBox::showPopup()
{
    int widest = 0;
    if (AutoCalDropArrayWidth && !ActiveHintWhenHidden) {
        for (int i = 0; i < count(); ++i)
            widest = qMax(widest, TextWidth(i));
        widest = qMax(widest, view()->sizeHintForColumn(0)); // with the margins of the list
        widest += style()->pixelMetric(QStyle::PM_ScrollBarExtent, nullptr, this) + 10;
    }
    // A width of 0 also lifts the minimum that an earlier opening set.
    view()->setMinimumWidth(widest);
    // Installing the same filter again doesn't double it, so doing this at each opening is
    // harmless.
    view()->installEventFilter(this);
    view()->window()->installEventFilter(this);
    QComboBox::showPopup();
}

// A click on the box itself only closes the list.
bool TKRVComboBox::PressedBeside(const QMouseEvent &press)
{
    QWidget *const list = view()->window();
    const auto isOn = [&press](const QWidget &widget) {
        return widget.rect().contains(widget.mapFromGlobal(press.globalPosition().toPoint()));
    };
    if (isOn(*list) || isOn(*this))
        return false;
    // Closing the list can run connected code that deletes the form; the guarded pointer notices.
    const QPointer<QWidget> form = window();
    // The press is handed on below, so Qt must not replay it as well.
    list->setAttribute(Qt::WA_NoMouseReplay);
    hidePopup();
    if (form)
        PressBelow(press, form);
    return true;
}

// Tab takes the marked entry, as Enter does, and goes on to the next field.
bool TKRVComboBox::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == view()->window() && event->type() == QEvent::MouseButtonPress)
        return PressedBeside(*static_cast<QMouseEvent *>(event));
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->key() : 0;
    if ((key != Qt::Key_Tab && key != Qt::Key_Backtab) || !view()->isVisible())
        return QComboBox::eventFilter(watched, event);
    // The Return passes through this filter too, but falls to the base class, as only Tab and
    // Backtab are handled here.
    QKeyEvent take(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
    QCoreApplication::sendEvent(view(), &take);
    hidePopup();
    // Posted rather than sent, so the key arrives after the list has closed and this event is
    // done. The event queue owns and deletes it.
    QCoreApplication::postEvent(
        this, new QKeyEvent(QEvent::KeyPress, key, key == Qt::Key_Tab ? Qt::NoModifier : Qt::ShiftModifier));
    return true;
}

void TKRVComboBox::ShowItemHint(int index)
{
    // With this flag set, showPopup doesn't widen the list, so entries can be cut off.
    if (ActiveHintWhenHidden && TextWidth(index) > view()->viewport()->width())
        QToolTip::showText(QCursor::pos(), HintOfItem(index), view());
    else
        QToolTip::hideText();
}

// Rolling through a long form must not change what was chosen in it.
void TKRVComboBox::wheelEvent(QWheelEvent *event)
{
    // An ignored event goes on to the parent, so the form can still scroll.
    event->ignore();
}
