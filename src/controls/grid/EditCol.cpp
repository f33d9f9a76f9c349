/*
 * Asks for one change to be made to a column in many rows and returns the answer as a TEditColRec,
 * without touching the grid's data. FillColumns offers the columns that CanChange lets through,
 * and ChooseColumn then fits the operators and the value field to the chosen one. Check reads the
 * same Answer that ShowEditCol later returns, and closes the dialog only if the answer can be
 * used.
 */
#include "EditCol.h"

#include "GridViewer.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/Dates.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/dictionaries/IZHCSCodeDict.h"
#include "interfaces/globals/ISysConfig.h"

#include <QGridLayout>
#include <QLabel>
#include <QRegularExpressionValidator>

namespace {

// This is the first entry of the column list, and Column() counts on it: entry 0 means that
// nothing is chosen.
const QString PleaseChoose = QStringLiteral("－请选择－");
const QString StandardDeduction = QStringLiteral("BQQTKC.JCFY");

class Tfrm_EditCol final : public Tfrm_CustomedDlg {
public:
    Tfrm_EditCol(TVSTGridViewer *grid, const QString &title, const TEditColOptions &options);

    TEditColRec Answer() const;

private:
    bool CanChange(const TVSTColumn &column) const;
    void FillColumns();
    void ChooseColumn();
    void OfferValues(const QString &propName);
    void SetOperators(bool all);
    void Check();
    // The entries leave out some of the grid's columns, so the real index is kept as the entry's
    // data. -1 stands for no choice.
    int Column() const { return m_column->currentIndex() < 1 ? -1 : m_column->currentData().toInt(); }
    // Goes by the word in the caption. The column's DisplayType plays no part here.
    bool IsDate() const { return m_column->currentText().contains(QStringLiteral("日期")); }

    TVSTGridViewer *m_grid;
    // A reference only: the options must outlive the dialog, as they do in ShowEditCol.
    const TEditColOptions &m_options;
    TKRVComboBox *m_column;
    TKRVComboBox *m_operator;
    TKRVEdit *m_value;
    TKRVComboBox *m_values;
    QLabel *m_percent;
    // The position of a button in this list is its TScope value, so the buttons must be made in
    // the order of that enum.
    QList<TKRVRadioButton *> m_scopes;
};

// The widgets start without a parent; they get one when their layout is put into the dialog's
// body.
template <class Widget>
Widget *Named(const char *name)
{
    auto *widget = new Widget;
    widget->setObjectName(QString::fromLatin1(name));
    return widget;
}

Tfrm_EditCol::Tfrm_EditCol(TVSTGridViewer *grid, const QString &title, const TEditColOptions &options)
    : Tfrm_CustomedDlg(QStringLiteral("frmEditCol")), m_grid(grid), m_options(options),
      m_column(Named<TKRVComboBox>("CBoxCol")), m_operator(Named<TKRVComboBox>("BtnOperater")),
      m_value(Named<TKRVEdit>("EditValue")), m_values(Named<TKRVComboBox>("cbxEditValue")),
      m_percent(Named<QLabel>("lbPercent"))
{
    setWindowTitle(title.isEmpty() ? QStringLiteral("批量修改") : title);
    auto *layout = new QGridLayout(Body());
    layout->setContentsMargins(Look::Margin, 20, Look::Margin, 20);
    layout->setHorizontalSpacing(Look::Gap);
    layout->setVerticalSpacing(16);
    layout->addWidget(new QLabel(QStringLiteral("需要修改的列：")), 0, 0, Qt::AlignRight);
    layout->addWidget(m_column, 0, 1, 1, 2);
    layout->addWidget(new QLabel(QStringLiteral("修改为：")), 1, 0, Qt::AlignRight);
    layout->addWidget(m_operator, 1, 1);
    auto *value = new QHBoxLayout;
    value->addWidget(m_value);
    value->addWidget(m_values, 1);
    value->addWidget(m_percent);
    layout->addLayout(value, 1, 2);
    layout->setColumnStretch(2, 1);
    m_operator->setFixedWidth(72);
    m_percent->setText(QStringLiteral("%"));
    const std::pair<const char *, QString> scopes[] = {
        {"rbOnlySelect", QStringLiteral("只修改选中记录")},
        {"rbOnlyCurrPage", QStringLiteral("只修改当前页记录")},
        {"rbOnlyAllPage", QStringLiteral("修改全部记录")},
    };
    for (const auto &[name, caption] : scopes) {
        auto *scope = Named<TKRVRadioButton>(name);
        scope->setText(caption);
        // The list grows after each button is placed, which gives rows 2, 3 and 4.
        layout->addWidget(scope, 2 + static_cast<int>(m_scopes.size()), 1, 1, 2);
        m_scopes.append(scope);
    }
    // One selected row is often just the focused one, so only two or more preselect the change of
    // selected rows; otherwise it is the current page.
    m_scopes[m_grid->GetSelectedList().size() > 1 ? TEditColRec::scSelected : TEditColRec::scPage]->setChecked(true);
    Body()->setMinimumWidth(420);

    connect(AddButton("btnOk", QStringLiteral("确定")), &QAbstractButton::clicked, this, &Tfrm_EditCol::Check);
    connect(AddButton("btnColse", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    // Filled before the signal is connected, so that adding and preselecting entries doesn't run
    // ChooseColumn for each step. The call below then runs it once for the final choice.
    FillColumns();
    connect(m_column, &QComboBox::currentIndexChanged, this, &Tfrm_EditCol::ChooseColumn);
    ChooseColumn();
}

// A column must pass every test: visible, not fixed, with a caption, shown as an amount or a
// number, and not ruled out by the options or the system's settings.
bool Tfrm_EditCol::CanChange(const TVSTColumn &column) const
{
    const QString property = column.PropName.trimmed();
    if (!column.Visible || column.Fixed || column.SettingFlag || column.Caption.trimmed().isEmpty())
        return false;
    if (column.DisplayType != dtAmount && column.DisplayType != dtNumber)
        return false;
    // JCFY itself is never offered. The standard deduction is offered only if the form allows it.
    if (property == QLatin1String("JCFY") || (property == StandardDeduction && !m_options.AllowJCFY))
        return false;
    if (property == QLatin1String("BQQTKC.SYYLBX") && !GlobalSysConfig()->CanSyylbxUse())
        return false;
    // Cumulative columns are recognised by the start of their property or by a word in the
    // caption; either is enough.
    if (m_options.HideCumulative
        && (property.startsWith(QLatin1String("LJZXFJKC."), Qt::CaseInsensitive)
            || column.Caption.contains(QStringLiteral("累计"))))
        return false;
    // Without an IsEntered function every remaining column counts as entered. The standard
    // deduction isn't put to that function, as AllowJCFY has already decided on it.
    return !m_options.IsEntered || property == StandardDeduction || m_options.IsEntered(property);
}

void Tfrm_EditCol::FillColumns()
{
    m_column->addItem(PleaseChoose);
    // The column with the focus is preselected if it can be changed; otherwise the choice stays on
    // the first entry.
    const int focused = m_grid->GetFocusedCell().Column;
    for (int index = 0; index < m_grid->Columns.Count(); ++index) {
        const TVSTColumn &column = *m_grid->Columns.GetItem(index);
        if (!CanChange(column))
            continue;
        m_column->addItem(column.Caption.trimmed(), index);
        if (index == focused)
            m_column->setCurrentIndex(m_column->count() - 1);
    }
}

// Refills the list with "＝" alone or with all five operators. The TOperator value is kept as data,
// which Answer reads back, so the shown text is free to differ from GetOperatorText. With a single
// entry there is nothing to choose and the list is disabled.
void Tfrm_EditCol::SetOperators(bool all)
{
    m_operator->clear();
    for (int value = TEditColRec::opSet; value <= (all ? TEditColRec::opDivide : TEditColRec::opSet); ++value)
        m_operator->addItem(value == TEditColRec::opSet ? QStringLiteral("＝")
                                                        : GetOperatorText(static_cast<TEditColRec::TOperator>(value)),
                            value);
    m_operator->setEnabled(all);
}

void Tfrm_EditCol::ChooseColumn()
{
    // While nothing is chosen Column() is -1, and this counts on GetItem returning null for it.
    const TVSTColumn *column = m_grid->Columns.GetItem(Column());
    const QString property = column ? column->PropName.trimmed() : QString();
    const QString caption = m_column->currentText();
    // These two take their value from a list instead of a typed number, and can only be set, not
    // calculated with.
    const bool listed = property == StandardDeduction || property == QLatin1String("XDSL");
    m_percent->setVisible(property == QLatin1String("XDSL"));
    m_values->setVisible(listed);
    m_value->setVisible(!listed);
    if (listed) {
        SetOperators(false);
        OfferValues(property);
        return;
    }
    // Counts, days and months are whole numbers and can only be set. A column of days thus gets
    // "＝" and at most 9 digits, while an amount gets all operators, 16 characters and two
    // decimals.
    const bool whole = caption.contains(QStringLiteral("份数")) || caption.contains(QStringLiteral("天数"))
        || caption.contains(QStringLiteral("月份"));
    SetOperators(column && !IsDate() && !whole);
    m_value->setEnabled(column); // another column empties it, and 0 for every income isn't what was meant
    // The column chosen before may have left the field in number style, which a date must not
    // inherit.
    m_value->SetInputStyle(TKRVEdit::ISText);
    if (IsDate()) {
        m_value->setMaxLength(10);
        m_value->setPlaceholderText(QStringLiteral("如 20240131"));
        // Keeps out everything but digits and dots while typing. Whether the result is a date is
        // decided in Check.
        m_value->setValidator(new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[0-9.]*")), m_value));
        return;
    }
    m_value->setPlaceholderText({});
    m_value->setMaxLength(whole ? 9 : 16);
    m_value->SetInputStyle(TKRVEdit::ISNumber);
    m_value->SetDecimalLength(whole ? 0 : 2);
    // Half-finished input such as "12." must pass, or the decimals could never be typed. "12.34"
    // passes and "12.345" doesn't; a minus sign is not accepted.
    m_value->setValidator(new QRegularExpressionValidator(
        QRegularExpression(whole ? QStringLiteral("[0-9]*") : QStringLiteral("[0-9]*(\\.[0-9]{0,2})?")), m_value));
    m_value->SetValue(0);
}

// The form's OnGetValues comes first. Without it only the standard deduction has a value to offer;
// the list for XDSL stays empty, and Check then refuses the answer because an empty text is no
// number.
void Tfrm_EditCol::OfferValues(const QString &propName)
{
    QStringList texts;
    QStringList values;
    int index = 0;
    if (m_options.OnGetValues) {
        m_options.OnGetValues(propName, texts, index, values);
    } else if (propName == StandardDeduction) {
        texts = values = {GetZHCSCodeDict()->GetYZSFYKCS().ToText()};
    }
    m_values->clear();
    // value() gives an empty text where values is shorter than texts, so lists of unequal length
    // do no harm here.
    for (qsizetype entry = 0; entry < texts.size(); ++entry)
        m_values->addItem(texts[entry], values.value(entry).trimmed());
    m_values->setCurrentIndex(index);
}

TEditColRec Tfrm_EditCol::Answer() const
{
    TEditColRec answer;
    answer.Caption = m_column->currentText();
    answer.Column = Column();
    // isHidden tells which field ChooseColumn has hidden. isVisible wouldn't do: ShowEditCol calls
    // this after the dialog has closed, when neither field is visible any more.
    answer.Value = m_values->isHidden() ? m_value->text() : m_values->currentData().toString();
    answer.Operator = static_cast<TEditColRec::TOperator>(m_operator->currentData().toInt());
    for (qsizetype scope = 0; scope < m_scopes.size(); ++scope) {
        if (m_scopes[scope]->isChecked())
            answer.Scope = static_cast<TEditColRec::TScope>(scope);
    }
    return answer;
}

// The first objection wins, and the missing column is tested first because the other tests depend
// on the kind of column. An emptied number field is refused, since an empty text doesn't convert.
// Zero is refused only as a divisor.
void Tfrm_EditCol::Check()
{
    const TEditColRec answer = Answer();
    bool isNumber = false;
    const double number = answer.Value.toDouble(&isNumber);
    QString refusal;
    if (answer.Column < 0)
        refusal = QStringLiteral("请选择需要编辑的列！");
    else if (IsDate() && !StrToDateTimeDefEx(answer.Value, {}).isValid())
        refusal = QStringLiteral("您输入的日期不符合要求，请重新输入！");
    else if (!IsDate() && !isNumber)
        refusal = QStringLiteral("您输入的数值不符合要求，请重新输入！");
    else if (!IsDate() && number == 0 && answer.Operator == TEditColRec::opDivide)
        refusal = QStringLiteral("除数不能为零，请重新输入！");
    if (refusal.isEmpty())
        accept();
    else
        GlobalUIService()->ShowInfo(refusal);
}

} // namespace

bool ShowEditCol(TVSTGridViewer *grid, const QString &title, TEditColRec &record, const TEditColOptions &options)
{
    // Cleared before the dialog opens: after a cancel the caller finds Column -1 and opNone, not
    // an earlier answer.
    record = {};
    Tfrm_EditCol dialog(grid, title, options);
    if (dialog.ShowModal() != mrOk)
        return false;
    record = dialog.Answer();
    return true;
}

QString GetOperatorText(TEditColRec::TOperator value)
{
    // Indexed by TOperator, so the order must follow the enum: opAdd is 2 and gives "＋". opNone
    // and values outside the enum give an empty text.
    static const QString texts[] = {
        {}, QStringLiteral("="), QStringLiteral("＋"), QStringLiteral("－"), QStringLiteral("×"), QStringLiteral("÷")};
    return value >= TEditColRec::opNone && value <= TEditColRec::opDivide ? texts[value] : QString();
}
