/*
 * Lists the report categories and their reports as a tree and lets the user fill in or clear each
 * report. The constructor builds the rows once from the enabled categories; Text then asks the
 * report's manager for the figures at each call, so Refresh needs no new rows. Clear hands the
 * manager to ClearIncomeItem, which asks and deletes, and after a success the declaration view is
 * sent dmDataChanged.
 */
#include "IncomeStep.h"

#include "Declaration.h"
#include "RowChange.h"
#include "Schedules.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/income/IIncomeRows.h"

#include <QTreeView>

static constexpr int StateColumn = 1;

// Gives null for a category and for a report whose manager isn't an IIncomeItemManager, so callers
// have to check.
static IIncomeItemManager *ManagerOf(IBusinessObject *row)
{
    auto *const report = As<IKRV_ReportItem>(row);
    return report ? As<IIncomeItemManager>(report->GetTaxItemManager()) : nullptr;
}

TIncomeStep::TIncomeStep(ViewId declaration, QWidget *parent)
    : TStepList("pnlFLSDMain", ThisDeclaration().Title, declaration, parent)
{
    SetColumns(
        {
            NameColumn("所得项目名称", 300),
            PlainColumn("填写状态", 80),
            PlainColumn("填写人数", 80, Qt::AlignRight),
            PlainColumn("收入合计", 110, Qt::AlignRight),
            PlainColumn("应纳税额", 110, Qt::AlignRight),
            PlainColumn("应补（退）税额", 120, Qt::AlignRight),
            LinkColumn(125),
        },
        StateColumn);
    // Only a category has children. A report gets an empty list, which ends the tree at two
    // levels.
    Grid()->OnInitChildren = [](IBusinessObject *row, int) {
        std::vector<IBusinessObject *> below;
        if (auto *const category = As<IKRV_CategoryItem>(row)) {
            for (IKRV_ReportItem *report : EnabledItems(category->GetReportItems()))
                below.push_back(report);
        }
        return below;
    };

    // A category with one report shows as that report.
    std::vector<IBusinessObject *> rows;
    bool isTree = false;
    for (IKRV_CategoryItem *category : EnabledItems(Categories()->GetReportCategories())) {
        const bool single = category->GetReportItems()->GetCount() < 2;
        rows.push_back(single ? static_cast<IBusinessObject *>(category->GetReportItems()->GetItem(0)) : category);
        isTree = isTree || !single;
    }
    // Lines are drawn only when at least one category kept its reports below it; otherwise the
    // rows form a flat list.
    Grid()->SetShowTreeLines(isTree);
    Grid()->SetRows(rows);
    Grid()->Main()->expandAll();
}

void TIncomeStep::Refresh()
{
    TStepList::Refresh();
    Grid()->Refresh();
}

QString TIncomeStep::Text(const TVSTCell &cell) const
{
    auto *const report = As<IKRV_ReportItem>(cell.Row);
    // A category has no figures of its own: its name stands in the first column and dashes in the
    // others.
    if (!report) {
        const auto *const category = As<IKRV_CategoryItem>(cell.Row);
        return category && cell.Column == 0 ? category->GetName() : QStringLiteral("--");
    }
    if (cell.Column == 0)
        return report->GetName();
    IIncomeItemManager *const manager = ManagerOf(report);
    if (!manager)
        return {};
    const int persons = manager->GetCurrentRS();
    switch (cell.Column) {
    case StateColumn:
        return FillState(persons > 0);
    case 2:
        return QString::number(persons);
    case 3:
        return manager->GetCurrentSRE().ToText();
    case 4:
        return manager->GetCurrentYNSE().ToText();
    case 5:
        return manager->GetCurrentYBTSE().ToText();
    // The link column. Clearing is offered only when the manager counts at least one person.
    default:
        return persons > 0 ? FillLink + QStringLiteral("  ") + ClearLink : FillLink;
    }
}

bool TIncomeStep::CanFill(IBusinessObject *row) const
{
    // Fill dereferences the same cast without a check, so it may run only for rows that pass here.
    return As<IKRV_ReportItem>(row) != nullptr;
}

void TIncomeStep::Fill(IBusinessObject *row)
{
    FillReport(As<IKRV_ReportItem>(row)->GetNbFuncCode(), Declaration());
}

void TIncomeStep::Clear(IBusinessObject *row)
{
    IIncomeItemManager *const manager = ManagerOf(row);
    if (manager && ClearIncomeItem(*manager))
        PostViewMessage(Declaration(), dmDataChanged, 1);
}

bool ClearIncomeItem(IIncomeItemManager &manager)
{
    IUIService *const ui = GlobalUIService();
    // Checked before the question, so that nobody confirms a deletion that is then refused.
    if (Declarations()->IsDeclared()) {
        ui->ShowInfo(QStringLiteral("您本月[%1]数据已经申报，不能删除数据！").arg(Declarations()->GetSDYF()));
        return false;
    }
    if (!ui->Confirm(QStringLiteral("确定删除该所得项目数据吗？") + DescribeMonth(manager)))
        return false;
    // The new list names no rows; the option string tells the manager what to delete. 0 means
    // success, and otherwise its message is shown and false goes back.
    if (manager.SaveObjects(manager.NewTaxItems().Get(), QStringLiteral("SAVETYPE=DELFFYF;"), nullptr) == 0)
        return true;
    ui->ShowInfo(manager.GetErrorInfo()->GetMessage());
    return false;
}
