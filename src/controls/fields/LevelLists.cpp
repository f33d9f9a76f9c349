#include "LevelLists.h"

#include "controls/style/Look.h"

#include <QBoxLayout>
#include <QCollator>
#include <QHelpEvent>
#include <QKeyEvent>
#include <QPainter>
#include <QStringListModel>
#include <QStyledItemDelegate>
#include <QToolTip>

namespace {

constexpr int ColumnWidth = 150;
constexpr int RowHeight = 28;
constexpr int VisibleRows = 7;
constexpr int ArrowWidth = 18;

} // namespace

// An entry with an arrow that tells of a further level; texts that don't fit show whole in a tip.
class LevelLists::EntryDelegate final : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &) const override { return {0, RowHeight}; }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const bool chosen = option.state & QStyle::State_Selected;
        if (chosen || option.state & QStyle::State_MouseOver)
            painter->fillRect(option.rect, QColor(chosen ? Look::AccentSoft : Look::SurfaceSoft));
        const QString text = option.fontMetrics.elidedText(index.data().toString(), Qt::ElideRight, TextWidth(option));
        painter->setPen(QColor(chosen ? Look::Accent : Look::Text));
        painter->drawText(option.rect.adjusted(Look::Gap, 0, 0, 0), Qt::AlignVCenter, text);
        Look::DrawChevron(painter, option.rect.adjusted(option.rect.width() - ArrowWidth, 0, 0, 0), Qt::RightArrow,
                          QColor(Look::TextDisabled));
    }

    bool helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                   const QModelIndex &index) override
    {
        const QString text = index.data().toString();
        if (event->type() != QEvent::ToolTip || option.fontMetrics.horizontalAdvance(text) <= TextWidth(option))
            return false;
        QToolTip::showText(event->globalPos(), text, view, option.rect);
        return true;
    }

private:
    static int TextWidth(const QStyleOptionViewItem &option) { return option.rect.width() - Look::Gap - ArrowWidth; }
};

LevelLists::LevelLists(QWidget *field, Source source) : DropDown(field), m_source(std::move(source))
{
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(2, 4, 2, 4);
    layout->setSpacing(5);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    for (int level = 0; level < int(m_columns.size()); ++level) {
        auto *column = new QListView(this);
        column->setModel(new QStringListModel(column));
        column->setItemDelegate(new EntryDelegate(column));
        column->setEditTriggers(QAbstractItemView::NoEditTriggers);
        column->setFrameShape(QFrame::NoFrame);
        column->setUniformItemSizes(true);
        column->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        column->setMouseTracking(true);
        column->setFixedSize(ColumnWidth, VisibleRows * RowHeight);
        column->installEventFilter(this);
        connect(column, &QListView::clicked, this, [this, level](const QModelIndex &index) { Choose(level, index); });
        layout->addWidget(column);
        m_columns[level] = column;
    }
}

bool LevelLists::OpenAt(const QStringList &chosen)
{
    for (int level = 0; level < int(m_columns.size()); ++level) {
        const QStringList above = chosen.mid(0, level);
        const bool reached = level == 0 || !chosen.value(level).isEmpty();
        const QStringList entries = reached ? m_source(above).value_or(QStringList()) : QStringList();
        if (entries.isEmpty()) {
            if (level == 0)
                return false;
            for (int deeper = level; deeper < int(m_columns.size()); ++deeper)
                m_columns[deeper]->hide();
            break;
        }
        Fill(level, entries, chosen.value(level));
    }
    Open();
    m_columns[0]->setFocus();
    return true;
}

void LevelLists::Fill(int level, const QStringList &entries, const QString &chosen)
{
    QCollator order(QLocale(QLocale::Chinese, QLocale::China));
    order.setCaseSensitivity(Qt::CaseInsensitive);
    QStringList sorted = entries;
    std::sort(sorted.begin(), sorted.end(), order);

    QListView *column = m_columns[level];
    static_cast<QStringListModel *>(column->model())->setStringList(sorted);
    column->show();
    const QModelIndex index = column->model()->index(int(sorted.indexOf(chosen)), 0);
    column->setCurrentIndex(index);
    if (index.isValid())
        column->scrollTo(index, QAbstractItemView::PositionAtCenter);
}

QStringList LevelLists::Chosen(int levels) const
{
    QStringList chosen;
    for (int level = 0; level < levels; ++level)
        chosen += m_columns[level]->currentIndex().data().toString();
    return chosen;
}

void LevelLists::Choose(int level, const QModelIndex &index)
{
    if (!index.isValid())
        return;
    const QStringList chosen = Chosen(level + 1);
    const int next = level + 1;
    const auto entries = next < int(m_columns.size()) ? m_source(chosen) : QStringList();
    if (!entries)
        return;
    if (entries->isEmpty()) {
        close();
        emit Completed(chosen);
        return;
    }
    for (int deeper = next + 1; deeper < int(m_columns.size()); ++deeper)
        m_columns[deeper]->hide();
    Fill(next, *entries, QString());
}

void LevelLists::paintEvent(QPaintEvent *event)
{
    DropDown::paintEvent(event);
    QPainter painter(this);
    painter.setPen(QColor(Look::Line));
    for (size_t level = 1; level < m_columns.size() && m_columns[level]->isVisible(); ++level) {
        const int x = m_columns[level]->x() - 3;
        painter.drawLine(x, 8, x, height() - 9);
    }
}

bool LevelLists::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::KeyPress)
        return DropDown::eventFilter(watched, event);
    const int level = int(std::find(m_columns.begin(), m_columns.end(), watched) - m_columns.begin());
    switch (static_cast<QKeyEvent *>(event)->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Right:
    case Qt::Key_Space: {
        Choose(level, m_columns[level]->currentIndex());
        const int next = level + 1;
        if (isVisible() && next < int(m_columns.size()) && m_columns[next]->isVisible()) {
            m_columns[next]->setFocus();
            m_columns[next]->setCurrentIndex(m_columns[next]->model()->index(0, 0));
        }
        return true;
    }
    case Qt::Key_Left:
    case Qt::Key_Backspace:
        if (level > 0)
            m_columns[level - 1]->setFocus();
        return true;
    default:
        return DropDown::eventFilter(watched, event);
    }
}
