#include "VertListControl.h"

#include "LevelLists.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"

#include <QKeyEvent>
#include <QStyle>
#include <QStyleOptionComboBox>
#include <QStylePainter>

TVertListControl::TVertListControl(QWidget *parent) : QComboBox(parent), TField(this) { }

void TVertListControl::SetLevelText(int level, const QString &text)
{
    if (level < 1 || level > Levels)
        return;
    m_levels[level - 1] = text;
    update();
}

QString TVertListControl::Text() const
{
    QStringList chosen = m_levels;
    chosen.removeAll(QString());
    return chosen.join(u'/');
}

QString TVertListControl::ContentText() const
{
    return m_levels.join(u'\n');
}

void TVertListControl::Take(const QStringList &levels)
{
    for (int i = 0; i < Levels; ++i)
        m_levels[i] = levels.value(i);
    update();
    emit ValueChanged();
}

void TVertListControl::ClearValue()
{
    hidePopup();
    Take({});
}

std::optional<QStringList> TVertListControl::Entries(const QStringList &chosen) const
{
    if (!OnListClick)
        return QStringList();
    return Guarded("TVertListControl.OnListClick", nullptr, std::optional<QStringList>(),
                   [&] { return std::optional(OnListClick(chosen).remove(u'\r').split(u'\n', Qt::SkipEmptyParts)); });
}

void TVertListControl::showPopup()
{
    if (!m_lists) {
        m_lists = new LevelLists(this, [this](const QStringList &chosen) { return Entries(chosen); });
        connect(m_lists, &LevelLists::Completed, this, &TVertListControl::Take);
        connect(m_lists, &DropDown::Closed, this, [this] { update(); });
        connect(m_lists, &DropDown::FieldPressed, this, [this](const QPoint &position) {
            if (!m_levels[0].isEmpty() && ArrowRect().contains(position))
                ClearValue();
        });
    }
    m_lists->OpenAt(m_levels);
    update();
}

void TVertListControl::hidePopup()
{
    if (m_lists)
        m_lists->hide();
    QComboBox::hidePopup();
}

QRect TVertListControl::ArrowRect() const
{
    QStyleOptionComboBox option;
    initStyleOption(&option);
    return style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxArrow, this);
}

// While the lists are open, the arrow gives way to a mark that clears the value.
bool TVertListControl::ShowsClear() const
{
    return m_lists && m_lists->isVisible() && !m_levels[0].isEmpty();
}

void TVertListControl::paintEvent(QPaintEvent *)
{
    QStyleOptionComboBox option;
    initStyleOption(&option);
    const QRect edit = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    option.currentText = fontMetrics().elidedText(Text(), Qt::ElideMiddle, edit.width());
    if (option.currentText.isEmpty()) {
        option.currentText = placeholderText();
        option.palette.setBrush(QPalette::ButtonText, option.palette.placeholderText());
        option.palette.setBrush(QPalette::Text, option.palette.placeholderText());
    }
    if (m_lists && m_lists->isVisible())
        option.state |= QStyle::State_HasFocus;
    if (ShowsClear())
        option.subControls &= ~QStyle::SC_ComboBoxArrow;
    QStylePainter painter(this);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    painter.drawControl(QStyle::CE_ComboBoxLabel, option);
    if (ShowsClear()) {
        const QRect mark = QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, QSize(14, 14), ArrowRect());
        Look::Icon(QStringLiteral("clear"), QColor(Look::TextMuted)).paint(&painter, mark);
    }
}

void TVertListControl::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Delete)
        ClearValue();
    else if (event->key() == Qt::Key_Down || event->key() == Qt::Key_Space)
        showPopup();
    else
        QComboBox::keyPressEvent(event);
}
