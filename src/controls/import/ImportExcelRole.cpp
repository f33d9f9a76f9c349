#include "ImportExcelRole.h"

#include "ExcelDataEncode.h"
#include "SheetHead.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/SharedPicture.h"
#include "controls/grid/EditLink.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QTreeView>

namespace {

const QString NoColumn = QStringLiteral("<空>");
const QString Unusable = QStringLiteral("所选文件缺少[%1]列或无数据行，请确认导入文件是否采用了系统内置模板！");
constexpr int SheetColumn = 2; // of the grid, the one that the user changes

// A line of the grid; its rule is found by its place.
class RuleRow final : public TBusinessObject { };

class TfrmImportExcelRole final : public Tfrm_CustomedDlg {
public:
    TfrmImportExcelRole(const TSheetHead &head, const QString &fileName, const QString &ruleKey,
                        const IColumnInfos &columns, TExcelColumnInfoRecs &rules);

    // What was chosen for such a file before, or else what its headings say. False when they say nothing, which
    // the user has been told.
    bool Prepare(IProgressView *progress);

protected:
    bool UpdatePopupView() override;

private:
    void BuildForm();
    bool LoadLastRule();
    bool AutoMatch(IProgressView *progress);
    void AddRules(const std::function<void(TExcelColumnInfoRec &rule)> &choose);
    void Choose(TExcelColumnInfoRec &rule, const QString &heading) const;
    void Refresh();
    QString CellText(const TVSTCell &cell) const;
    std::unique_ptr<TVSTEditLink> CreateEditor();
    bool CheckMustColumns();
    void Next();

    const TSheetHead &m_head;
    const QString m_fileName;
    const QString m_ruleKey;
    const IColumnInfos &m_columns;
    TExcelColumnInfoRecs &m_rules;
    QLabel *m_lblCaption = new QLabel;
    QLabel *m_lblFields = new QLabel;
    TVSTGridViewer *m_grid = nullptr;
    std::vector<Ref<IBusinessObject>> m_rows;
};

TfrmImportExcelRole::TfrmImportExcelRole(const TSheetHead &head, const QString &fileName, const QString &ruleKey,
                                         const IColumnInfos &columns, TExcelColumnInfoRecs &rules)
    : Tfrm_CustomedDlg(QStringLiteral("frmImpConfig")), m_head(head), m_fileName(fileName), m_ruleKey(ruleKey),
      m_columns(columns), m_rules(rules)
{
    BuildForm();
}

void TfrmImportExcelRole::BuildForm()
{
    setWindowTitle(QStringLiteral("导入规则设置"));
    m_lblCaption->setObjectName(QStringLiteral("lblCaption"));
    m_lblFields->setObjectName(QStringLiteral("lblFields"));
    for (QLabel *label : {m_lblCaption, m_lblFields}) {
        label->setWordWrap(true);
        label->setTextFormat(Qt::PlainText);
        DragBy(label);
    }
    QPalette red = m_lblFields->palette();
    red.setColor(QPalette::WindowText, QColor(Look::ErrorText));
    m_lblFields->setPalette(red);
    auto *const panel = new QWidget;
    auto *const rows = new QVBoxLayout(Body());
    rows->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    rows->setSpacing(Look::Gap);
    rows->addWidget(m_lblCaption);
    rows->addWidget(m_lblFields);
    rows->addWidget(panel, 1);
    SetBodySize({760, 480});

    m_grid = new TVSTGridViewer(panel);
    TVstUtils::InitVst(m_grid, false, false);
    m_grid->SetColumns({{.Caption = QStringLiteral("序号"), .Width = 60, .SortType = stNone},
                        {.Caption = QStringLiteral("标准模板数据列"), .Width = 200, .SortType = stNone},
                        {.Caption = QStringLiteral("Excel数据列"), .Width = 220, .Editable = true, .SortType = stNone},
                        {.Caption = QStringLiteral("内容举例"), .Width = 200, .SortType = stNone}});
    m_grid->SetAutoSizeColumn(3);
    m_grid->SetEditable(true);
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    m_grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        if (cell.Column == 1 && m_rules[static_cast<size_t>(cell.Index.row())].IsMust)
            painter.setPen(QColor(Look::ErrorText));
    };
    m_grid->OnAfterPaintCell = [](const TVSTCell &cell, QPainter &painter, const QRect &rect) {
        if (cell.Column == SheetColumn)
            Look::DrawChevron(&painter, QRect(rect.right() - 24, rect.top(), 16, rect.height()), Qt::DownArrow,
                              QColor(Look::TextMuted));
    };
    m_grid->OnCreateEditor = [this](const TVSTCell &) { return CreateEditor(); };
    m_grid->OnNewText = [this](const TVSTCell &cell, const QString &text) {
        Choose(m_rules[static_cast<size_t>(cell.Index.row())], text);
        return true;
    };

    connect(AddButton("btnNext", QStringLiteral("下一步")), &QAbstractButton::clicked, this, [this] { Next(); });
    connect(AddButton("btnReSet", QStringLiteral("重新设置"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
            this, [this] { AutoMatch(GlobalUIService()->GetProgressView()); });
}

QString TfrmImportExcelRole::CellText(const TVSTCell &cell) const
{
    const TExcelColumnInfoRec &rule = m_rules[static_cast<size_t>(cell.Index.row())];
    switch (cell.Column) {
    case 0:
        return QString::number(cell.Index.row() + 1);
    case 1:
        return rule.IsMust ? u'*' + rule.Caption : rule.Caption;
    case SheetColumn:
        return rule.ExcelCaption.isEmpty() ? NoColumn : rule.ExcelCaption;
    default:
        return rule.SampleText;
    }
}

std::unique_ptr<TVSTEditLink> TfrmImportExcelRole::CreateEditor()
{
    auto link = std::make_unique<TPropertyEditLink>(etSearch);
    link->OnSearchPopup = [this](TIntelligentSearch &box, const TVSTCell &) {
        box.AddItem(NoColumn);
        for (const QString &heading : m_head.Headings())
            box.AddItem(heading);
        // Enter may have gone on to the next line by then.
        connect(
            &box, &TIntelligentSearch::CompleteSelect, &box,
            [this, &box] {
                if (!box.isHidden())
                    m_grid->EndEdit();
            },
            Qt::QueuedConnection);
        QMetaObject::invokeMethod(&box, &TIntelligentSearch::ShowPopup, Qt::QueuedConnection);
    };
    return link;
}

void TfrmImportExcelRole::Choose(TExcelColumnInfoRec &rule, const QString &heading) const
{
    rule.ExcelIndex = m_head.IndexOfHeading(heading);
    rule.ExcelCaption = rule.ExcelIndex < 0 ? QString() : heading;
    rule.SampleText = rule.ExcelIndex < 0 ? QString() : m_head.Sample(rule.ExcelIndex);
}

void TfrmImportExcelRole::AddRules(const std::function<void(TExcelColumnInfoRec &rule)> &choose)
{
    m_rules.clear();
    for (int index = 0; index < m_columns.GetCount(); ++index) {
        const IColumnInfo *const column = m_columns.Items(index);
        if (!column->IsImport())
            continue;
        m_rules.push_back({.PropName = column->PropName(), .Caption = column->Caption(), .IsMust = column->IsMust()});
        choose(m_rules.back());
    }
    Refresh();
}

bool TfrmImportExcelRole::Prepare(IProgressView *progress)
{
    return LoadLastRule() || AutoMatch(progress);
}

bool TfrmImportExcelRole::LoadLastRule()
{
    const QHash<QString, QString> headings = LoadImportRules(m_ruleKey, m_head.Hash());
    if (headings.isEmpty())
        return false;
    m_lblFields->hide();
    m_lblCaption->setText(QStringLiteral("系统已为您自动匹配，请确认"));
    AddRules([&](TExcelColumnInfoRec &rule) { Choose(rule, headings.value(rule.PropName)); });
    return true;
}

bool TfrmImportExcelRole::AutoMatch(IProgressView *progress)
{
    m_lblFields->hide();
    m_lblCaption->setText(
        QStringLiteral("系统检测到您导入的文件非系统导入模板，请先设置excel数据列与标准模板数据列之间的导入匹配关系"));
    if (progress)
        progress->ShowProgress(QStringLiteral("正在处理文件，请稍等"), 100, QStringLiteral("进度"));
    TExcelDataEncode encode;
    const bool read = encode.LoadExcel(m_fileName, m_columns);
    if (progress)
        progress->Hide();
    if (!read) {
        GlobalUIService()->ShowWarning(
            QStringLiteral("所选文件中缺少 [证件号码]列或无数据行，请确认导入文件是否采用了系统内置模板！"));
        return false;
    }
    AddRules([&](TExcelColumnInfoRec &rule) {
        if (const TExcelColumnInfoItem *const item = encode.FindByProperty(rule.PropName)) {
            // As it stands there, so that it is found again next time.
            const QString heading = m_head.Headings().value(item->ColumnIndex);
            rule.ExcelCaption = heading.isEmpty() ? item->Caption : heading;
            rule.ExcelIndex = item->ColumnIndex;
            rule.SampleText = encode.GetCellText(item->ColumnIndex, encode.GetFirstDataRow()).trimmed();
        }
    });
    return true;
}

void TfrmImportExcelRole::Refresh()
{
    m_rows.assign(m_rules.size(), nullptr);
    std::vector<IBusinessObject *> rows;
    for (Ref<IBusinessObject> &row : m_rows) {
        row = MakeRef<RuleRow>();
        rows.push_back(row.Get());
    }
    m_grid->SetRows(rows);
    m_grid->Main()->setFocus(); // the user looks through the list before going on
}

bool TfrmImportExcelRole::CheckMustColumns()
{
    QStringList missing;
    for (const TExcelColumnInfoRec &rule : m_rules) {
        if (rule.IsMust && rule.ExcelCaption.isEmpty())
            missing << QStringLiteral("【%1】").arg(rule.Caption);
    }
    if (missing.isEmpty())
        return true;
    m_lblCaption->setText(QStringLiteral("如下系统必导项尚未关联Excel数据列，请先进行匹配"));
    m_lblFields->setText(missing.join(u'，'));
    m_lblFields->show();
    return false;
}

void TfrmImportExcelRole::Next()
{
    if (!m_grid->EndEdit() || !CheckMustColumns())
        return;
    SaveImportRules(m_ruleKey, m_head.Hash(), m_rules);
    done(mrOk);
}

bool TfrmImportExcelRole::UpdatePopupView()
{
    if (Tfrm_CustomedDlg::UpdatePopupView())
        return true;
    IShareDataInf *const picture = ActiveSharedPicture();
    IModuleViewDataInf *const popup = picture->GetCurrentPopup();
    popup->SetContent(m_lblCaption->text());
    popup->AddControl(QStringLiteral("next"), Body()->window()->findChild<QWidget *>(QStringLiteral("btnNext")),
                      sctButton, QStringLiteral("下一步"), 0, 0, 0, 0);
    picture->OpenedPopup(popup->GetHandle(), ModuleCode(), windowTitle(), svtCustom);
    return false;
}

// Hidden lines are imported like all others, and the user can't see them in the file.
bool AcceptHiddenRows(const TSheetHead &head)
{
    const QStringList rows = head.HiddenRows();
    if (rows.isEmpty())
        return true;
    constexpr int shown = 20;
    return GlobalUIService()->Confirm(QStringLiteral("导入文件中第%1%2行是隐藏行，其内容也会被导入，是否继续？")
                                          .arg(rows.first(std::min<qsizetype>(rows.size(), shown)).join(u'、'),
                                               rows.size() > shown ? QStringLiteral("等") : QString()));
}

} // namespace

bool GetExcelRoleText(const QString &fileName, const QString &ruleKey, IColumnInfos *columns,
                      TExcelColumnInfoRecs &rules, QString &errorText, IProgressView *progress,
                      const QString &templateFile)
{
    return Guarded("GetExcelRoleText", nullptr, false, [&] {
        rules.clear();
        errorText.clear();
        TSheetHead head;
        QString missing;
        if (!head.Open(fileName, missing)) {
            errorText = Unusable.arg(missing);
            if (const QString reason = head.LastError(); !reason.isEmpty())
                errorText += QStringLiteral("（%1）").arg(reason);
            return false;
        }
        if (!AcceptHiddenRows(head))
            return false;
        if (head.Hash() == TSheetHead::HashOfTemplate(templateFile)) {
            rules = head.RulesOfTemplate(*columns);
            return true;
        }
        TfrmImportExcelRole dialog(head, fileName, ruleKey, *columns, rules);
        return dialog.Prepare(progress) && dialog.ShowModal() == mrOk;
    });
}
