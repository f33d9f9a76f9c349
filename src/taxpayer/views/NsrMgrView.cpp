#include "NsrMgrView.h"

#include "PersonDownload.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/EntryPoints.h"

#include <QBoxLayout>
#include <QLabel>
#include <QTimer>

extern "C" TELQUIN_API int ShowNSRInfoMgr(int, const QString &, QString &)
{
    return Guarded("ShowNSRInfoMgr", nullptr, -1, []() -> int {
        auto *const view = new TfrmNsrMgrView;
        view->setAttribute(Qt::WA_DeleteOnClose);
        return view->Id();
    });
}

TfrmNsrMgrView::TfrmNsrMgrView()
    : Tfrm_CustomedViewer(QStringLiteral("frmRYXXCJ")), m_persons(GetTaxNsrManager()), m_number(new TKRVEdit),
      m_name(new TKRVEdit), m_document(new TKRVEdit), m_count(new QLabel)
{
    if (!m_persons)
        throw Error(QStringLiteral("创建纳税人管理接口失败！"));
    setWindowTitle(QStringLiteral("人员信息采集"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(20, 16, 20, 16);
    layout->setSpacing(Look::Gap);
    BuildSearch();
    BuildGrid();
    layout->addWidget(m_count);
}

void TfrmNsrMgrView::BuildSearch()
{
    const struct {
        const char *caption;
        const char *name;
        TKRVEdit *edit;
    } fields[] = {
        {"工号：", "edtGH_search", m_number},
        {"姓名：", "edtXM_search", m_name},
        {"证件号码：", "edtZZHM_search", m_document},
    };
    auto *search = new TKRVSpeedButton(QStringLiteral("查询"));
    search->setObjectName(QStringLiteral("btn1"));
    auto *line = new QHBoxLayout;
    line->setSpacing(Look::Gap);
    for (const auto &field : fields) {
        field.edit->setObjectName(QString::fromLatin1(field.name));
        field.edit->setMaximumWidth(200);
        field.edit->SetTabOnEnter(false); // searches
        connect(field.edit, &QLineEdit::returnPressed, search, &QAbstractButton::click);
        line->addWidget(new QLabel(QString::fromUtf8(field.caption)));
        line->addWidget(field.edit);
    }
    line->addWidget(search);
    line->addStretch();
    static_cast<QBoxLayout *>(layout())->addLayout(line);
    connect(search, &QAbstractButton::clicked, this, &TfrmNsrMgrView::LoadData);
}

void TfrmNsrMgrView::BuildGrid()
{
    m_grid = new TVSTGridViewer(this);
    TVstUtils::InitVst(m_grid, false, false);
    m_grid->SetAllowSort(true);
    m_grid->SetColumns({
        {.Caption = QStringLiteral("工号"), .PropName = QStringLiteral("GH"), .SortType = stText},
        {.Caption = QStringLiteral("姓名"), .PropName = QStringLiteral("XM"), .Width = 180, .SortType = stText},
        {.Caption = QStringLiteral("证件类型"), .PropName = QStringLiteral("ZZLX"), .Width = 180, .SortType = stText},
        {.Caption = QStringLiteral("证件号码"), .PropName = QStringLiteral("ZZHM"), .Width = 220, .SortType = stText},
        {.Caption = QStringLiteral("报送状态"), .PropName = QStringLiteral("SBZT")},
        {.Caption = QStringLiteral("身份验证状态"), .PropName = QStringLiteral("RZZT")},
    });
    constexpr int shortestName = 140;
    m_grid->SetAutoSizeColumn(m_grid->Columns.IndexOfPropName(QStringLiteral("XM")), shortestName);
    m_grid->OnGetText = [this](const TVSTCell &cell) {
        return m_persons->GetPropDisplayText(As<INsrItem>(cell.Row), m_grid->Columns.GetItem(cell.Column)->PropName);
    };
}

void TfrmNsrMgrView::showEvent(QShowEvent *event)
{
    Tfrm_CustomedViewer::showEvent(event);
    if (!std::exchange(m_shown, true))
        QTimer::singleShot(100, this, &TfrmNsrMgrView::FirstLoad);
}

void TfrmNsrMgrView::FirstLoad()
{
    LoadData();
    m_name->setFocus();
    Guarded("TfrmNsrMgrView.OfferDownloadFromBureau", nullptr, false, [this] {
        OfferDownloadFromBureau([this] { LoadData(); });
        return true;
    });
}

void TfrmNsrMgrView::LoadData()
{
    Guarded("TfrmNsrMgrView.LoadData", nullptr, false, [this] {
        INsrQueryCondition *const condition = m_persons->GetQueryCondition();
        condition->Reset();
        condition->SetGH(m_number->text().trimmed());
        condition->SetXM(m_name->text().trimmed());
        condition->SetZZHM(m_document->text().trimmed());
        if (m_persons->QueryNsrItems(nullptr, condition, GlobalUIService()->GetProgressView()) != 0) {
            GlobalUIService()->ShowInfo(m_persons->GetErrorInfo()->GetMessage());
            return false;
        }
        m_grid->SetRows(m_persons->GetQueryNsrItems());
        m_count->setText(QStringLiteral("共%1条记录").arg(m_grid->RowCount()));
        return true;
    });
}
