#include "Navigation.h"

#include "controls/style/Icons.h"
#include "controls/style/Look.h"

#include <QKeyEvent>
#include <QPainter>
#include <QStyledItemDelegate>

namespace {

enum Role { CodeRole = Qt::UserRole, IconRole };

constexpr int Width = 236; // of the longest entry beside a scroll bar
constexpr int EntryHeight = 36;
constexpr int HeadingHeight = 30;

class EntryDelegate final : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &index) const override
    {
        return {0, index.flags() & Qt::ItemIsEnabled ? EntryHeight : HeadingHeight};
    }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const QString text = index.data().toString();
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        if (!(index.flags() & Qt::ItemIsEnabled)) {
            painter->setFont(Look::Font(12));
            painter->setPen(QColor(Look::TextMuted));
            painter->drawText(option.rect.adjusted(20, 0, 0, -4), Qt::AlignLeft | Qt::AlignBottom, text);
        } else {
            PaintEntry(*painter, option, index, text);
        }
        painter->restore();
    }

private:
    static void PaintEntry(QPainter &painter, const QStyleOptionViewItem &option, const QModelIndex &index,
                           const QString &text)
    {
        const bool shown = option.state & QStyle::State_Selected;
        const QRect area = option.rect.adjusted(8, 1, -8, -1);
        if (shown || option.state & QStyle::State_MouseOver) {
            painter.setPen(Qt::NoPen);
            painter.setBrush(QColor(shown ? Look::AccentSoft : Look::SurfaceSoft));
            painter.drawRoundedRect(area, Look::Radius + 2, Look::Radius + 2);
        }
        if (shown) {
            painter.setBrush(QColor(Look::Accent));
            painter.drawRoundedRect(QRectF(area.left(), area.top() + 8, 3, area.height() - 16), 1.5, 1.5);
        }
        if (option.state & QStyle::State_HasFocus && option.state & QStyle::State_KeyboardFocusChange) {
            painter.setPen(QPen(QColor(Look::Accent), 2));
            painter.setBrush(Qt::NoBrush);
            painter.drawRoundedRect(area.adjusted(1, 1, -1, -1), Look::Radius + 1, Look::Radius + 1);
        }
        const QColor colour(shown ? Look::Accent : Look::Text);
        Look::Icon(index.data(IconRole).toString(), shown ? colour : QColor(Look::TextMuted))
            .paint(&painter, {area.left() + 12, area.center().y() - 9, 20, 20});
        painter.setFont(Look::Font(14, shown));
        painter.setPen(colour);
        painter.drawText(area.adjusted(42, 0, 0, 0), Qt::AlignLeft | Qt::AlignVCenter, text);
    }
};

} // namespace

Navigation::Navigation()
{
    setObjectName(QStringLiteral("menu"));
    setHeaderHidden(true);
    setRootIsDecorated(false);
    setIndentation(0);
    setFrameShape(QFrame::NoFrame);
    setFixedWidth(Width);
    setItemDelegate(new EntryDelegate(this));
    setMouseTracking(true);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    viewport()->setCursor(Qt::PointingHandCursor);
    connect(this, &QTreeWidget::itemClicked, this, &Navigation::Choose);
}

void Navigation::Choose(const QTreeWidgetItem *item)
{
    if (item && item->flags() & Qt::ItemIsEnabled)
        emit Chosen(item->data(0, CodeRole).toString());
}

// No shortcut: that would take the Enter of a question that opens meanwhile.
void Navigation::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
        QTreeWidget::keyPressEvent(event);
    else if (!event->isAutoRepeat())
        Choose(currentItem());
}

void Navigation::AddHeading(const QString &title)
{
    (new QTreeWidgetItem(this, {title}))->setFlags(Qt::NoItemFlags);
}

void Navigation::AddEntry(const QString &title, const QString &icon, const QString &code)
{
    auto *item = new QTreeWidgetItem(this, {title});
    item->setData(0, CodeRole, code);
    item->setData(0, IconRole, icon);
}

void Navigation::Mark(const QString &code)
{
    m_marked = code;
    for (int row = 0; row < topLevelItemCount(); ++row) {
        QTreeWidgetItem *item = topLevelItem(row);
        if (item->flags() & Qt::ItemIsEnabled && item->data(0, CodeRole).toString() == code)
            setCurrentItem(item);
    }
}

// Whom the arrow keys passed by is not the page that is shown.
void Navigation::focusOutEvent(QFocusEvent *event)
{
    QTreeWidget::focusOutEvent(event);
    Mark(m_marked);
}
