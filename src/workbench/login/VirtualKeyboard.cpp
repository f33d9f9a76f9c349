/*
 * Draws a keyboard and sends what is clicked to a line edit as key events. Toggle keeps at most
 * one keyboard open through the pointer "shown". Keys are plain numbers: Cell gives each its
 * rectangle, Label its text, and painting, hit tests and Press all rest on these two. An event
 * filter on the field and its window moves or closes the keyboard with them. The field must keep
 * the focus, since losing it closes the keyboard.
 */
#include "VirtualKeyboard.h"

#include "controls/style/Look.h"

#include <QApplication>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QRandomGenerator>

#include <algorithm>

namespace {

constexpr int Side = 33; // of a key
constexpr int Header = 40;
// Equals 18 * Side: 14 keys take 462 pixels and leave 132 for the special keys beside them.
constexpr int Width = 594;
constexpr int Height = Header + 5 * Side;
// Has to match the strings in Shuffle, with 32 symbols, 26 letters and 10 digits, and the layout
// in Cell, with 3 * 14 + 2 * 13 keys.
constexpr int Characters = 68;

// Numbered on from the characters, so a comparison with Characters tells the two kinds apart.
// Their order is that of the texts in Label and of the rows in Cell.
enum SpecialKey { Backspace = Characters, Space, Case, Close, KeyCount };

// Becomes null by itself when the keyboard closes and is deleted, so Toggle can't meet a stale
// pointer.
QPointer<TvirKeyboardForm> shown;

} // namespace

void TvirKeyboardForm::Toggle(QLineEdit *edit)
{
    // Must be found out before the deletion. Clicking for another field replaces the keyboard; for
    // the same field it just goes.
    const bool wasHere = shown && shown->m_edit == edit;
    delete shown;
    if (wasHere)
        return;
    shown = new TvirKeyboardForm(edit);
    shown->show();
    edit->setFocus();
}

// A child of the field's window, which may keep the mouse from all others.
TvirKeyboardForm::TvirKeyboardForm(QLineEdit *edit)
    : QWidget(edit->window(), Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus), m_edit(edit)
{
    setWindowTitle(QStringLiteral("虚拟键盘 - 密码输入器"));
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_DeleteOnClose);
    setFocusPolicy(Qt::NoFocus);
    // Without tracking, Qt reports moves just while a button is held, and the key under the
    // pointer would not light up.
    setMouseTracking(true);
    setFixedSize(Width, Height);
    Shuffle();
    Place();
    edit->installEventFilter(this);
    edit->window()->installEventFilter(this);
}

bool TvirKeyboardForm::eventFilter(QObject *watched, QEvent *event)
{
    // close returns true when it succeeds, which also swallows the Escape. Deletion on close is
    // deferred, so the object still exists while the filter returns.
    if (watched == m_edit && event->type() == QEvent::KeyPress
        && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape)
        return close(); // only this, not the window with the field
    if (watched == m_edit && (event->type() == QEvent::Hide || event->type() == QEvent::FocusOut))
        close();
    else if (watched != m_edit && event->type() == QEvent::Move)
        Place();
    return false;
}

// Shuffles within each group, so a key's kind can still be told from its number: 0 to 31 are
// symbols, 32 to 57 letters, 58 to 67 digits.
void TvirKeyboardForm::Shuffle()
{
    m_keys.clear();
    for (const char *group : {"~!@#$%^&*()`_+-={}|[]\\:\";'<>?,./", "abcdefghijklmnopqrstuvwxyz", "1234567890"}) {
        QString keys = QString::fromLatin1(group);
        std::shuffle(keys.begin(), keys.end(), *QRandomGenerator::global());
        for (const QChar key : std::as_const(keys))
            m_keys.append(key);
    }
}

// Centres the keyboard under the field. For a field 300 pixels wide, x is 150 - 297 = -147, so it
// starts 147 pixels left of the field.
void TvirKeyboardForm::Place()
{
    if (m_edit)
        move(m_edit->mapToGlobal(QPoint(m_edit->width() / 2 - Width / 2, m_edit->height())));
}

// Turns a number into a rectangle. Key 17 is in row 1, column 3, at (99, 73). Key 60 is number 18
// of the short rows, so row 4, column 5, at (165, 172). Special keys fill the right edge; Close
// starts one column earlier at 429 and is two rows high, which fills the gap beside the short
// rows.
QRect TvirKeyboardForm::Cell(int key)
{
    constexpr int rowOf14 = 14;
    constexpr int firstOfShort = 3 * rowOf14; // the last two rows have 13
    if (key < firstOfShort)
        return {key % rowOf14 * Side, Header + key / rowOf14 * Side, Side, Side};
    if (key < Characters)
        return {(key - firstOfShort) % 13 * Side, Header + (3 + (key - firstOfShort) / 13) * Side, Side, Side};
    const int left = (key == Close ? 13 : rowOf14) * Side;
    return {left, Header + (key - Characters) * Side, Width - left, key == Close ? 2 * Side : Side};
}

// The cells cover all the space below the header, so within the window -1 means the header.
// mousePressEvent relies on this to start a drag.
int TvirKeyboardForm::KeyAt(const QPoint &point) const
{
    for (int key = 0; key < KeyCount; ++key) {
        if (Cell(key).contains(point))
            return key;
    }
    return -1;
}

QString TvirKeyboardForm::Label(int key) const
{
    static const QStringList special{QStringLiteral("退格"), QStringLiteral("空格"), QStringLiteral("切换大小写"),
                                     QStringLiteral("关闭")};
    if (key >= Characters)
        return special[key - Characters];
    return m_upper ? m_keys[key].toUpper() : m_keys[key];
}

void TvirKeyboardForm::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), QColor(Look::Surface));
    painter.fillRect(0, 0, Width, Header, QColor(Look::Accent));
    painter.setPen(QColor(Look::Surface));
    painter.setFont(Look::Font(14, true));
    painter.drawText(QRect(15, 0, Width, Header), Qt::AlignVCenter, windowTitle());
    for (int key = 0; key < KeyCount; ++key) {
        const QRect cell = Cell(key);
        if (key == m_hot)
            painter.fillRect(cell, QColor(Look::AccentSoft));
        painter.setPen(QColor(Look::Line));
        // drawRect with a one-pixel pen reaches one pixel beyond the given size, so the frame is
        // drawn smaller to stay within its cell.
        painter.drawRect(cell.adjusted(0, 0, -1, -1));
        painter.setPen(QColor(Look::Text));
        painter.setFont(Look::Font(key < Characters ? 16 : 13));
        painter.drawText(cell, Qt::AlignCenter, Label(key));
    }
    painter.setPen(QColor(Look::Accent));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

void TvirKeyboardForm::mouseMoveEvent(QMouseEvent *event)
{
    // m_drag is the pointer's distance from the window's corner when the header was pressed.
    // Subtracting it keeps that spot under the pointer. After a press on a key it is null and
    // nothing moves.
    if (event->buttons() & Qt::LeftButton && !m_drag.isNull())
        return move(event->globalPosition().toPoint() - m_drag);
    if (const int key = KeyAt(event->position().toPoint()); key != m_hot) {
        m_hot = key;
        update();
    }
}

void TvirKeyboardForm::leaveEvent(QEvent *)
{
    m_hot = -1;
    update();
}

void TvirKeyboardForm::mousePressEvent(QMouseEvent *event)
{
    const int key = KeyAt(event->position().toPoint());
    m_drag = key < 0 ? event->globalPosition().toPoint() - pos() : QPoint();
    if (key >= 0)
        Press(key);
}

void TvirKeyboardForm::Press(int key)
{
    if (key == Close) {
        close();
    } else if (key == Case) {
        m_upper = !m_upper;
        update();
    } else if (key == Backspace) {
        // Backspace works through its key code and needs no text. For characters it is the other
        // way round: the line edit inserts the text, so the code can stay unknown.
        Send(Qt::Key_Backspace, {});
    } else {
        Send(Qt::Key_unknown, key == Space ? QStringLiteral(" ") : Label(key));
    }
}

void TvirKeyboardForm::Send(int key, const QString &text)
{
    if (!m_edit)
        return;
    // sendEvent delivers before it returns, so the event may live on the stack. It passes through
    // eventFilter like a real key.
    QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, text);
    QApplication::sendEvent(m_edit, &press);
}
