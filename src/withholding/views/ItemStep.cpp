#include "ItemStep.h"

#include "Month.h"
#include "SummaryRows.h"
#include "frame/BusinessObject.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "income/Dictionaries.h"
#include "income/views/Declaration.h"
#include "income/views/IncomeStep.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

namespace {

constexpr int StateColumn = 3;

constexpr struct {
    const char *function;
    const char *code; // of the manager's own; the page opens labour by 0401
    const char *more; // behind the name
} Items[] = {
    {"06-02-01-00", "0101", ""},
    {"06-02-01-01", "0103", ""},
    {"06-02-01-07", "0107", ""},
    {"06-02-01-02", "0110", ""},
    {"06-02-01-04", "0108", ""},
    {"06-02-01-05", "0112", ""},
    {"06-02-01-06", "0113", ""},
    {"06-02-06-00", "0402", "(保险营销员、证券经纪人、其他连续劳务)"},
    {"06-02-02-00", "0401", "(一般、法律援助补贴、其他非连续劳务)"},
    {"06-02-03-00", "0501", ""},
    {"06-02-04-00", "0601", ""},
    {"06-02-01-03", "0111", ""},
    {"06-02-05-00", "0109", ""},
    {"06-02-01-08", "0114", ""},
};

class TShowItem final : public TBusinessObject {
public:
    QString Code;
    QString Name;
    QString FuncCode;
    IKRV_YKYJ_TaxItemManager *Manager;

    int Count() const { return Manager->GetCurrentRS() + SummaryCount(*Manager); }
    Money Amount() const
    {
        return (As<IKRV_YKYJ_TaxItemManagerGQJL>(Manager) ? Manager->GetCurrentBQSRE() : Manager->GetCurrentSRE())
            + SummaryIncome(*Manager);
    }
};

Ref<TShowItem> NewShowItem(const QString &function, const QString &code, const QString &more)
{
    Ref<TShowItem> item = MakeRef<TShowItem>();
    item->Manager = YKYJ()->GetTaxItemManager(code);
    item->FuncCode = function;
    item->Code = more.isEmpty() ? code : QStringLiteral("0401");
    item->Name = code == QLatin1String("0101") ? item->Manager->GetItemName() : ItemName(item->Code) + more;
    return item;
}

} // namespace

Tfrm_SelectSDXM::Tfrm_SelectSDXM(ViewId declaration, QWidget *parent)
    : TStepList("frmZHSDSB", ThisDeclaration().Title, declaration, parent)
{
    SetColumns(
        {
            NameColumn("所得项目名称", 401),
            PlainColumn("填写人数", 110, Qt::AlignRight),
            PlainColumn("收入合计", 160, Qt::AlignRight),
            PlainColumn("状态", 100),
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
    for (const auto &item : Items) {
        items.push_back(NewShowItem(QString::fromLatin1(item.function), QString::fromLatin1(item.code),
                                    QString::fromUtf8(item.more)));
        rows.push_back(items.back().Get());
    }
    Grid()->SetRows(rows);
}

void Tfrm_SelectSDXM::Refresh()
{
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
        return item.Count() > 0 ? QStringLiteral("已填写") : QStringLiteral("未填写");
    default:
        return item.Count() > 0 ? FillLink + QStringLiteral("  ") + ClearLink : FillLink;
    }
}

QString Tfrm_SelectSDXM::Code(const IBusinessObject &row) const
{
    return dynamic_cast<const TShowItem &>(row).Manager->GetSDXM();
}

QColor Tfrm_SelectSDXM::StateColour(const QString &state) const
{
    return GetReadyColor(state == QStringLiteral("已填写"));
}

void Tfrm_SelectSDXM::Fill(IBusinessObject *row)
{
    const auto &item = dynamic_cast<const TShowItem &>(*row);
    OpenIncomeItem(item.Code, item.FuncCode, Declaration());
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
