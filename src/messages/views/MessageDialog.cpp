/*
 * Gives the message dialogs their common frame and some small helpers for texts, questions and
 * failures. A derived dialog stacks its areas, grids, texts and field lines in m_layout, sets the
 * head and calls Show, which measures the content and opens the dialog modally. Content should
 * therefore be complete before Show; afterwards ShowArea adjusts the window when an area appears
 * or goes. Both get the height from NeededHeight.
 */
#include "MessageDialog.h"

#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Base64.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

TMessageDialog::TMessageDialog(const char *moduleCode)
    : Tfrm_CustomedDlg(QLatin1StringView(moduleCode)), m_layout(new QVBoxLayout(Body())), m_sendTime(new QLabel)
{
    setProperty("ManualChapter", QStringLiteral("12"));
    m_layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    m_layout->setSpacing(2 * Look::Gap);
    m_sendTime->setObjectName(QStringLiteral("lblFSSJ"));
    m_sendTime->setContentsMargins(Look::Gap, 0, Look::Gap, 0);
    QPalette palette = m_sendTime->palette();
    palette.setColor(QPalette::WindowText, QColor(Look::TextMuted));
    m_sendTime->setPalette(palette);
    // The cast is not checked: the title label's parent has to have a box layout. Index 1 puts the
    // time right behind the first item there.
    static_cast<QBoxLayout *>(TitleLabel()->parentWidget()->layout())->insertWidget(1, m_sendTime);
}

void TMessageDialog::SetHead(const QString &caption, const QString &sendTime)
{
    setWindowTitle(caption);
    m_sendTime->setText(sendTime);
}

int TMessageDialog::NeededHeight(int width) const
{
    // Applies pending changes first, so that the height counts areas just added or hidden. Wrapped
    // labels need more height the narrower the body is, hence the question by width.
    m_layout->activate();
    return m_layout->hasHeightForWidth() ? m_layout->heightForWidth(width) : m_layout->sizeHint().height();
}

int TMessageDialog::Show(int width)
{
    SetBodySize({width, NeededHeight(width)});
    return ShowModal();
}

QWidget *TMessageDialog::AddArea(const char *name, const char *title)
{
    auto *const area = new QWidget;
    area->setObjectName(QLatin1StringView(name));
    auto *const layout = new QVBoxLayout(area);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(Look::Gap);
    // An empty title makes no heading, but a null one must not be passed. LayoutOf relies on the
    // vertical box layout made here.
    if (*title) {
        auto *const heading = new QLabel(QString::fromUtf8(title));
        heading->setFont(Look::Font(14, true));
        layout->addWidget(heading);
    }
    m_layout->addWidget(area);
    return area;
}

void TMessageDialog::ShowArea(QWidget *area, bool visible)
{
    // Asks relative to the body, because before the dialog is open no area is visible on the
    // screen.
    if (area->isVisibleTo(Body()) == visible)
        return;
    // Has to be measured before the area changes. A window 600 high whose body needs 450 has 150
    // of others; if the body then needs 300, the window becomes 450 high.
    const int others = height() - NeededHeight(Body()->width()); // title, buttons, and what the user has added
    area->setVisible(visible);
    if (!isVisible())
        return;
    const int needed = NeededHeight(Body()->width());
    layout()->activate(); // it may be smaller now
    resize(width(), needed + others);
}

TVSTGridViewer *TMessageDialog::AddGrid(QWidget *area, const char *name, int height)
{
    auto *const panel = new QWidget;
    panel->setObjectName(QLatin1StringView(name));
    panel->setMinimumHeight(height);
    // The stretch gives the grid the spare height; the given height is only its minimum.
    LayoutOf(area)->addWidget(panel, 1);
    auto *const grid = new TVSTGridViewer(panel);
    TVstUtils::InitVst(grid, false, false);
    grid->SetShowGridLines(true);
    return grid;
}

QLabel *TMessageDialog::AddText(QWidget *area, const QString &text)
{
    auto *const label = new QLabel(text);
    label->setWordWrap(true);
    LayoutOf(area)->addWidget(label);
    return label;
}

TFieldLines::TFieldLines(QBoxLayout *place, int columns) : m_grid(new QGridLayout), m_columns(columns)
{
    m_grid->setHorizontalSpacing(Look::Gap);
    m_grid->setVerticalSpacing(Look::Gap);
    // Each field takes two grid columns, caption and edit, and only the edits, in the odd ones,
    // grow with the window.
    for (int column = 0; column < columns; ++column)
        m_grid->setColumnStretch(2 * column + 1, 1);
    place->addLayout(m_grid);
}

TKRVEdit *TFieldLines::Add(const QString &name, const char *caption, bool isWide)
{
    // Moves on to the start of a line unless already there: with two columns, 1 becomes 2 and 2
    // stays 2. The rest of the line before remains empty.
    if (isWide)
        m_next = (m_next + m_columns - 1) / m_columns * m_columns;
    const int line = m_next / m_columns, column = m_next % m_columns * 2;
    auto *const edit = new TKRVEdit;
    edit->setObjectName(name);
    QObject::connect(edit, &QLineEdit::textChanged, edit, [edit](const QString &text) {
        constexpr int margins = 2 * Look::Gap;
        const bool isCut = edit->fontMetrics().horizontalAdvance(text) > edit->width() - margins;
        edit->setToolTip(isCut ? text : QString());
    });
    auto *const label = new QLabel(QString::fromUtf8(caption) + QStringLiteral("："));
    label->setBuddy(edit);
    m_grid->addWidget(label, line, column);
    // A wide edit covers all grid columns but the caption's, which is 3 of 4 when there are two
    // fields to a line.
    m_grid->addWidget(edit, line, column + 1, 1, isWide ? 2 * m_columns - 1 : 1);
    m_next += isWide ? m_columns : 1;
    return edit;
}

void TFieldLines::AddFact(const char *name, const char *caption, const QString &value)
{
    TKRVEdit *const edit = Add(QLatin1StringView(name), caption);
    edit->setText(value);
    // A text too long for the field then shows its beginning, not its end.
    edit->setCursorPosition(0);
    edit->setReadOnly(true);
    edit->setFocusPolicy(Qt::ClickFocus); // to copy it
}

TVSTColumn TextColumn(const char *caption, int width, const char *property, Qt::Alignment alignment)
{
    TVSTColumn column = PlainColumn(caption, width, alignment);
    column.PropName = QLatin1StringView(property);
    return column;
}

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

bool Confirm(const QString &question)
{
    return GlobalUIService()->Confirm(question);
}

IProgressView *ProgressWindow()
{
    return GlobalUIService()->GetProgressView();
}

void ShowFailure(const QString &what, const QString &without)
{
    const QString reason = GetNoticeManager()->GetErrorInfo()->GetMessage();
    // A reason that already says what failed is shown alone, so that the phrase does not appear
    // twice.
    const bool saysWhat = reason.contains(QStringLiteral("失败，原因："));
    ShowInfo(reason.isEmpty() ? without : saysWhat ? reason : what + reason);
}

QString ContentOf(const QString &content)
{
    // The content arrives as Base64 of UTF-8 text.
    return QString::fromUtf8(Base64DecodeString(content));
}
