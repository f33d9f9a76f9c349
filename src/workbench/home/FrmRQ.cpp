/*
 * A popup that lets the user pick a month: twelve month buttons under a year with two pagers, and
 * a link for the month before the current one. Open places it below a widget and shows the year of
 * the chosen month, ShowYear changes the year and the highlight, and Pick closes the popup and
 * reports the result through OnPick. The buttons send their key presses through eventFilter, which
 * moves the focus across the grid.
 */
#include "FrmRQ.h"

#include "controls/style/Icons.h"
#include "controls/style/Look.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QToolButton>

namespace {

constexpr int Columns = 4;

QDate UsualMonth()
{
    const QDate today = QDate::currentDate();
    // In January this gives December of the year before.
    return QDate(today.year(), today.month(), 1).addMonths(-1);
}

} // namespace

TFrmRQ::TFrmRQ(QWidget *parent) : QFrame(parent, Qt::Popup)
{
    setFrameShape(QFrame::StyledPanel);
    setObjectName(QStringLiteral("FrmRQ"));
    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(10, 10, 10, 10);
    layout->setSpacing(4);

    m_title = new QLabel;
    m_title->setObjectName(QStringLiteral("lblNF"));
    m_title->setFont(Look::Font(15, true));
    m_title->setAlignment(Qt::AlignCenter);
    layout->addWidget(m_title, 0, 1, 1, Columns - 2);
    const struct {
        const char *name;
        const char *icon;
        const char *hint;
        int column;
        int step;
    } pagers[] = {{"btnPagePre", "chevron-left", "上一年", 0, -1},
                  {"btnPageNext", "chevron-right", "下一年", Columns - 1, 1}};
    for (const auto &pager : pagers) {
        auto *button = new QToolButton;
        button->setObjectName(QString::fromLatin1(pager.name));
        button->setIcon(Look::Icon(QString::fromLatin1(pager.icon)));
        button->setToolTip(QString::fromUtf8(pager.hint));
        button->setAutoRaise(true);
        // The pagers have no event filter, so they must not take the focus; it stays on a month
        // while the year changes.
        button->setFocusPolicy(Qt::NoFocus);
        connect(button, &QToolButton::clicked, this, [this, step = pager.step] { ShowYear(m_year + step); });
        layout->addWidget(button, 0, pager.column, Qt::AlignCenter);
    }
    for (int month = 1; month <= 12; ++month) {
        auto *button = new QPushButton(QStringLiteral("%1月").arg(month));
        button->setObjectName(QStringLiteral("lbl%1YF").arg(month));
        button->setFixedSize(56, Look::ControlHeight);
        // The year is read at the click, so the same button serves whichever year is shown.
        connect(button, &QPushButton::clicked, this, [this, month] { Pick({m_year, month, 1}); });
        // Row 0 holds the title, months fill rows 1 to 3: month 7 goes to row 2, column 2.
        layout->addWidget(button, 1 + (month - 1) / Columns, (month - 1) % Columns);
        button->installEventFilter(this);
        m_months.push_back(button);
    }
    auto *usual = new QPushButton;
    usual->setObjectName(QStringLiteral("lblDQSJ"));
    Look::SetButtonLook(usual, Look::ButtonLook::Link);
    connect(usual, &QPushButton::clicked, this, [this] { Pick(UsualMonth()); });
    layout->addWidget(usual, 4, 0, 1, Columns);
    usual->installEventFilter(this);
    m_usual = usual;
}

void TFrmRQ::Open(QWidget *below, const QDate &chosen)
{
    m_chosen = chosen;
    m_usual->setText(UsualMonth().toString(QStringLiteral("当月yyyy年MM月")));
    ShowYear(chosen.year());
    // The size has to be settled first, since the position below is limited by width and height to
    // keep the popup on the screen.
    adjustSize();
    const QRect screen = below->screen()->availableGeometry();
    const QPoint corner = below->mapToGlobal(QPoint(0, below->height() + 2));
    move(std::min(corner.x(), screen.right() - width()), std::min(corner.y(), screen.bottom() - height()));
    show();
    // Needs a valid date, as its month is the index.
    m_months[chosen.month() - 1]->setFocus();
}

void TFrmRQ::ShowYear(int year)
{
    m_year = year;
    m_title->setText(QStringLiteral("%1年").arg(year));
    for (int month = 1; month <= 12; ++month) {
        // Compared with the first of the month, so a chosen date with another day is never
        // highlighted.
        const bool chosen = m_chosen == QDate(year, month, 1);
        Look::SetButtonLook(m_months[month - 1], chosen ? Look::ButtonLook::Primary : Look::ButtonLook::Flat);
    }
}

void TFrmRQ::Pick(const QDate &month)
{
    hide();
    OnPick(month);
}

// Buttons would take the arrows for themselves.
bool TFrmRQ::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::KeyPress)
        return QFrame::eventFilter(watched, event);
    // The link for the usual month is not in m_months, so it gets 12, the place after December.
    const int at = static_cast<int>(std::find(m_months.begin(), m_months.end(), watched) - m_months.begin());
    const auto go = [&](int to) {
        (to < 12 ? m_months[std::max(to, 0)] : m_usual)->setFocus();
        return true;
    };
    switch (static_cast<QKeyEvent *>(event)->key()) {
    case Qt::Key_PageUp:
        return ShowYear(m_year - 1), true;
    case Qt::Key_PageDown:
        return ShowYear(m_year + 1), true;
    case Qt::Key_Home:
        return go(0);
    case Qt::Key_End:
        return go(11);
    case Qt::Key_Left:
        return go(at - 1);
    case Qt::Key_Right:
        return go(at + 1);
    case Qt::Key_Up:
        return go(at < Columns ? at : at - Columns);
    case Qt::Key_Down:
        return go(at + Columns);
    case Qt::Key_Return:
    case Qt::Key_Enter:
        // Outside a dialog a QPushButton does not answer to Enter by itself.
        return qobject_cast<QAbstractButton *>(watched)->click(), true;
    default:
        // Other keys go on to the button, so Space still presses it.
        return false; // Esc closes a popup
    }
}
