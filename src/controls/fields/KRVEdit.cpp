/*
 * Edits one line of text or, in a numeric style, a number whose digits are kept as text.
 * SetNumberText, SetValue and leaving the field bring them through Rounded, and Decorated adds the
 * style's sign. Entering a writable field takes the sign off again, because the validator's form
 * has no place for it. Typed keys and input methods are brought to plain characters first, then
 * pass TypePoint and IsBehindRefusedPoint before the validator. paintEvent draws single side lines
 * when the frame is off.
 */
#include "KRVEdit.h"

#include "LineValidator.h"
#include "controls/style/Look.h"
#include "frame/PlainText.h"
#include "frame/Rounding.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QRegularExpressionValidator>

namespace {

constexpr char16_t Yuan = u'￥';

QString Undecorated(QString text)
{
    if (text.startsWith(Yuan))
        text.remove(0, 1);
    if (text.endsWith(u'%'))
        text.chop(1);
    return text;
}

// Rounds the digits themselves, halves away from zero; 0 for what is no number.
QString Rounded(const QString &number, int decimals)
{
    // Text that does not match leaves the groups empty and comes out as zero, 0.00 for two
    // decimals.
    static const QRegularExpression form(QStringLiteral("^(-?)([0-9]*)(?:\\.([0-9]*))?$"));
    const QRegularExpressionMatch match = form.match(number);
    // Whole part and fraction, cut or padded, become one run of digits: 2.675 to two decimals is
    // 267, and the 5 cut off makes it 268, that is 2.68. A double could not hold 2.675 exactly.
    QString digits = match.captured(2) + match.captured(3).leftJustified(decimals, u'0', true);
    const bool up = match.captured(3).size() > decimals && match.captured(3).at(decimals) >= u'5';
    // Carries from the right: 9.995 to two decimals is 999, turns to 000, and a 1 goes in front:
    // 1000, that is 10.00.
    for (qsizetype place = digits.size() - 1; up; --place) {
        if (place < 0) {
            digits.prepend(u'1');
            break;
        }
        const bool carries = digits.at(place) == u'9';
        digits[place] = carries ? QChar(u'0') : QChar(digits.at(place).unicode() + 1);
        if (!carries)
            break;
    }
    // Leaves at least one digit before the point: .5 to two decimals is 50, then 050, that is
    // 0.50.
    digits = digits.rightJustified(decimals + 1, u'0');
    while (digits.size() > decimals + 1 && digits.startsWith(u'0'))
        digits.remove(0, 1);
    // A number rounded to zero loses its minus: -0.004 to two decimals is 0.00.
    const bool negative = !match.captured(1).isEmpty() && digits.count(u'0') < digits.size();
    if (decimals > 0)
        digits.insert(digits.size() - decimals, u'.');
    return negative ? u'-' + digits : digits;
}

// A cell copied from a sheet ends its line, may group its thousands and bear a sign.
QString BareCell(const QString &copied, bool isPercent)
{
    static const QRegularExpression grouped(QStringLiteral("^-?\\d{1,3}(,\\d{3})+(\\.\\d*)?$"));
    QString text = Narrow(copied).trimmed();
    if (isPercent && text.endsWith(u'%'))
        text.chop(1);
    if (!isPercent && (text.startsWith(Yuan) || text.startsWith(u'¥')))
        text.remove(0, 1);
    // Commas go from a proper grouping only: 1,234.50 becomes 1234.50, while 1,23 keeps its comma
    // and fails the validator. The signs must be off by now, or the form would not match.
    if (grouped.match(text).hasMatch())
        text.remove(u',');
    return text;
}

bool IsPoint(const QString &typed)
{
    return typed == QLatin1String(".") || typed == QStringLiteral("。") || typed == QStringLiteral("．");
}

} // namespace

TKRVEdit::TKRVEdit(QWidget *parent) : QLineEdit(parent), TField(this)
{
    setValidator(new TLineValidator(this));
}

void TKRVEdit::SetInputStyle(TInputStyle style)
{
    if (style == m_style)
        return;
    const QString number = Undecorated(text());
    m_style = style;
    delete validator();
    if (style == ISText) {
        setValidator(new TLineValidator(this));
        clear();
        return;
    }
    // More digits than these an amount cannot keep.
    static const QRegularExpression form(QStringLiteral("-?[0-9]{0,14}(\\.[0-9]{0,15})?"));
    setValidator(new QRegularExpressionValidator(form, this));
    setInputMethodHints(Qt::ImhFormattedNumbersOnly);
    SetNumberText(number);
}

void TKRVEdit::SetDecimalLength(int decimals)
{
    // Fifteen is also what the validator's form allows behind the point. Decimals cut here do not
    // come back: 12.55 set to 0 and then to 2 reads 13.00.
    m_decimals = qBound(0, decimals, 15);
    SetNumberText(Undecorated(text()));
}

double TKRVEdit::Value() const
{
    return m_style == ISText ? 0 : Undecorated(text()).toDouble();
}

void TKRVEdit::SetValue(double value)
{
    // Fifteen digits round as people do; beyond them the value itself is the better text.
    const double rounded = std::abs(value) < 1e12 ? RoundTo(m_decimals, value) : value;
    SetNumberText(QString::number(rounded, 'f', m_decimals));
}

QString TKRVEdit::NumberText() const
{
    return Rounded(Undecorated(text()), m_decimals);
}

void TKRVEdit::SetNumberText(const QString &number)
{
    if (m_style == ISText)
        return;
    const QString rounded = Rounded(number, m_decimals);
    setText(hasFocus() && !isReadOnly() ? rounded : Decorated(rounded));
}

void TKRVEdit::SetSideLines(TSideLines sides)
{
    m_sides = sides;
    setFrame(sides == SL_ALL);
    update();
}

QString TKRVEdit::Decorated(const QString &number) const
{
    return m_style == ISPercent ? number + u'%' : m_style == IsCurrency ? Yuan + number : number;
}

void TKRVEdit::focusInEvent(QFocusEvent *event)
{
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason)
        m_selectOnRelease = true;
    if (m_style != ISText && !isReadOnly() && event->reason() != Qt::PopupFocusReason) {
        const QSignalBlocker silent(this);
        if (const QString bare = NumberText(); bare != text()) // or the selection would go
            setText(bare);
    }
    QLineEdit::focusInEvent(event);
}

void TKRVEdit::focusOutEvent(QFocusEvent *event)
{
    if (m_style != ISText && !isReadOnly() && event->reason() != Qt::PopupFocusReason) {
        // No textChanged tells of the sign or the rounding, such as 12.555 becoming 12.56. The
        // base class emits editingFinished below, when the finished text already stands.
        const QSignalBlocker silent(this);
        setText(Decorated(NumberText()));
    }
    QLineEdit::focusOutEvent(event);
}

void TKRVEdit::keyPressEvent(QKeyEvent *event)
{
    if (m_style != ISText && !isReadOnly()) {
        if (const QString narrow = Narrow(event->text()); narrow != event->text()) {
            // Runs this method again with the plain character, so that the checks below need not
            // know wide ones.
            QKeyEvent plain(event->type(), event->key(), event->modifiers(), narrow, event->isAutoRepeat());
            return keyPressEvent(&plain);
        }
        if (event->matches(QKeySequence::Paste)) {
            insert(BareCell(QGuiApplication::clipboard()->text(), m_style == ISPercent));
            return;
        }
        if (m_style != IsFloat && event->text() == QLatin1String("-"))
            return;
        if (IsPoint(event->text())) {
            TypePoint();
            return;
        }
        // Must see other keys too, since those that are no digit make it forget the refused point.
        if (IsBehindRefusedPoint(event->text()))
            return;
        if (event->text().size() == 1 && event->text().at(0).isDigit())
            MakeRoom(event->text());
    }
    QLineEdit::keyPressEvent(event);
}

// A Chinese input method commits its own full stop and wide digits: swallowed, they would make the amount larger.
void TKRVEdit::inputMethodEvent(QInputMethodEvent *event)
{
    if (m_style == ISText || isReadOnly() || event->commitString().isEmpty())
        return QLineEdit::inputMethodEvent(event);
    // Form KC turns wide digits and the wide point into plain ones but leaves the Chinese full
    // stop, hence the extra replace.
    const QString committed = event->commitString().normalized(QString::NormalizationForm_KC).replace(u'。', u'.');
    if (IsPoint(committed)) {
        QInputMethodEvent nothing; // ends what was being composed
        QLineEdit::inputMethodEvent(&nothing);
        TypePoint();
        return;
    }
    const bool isRefused = IsBehindRefusedPoint(committed);
    QInputMethodEvent plain(event->preeditString(), event->attributes());
    plain.setCommitString(isRefused ? QString() : committed, event->replacementStart(), event->replacementLength());
    QLineEdit::inputMethodEvent(&plain);
}

// Typed before the standing point it takes its place, and that of all behind it: the decimals follow.
void TKRVEdit::TypePoint()
{
    const int start = hasSelectedText() ? selectionStart() : cursorPosition();
    // In 1234.56 with the cursor behind 12, this selects 34.56; the point then replaces it and the
    // new decimals follow.
    if (text().indexOf(u'.', start + selectedText().size()) >= 0)
        setSelection(start, static_cast<int>(text().size()) - start);
    const QString before = text();
    insert(QStringLiteral("."));
    // An unchanged text means that the point was refused. Where one stands already, a second is
    // ignored and digits go on as before.
    m_refusedPoint = text() == before && !before.contains(u'.') ? cursorPosition() : -1;
}

// 12.5 days must not become 125: the digits go with the point, until the user does something else.
bool TKRVEdit::IsBehindRefusedPoint(const QString &typed)
{
    const bool isDigit = !typed.isEmpty() && typed.at(0).isDigit();
    // A swallowed digit leaves the cursor in place, so the next one is swallowed as well; -1
    // matches no cursor.
    if (isDigit && !hasSelectedText() && cursorPosition() == m_refusedPoint)
        return true;
    m_refusedPoint = -1;
    return false;
}

// Where no more decimals fit, a digit takes the place of the next one.
void TKRVEdit::MakeRoom(const QString &digit)
{
    const int place = cursorPosition();
    const qsizetype point = text().indexOf(u'.');
    if (hasSelectedText() || point < 0 || place <= point || place == text().size())
        return;
    // validate may change what it is given, so the trial runs on copies. If the digit does not
    // fit, the one behind the cursor is selected and the key overwrites it; at the end of the text
    // there is none to overwrite.
    QString whole = QString(text()).insert(place, digit);
    int end = place;
    if (validator() && validator()->validate(whole, end) == QValidator::Invalid)
        setSelection(place, 1);
}

void TKRVEdit::mouseDoubleClickEvent(QMouseEvent *event)
{
    QLineEdit::mouseDoubleClickEvent(event);
    if (m_style != ISText)
        selectAll(); // a sign is no part of the word that it would select
}

void TKRVEdit::mouseReleaseEvent(QMouseEvent *event)
{
    QLineEdit::mouseReleaseEvent(event);
    // The press places the cursor and would undo a selection, so selecting all waits for the
    // release. The exchange stands first: the first release uses up the mark even when the mouse
    // dragged a selection.
    if (std::exchange(m_selectOnRelease, false) && !hasSelectedText())
        selectAll();
}

void TKRVEdit::contextMenuEvent(QContextMenuEvent *event)
{
    // The standard menu's Paste would insert the clipboard without passing BareCell.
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
    // The colour of an error wins over that of focus or mouse.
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
