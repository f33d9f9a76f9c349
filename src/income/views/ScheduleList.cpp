/*
 * Sets up the common part of the lists of persons: title, month, grid, filters and buttons. The
 * constructor puts the widgets up first, as InitView fills them. Afterwards a press on the search
 * button runs the derived list's Search, and the grid asks DoGetCellText for each text. What to
 * search for and which rows to show is left to the derived list.
 */
#include "ScheduleList.h"

#include "Declaration.h"
#include "ScheduleParts.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "ui_ScheduleList.h"

Tfrm_QtfbBase::Tfrm_QtfbBase(const char *name, const QString &title, const QString &layout)
    : Tfrm_CustomedViewer(QString::fromLatin1(name)), m_ui(std::make_unique<Ui::ScheduleList>())
{
    m_ui->setupUi(this);
    setObjectName(QString::fromLatin1(name));
    setWindowTitle(title);
    m_ui->lblBBInfo->setText(title);
    InitView(layout);
}

Tfrm_QtfbBase::~Tfrm_QtfbBase() = default;

void Tfrm_QtfbBase::InitView(const QString &layout)
{
    m_ui->lblBBInfo->setFont(Look::Font(16, true));
    m_ui->pgBase->setCurrentWidget(m_ui->tsList);
    m_month = Declarations()->GetSDYF();
    m_ui->lblSDYF->setText(MonthCaption(m_month));

    m_grid = new TVSTGridViewer(m_ui->pnlMainGrd);
    TVstUtils::InitVst(m_grid, false, false);
    m_grid->OnGetText = [this](const TVSTCell &cell) { return DoGetCellText(cell); };
    BuildScheduleColumns(m_grid, layout, QStringLiteral("XM"));

    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    // Goes before the names and the codes alike, so that both lists keep the same positions; in
    // one list only, every name would carry its neighbour's code.
    const QString first = QStringLiteral("－请选择－\r\n");
    m_ui->cbxEdtZZLX->SetItems(first + documents->GetNameList());
    m_ui->cbxEdtZZLX->SetRelateItems(first + documents->GetCodeList());
    m_ui->cbxEdtZZLX->setCurrentIndex(0);
    m_ui->cbxEdtTXZT->SetRelateItems(QStringLiteral("0\n1\n2\n3"));
    ConnectSearch(m_ui->pnlSearch, m_ui->btn_Find, m_ui->btnSearch, m_ui->btnClear);
    connect(m_ui->btnSearch, &QAbstractButton::clicked, this,
            [this] { Handle("Tfrm_QtfbBase.btnSearchClick", [this] { Search(); }); });
    connect(m_ui->btnBack, &QAbstractButton::clicked, this, &QWidget::close);
}

int Tfrm_QtfbBase::GetTXZTFilter() const
{
    // toInt gives 0 for a text that is no number as well, so the flag tells a chosen 0 from no
    // usable choice, which is -1.
    bool isNumber = false;
    const int state = m_ui->cbxEdtTXZT->currentData().toString().toInt(&isNumber);
    return isNumber ? state : -1;
}

QString Tfrm_QtfbBase::GetColumnPropName(int column) const
{
    const TVSTColumn *const shown = m_grid->Columns.GetItem(column);
    return shown ? shown->PropName : QString();
}

QString Tfrm_QtfbBase::DoGetCellText(const TVSTCell &cell) const
{
    const PropertyValue value = m_grid->ValueObject()->GetValue(cell.Row, GetColumnPropName(cell.Column));
    const Money *const amount = std::get_if<Money>(&value);
    return amount ? FormatMoney(*amount) : PropertyText::FromValue(value);
}
