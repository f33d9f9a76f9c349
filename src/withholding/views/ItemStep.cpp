#include "ItemStep.h"

#include "Month.h"
#include "SummaryRows.h"
#include "frame/BusinessObject.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "income/Dictionaries.h"
#include "income/views/Declaration.h"
#include "income/views/IncomeStep.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "withholding/items/TaxItemGroup.h"

namespace {

constexpr int StateColumn = 3;

class TShowItem final : public TBusinessObject {
public:
    explicit TShowItem(const TaxItemGroup &group)
        : Group(group), Manager(YKYJ()->GetTaxItemManager(group.FirstCode())),
          Code(*group.menuName ? GetSDXMCodeDict()->GetCode0401() : group.FirstCode()),
          Name(*group.menuName                       ? QString::fromUtf8(group.menuName)
                   : &group == &TaxItemGroups::Wages ? Manager->GetItemName()
                                                     : ItemName(Code))
    { }

    const TaxItemGroup &Group;
    IKRV_YKYJ_TaxItemManager *const Manager;
    const QString Code; // by which its page is opened: one for all labour
    const QString Name;

    int Count() const { return Manager->GetCurrentRS() + SummaryCount(*Manager); }
    Money Amount() const
    {
        return (As<IKRV_YKYJ_TaxItemManagerGQJL>(Manager) ? Manager->GetCurrentBQSRE() : Manager->GetCurrentSRE())
            + SummaryIncome(*Manager);
    }
};

} // namespace

Tfrm_SelectSDXM::Tfrm_SelectSDXM(ViewId declaration, QWidget *parent)
    : TStepList("frmZHSDSB", ThisDeclaration().Title, declaration, parent)
{
    SetColumns(
        {
            NameColumn("所得项目名称", 401),
            PlainColumn("填写人数", 80, Qt::AlignRight),
            PlainColumn("收入合计", 110, Qt::AlignRight),
            PlainColumn("状态", 90),
            LinkColumn(150),
        },
        StateColumn);
    Grid()->SetRowHeight(35); // all fourteen in sight
    for (IKRV_YKYJ_TaxItemManager *manager : YKYJ()->GetTaxItemManagers()) {
        if (manager->Init() != 0) {
            GlobalUIService()->ShowInfo(manager->GetErrorInfo()->GetMessage());
            return;
        }
    }
    std::vector<IBusinessObject *> rows;
    std::vector<Ref<TShowItem>> items; // until the grid keeps them alive
    for (const TaxItemGroup *group : TaxItemGroups::InOrderOf(&TaxItemGroup::menuPlace))
        rows.push_back(items.emplace_back(MakeRef<TShowItem>(*group)).Get());
    Grid()->SetRows(rows);
}

void Tfrm_SelectSDXM::Refresh()
{
    TStepList::Refresh();
    Grid()->Refresh();
}

QString Tfrm_SelectSDXM::Text(const TVSTCell &cell) const
{
    const auto &item = dynamic_cast<const TShowItem &>(*cell.Row);
    switch (cell.Column) {
    case 0:
        return item.Name;
    case 1:
        return QString::number(item.Count());
    case 2:
        return item.Amount().ToText();
    case StateColumn:
        return FillState(item.Count() > 0);
    default:
        return item.Count() > 0 ? FillLink + QStringLiteral("  ") + ClearLink : FillLink;
    }
}

QString Tfrm_SelectSDXM::Code(const IBusinessObject &row) const
{
    return dynamic_cast<const TShowItem &>(row).Manager->GetSDXM();
}

void Tfrm_SelectSDXM::Fill(IBusinessObject *row)
{
    const auto &item = dynamic_cast<const TShowItem &>(*row);
    OpenIncomeItem(item.Code, QString::fromLatin1(item.Group.function), Declaration());
}

void Tfrm_SelectSDXM::Clear(IBusinessObject *row)
{
    IKRV_YKYJ_TaxItemManager &manager = *dynamic_cast<const TShowItem &>(*row).Manager;
    if (!ClearIncomeItem(manager))
        return;
    IIncomeItemManager *const summaries = SummariesOf(manager);
    if (summaries
        && summaries->SaveObjects(nullptr, QStringLiteral("SAVETYPE=DELFFYF;SDXM=%1;").arg(manager.GetSDXM()), nullptr)
            != 0)
        GlobalUIService()->ShowInfo(summaries->GetErrorInfo()->GetMessage());
    PostViewMessage(Declaration(), dmDataChanged, 1);
}
