/*
 * Opens the page that lists the current month's rows for one group of non-resident income items.
 * ShowItemList looks the function code up in a table, which yields a page name and a way to reach
 * the group's manager, and passes both to one page class shared by the groups. That class narrows
 * or extends the general income list: its menu, totals, editable cells and import. Where groups
 * differ, the page asks which interface its manager supports.
 */
#include "ItemLists.h"

#include "ItemForms.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NonResidents.h"
#include "frame/services/TaxNsrManager.h"
#include "income/views/Declaration.h"
#include "income/views/ImportChoice.h"
#include "income/views/IncomeList.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItem.h"

namespace {

// Turns an accessor, whatever manager type it returns, into a function returning the common base,
// so that one table column can hold them all.
template <auto Accessor>
IIncomeItemManager *Reach()
{
    return Accessor();
}

// Holds functions rather than managers, so that none is asked for before its list is opened. The
// codes have gaps, as between 10 and 13, so a row's position says nothing about its code.
constexpr struct {
    const char *functionCode;
    const char *name;
    IIncomeItemManager *(*manager)();
} Lists[] = {
    {"09-02-01-00", "frmFJMListWJRZCGZXJ", &Reach<KRV_FJM_TaxItemManagerWJRZCGZXJ>},
    {"09-02-02-00", "frmFJMListWJRYSYJJ", &Reach<KRV_FJM_TaxItemManagerWJRYSYJJ>},
    {"09-02-03-00", "frmFJMListJCLDHTYCXBC", &Reach<KRV_FJM_TaxItemManagerJCLDHTYCXBC>},
    {"09-02-04-00", "frmFJMListGPQQXQSR", &Reach<KRV_FJM_TaxItemManagerGPQQXQSR>},
    {"09-02-05-00", "frmFJMListLWBC", &Reach<KRV_FJM_TaxItemManagerLWBC>},
    {"09-02-06-00", "frmFJMListGCSD", &Reach<KRV_FJM_TaxItemManagerGCSD>},
    {"09-02-07-00", "frmFJMListTXQSYFSD", &Reach<KRV_FJM_TaxItemManagerTXQSYFSD>},
    {"09-02-08-00", "frmFJMListLGH", &Reach<KRV_FJM_TaxItemManagerLGH>},
    {"09-02-09-00", "frmFJMListQTCCZL", &Reach<KRV_FJM_TaxItemManagerQTCCZL>},
    {"09-02-10-00", "frmFJMListCCZRSD", &Reach<KRV_FJM_TaxItemManagerCCZRSD>},
    {"09-02-13-00", "frmFJMListORSD", &Reach<KRV_FJM_TaxItemManagerORSD>},
    {"09-02-17-00", "frmFJMListQNJ", &Reach<KRV_FJM_TaxItemManagerQNJ>},
    {"09-02-18-00", "frmFJMListSSDYXSYYLJ", &Reach<KRV_FJM_TaxItemManagerSSDYXSYYLJ>},
};

class TNonResidentList final : public TIncomeList {
public:
    // The lambda keeps the bare pointer and asks for GetSDXM each time a form is made, so the
    // manager has to outlive the page.
    TNonResidentList(const char *name, IIncomeItemManager *manager, ViewId sender)
        : TIncomeList(
            name, manager, [manager] { return NewItemForm(manager->GetSDXM()); }, sender)
    {
        LimitPages(false);
    }

protected:
    std::vector<TPopRec> MoreCommands() const override
    {
        return {
            {QStringLiteral("删除"), Commands::Delete},
            {QStringLiteral("自定义显示列"), Commands::ChooseColumns},
            {QStringLiteral("批量修改"), Commands::ChangeColumn},
            {QStringLiteral("整月数据清除"), Commands::DeleteMonth},
        };
    }
    void Run(const QString &command) override
    {
        // Only the import of wages is diverted to the choice of ways below; the same command in
        // another group goes to the base like the rest.
        command == Commands::Import &&IsWages() ? Import() : TIncomeList::Run(command);
    }
    QStringList Totals() const override;
    void Shown() override;
    bool CanEdit(const IIncomeRow &row, const QString &property) const override
    {
        // Narrows what the base allows and never widens it: in a row whose item is GetCode0404,
        // MSSD and JMSE are locked, while its other cells follow the base.
        const bool isFixed = property == QLatin1String("MSSD") || property == QLatin1String("JMSE");
        return TIncomeList::CanEdit(row, property) && (!isFixed || row.SDXM() != GetSDXMCodeDict()->GetCode0404());
    }
    TEditColOptions ColumnOptions() const override;

private:
    bool IsWages() const { return As<IKRV_FJM_TaxItemManagerWJRZCGZXJ>(Manager()) != nullptr; }
    void Import();
};

QStringList TNonResidentList::Totals() const
{
    const bool ofYear = As<IKRV_FJM_TaxItemManagerGPQQXQSR>(Manager()) != nullptr;
    return {CountText(Manager()->GetCurrentRS()),
            AmountText(ofYear ? "本月收入总额：" : "收入总额：", Manager()->GetCurrentSRE()),
            AmountText("应纳税额：", Manager()->GetCurrentYNSE()),
            AmountText("应补（退）税额：", Manager()->GetCurrentYBTSE())};
}

void TNonResidentList::Shown()
{
    // Stands before the early return so that it runs for every group, not just for wages.
    ExplainLegalAid();
    // The wizard is offered only while the month has no rows and there is at least one normal
    // taxpayer to import for.
    if (!IsWages() || Manager()->GetCurrentRC() > 0 || GetTaxNsrManager()->GetNormalNsrItems()->GetCount() == 0)
        return;
    const QString wages = GetSDXMCodeDict()->GetNameByCode(Manager()->GetSDXM());
    if (GlobalUIService()->Confirm(
            QStringLiteral("您本月[%1]还没有生成过%2明细数据。\r\n需要使用自动导入%2数据向导吗？")
                .arg(MonthCaption(Declarations()->GetSDYF()), wages)))
        Import();
}

void TNonResidentList::Import()
{
    const std::vector<TImportWay> ways{
        WayToCopy(*Manager(), "rbCopyHis", QStringLiteral("复制上月当期数据")),
        {icFile, "RBtnImport", QStringLiteral("标准模板导入"), QStringLiteral("导入")},
    };
    // An answer other than these two ways imports nothing.
    const TImportChoice choice = AskImport(Manager()->GetItemName(), ways);
    if (choice == icLastMonth)
        CopyLastMonth();
    else if (choice == icFile)
        ImportFile();
}

// The treaty rates of the group's first item.
TEditColOptions TNonResidentList::ColumnOptions() const
{
    return {.OnGetValues = [manager = Manager()](const QString &property, QStringList &texts, int &index,
                                                 QStringList &values) {
        // Made only to be asked for its rates; nothing here stores it.
        Ref<IIncomeRow> row;
        // Goes in with the property name and is read afterwards as the list of rates.
        QString rates = property;
        // The tests run in this order, so no row is made for a property other than XDSL, and a
        // failure leaves texts and values as they came.
        if (property != QLatin1String("XDSL") || manager->NewTaxItem(row) != 0 || row->GetSLList(rates, index) != 0)
            return;
        // Both lists keep the same order and length, so one index fits both: texts of 不享受 and 10
        // give values of -1 and 10.
        texts = rates.split(QStringLiteral("\r\n"));
        values = texts;
        values.replaceInStrings(QStringLiteral("不享受"), QStringLiteral("-1"));
    }};
}

} // namespace

int ShowItemList(const QString &functionCode, ViewId sender)
{
    for (const auto &list : Lists) {
        if (functionCode != QLatin1String(list.functionCode))
            continue;
        IIncomeItemManager *const manager = list.manager(); // the log says why there is none
        // The page is not built without a manager, because its totals and form lambda use the
        // pointer untested.
        return manager ? OpenView<TNonResidentList>("ShowItemList", list.name, manager, sender) : -1;
    }
    return -1;
}
