/*
 * Provides the common part of the pages that list things to fill in: a heading with the month and
 * its declaration state, above a grid. Subclasses set the columns and supply the rows, texts and
 * actions through virtual methods, which the grid's callbacks invoke. Clicks, double clicks and
 * links meet in one fill handler that asks CanFill first. Refresh stores whether the month was
 * declared elsewhere, and FillState relies on that, so it should run before the rows' states are
 * read.
 */
#include "StepList.h"

#include "Declaration.h"
#include "LaterMonths.h"
#include "ModulePicture.h"
#include "controls/forms/SharedPicture.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "controls/style/StateColours.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QTreeView>

static constexpr int LeastNameWidth = 150;

TVSTColumn NameColumn(const char *caption, int width)
{
    TVSTColumn column = PlainColumn(caption, width);
    column.Cursor = Qt::PointingHandCursor;
    return column;
}

TVSTColumn LinkColumn(int width)
{
    TVSTColumn column = PlainColumn("操作", width);
    column.Links = true;
    return column;
}

// The labels are created without a parent; the layouts hand them to this page, which then deletes
// them. The callbacks call virtual methods, which is fine because they run later, once the
// subclass has been constructed.
TStepList::TStepList(const char *name, const QString &title, ViewId declaration, QWidget *parent)
    : TStepPage(QString::fromLatin1(name), parent), m_declaration(declaration), m_month(new QLabel),
      m_state(new QLabel), m_amendmentDue(new QLabel)
{
    setObjectName(QString::fromLatin1(name));
    auto *const layout = new QVBoxLayout(this);
    layout->setContentsMargins(20, Look::Gap / 2, 20, 2 * Look::Gap);
    layout->setSpacing(12);
    auto *const heading = new QHBoxLayout;
    heading->setSpacing(12);
    setWindowTitle(title);
    auto *const caption = new QLabel(title);
    caption->setObjectName(QStringLiteral("lblTitle"));
    caption->setFont(Look::Font(16, true));
    heading->addWidget(caption);
    m_month->setObjectName(QStringLiteral("lblSDYF"));
    heading->addWidget(m_month);
    m_state->setObjectName(QStringLiteral("lblMonthState"));
    heading->addWidget(m_state);
    m_amendmentDue->setObjectName(QStringLiteral("lblMonthAmendment"));
    // Ignoring the width hint lets this label take what is left of the line, so that a long text
    // can't force the page to grow wider.
    m_amendmentDue->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    heading->addWidget(m_amendmentDue, 1);
    layout->addLayout(heading);
    auto *const panel = new QWidget;
    panel->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    layout->addWidget(panel, 1);

    m_grid = new TVSTGridViewer(panel);
    TVstUtils::InitVst(m_grid, false, false);
    m_grid->OnGetText = [this](const TVSTCell &cell) { return Text(cell); };
    m_grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        // The name is coloured as a link just where a click would open something, using the same
        // CanFill test as the fill handler.
        if (cell.Column == 0 && CanFill(cell.Row))
            painter.setPen(QColor(Look::Accent));
        else if (cell.Column == m_stateColumn)
            painter.setPen(GetFillStateColor(Text(cell)));
    };
    // Captures nothing but the page, so each callback can keep its own copy.
    const auto fill = [this](IBusinessObject *row) {
        Handle("TStepList.Fill", [&] {
            if (CanFill(row))
                Fill(row);
        });
    };
    m_grid->OnClick = [fill](const TVSTCell &cell) {
        if (cell.Column == 0)
            fill(cell.Row);
    };
    m_grid->OnDblClick = [fill](const TVSTCell &cell) { fill(cell.Row); }; // and Enter
    m_grid->OnLinkClick = [this, fill](const TVSTCell &cell, const QString &word) {
        // The clicked word tells the two links apart. Clearing doesn't ask CanFill, so a row that
        // offers the clear link must be one that Clear can handle.
        if (word == ClearLink)
            Handle("TStepList.Clear", [&] { Clear(cell.Row); });
        else
            fill(cell.Row);
    };
}

// Column 0 has to be the name column: clicks, accent colour and automatic width are all tied to
// that position. Until this is called the state column is -1, which matches no cell.
void TStepList::SetColumns(std::initializer_list<TVSTColumn> columns, int stateColumn)
{
    m_stateColumn = stateColumn;
    m_grid->SetColumns(columns);
    m_grid->SetAutoSizeColumn(0, LeastNameWidth);
}

void TStepList::Enter(bool byUser)
{
    m_month->setText(MonthCaption(Declarations()->GetSDYF()));
    TStepPage::Enter(byUser);
    // On a line that Enter opens: some begin with a heading.
    QTreeView &tree = *m_grid->Main();
    // Starts from the current row, if there is one, so that coming back to the page keeps the
    // user's place.
    QModelIndex place = tree.currentIndex().isValid() ? tree.currentIndex() : tree.model()->index(0, 0);
    // NoUpdate moves the current row, which the keyboard acts on, without changing the selection.
    const auto rest = [&] { tree.selectionModel()->setCurrentIndex(place, QItemSelectionModel::NoUpdate); };
    // Each round makes the place current and then tests it. If rows 0 and 1 are headings and row 2
    // can be filled, it stops at row 2; if none can, it stops at the last row.
    for (rest(); !CanFill(m_grid->GetFocusedData()) && tree.indexBelow(place).isValid(); rest())
        place = tree.indexBelow(place);
    tree.setFocus();
}

void TStepList::Refresh()
{
    const Ref<const IKRV_DeclareInfo> record = Declarations()->GetDeclareInfo();
    const QString state = record->GetStateCaption();
    m_isElsewhere = record->RowsHere() == rhElsewhere;
    // True when the month was declared elsewhere and is neither sent nor being amended here. The
    // local state caption is then left out of the text, though it still decides the colour.
    const bool isNews = m_isElsewhere && record->SBBZ() != dsSent && !record->IsAmending();
    QStringList texts{record->IsAmending() ? QStringLiteral("更正中") : QString(), isNews ? QString() : state,
                      DescribeDeclared()};
    // Parts that don't apply are empty and go before joining, so no stray commas appear. While
    // amending with nothing further to describe, the text is 更正中, a comma and the state caption.
    texts.removeAll(QString());
    m_state->setText(texts.join(QStringLiteral("，")));
    QPalette palette = m_state->palette();
    palette.setColor(QPalette::WindowText, GetDeclareStateColor(state));
    m_state->setPalette(palette);
    ShowAmendmentDue(m_amendmentDue);
}

// What somebody else has declared needn't be entered again.
QString TStepList::FillState(bool isFilled) const
{
    // Data that was filled in here counts first; the dash replaces just the unfilled state.
    return isFilled ? QStringLiteral("已填写") : m_isElsewhere ? QStringLiteral("--") : QStringLiteral("未填写");
}

bool TStepList::UpdateCurrentModule()
{
    // When the base class returns true the rows are not added.
    if (TStepPage::UpdateCurrentModule())
        return true;
    IModuleViewDataInf *const module = ActiveSharedPicture()->GetCurrentModule();
    for (int index = 0; index < m_grid->RowCount(); ++index) {
        IBusinessObject *const row = m_grid->Row(index);
        // Rows are taken to be equally high: with a header of 30 and rows of 40, the row at index
        // 2 starts at 30 + 2 * 40 = 110.
        const int top = m_grid->GetHeaderHeight() + index * m_grid->GetRowHeight();
        // Rows without a code, which is the default, are left out.
        if (const QString code = Code(*row); !code.isEmpty())
            module->AddControl(code, m_grid, sctButton, Text({.Row = row}), 0, top, m_grid->Columns.GetItem(0)->Width,
                               m_grid->GetRowHeight());
    }
    DescribeModule(*this, windowTitle(), {});
    return false;
}
