/*
 * Sets up the window that schedules of a month share: the title, the grid with columns from a
 * layout file, and a search panel that can be folded away. A derived class fills the grid in
 * Search, which the search button and Enter in the edits start. The constructor doesn't call it,
 * because it is pure virtual here; a derived class that wants rows at once has to load them
 * itself. Texts of cells are fetched on demand through DoGetCellText, which derived classes can
 * extend.
 */
#include "ScheduleList.h"

#include "Public.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/INsrItem.h"
#include "ui_ScheduleList.h"

static const QString AnyDocument = QStringLiteral("－请选择－");

// The widgets exist only after setupUi, so InitView must come after it; m_grid has no value until
// then.
Tfrm_QtfbBase::Tfrm_QtfbBase(const char *name, const QString &title, const QString &layout)
    : Tfrm_CustomedViewer(QString::fromLatin1(name)), m_ui(std::make_unique<Ui::ScheduleList>())
{
    m_ui->setupUi(this);
    setObjectName(QString::fromLatin1(name));
    setWindowTitle(title);
    m_ui->lblBBInfo->setText(title);
    InitView(layout);
}

// Defined here and not in the header, because unique_ptr needs the complete type Ui::ScheduleList
// to delete it.
Tfrm_QtfbBase::~Tfrm_QtfbBase() = default;

void Tfrm_QtfbBase::InitView(const QString &layout)
{
    m_ui->lblBBInfo->setFont(Look::Font(16, true));
    m_ui->pnlSearch->hide();
    m_ui->pgBase->setCurrentWidget(m_ui->tsList);
    // Read once: the window stays with this month for as long as it is open. Without a manager
    // this throws and the window isn't made.
    m_month = Declarations()->GetSDYF();
    m_ui->lblSDYF->setText(MonthCaption(m_month));

    m_grid = new TVSTGridViewer(m_ui->pnlMainGrd);
    TVstUtils::InitVst(m_grid, false, false);
    // Calls a virtual method, so once construction is over the override of the derived class
    // answers.
    m_grid->OnGetText = [this](const TVSTCell &cell) { return DoGetCellText(cell); };
    BuildScheduleColumns(m_grid, layout, QStringLiteral("XM"));

    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    // Names and codes are matched by position, so both lists need this extra first line. The entry
    // for any document thus has its own caption as its code.
    const QString first = AnyDocument + QStringLiteral("\r\n");
    m_ui->cbxEdtZZLX->SetItems(first + documents->GetNameList());
    m_ui->cbxEdtZZLX->SetRelateItems(first + documents->GetCodeList());
    m_ui->cbxEdtTXZT->SetRelateItems(QStringLiteral("0\n1\n2\n3"));
    // Must follow SetRelateItems, since the state filter is found by its code and "0" has to be
    // there.
    ResetSearch();

    for (TKRVEdit *edit : {m_ui->edtEdtGH, m_ui->edtEdtXM, m_ui->edtEdtZZHM}) {
        edit->SetTabOnEnter(false);
        connect(edit, &QLineEdit::returnPressed, m_ui->btnSearch, &QAbstractButton::click);
    }
    connect(m_ui->btnSearch, &QAbstractButton::clicked, this,
            [this] { Handle("Tfrm_QtfbBase.btnSearchClick", [this] { Search(); }); });
    connect(m_ui->btnClear, &QAbstractButton::clicked, this, [this] { ResetSearch(); });
    connect(m_ui->btnBack, &QAbstractButton::clicked, this, &QWidget::close);
    connect(m_ui->btn_Find, &QAbstractButton::toggled, this, [this](bool shown) {
        m_ui->pnlSearch->setVisible(shown);
        m_ui->btn_Find->setText(shown ? QStringLiteral("收折查询条件") : QStringLiteral("展开查询条件"));
        if (shown)
            m_ui->edtEdtGH->setFocus();
    });
}

void Tfrm_QtfbBase::ResetSearch()
{
    for (TKRVEdit *edit : {m_ui->edtEdtGH, m_ui->edtEdtXM, m_ui->edtEdtZZHM})
        edit->clear();
    m_ui->cbxEdtZZLX->setCurrentIndex(0);
    SetTXZTFilter(0);
}

// Gives -1 when the selected entry has no numeric code, for example when nothing is selected.
int Tfrm_QtfbBase::GetTXZTFilter() const
{
    bool isNumber = false;
    const int state = m_ui->cbxEdtTXZT->currentData().toString().toInt(&isNumber);
    return isNumber ? state : -1;
}

// A state without an entry, such as 7, gives index -1, which clears the selection; GetTXZTFilter
// then answers -1.
void Tfrm_QtfbBase::SetTXZTFilter(int state)
{
    m_ui->cbxEdtTXZT->setCurrentIndex(m_ui->cbxEdtTXZT->findData(QString::number(state)));
}

QString Tfrm_QtfbBase::GetColumnPropName(int column) const
{
    const TVSTColumn *const shown = m_grid->Columns.GetItem(column);
    return shown ? shown->PropName : QString();
}

// Money is formatted with separators and two decimals; other kinds of value take their general
// text form.
QString Tfrm_QtfbBase::DoGetCellText(const TVSTCell &cell) const
{
    const PropertyValue value = m_grid->ValueObject()->GetValue(cell.Row, GetColumnPropName(cell.Column));
    const Money *const amount = std::get_if<Money>(&value);
    return amount ? FormatMoney(*amount) : PropertyText::FromValue(value);
}

QString GetPersonText(const INsrItem *person, const QString &property)
{
    if (!person)
        return {};
    if (property == QLatin1String("GH"))
        return person->GH();
    if (property == QLatin1String("XM"))
        return person->XM();
    if (property == QLatin1String("ZZHM"))
        return person->ZZHM();
    // The person holds a code for ZZLX, which is shown by its name from the dictionary.
    return property == QLatin1String("ZZLX") ? GetZZLXCodeDict()->GetNameByCode(person->ZZLX()) : QString();
}

// The finish callback completes the columns that come from the file: CZ gets links, and amount
// columns get a sum in the footer, with a format that keeps the minus sign.
void BuildScheduleColumns(TVSTGridViewer *grid, const QString &layout, const QString &widest)
{
    const auto finish = [](const IColumnInfo &, TVSTColumn &column) {
        column.Links = column.PropName == QLatin1String("CZ");
        if (column.DisplayType == dtAmount)
            column.Footer = {smSum, QStringLiteral("#,##0.00;-#,##0.00"), Qt::AlignRight};
    };
    TVstUtils::InitVstHeaderFromFile(grid, layout, finish, false);
    // A layout without this column is accepted; then no column is stretched.
    if (const int index = grid->Columns.IndexOfPropName(widest); index >= 0)
        grid->SetAutoSizeColumn(index, grid->Columns.GetItem(index)->Width);
}
