#include "KRVEdit.h"

#include "controls/style/Look.h"
#include "frame/Rounding.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QRegularExpressionValidator>

namespace {

constexpr char16_t Yuan = u'￥';

double Number(QString text)
{
    if (text.startsWith(Yuan))
        text.remove(0, 1);
    if (text.endsWith(u'%'))
        text.chop(1);
    bool ok = false;
    const double value = text.toDouble(&ok);
    return ok ? value : 0;
}

// A cell copied from a sheet ends its line, may group its thousands and bear a sign.
QString BareCell(const QString &copied, bool isPercent)
{
    static const QRegularExpression grouped(QStringLiteral("^-?\\d{1,3}(,\\d{3})+(\\.\\d*)?$"));
    QString text = copied.trimmed();
    if (isPercent && text.endsWith(u'%'))
        text.chop(1);
    if (!isPercent && (text.startsWith(Yuan) || text.startsWith(u'¥')))
        text.remove(0, 1);
    if (grouped.match(text).hasMatch())
        text.remove(u',');
    return text;
}

} // namespace

TKRVEdit::TKRVEdit(QWidget *parent) : QLineEdit(parent), TField(this) { }

void TKRVEdit::SetInputStyle(TInputStyle style)
{
    if (style == m_style)
        return;
    const double value = Number(text());
    m_style = style;
    delete validator();
    if (style == ISText) {
        clear();
        return;
    }
    // More digits than these a number cannot keep.
    static const QRegularExpression number(QStringLiteral("-?[0-9]{0,15}(\\.[0-9]{0,15})?"));
    setValidator(new QRegularExpressionValidator(number, this));
    setInputMethodHints(Qt::ImhFormattedNumbersOnly);
    SetValue(value);
}

void TKRVEdit::SetDecimalLength(int decimals)
{
    const double value = Value();
    m_decimals = qBound(0, decimals, 15);
    SetValue(value);
}

double TKRVEdit::Value() const
{
    return m_style == ISText ? 0 : Number(text());
}

void TKRVEdit::SetValue(double value)
{
    if (m_style != ISText)
        setText(hasFocus() && !isReadOnly() ? Bare(value) : Decorated(value));
}

void TKRVEdit::SetSideLines(TSideLines sides)
{
    m_sides = sides;
    setFrame(sides == SL_ALL);
    update();
}

QString TKRVEdit::Bare(double value) const
{
    return QString::number(RoundTo(m_decimals, value) + 0.0, 'f', m_decimals); // + 0.0 takes the sign off a zero
}

QString TKRVEdit::Decorated(double value) const
{
    const QString number = Bare(value);
    return m_style == ISPercent ? number + u'%' : m_style == IsCurrency ? Yuan + number : number;
}

void TKRVEdit::focusInEvent(QFocusEvent *event)
{
    m_selectOnRelease = event->reason() == Qt::MouseFocusReason;
    if (m_style != ISText && !isReadOnly() && event->reason() != Qt::PopupFocusReason) {
        const QSignalBlocker silent(this);
        if (const QString bare = Bare(Value()); bare != text()) // or the selection would go
            setText(bare);
    }
    QLineEdit::focusInEvent(event);
}

void TKRVEdit::focusOutEvent(QFocusEvent *event)
{
    if (m_style != ISText && !isReadOnly() && event->reason() != Qt::PopupFocusReason) {
        const QSignalBlocker silent(this);
        setText(Decorated(Value()));
    }
    QLineEdit::focusOutEvent(event);
}

void TKRVEdit::keyPressEvent(QKeyEvent *event)
{
    if (m_style != ISText && !isReadOnly()) {
        if (event->matches(QKeySequence::Paste)) {
            insert(BareCell(QGuiApplication::clipboard()->text(), m_style == ISPercent));
            return;
        }
        if (m_style != IsFloat && event->text() == QLatin1String("-"))
            return;
    }
    QLineEdit::keyPressEvent(event);
}

void TKRVEdit::mouseReleaseEvent(QMouseEvent *event)
{
    QLineEdit::mouseReleaseEvent(event);
    if (std::exchange(m_selectOnRelease, false) && !hasSelectedText())
        selectAll();
}

void TKRVEdit::contextMenuEvent(QContextMenuEvent *event)
{
    if (m_style == ISText)
        QLineEdit::contextMenuEvent(event);
}

void TKRVEdit::paintEvent(QPaintEvent *event)
{
    QLineEdit::paintEvent(event);
    if (m_sides == SL_ALL || !m_sides || !isEnabled())
        return;
    const bool hot = !isReadOnly() && (hasFocus() || underMouse());
    QPainter painter(this);
    painter.setPen(QColor(HasError() ? Look::Error : hot ? Look::Accent : Look::Border));
    const QRect edge = rect().adjusted(0, 0, -1, -1);
    const std::pair<TSideLine, QLine> lines[] = {
        {SL_LEFT, {edge.topLeft(), edge.bottomLeft()}},
        {SL_RIGHT, {edge.topRight(), edge.bottomRight()}},
        {SL_TOP, {edge.topLeft(), edge.topRight()}},
        {SL_BUTTOM, {edge.bottomLeft(), edge.bottomRight()}},
    };
    for (const auto &[side, line] : lines) {
        if (m_sides & side)
            painter.drawLine(line);
    }
}
