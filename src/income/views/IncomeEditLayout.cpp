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

constexpr int Columns = 3; // of a caption and a field each
constexpr int LeastWidth = 130; // of a field, on small screens
constexpr int DocumentWidth = 192; // an identity number and its glyph
constexpr int NoteLength = 256;

} // namespace

TIncomeEdit::TIncomeEdit(const char *name)
    : Tfrm_CustomedDlg(QString::fromLatin1(name)), m_grid(new QGridLayout), m_tips(new QLabel)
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
    for (int column = 0; column < Columns; ++column)
        m_grid->setColumnStretch(2 * column + 1, 1);

    m_tips->setObjectName(QStringLiteral("lblTips"));
    m_tips->setProperty("Tag", 1); // has no help of its own
    m_tips->setWordWrap(true);
    m_tips->setMinimumHeight(Look::ControlHeight);
    m_tips->setContentsMargins(Look::Margin, 0, Look::Margin, Look::Gap);
    layout->addWidget(m_tips);

    m_save = AddButton("btnSave", QStringLiteral("保存"));
    connect(m_save, &QAbstractButton::clicked, this, &TIncomeEdit::DoSave);
    connect(AddButton("btnCancel", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QWidget::close);
}

QWidget *TIncomeEdit::AddCell(const QString &caption, QWidget *control, int span)
{
    // The next free place of the last row, or a new row.
    int row = m_grid->rowCount() - 1;
    int column = 0;
    while (column < Columns && m_grid->itemAtPosition(row, 2 * column))
        ++column;
    if (column + span > Columns) {
        ++row;
        column = 0;
    }
    auto *label = new QLabel(caption + QStringLiteral("："));
    label->setObjectName(QStringLiteral("lbl") + control->objectName().mid(6));
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    label->setBuddy(control);
    control->setMinimumWidth(LeastWidth);
    m_grid->addWidget(label, row, 2 * column);
    m_grid->addWidget(control, row, 2 * column + 1, 1, 2 * span - 1);
    return control;
}

void TIncomeEdit::AddGroup(const char *caption, std::initializer_list<TRowField> fields)
{
    auto *heading = new QLabel(QString::fromUtf8(caption));
    heading->setFont(Look::Font(14, true));
    heading->setProperty("Tag", 1);
    heading->setMinimumHeight(Look::ControlHeight);
    heading->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    m_grid->addWidget(heading, m_grid->rowCount(), 0, 1, -1);
    m_grid->setRowMinimumHeight(m_grid->rowCount(), Look::ControlHeight); // where the fields start
    AddFields(fields);
}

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
    static_cast<QHBoxLayout *>(panel->layout())->insertWidget(2, m_summaryHint);
    connect(m_filingKind.second, &QAbstractButton::toggled, this, [this](bool summary) {
        if (!m_filling)
            SwitchFilingKind(summary);
    });
}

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
    m_search[QStringLiteral("ZZHM")]->setMinimumWidth(DocumentWidth);
    m_document = new TKRVEdit;
    m_document->setObjectName(QStringLiteral("edtEdtZZLX"));
    AddCell(QStringLiteral("证件类型"), m_document);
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

void TIncomeEdit::AddIncome(const char *itemChoice, std::initializer_list<TRowField> more)
{
    AddGroup("收入及免税");
    m_items = new TKRVComboBox;
    m_items->setObjectName(QString::fromLatin1(itemChoice));
    m_items->AutoCalDropArrayWidth = true;
    AddCell(QStringLiteral("所得项目"), m_items, 2);
    connect(m_items, &QComboBox::currentIndexChanged, this, &TIncomeEdit::ChooseItem);
    AddFields({{"SRE", "edtEdtSRE", "收入"}});
    m_replaced = new QLabel;
    m_replaced->setObjectName(QStringLiteral("lblReplaced"));
    m_replaced->setProperty("Tag", 1);
    m_replaced->setAlignment(Qt::AlignRight | Qt::AlignVCenter); // below the income
    QPalette warning = m_replaced->palette();
    warning.setColor(QPalette::WindowText, QColor(Look::WarningText));
    m_replaced->setPalette(warning);
    QSizePolicy place = m_replaced->sizePolicy();
    place.setRetainSizeWhenHidden(true); // else the form grows a scroll bar when the line appears
    m_replaced->setSizePolicy(place);
    m_replaced->hide();
    m_grid->addWidget(m_replaced, m_grid->rowCount(), 0, 1, -1);
    AddFields({{"MSSD", "edtEdtMSSD", "免税收入"}});
    AddFields(more);
}

void TIncomeEdit::AddDeductions(std::initializer_list<TRowField> fields)
{
    AddGroup("扣除及减除", fields);
}

void TIncomeEdit::AddTax()
{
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

QWidget *TIncomeEdit::NewControl(const TRowField &field)
{
    if (field.kind == TRowField::Choice)
        return new TKRVComboBox;
    auto *edit = new TKRVEdit;
    if (field.kind == TRowField::Text) {
        edit->setMaxLength(NoteLength);
        return edit;
    }
    SetAmountInput(*edit);
    edit->setAlignment(Qt::AlignRight);
    return edit;
}

void TIncomeEdit::AddFields(std::initializer_list<TRowField> fields)
{
    for (const TRowField &field : fields) {
        const Binding binding{field, NewControl(field)};
        binding.control->setObjectName(QString::fromLatin1(field.control));
        AddCell(QString::fromUtf8(field.caption), binding.control, field.kind == TRowField::Text ? Columns : 1);
        m_bindings.push_back(binding);
        if (auto *box = qobject_cast<TKRVComboBox *>(binding.control)) {
            connect(box, &QComboBox::currentIndexChanged, this, [this, binding] { Change(binding); });
        } else if (field.kind != TRowField::Computed) {
            auto *edit = static_cast<TKRVEdit *>(binding.control);
            connect(edit, &QLineEdit::textChanged, this, [this, binding] { Change(binding); });
            // What the row made of it.
            connect(edit, &QLineEdit::editingFinished, this, [this, binding] {
                const QScopedValueRollback filling(m_filling, true);
                ShowValue(binding);
            });
        }
    }
}
