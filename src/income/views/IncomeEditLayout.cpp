/*
 * Builds an income form from top to bottom in one grid. A field is a pair of grid columns, caption
 * then control, and AddCell puts the next pair into the last row or opens another, so the order of
 * the Add calls is the layout. AddFields also records a binding for each row property and connects
 * the controls that take input to Change; the search boxes lead to ChoosePerson and the item
 * choice to ChooseItem. m_filling marks changes that come from the form and not from the user.
 */
#include "IncomeEdit.h"
#include "RowChange.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/style/Look.h"

#include <QGridLayout>
#include <QLabel>
#include <QScopedValueRollback>
#include <QScrollArea>

// How an edit form is put together: its parts from top to bottom, and what their controls report.

namespace {

constexpr int LeastWidth = 130; // of a field, on small screens
constexpr int NarrowWidth = 116; // beside headings
constexpr int HeadingWidth = 114; // longer ones have two lines
constexpr int DocumentWidth = 192; // an identity number and its glyph
// In characters; the edit cuts off what is longer.
constexpr int NoteLength = 256;

} // namespace

// isHigh becomes m_first as 0 or 1: with 1, grid column 0 is kept for the group headings and the
// fields move one column to the right.
TIncomeEdit::TIncomeEdit(const char *name, int columns, bool isHigh)
    : Tfrm_CustomedDlg(QString::fromLatin1(name)), m_columns(columns), m_first(isHigh), m_grid(new QGridLayout),
      m_tips(new QLabel)
{
    setObjectName(QString::fromLatin1(name));
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    auto *scroller = new QScrollArea; // for small screens
    scroller->setWidgetResizable(true);
    scroller->setFrameShape(QFrame::NoFrame);
    scroller->setFocusPolicy(Qt::NoFocus);
    scroller->setWidget(new QWidget);
    scroller->widget()->setLayout(m_grid);
    layout->addWidget(scroller);
    m_grid->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
    m_grid->setHorizontalSpacing(Look::Gap);
    m_grid->setVerticalSpacing(Look::Gap);
    // Only the control columns stretch, the captions keep their width: with three columns these
    // are grid columns 1, 3 and 5, or 2, 4 and 6 on a high form.
    for (int column = 0; column < m_columns; ++column)
        m_grid->setColumnStretch(m_first + 2 * column + 1, 1);

    m_tips->setObjectName(QStringLiteral("lblTips"));
    m_tips->setProperty("Tag", 1); // has no help of its own
    m_tips->setWordWrap(true);
    m_tips->setMinimumHeight(Look::ControlHeight);
    m_tips->setContentsMargins(Look::Margin, 0, Look::Margin, Look::Gap);
    // Below the scroll area, not in it, so the tips stay in sight while the fields scroll.
    layout->addWidget(m_tips);

    m_previous = AddButton("btnBtnPrev", QStringLiteral("上一条"), TKRVSpeedButton::mbkCancel);
    m_next = AddButton("btnBtnNext", QStringLiteral("下一条"), TKRVSpeedButton::mbkCancel);
    m_previous->IsStepper = m_next->IsStepper = true;
    connect(m_previous, &QAbstractButton::clicked, this, [this] { GoToNeighbour(false); });
    connect(m_next, &QAbstractButton::clicked, this, [this] { GoToNeighbour(true); });
    m_save = AddButton("btnSave", QStringLiteral("保存"));
    m_save->setDefault(true);
    connect(m_save, &QAbstractButton::clicked, this, &TIncomeEdit::DoSave);
    connect(AddButton("btnCancel", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QWidget::close);
    setTabOrder(m_save, m_previous); // Enter in the last field leads to 保存
    setTabOrder(m_previous, m_next);
}

// The control needs its object name before this call, since the caption's name is derived from it.
// The minimum width is overwritten here, so a caller that wants another one sets it afterwards.
QWidget *TIncomeEdit::AddCell(const QString &caption, QWidget *control, int span)
{
    // The next free place of the last row, or a new row.
    int row = m_grid->rowCount() - 1;
    int column = 0;
    // itemAtPosition also finds an item that reaches here from the left, so the places under a
    // wide control count as taken. Behind a full-width note the loop runs to m_columns and the
    // cell goes to a new row.
    while (column < m_columns && m_grid->itemAtPosition(row, m_first + 2 * column))
        ++column;
    // With three columns and two of them taken, a span of 2 gives 2 + 2 > 3 and starts the next
    // row; the third place stays empty.
    if (column + span > m_columns) {
        ++row;
        column = 0;
    }
    auto *label = new QLabel(caption.isEmpty() ? caption : caption + QStringLiteral("："));
    // Drops the three-letter prefix and then a leading Edt: edtEdtSRE gives lblSRE, and edtGH
    // gives lblGH.
    const QString name = control->objectName().mid(3);
    label->setObjectName(QStringLiteral("lbl") + (name.startsWith(QLatin1String("Edt")) ? name.mid(3) : name));
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    label->setBuddy(control);
    control->setMinimumWidth(m_first ? NarrowWidth : LeastWidth);
    m_grid->addWidget(label, row, m_first + 2 * column);
    // A wide control also covers the caption places of its further columns: span 2 takes 2 * 2 - 1
    // = 3 grid columns.
    m_grid->addWidget(control, row, m_first + 2 * column + 1, 1, 2 * span - 1);
    return control;
}

void TIncomeEdit::AddGroup(const char *caption, const std::vector<TRowField> &fields)
{
    auto *heading = new QLabel(QString::fromUtf8(caption));
    heading->setFont(Look::Font(14, true));
    heading->setProperty("Tag", 1);
    heading->setMinimumHeight(Look::ControlHeight);
    heading->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    if (m_first) {
        heading->setWordWrap(true);
        heading->setFixedWidth(HeadingWidth);
    }
    // On a high form the heading takes only column 0 of the new row, so AddCell finds the rest
    // free and the first field stands beside it. Otherwise -1 extends it to the right edge and the
    // fields go below.
    m_grid->addWidget(heading, m_grid->rowCount(), 0, 1, m_first ? 1 : -1);
    // This also creates the row: a heading in row 4 makes rowCount() 5, so row 5 gets the height
    // and, as the empty last row, the first field.
    if (!m_first)
        m_grid->setRowMinimumHeight(m_grid->rowCount(), Look::ControlHeight); // where the fields start
    AddFields(fields);
}

// names and captions are read at 0 and 1, so both need two entries.
TIncomeEdit::RadioPair TIncomeEdit::AddRadioPair(const char *name, const QString &caption, const QStringList &names,
                                                 const QStringList &captions, int span)
{
    auto *panel = new QWidget;
    panel->setObjectName(QString::fromLatin1(name));
    auto *line = new QHBoxLayout(panel);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(2 * Look::Gap);
    TKRVRadioButton *buttons[2];
    for (int index = 0; index < 2; ++index) {
        buttons[index] = new TKRVRadioButton;
        buttons[index]->setObjectName(names[index]);
        buttons[index]->setText(captions[index]);
        line->addWidget(buttons[index]);
    }
    line->addStretch();
    AddCell(caption, panel, span);
    return {buttons[0], buttons[1]};
}

void TIncomeEdit::AddFilingKind(const char *activation, const char *name, const QStringList &names)
{
    m_activation = QString::fromLatin1(activation);
    m_filingKind =
        AddRadioPair(name, QStringLiteral("申报方式"), names, {QStringLiteral("明细申报"), QStringLiteral("汇总申报")});
    QWidget *panel = m_filingKind.second->parentWidget();
    m_summaryHint = new QLabel(QStringLiteral("(如需汇总申报，请先前往办税服务厅进行开通)"));
    m_summaryHint->setObjectName(QStringLiteral("lbl_sumHint"));
    m_summaryHint->setProperty("Tag", 1);
    // Index 2 is behind the two buttons and before the stretch that AddRadioPair added.
    static_cast<QHBoxLayout *>(panel->layout())->insertWidget(2, m_summaryHint);
    // toggled reports the second button going on and off, so one connection serves both kinds.
    // While m_filling is set the button only follows the row and nothing is switched.
    connect(m_filingKind.second, &QAbstractButton::toggled, this, [this](bool summary) {
        if (!m_filling)
            SwitchFilingKind(summary);
    });
}

// Whichever of the three boxes completes, ChoosePerson gets the person. With three columns the
// boxes fill one line, document type and period the next.
void TIncomeEdit::AddPerson()
{
    const TRowField boxes[] = {{"GH", "edtGH", "工号"}, {"XM", "edtXM", "姓名"}, {"ZZHM", "edtZZHM", "证件号码"}};
    for (const TRowField &box : boxes) {
        auto *search = new TIntelligentSearch;
        const QString caption = QString::fromUtf8(box.caption);
        search->setObjectName(QString::fromLatin1(box.control));
        search->SetExtraTag(QString::fromLatin1(box.property));
        search->setPlaceholderText(QStringLiteral("请输入") + caption);
        AddCell(caption, search);
        m_search[search->ExtraTag()] = search;
        connect(search, &TIntelligentSearch::CompleteSelect, this,
                [this](IInterface *person) { ChoosePerson(As<INsrItem>(person)); });
    }
    // Has to follow AddCell, which sets the general minimum width.
    m_search[QStringLiteral("ZZHM")]->setMinimumWidth(DocumentWidth);
    m_document = new TKRVEdit;
    m_document->setObjectName(QStringLiteral("edtEdtZZLX"));
    AddCell(QStringLiteral("证件类型"), m_document);
    AddPeriod();
}

// AddPerson ends with this call. A form that made it as well would get a second pair of dates, and
// m_from and m_to would point to that one.
void TIncomeEdit::AddPeriod()
{
    const auto date = [&](const char *name, const QString &caption) {
        auto *edit = new TKRVDateEdit;
        edit->setObjectName(QString::fromLatin1(name));
        edit->setEnabled(false);
        edit->SetDateFmt(QStringLiteral("yyyy.mm.dd"));
        AddCell(caption, edit);
        return edit;
    };
    m_from = date("dtpEdtQSRQ", QStringLiteral("所得期间起"));
    m_to = date("dtpEdtZZRQ", QStringLiteral("所得期间止"));
}

// With span 0 the box gets a parent but no place in the grid, so m_items exists for the other
// methods although nothing shows.
void TIncomeEdit::AddItemChoice(const char *name, int span)
{
    m_items = new TKRVComboBox;
    m_items->setObjectName(QString::fromLatin1(name));
    if (span > 0)
        AddCell(QStringLiteral("所得项目"), m_items, span);
    else
        m_items->setParent(Body());
    m_items->setHidden(span == 0);
    // The signal comes for changes made by code too, not only for the user's.
    connect(m_items, &QComboBox::currentIndexChanged, this, &TIncomeEdit::ChooseItem);
}

// The note covers all field columns of its row, so the next AddCell starts below it, even while
// the note is hidden.
QLabel *TIncomeEdit::AddNote(const char *name, QRgb colour)
{
    auto *const note = new QLabel;
    note->setObjectName(QString::fromLatin1(name));
    note->setProperty("Tag", 1);
    QPalette palette = note->palette();
    palette.setColor(QPalette::WindowText, QColor(colour));
    note->setPalette(palette);
    m_grid->addWidget(note, m_grid->rowCount(), m_first, 1, -1);
    return note;
}

void TIncomeEdit::AddReplaced(bool besideNote)
{
    m_replaced = AddNote("lblReplaced", Look::WarningText);
    // Adding a widget again moves it. From row 6, with rowCount() 7, it goes to row 5, over the
    // note that must have been added just before; the emptied row 6 remains and takes the next
    // cell.
    if (besideNote)
        m_grid->addWidget(m_replaced, m_grid->rowCount() - 2, m_first, 1, -1);
    // Lying over a note, the label would otherwise catch the clicks meant for it.
    m_replaced->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_replaced->setAlignment(Qt::AlignRight | Qt::AlignVCenter); // below the income
    QSizePolicy place = m_replaced->sizePolicy();
    place.setRetainSizeWhenHidden(true); // else the form grows a scroll bar when the line appears
    m_replaced->setSizePolicy(place);
    m_replaced->setText(QStringLiteral("该")); // as high as what it will say
    m_replaced->hide();
}

// With three columns the item choice takes two places and the income the third, so the
// right-aligned line of AddReplaced comes directly below the income. MSSD then starts a new line.
void TIncomeEdit::AddIncome(const char *itemChoice, const std::vector<TRowField> &more)
{
    AddGroup("收入及免税");
    AddItemChoice(itemChoice);
    AddFields({{"SRE", "edtEdtSRE", "收入"}});
    AddReplaced();
    AddFields({{"MSSD", "edtEdtMSSD", "免税收入"}});
    AddFields(more);
}

void TIncomeEdit::AddDeductions(const std::vector<TRowField> &fields)
{
    AddGroup("扣除及减除", fields);
}

void TIncomeEdit::AddTax()
{
    // With three columns YBTSE is the seventh cell and opens the third line. BZ needs 3 places and
    // goes to a fourth line, but on a high form it needs 2 and fits beside YBTSE.
    AddGroup("税款计算",
             {
                 {"YNSSDE", "edtEdtYNSSDE", "应纳税所得额", TRowField::Computed},
                 {"SL", "cbbEdtSL", "税率(%)", TRowField::Choice},
                 {"YNSE", "edtEdtYNSE", "应纳税额", TRowField::Computed},
                 {"JMSE", "edtEdtJMSE", "减免税额"},
                 {"YINGKJSE", "edtEdtYingKJSE", "应扣缴税额", TRowField::Computed},
                 {"YKJSE", "edtEdtYSBSE", "已缴税额", TRowField::Computed},
                 {"YBTSE", "edtEdtSJYNSE", "应补（退）税额", TRowField::Computed},
                 {"BZ", "edtEdtBZ", "备注", TRowField::Text},
             });
}

// A Computed field is set up like an Amount; AddFields makes the difference by connecting no
// signals to it.
QWidget *TIncomeEdit::NewControl(const TRowField &field)
{
    if (field.kind == TRowField::Choice)
        return new TKRVComboBox;
    auto *edit = new TKRVEdit;
    if (field.kind == TRowField::Text) {
        edit->setMaxLength(NoteLength);
        return edit;
    }
    if (field.kind == TRowField::Count) {
        SetCountInput(*edit, 3);
    } else {
        SetAmountInput(*edit, true);
    }
    edit->setAlignment(Qt::AlignRight);
    return edit;
}

void TIncomeEdit::AddFields(const std::vector<TRowField> &fields)
{
    for (const TRowField &field : fields) {
        const Binding binding{field, NewControl(field)};
        binding.control->setObjectName(QString::fromLatin1(field.control));
        const int line = m_columns - m_first; // a high form has another field beside the text
        AddCell(QString::fromUtf8(field.caption), binding.control, field.kind == TRowField::Text ? line : field.span);
        // The lambdas below hold copies, since m_bindings may move its elements as it grows. The
        // strings behind the field's pointers are not copied and must outlive the form, as
        // literals do.
        m_bindings.push_back(binding);
        if (auto *box = qobject_cast<TKRVComboBox *>(binding.control)) {
            connect(box, &QComboBox::currentIndexChanged, this, [this, binding] { Change(binding); });
        } else if (field.kind != TRowField::Computed) {
            auto *edit = static_cast<TKRVEdit *>(binding.control);
            connect(edit, &QLineEdit::textChanged, this, [this, binding] { Change(binding); });
            // What the row made of it.
            connect(edit, &QLineEdit::editingFinished, this, [this, binding] {
                // Text set by ShowValue raises textChanged again, and m_filling marks that as not
                // the user's. The rollback restores the former value, so a filling already under
                // way stays marked.
                const QScopedValueRollback filling(m_filling, true);
                ShowValue(binding);
            });
        }
    }
}
