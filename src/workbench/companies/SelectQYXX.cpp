#include "SelectQYXX.h"

#include "TaxOffices.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Dates.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/accounts/ICompanyTaxItems.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"
#include "platform/system/InstallationSettings.h"

#include <QHeaderView>
#include <QJsonDocument>
#include <QLabel>
#include <QRegularExpression>
#include <QRegularExpressionValidator>
#include <QTabWidget>
#include <QTreeWidget>

QString ShortOffice(const QString &name)
{
    const QString prefix = InstallationSetting(QStringLiteral("Workbench/OfficePrefix"), QStringLiteral("Varnholt"));
    return name.startsWith(prefix) ? name.mid(prefix.size()) : name;
}

namespace {

enum Column { clName, clDate, clOffice, clBranch, clState, clOwner, clPlace, clPhone, clTaxes };

// Offices carry the name of their service in front.
QString DateText(const QDateTime &time)
{
    return HasDate(time.date()) ? time.toString(QStringLiteral("yyyy-MM-dd")) : QString();
}

QTreeWidget *NewList(const char *name, std::initializer_list<std::pair<const char *, int>> columns)
{
    auto *list = new QTreeWidget;
    list->setObjectName(QString::fromLatin1(name));
    list->setRootIsDecorated(false);
    list->setAllColumnsShowFocus(true);
    TVstUtils::InitTreeStyle(list);
    QStringList titles;
    for (const auto &[title, width] : columns)
        titles.append(QString::fromUtf8(title));
    list->setHeaderLabels(titles);
    int column = 0;
    for (const auto &[title, width] : columns)
        list->setColumnWidth(column++, width);
    return list;
}

// By a click on this column only.
void SortBy(QTreeWidget *list, int column)
{
    QHeaderView *const header = list->header();
    header->setSectionsClickable(true);
    QObject::connect(header, &QHeaderView::sectionClicked, list,
                     [list, header, column, order = Qt::DescendingOrder](int clicked) mutable {
                         if (clicked == column) {
                             order = order == Qt::AscendingOrder ? Qt::DescendingOrder : Qt::AscendingOrder;
                             header->setSortIndicatorShown(true);
                             list->sortItems(column, order);
                         }
                         header->setSortIndicator(column, order);
                     });
}

} // namespace

TfrmSelectQYXX::TfrmSelectQYXX()
    : Tfrm_CustomedDlg(QStringLiteral("frmSelectQYXX")), m_branch(new TKRVEdit), m_report(new TKRVEdit)
{
    setWindowTitle(QStringLiteral("该税号对应多家单位，请选择："));
    BuildList();
    m_branch->setObjectName(QStringLiteral("edtZgksfj"));
    m_report->setObjectName(QStringLiteral("edtKqsssxbyglbh"));
    m_report->setValidator(
        new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[-().0-9A-Za-z]*")), m_report));
    auto *search = new TKRVSpeedButton(QStringLiteral("查询"));
    search->setObjectName(QStringLiteral("btnSearch"));
    search->SetButtonKind(TKRVSpeedButton::mbkClose);
    auto *reset = new TKRVSpeedButton(QStringLiteral("重置"));
    reset->setObjectName(QStringLiteral("btnReSet"));
    reset->SetButtonKind(TKRVSpeedButton::mbkClose);
    auto *line = new QHBoxLayout;
    line->setSpacing(Look::Gap);
    line->addWidget(new QLabel(QStringLiteral("主管科所分局：")));
    line->addWidget(m_branch, 1);
    line->addWidget(new QLabel(QStringLiteral("跨区涉税事项报验管理编号：")));
    line->addWidget(m_report, 1);
    line->addWidget(search);
    line->addWidget(reset);
    for (TKRVEdit *edit : {m_branch, m_report})
        edit->setMaxLength(40);
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, Look::Gap);
    layout->setSpacing(12);
    layout->addLayout(line);
    SearchOnEnter(Body(), search);
    layout->addWidget(m_list);
    SetBodySize({1200, 400});
    auto *save = AddButton("btnSave", QStringLiteral("确定"));
    connect(save, &QAbstractButton::clicked, this, &TfrmSelectQYXX::Confirm);
    connect(search, &QAbstractButton::clicked, this, &TfrmSelectQYXX::DoSearch);
    connect(reset, &QAbstractButton::clicked, this, [this] {
        m_branch->clear();
        m_report->clear();
        DoSearch();
    });
    for (QPushButton *button : {static_cast<QPushButton *>(search), static_cast<QPushButton *>(reset)})
        button->setAutoDefault(false); // Enter belongs to the one below
}

void TfrmSelectQYXX::BuildList()
{
    m_list = NewList("vstQYXX",
                     {{"单位名称", 190},
                      {"登记日期", 95},
                      {"主管税务机关", 165},
                      {"主管科所、分局", 205},
                      {"纳税人状态", 85},
                      {"法人代表姓名", 100},
                      {"生产经营地址", 110},
                      {"联系电话", 125},
                      {"涉税信息", 70}});
    connect(m_list, &QTreeWidget::itemChanged, this, [this](QTreeWidgetItem *marked) { // one at most
        if (marked->checkState(clName) != Qt::Checked)
            return;
        for (int row = 0; row < m_list->topLevelItemCount(); ++row) {
            if (m_list->topLevelItem(row) != marked)
                m_list->topLevelItem(row)->setCheckState(clName, Qt::Unchecked);
        }
    });
    connect(m_list, &QTreeWidget::itemClicked, this, [this](QTreeWidgetItem *item, int column) {
        if (column == clTaxes)
            ShowCompanyTaxInfo(m_shown[m_list->indexOfTopLevelItem(item)], this);
        else
            item->setCheckState(clName, Qt::Checked);
    });
}

Ref<IKjywrInfo> TfrmSelectQYXX::Pick(IKjywrInfos *candidates)
{
    return Guarded("TfrmSelectQYXX.Pick", nullptr, Ref<IKjywrInfo>(), [&]() -> Ref<IKjywrInfo> {
        m_candidates = candidates;
        FillTaxOfficeNames(candidates, GlobalUIService()->GetProgressView());
        DoSearch();
        m_list->setFocus();
        const Ref<IKjywrInfo> chosen = ShowModal() == mrOk ? Chosen() : nullptr;
        m_candidates = nullptr;
        m_shown.clear();
        return chosen;
    });
}

void TfrmSelectQYXX::DoSearch()
{
    Handle("TfrmSelectQYXX.DoSearch", [this] {
        const QString branch = m_branch->text().trimmed();
        const QString report = m_report->text().trimmed();
        QStringList found;
        if (!report.isEmpty()) {
            QJsonArray all;
            for (int index = 0; index < m_candidates->Count(); ++index)
                all << m_candidates->Item(index)->DJXH();
            const QJsonObject request{{"wcjyhdssglzmbh", report}, {"djxhList", all}};
            QString reply;
            IDKDJCompanyManager *manager = GetDKDJCompanyManager();
            if (manager->QueryCrossRegion(QString::fromUtf8(QJsonDocument(request).toJson()), reply,
                                          GlobalUIService()->GetProgressView())
                == -1)
                return GlobalUIService()->ShowInfo(manager->ErrorInfo()->GetMessage());
            const QJsonValue data = QJsonDocument::fromJson(reply.toUtf8()).object()["data"];
            if (!data.isArray())
                return;
            for (const QJsonValue &company : data.toArray())
                found << company["djxh"].toVariant().toString();
        }
        m_list->clear();
        m_shown.clear();
        for (int index = 0; index < m_candidates->Count(); ++index) {
            IKjywrInfo *company = m_candidates->Item(index);
            if (!company->ZGSWSKFJ_MC().contains(branch) || (!report.isEmpty() && !found.contains(company->DJXH())))
                continue;
            m_shown.push_back(company);
            auto *row =
                new QTreeWidgetItem(m_list,
                                    {company->KJYWRMC(), DateText(company->DJRQ()), ShortOffice(company->ZGSWJGMC()),
                                     ShortOffice(company->ZGSWSKFJ_MC()), company->NSRZTMC(), company->FRDB(),
                                     company->SCJYDZ(), company->LXDH(), QStringLiteral("查看")});
            row->setCheckState(clName, Qt::Unchecked);
            row->setForeground(clTaxes, QColor(Look::Accent));
            for (int column = 0; column < clTaxes; ++column)
                row->setToolTip(column, row->text(column));
        }
        m_list->setCurrentItem(m_list->topLevelItem(0));
    });
}

IKjywrInfo *TfrmSelectQYXX::Chosen() const
{
    for (int row = 0; row < m_list->topLevelItemCount(); ++row) {
        if (m_list->topLevelItem(row)->checkState(clName) == Qt::Checked)
            return m_shown[row];
    }
    return nullptr;
}

void TfrmSelectQYXX::Confirm()
{
    const IKjywrInfo *company = Chosen();
    if (!company)
        GlobalUIService()->ShowInfo(QStringLiteral("请选择一家企业！"));
    else if (GlobalUIService()->Confirm(QStringLiteral("您选择的单位为【%1】，主管税务机关为【%2】，是否继续？")
                                            .arg(company->KJYWRMC(), company->ZGSWJGMC())))
        accept();
}

// Fetched whenever a tab is shown.
void ShowCompanyTaxInfo(IKjywrInfo *company, QWidget *owner)
{
    Tfrm_CustomedDlg dialog(QStringLiteral("frmSSXXView"), owner);
    dialog.setWindowTitle(company->KJYWRMC());
    auto *taxes = NewList(
        "vstSFZ", {{"征收项目", 180}, {"征收品目", 180}, {"纳税期限", 120}, {"有效期起", 160}, {"有效期止", 160}});
    auto *matters = NewList("vstKqyss",
                            {{"跨区域涉税事项报验管理编号", 200},
                             {"报验时间", 110},
                             {"有效期起", 110},
                             {"有效期止", 110},
                             {"外出经营地", 110},
                             {"相对方纳税人名称", 140},
                             {"跨区域涉税事项联系人", 160}});
    SortBy(taxes, 3);
    SortBy(matters, 2);
    auto *tabs = new QTabWidget;
    tabs->setDocumentMode(true);
    tabs->addTab(taxes, QStringLiteral("税费种认定信息"));
    tabs->addTab(matters, QStringLiteral("跨区域涉税事项"));
    auto *layout = new QVBoxLayout(dialog.Body());
    layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Margin);
    layout->addWidget(tabs);
    dialog.SetBodySize({996, 400});

    const auto load = [&](int tab) {
        Handle("TfrmSSXXView.ShowGridData", [&] {
            IDKDJCompanyManager *manager = GetDKDJCompanyManager();
            IProgressView *progress = GlobalUIService()->GetProgressView();
            QTreeWidget *const list = tab == 0 ? taxes : matters;
            list->clear();
            list->header()->setSortIndicatorShown(false);
            Ref<IItems> items;
            const int result = tab == 0 ? manager->QueryTaxTypes(company, items, progress)
                                        : manager->QueryCrossRegionMatters(company, items, progress);
            if (result != 0 || !items)
                return GlobalUIService()->ShowInfo(manager->ErrorInfo()->GetMessage());
            for (int index = 0; index < items->GetCount(); ++index) {
                if (const auto *tax = items->At<ISFZRDItem>(index))
                    new QTreeWidgetItem(
                        taxes,
                        {tax->LeviedItem(), tax->LeviedSubItem(), tax->TaxPeriod(), tax->ValidFrom(), tax->ValidTo()});
                if (const auto *matter = items->At<IKQYSSSXItem>(index))
                    new QTreeWidgetItem(matters,
                                        {matter->ReportNumber(), matter->ReportTime(), matter->ValidFrom(),
                                         matter->ValidTo(), matter->PlaceOfBusiness(), matter->Counterparty(),
                                         matter->Contact()});
            }
        });
    };
    QObject::connect(tabs, &QTabWidget::currentChanged, &dialog, load);
    QMetaObject::invokeMethod(
        &dialog, [&] { load(0); }, Qt::QueuedConnection);
    dialog.ShowModal();
}
