/*
 * Shows the ticked rows of a drop-down list as the text of an edit that can't be typed into. The
 * tick states in the list are the only store: Checked reads them and ShowChecked rewrites the text
 * from them. A tick by the user arrives through itemChanged and emits Changed, while SetItems and
 * SetChecked update the text silently. Open remembers the ticks so that a cancelled close can
 * restore them.
 */
#include "KRVCheckListEdit.h"

#include "DropDown.h"
#include "controls/style/Look.h"

#include <QKeyEvent>
#include <QListWidget>
#include <QPainter>
#include <QStyleOptionFrame>
#include <QVBoxLayout>

namespace {

constexpr int MostRows = 10;
constexpr int ArrowWidth = 28;

} // namespace

TKRVCheckListEdit::TKRVCheckListEdit(QWidget *parent)
    : TKRVEdit(parent), m_drop(new DropDown(this)), m_list(new QListWidget(m_drop))
{
    setReadOnly(true);
    setTextMargins(0, 0, ArrowWidth - Look::Gap, 0);
    m_list->setFrameShape(QFrame::NoFrame);
    m_list->setObjectName(QStringLiteral("lstChecked"));
    auto *const layout = new QVBoxLayout(m_drop);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->addWidget(m_list);
    // The list itself ticks only by its boxes and Space.
    connect(m_list, &QListWidget::itemPressed, this, [this](QListWidgetItem *item) { m_pressed = item->checkState(); });
    connect(m_list, &QListWidget::itemClicked, this, [this](QListWidgetItem *item) {
        // A click on the box has already toggled the item, so its state differs from the one at
        // the press. A click on the text has not, and is toggled here; without the comparison a
        // click on the box would toggle twice.
        if (item->checkState() == m_pressed)
            item->setCheckState(m_pressed == Qt::Checked ? Qt::Unchecked : Qt::Checked);
    });
    connect(m_list, &QListWidget::itemChanged, this, [this] {
        ShowChecked();
        emit Changed();
    });
    connect(m_list, &QListWidget::itemActivated, m_drop, &QWidget::hide); // Enter keeps what is ticked
    connect(m_drop, &DropDown::Closed, this, [this](bool cancelled) {
        if (cancelled && m_before != Checked()) {
            // SetChecked is silent, so the signal has to follow by hand.
            SetChecked(m_before);
            emit Changed();
        }
    });
}

void TKRVCheckListEdit::SetItems(const QStringList &names)
{
    // Blocks only the list widget's own signals, so no Changed goes out per item; the model's
    // signals still reach the view.
    const QSignalBlocker silent(m_list);
    m_list->clear();
    for (const QString &name : names) {
        auto *const item = new QListWidgetItem(name, m_list);
        item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable);
        item->setCheckState(Qt::Unchecked);
    }
    ShowChecked();
}

QStringList TKRVCheckListEdit::Checked() const
{
    QStringList names;
    for (int row = 0; row < m_list->count(); ++row) {
        if (m_list->item(row)->checkState() == Qt::Checked)
            names << m_list->item(row)->text();
    }
    return names;
}

void TKRVCheckListEdit::SetChecked(const QStringList &names)
{
    const QSignalBlocker silent(m_list);
    // Matches by text, so rows with equal names are ticked together.
    for (int row = 0; row < m_list->count(); ++row)
        m_list->item(row)->setCheckState(names.contains(m_list->item(row)->text()) ? Qt::Checked : Qt::Unchecked);
    ShowChecked();
}

void TKRVCheckListEdit::ShowChecked()
{
    setText(Checked().join(u','));
    // Keeps the start of a long text in view rather than its end.
    setCursorPosition(0);
}

void TKRVCheckListEdit::Open()
{
    if (!isEnabled() || m_list->count() == 0)
        return;
    m_before = Checked();
    // The 8 makes up for the layout margins of 4 on both sides. Beyond ten rows the list scrolls.
    m_list->setFixedSize(qMax(width() - 8, m_list->sizeHintForColumn(0) + 24),
                         qMin(m_list->count(), MostRows) * m_list->sizeHintForRow(0) + 4);
    // Space and the arrows need a current row to work on.
    if (!m_list->currentItem())
        m_list->setCurrentRow(0);
    m_drop->Open();
    m_list->setFocus();
}

void TKRVCheckListEdit::mousePressEvent(QMouseEvent *event)
{
    TKRVEdit::mousePressEvent(event);
    if (event->button() == Qt::LeftButton)
        Open();
}

void TKRVCheckListEdit::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Space || event->key() == Qt::Key_Down)
        Open();
    else
        TKRVEdit::keyPressEvent(event);
}

void TKRVCheckListEdit::initStyleOption(QStyleOptionFrame *option) const
{
    TKRVEdit::initStyleOption(option);
    // The style would otherwise draw the field as one that can't be filled.
    option->state &= ~QStyle::State_ReadOnly;
}

void TKRVCheckListEdit::paintEvent(QPaintEvent *event)
{
    TKRVEdit::paintEvent(event);
    QPainter painter(this);
    Look::DrawChevron(&painter, rect().adjusted(width() - ArrowWidth, 0, 0, 0), Qt::DownArrow,
                      QColor(isEnabled() ? Look::TextMuted : Look::TextDisabled));
}
