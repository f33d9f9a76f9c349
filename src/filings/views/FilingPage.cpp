#include "FilingPage.h"

#include "FieldForm.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/PopMenuControl.h"
#include "controls/forms/Exported.h"
#include "controls/forms/FeedbackWaiting.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Items.h"
#include "frame/PropertyText.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IResultListView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QFileInfo>
#include <QLabel>
#include <QSet>
#include <QTimer>
#include <QTreeView>

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

IProgressView *ProgressWindow()
{
    return GlobalUIService()->GetProgressView();
}

void ShowOutcome(const char *title, IErrorInfo *error)
{
    ShowErrorInfoResult(QString::fromUtf8(title), error, QStringLiteral("关闭"));
}

bool ConfirmUnverifiedPersons()
{
    return !GetTaxNsrManager()->HasUnverifiedPersons()
        || GlobalUIService()->Confirm(QStringLiteral(
            "【人员信息采集】中，存在身份信息验证不通过且为正常状态的人员，请核实是否采集正确。填写无误的，"
            "点击【确定】继续报送；存在错误的，请及时修正或做非正常处理。"));
}

QString HelpWorkbook(const char *name)
{
    return GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Help/zy/%1.xls").arg(QString::fromUtf8(name));
}

void SaveTemplate(const QString &path, const QString &proposal, const QString &missing, const char *title,
                  const QString &done)
{
    if (!QFileInfo::exists(path))
        return ShowInfo(missing);
    QString fileName = proposal;
    if (!AskNewWorkbook(QString::fromUtf8(title), fileName))
        return;
    // Of an installation that can't be changed the copy can.
    const bool isSaved = QFile::copy(path, fileName)
        && QFile::setPermissions(fileName, QFile::permissions(fileName) | QFile::WriteOwner);
    if (isSaved)
        ShowExported(fileName, done);
    else
        ShowInfo(QStringLiteral("模板下载失败，请稍后重新尝试下载。"));
}

QString NamesIn(const IItems &rows)
{
    QStringList names;
    for (int index = 0; index < rows.GetCount(); ++index) {
        if (const INsrItem *const person = rows.At<IFilingRow>(index)->Person(); person && !person->XM().isEmpty())
            names << person->XM();
    }
    return names.isEmpty() ? QString() : FirstNames(names);
}

void WaitForAnswer()
{
    WaitForFeedback(QStringLiteral("税务局已接收您发送的备案，正在获取结果。"), QStringLiteral("请稍候"));
}

bool OfferAccepted(const IItems &filings, IInterface &manager, IErrorInfo *error)
{
    const Ref<IItems> outdated = MakeRef<TItems>();
    for (int index = 0; index < filings.GetCount(); ++index) {
        if (filings.At<IFiling>(index)->IsOutdated())
            outdated->Add(filings.Get(index));
    }
    if (outdated->GetCount() == 0
        || !GlobalUIService()->Confirm(
            QStringLiteral("税务局已受理%1条备案更新的版本。是否获取？获取后，本机的内容将被该版本替换。")
                .arg(outdated->GetCount())))
        return false;
    const bool isTaken = As<IFilingVersions>(&manager)->TakeAccepted(outdated.Get(), ProgressWindow()) == 0;
    ShowOutcome("获取备案", error);
    return isTaken;
}

bool ConfirmImport(const IItems &rows, IErrorInfo *report)
{
    if (rows.GetCount() == 0) {
        ShowOutcome("导入结果", report);
        return false;
    }
    return GlobalUIService()->ShowResultList(TakeReport(report), QStringLiteral("继续导入;取消"),
                                             QStringLiteral("结果"))
        == 1;
}

bool IsDeclared(const IFiling &filing)
{
    return filing.ZT() != fisNew && filing.ZT() != fisRefused;
}

bool IsSettled(const IFiling &filing)
{
    return filing.ZT() == fisAccepted || filing.ZT() == fisVoid;
}

QString TimeText(const QDateTime &time)
{
    return time.date() == PropertyText::ClearedDate ? QString() : PropertyText::FromDateTime(time);
}

TFilingPage::TFilingPage(const char *className, const QString &moduleCode, const QString &title)
    : Tfrm_CustomedViewer(moduleCode), m_content(new QWidget), m_layout(new QVBoxLayout(m_content)),
      m_tools(new QHBoxLayout), m_month(new QLabel), m_title(new QLabel(title)), m_className(className)
{
    setObjectName(QLatin1String(className));
    auto *const page = new QVBoxLayout(this);
    page->setContentsMargins(0, 0, 0, 0);
    page->addWidget(m_content);
    m_layout->setContentsMargins(20, 12, 20, 12);
    m_layout->setSpacing(10);
    auto *const heading = new QHBoxLayout;
    heading->setSpacing(2 * Look::Gap);
    const std::pair<QLabel *, const char *> labels[] = {{m_month, "lblSDYF"}, {m_title, "lblBBInfo"}};
    for (const auto &[label, name] : labels) {
        label->setObjectName(QLatin1String(name));
        label->setFont(Look::Font(16, true));
        heading->addWidget(label);
    }
    heading->addStretch();
    m_layout->addLayout(heading);
    m_tools->setSpacing(Look::Gap);
    m_layout->addLayout(m_tools);
    ShowMonth(GlobalSystemBusinessInfo()->SDYF());
}

void TFilingPage::ShowMonth(const QString &month)
{
    m_month->setText(MonthCaption(month));
}

TKRVSpeedButton *TFilingPage::AddTool(QBoxLayout *tools, const char *name, const char *caption,
                                      std::function<void()> handler)
{
    auto *const button = new TKRVSpeedButton(QString::fromUtf8(caption));
    button->setObjectName(QLatin1String(name));
    if (tools->count() > 0)
        button->SetButtonKind(TKRVSpeedButton::mbkClose);
    connect(button, &QAbstractButton::clicked, this,
            [this, operation = QByteArray(name) + "Click", handler = std::move(handler)] {
                Run(operation.constData(), handler);
            });
    tools->addWidget(button);
    return button;
}

void TFilingPage::Run(const char *handler, const std::function<void()> &body)
{
    Handle((QByteArray(m_className) + '.' + handler).constData(), body);
}

TVSTGridViewer *TFilingPage::AddGrid(QBoxLayout *place, const char *panel)
{
    auto *const parent = new QWidget;
    parent->setObjectName(QLatin1String(panel));
    place->addWidget(parent, 1);
    auto *const grid = new TVSTGridViewer(parent);
    TVstUtils::InitVst(grid, true, false);
    grid->SetAllowSort(false);
    return grid;
}

TFilingEdit::TFilingEdit(const char *className, const QString &moduleCode, const QString &title)
    : Tfrm_CustomedDlg(moduleCode), m_className(className)
{
    setObjectName(QLatin1String(className));
    setWindowTitle(title);
}

TKRVSpeedButton *TFilingEdit::AddTool(const char *name, const char *caption, std::function<void()> handler)
{
    TKRVSpeedButton *const button =
        AddButton(name, QString::fromUtf8(caption),
                  std::exchange(m_hasTools, true) ? TKRVSpeedButton::mbkClose : TKRVSpeedButton::mbkNormal);
    button->setAutoDefault(false);
    button->setDefault(false);
    connect(button, &QAbstractButton::clicked, this,
            [this, operation = QByteArray(name) + "Click", handler = std::move(handler)] {
                Run(operation.constData(), handler);
            });
    return button;
}

void TFilingEdit::Run(const char *handler, const std::function<void()> &body) const
{
    Handle((QByteArray(m_className) + '.' + handler).constData(), body);
}

TFilingDetail::TFilingDetail(const Parts &parts, bool isNew, bool isReadOnly)
    : TFilingPage(parts.className, QLatin1String(parts.className), {}), m_isNew(isNew), m_isReadOnly(isReadOnly),
      m_kinds(new TKRVComboBox), m_kindLine(new QHBoxLayout), m_formPlace(new QVBoxLayout), m_parts(parts)
{
    setWindowTitle(QString::fromUtf8(parts.caption));
    m_save = AddTool(m_tools, parts.save, "保存", [this] { Save(); });
    m_export = AddTool(m_tools, "btn_Export", "导出", [this] { WithHead(&TFilingDetail::Export); });
    AddTool(m_tools, "btnExit", "退出", [this] { Leave(); });
    m_tools->addStretch();
    m_kinds->setObjectName(QLatin1String(parts.kinds));
    m_kinds->setMinimumWidth(360);
    m_kinds->setEnabled(isNew);
    m_kindLine->addWidget(new QLabel(QString::fromUtf8(parts.kindCaption)));
    m_kindLine->addWidget(m_kinds);
    m_kindLine->addStretch();
    m_layout->addLayout(m_kindLine);
    m_layout->addLayout(m_formPlace);
    AddRowTools();
    m_grid = AddGrid(m_layout, parts.rows);
    m_grid->SetEmptyText(QStringLiteral("点击【添加】录入人员。"));
    m_grid->OnDblClick = [this](const TVSTCell &cell) { Run("vstDataDblClick", [&] { Edit(cell.Row); }); };
}

void TFilingDetail::UpdateButtons(bool hasRows)
{
    const bool isOpen = !m_isReadOnly, hasShown = m_grid->RowCount() > 0;
    m_add->setEnabled(isOpen);
    m_import->setEnabled(isOpen);
    m_modify->setEnabled(isOpen && hasShown);
    m_delete->setEnabled(isOpen && hasShown);
    m_export->setEnabled(hasRows);
    m_save->setEnabled(isOpen && hasRows);
}

void TFilingDetail::Start(const IFiling *filing)
{
    for (QWidget *control : std::initializer_list<QWidget *>{m_save, m_export, m_add, m_modify, m_delete, m_import})
        control->setEnabled(false);
    Run("FormShow", [&] {
        const bool isThere = Open(filing);
        QTimer::singleShot(0, this, [this, isThere] { // once the page is seen
            Run("CheckPersons", [&] { isThere ? CheckPersons() : ShowInfo(QStringLiteral("该备案已被删除。")); });
        });
    });
    connect(m_kinds, &QComboBox::activated, this, [this] { Run("ChangeKind", [this] { ChangeKind(); }); });
}

void TFilingDetail::TakeFocus()
{
    if (m_isNew && HeadForm())
        HeadForm()->FocusOnFirst();
    else
        m_grid->Main()->setFocus();
}

void TFilingDetail::AddRowTools()
{
    auto *const tools = new QHBoxLayout;
    tools->setSpacing(Look::Gap);
    m_add = AddTool(tools, "btn_Add", "添加", [this] { WithHead(&TFilingDetail::AddRow, true); });
    m_add->SetButtonKind(TKRVSpeedButton::mbkClose);
    m_modify = AddTool(tools, "btn_Modify", "修改", [this] {
        const std::vector<IBusinessObject *> chosen = m_grid->GetSelectedList();
        chosen.empty() ? ShowInfo(QStringLiteral("请选择需要修改的数据项。")) : Edit(chosen.front());
    });
    m_delete = AddTool(tools, "btn_Del", "删除", [this] { DeleteChosen(); });
    m_import = new TPopControl(QStringLiteral("导入"));
    m_import->setObjectName(QStringLiteral("btn_Import"));
    m_import->SetButtonKind(TKRVSpeedButton::mbkClose);
    m_import->AddItem({QStringLiteral("导入文件"), QStringLiteral("N_Import")});
    m_import->AddItem({QStringLiteral("模板下载"), QStringLiteral("N_MBXZ")});
    connect(m_import, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
        entry.Code == u"N_Import" ? Run("N_ImportClick", [this] { WithHead(&TFilingDetail::Import, true); })
                                  : Run("N_MBXZClick", [this] { DownloadTemplate(); });
    });
    tools->addWidget(m_import);
    tools->addStretch();
    m_layout->addLayout(tools);
}

void TFilingDetail::WithHead(void (TFilingDetail::*work)(), bool isForNewRows)
{
    if (HasStoredHead(isForNewRows))
        (this->*work)();
}

void TFilingDetail::Edit(IBusinessObject *row)
{
    if (HasStoredHead())
        EditRow(row);
}

void TFilingDetail::DeleteChosen()
{
    const Ref<IItems> rows = MakeRef<TItems>();
    for (IBusinessObject *row : m_grid->GetSelectedList())
        rows->Add(row);
    if (rows->GetCount() == 0)
        return ShowInfo(QString::fromUtf8(m_parts.noneToDelete));
    const QString question =
        QString::fromUtf8(m_parts.deleteQuestion).replace(QStringLiteral("%1"), QString::number(rows->GetCount()));
    if (GlobalUIService()->Confirm(question + NamesIn(*rows)) && HasStoredHead())
        RemoveRows(rows);
}

void TFilingDetail::Leave()
{
    if (CanClose() && OnLeft)
        OnLeft();
}

void TFilingList::showEvent(QShowEvent *event)
{
    TFilingPage::showEvent(event);
    if (!std::exchange(m_isOpened, true)) // once it is seen
        QTimer::singleShot(1, this, [this] { Run("FormShow", [this] { Load(); }); });
}

namespace {

class ListValues final : public TInterfacedObject, public IPropValueObject {
public:
    explicit ListValues(std::vector<ListColumn> columns) : m_columns(std::move(columns)) { }

    PropertyValue GetValue(IBusinessObject *row, const QString &property) override
    {
        const auto column = std::ranges::find_if(
            m_columns, [&](const ListColumn &each) { return property == QString::fromUtf8(each.caption); });
        return column == m_columns.end() ? PropertyValue() : column->value(*As<IFiling>(row));
    }
    void SetValue(IBusinessObject *, const QString &, const PropertyValue &) override { }

private:
    const std::vector<ListColumn> m_columns;
};

} // namespace

void TFilingList::SetColumns(std::vector<ListColumn> columns)
{
    m_grid->Columns.Clear();
    m_grid->Columns.Add({.Width = 30, .Fixed = true});
    m_grid->Columns.Add(PlainColumn("序号", 50, Qt::AlignCenter));
    for (const ListColumn &column : columns) {
        const QString caption = QString::fromUtf8(column.caption);
        m_grid->Columns.Add({.Caption = caption,
                             .PropName = caption,
                             .Width = column.width,
                             .Alignment = column.alignment,
                             .Links = column.isLink,
                             .SortType = column.alignment == Qt::AlignRight ? stNumber : stText});
    }
    m_grid->BuildColumns();
    m_grid->SetValueObject(MakeRef<ListValues>(std::move(columns)));
    m_grid->OnGetText = [this](const TVSTCell &cell) {
        return cell.Column == 1 ? QString::number(cell.Index.row() + 1) : m_grid->PropertyText(cell);
    };
    m_grid->SetAllowSort(true);
}

void TFilingList::AddSearch(const std::vector<SearchField> &fields, const std::function<void()> &search,
                            const std::function<void()> &reset)
{
    auto *const panel = new QWidget;
    panel->setObjectName(QStringLiteral("pnlSearchPanel"));
    auto *const line = new QHBoxLayout(panel);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(Look::Gap);
    for (const SearchField &field : fields) {
        auto *const label = new QLabel(QString::fromUtf8(field.caption));
        label->setBuddy(field.field);
        field.field->setObjectName(QLatin1String(field.name));
        if (const auto *const date = qobject_cast<TKRVDateEdit *>(field.field)) // its year is seen in large type too
            field.field->setMinimumWidth(date->fontMetrics().horizontalAdvance(QStringLiteral("2000-00-00"))
                                         + 2 * Look::ControlHeight);
        line->addWidget(label);
        line->addWidget(field.field);
    }
    TKRVSpeedButton *const find = AddTool(line, "btnSearch", "查询", search);
    find->SetButtonKind(TKRVSpeedButton::mbkClose);
    TKRVSpeedButton *const clear = AddTool(line, "btnReset", "重置", reset);
    line->addStretch();
    auto *const unfold = new TKRVSpeedButton(QStringLiteral("展开查询条件"));
    unfold->setObjectName(QStringLiteral("btn_Find"));
    unfold->SetButtonKind(TKRVSpeedButton::mbkClose);
    unfold->setCheckable(true);
    m_tools->addWidget(unfold);
    m_layout->addWidget(panel);
    ConnectSearch(panel, unfold, find, clear);
}

void TFilingList::ShowRows(const IItems *filings)
{
    QSet<QString> chosen; // they stay so: who has sent a filing asks for its feedback next
    for (IBusinessObject *filing : m_grid->GetSelectedList())
        chosen.insert(As<IFiling>(filing)->WYSBH());
    m_grid->SetRows(filings);
    std::vector<IBusinessObject *> again;
    for (int index = 0; index < filings->GetCount(); ++index) {
        if (chosen.contains(filings->At<IFiling>(index)->WYSBH()))
            again.push_back(filings->At<IBusinessObject>(index));
    }
    if (!again.empty())
        m_grid->SetChecked(again, true);
    m_grid->SetShowSelectAll(filings->GetCount() > 0);
    UpdateButtons();
}

Ref<IItems> TFilingList::Chosen() const
{
    Ref<IItems> filings = MakeRef<TItems>();
    for (IBusinessObject *filing : m_grid->GetSelectedList())
        filings->Add(filing);
    return filings;
}

void TFilingList::Choose(const QString &key)
{
    for (int row = 0; row < m_grid->RowCount(); ++row) {
        if (As<IFiling>(m_grid->Row(row))->WYSBH() == key)
            return m_grid->Select(m_grid->Row(row));
    }
}

Ref<IItems> TFilingList::Waiting() const
{
    Ref<IItems> filings = MakeRef<TItems>();
    for (int row = 0; row < m_grid->RowCount(); ++row) {
        if (As<IFiling>(m_grid->Row(row))->ZT() == fisSent)
            filings->Add(m_grid->Row(row));
    }
    return filings;
}

Ref<IItems> TFilingList::Received(const IItems &filings)
{
    Ref<IItems> received = MakeRef<TItems>();
    for (int index = 0; index < filings.GetCount(); ++index) {
        if (const auto &filing = *filings.At<IFiling>(index); filing.ZT() == fisSent && !filing.SBJLH().isEmpty())
            received->Add(filings.Get(index));
    }
    return received;
}

void TFilingList::Open(TFilingDetail *detail)
{
    m_detail = detail;
    detail->setAttribute(Qt::WA_DeleteOnClose);
    m_content->hide();
    layout()->addWidget(detail);
    detail->OnLeft = [this] {
        std::exchange(m_detail, nullptr)->close();
        m_content->show();
        Run("Load", [this] { Load(); });
        m_grid->Main()->setFocus();
    };
    detail->show();
    detail->TakeFocus();
}

void TFilingList::Delete(const std::function<int(IItems *filings)> &remove, IErrorInfo *error)
{
    const Ref<IItems> chosen = Chosen(), free = MakeRef<TItems>();
    const int count = chosen->GetCount();
    if (count == 0)
        return ShowInfo(QStringLiteral("请选择需要删除的数据。"));
    QString report;
    for (int index = 0; index < count; ++index) {
        const auto &filing = *chosen->At<IFiling>(index);
        if (IsDeclared(filing))
            report += QStringLiteral("备案时间：%1 为已申报数据，不可删除。\r\n").arg(TimeText(filing.BASJ()));
        else
            free->Add(chosen->Get(index));
    }
    if (!GlobalUIService()->Confirm(QStringLiteral("确认要删除这%1条信息？").arg(count)))
        return;
    if (count == 1 && free->GetCount() == 0)
        return ShowInfo(QStringLiteral("已申报数据不可删除。"));
    if (remove(free.Get()) != 0)
        return ShowInfo(error->GetMessage());
    if (count == 1) {
        ShowInfo(QStringLiteral("数据删除成功。"));
    } else {
        const QString line = QString(51, u'=') + QStringLiteral("\r\n");
        report +=
            line + QStringLiteral("共处理[%1]条数据，可删除数据共[%2]条\r\n").arg(count).arg(free->GetCount()) + line;
        GlobalUIService()->GetResultListView()->ShowText(report, QStringLiteral("关闭"), QStringLiteral("删除结果"));
    }
    Load();
}
