#pragma once

#include "frame/services/NonResidents.h"
#include "income/ClassifiedRates.h"
#include "income/IncomeMonth.h"
#include "income/items/IncomeItemManager.h"

// An income item of non-residents, or a group of them.
struct NonResidentItems {
    const char *name; // in messages and reports
    const char *caption; // of its import template
    const char *columns; // its column configuration
    const char *codes; // the first one is that of new rows, the only one here of classified items
    bool isWork; // taxed as income from work, in a table of its own
    bool isEmployment; // a person has one row a month
    bool ofEmployees; // nobody else gets it
    Ref<IIncomeRow> (*makeRow)();
    ClassifiedItem::Group classified = {}; // unless it is work
};

// What the managers of all items have in common.
class TKRV_FJM_TaxItemManager : public TIncomeItemManager, public virtual IKRV_FJM_TaxItemManager {
public:
    QString GetTableName() const override;
    QString GetItemName() const override { return QString::fromUtf8(m_items.name); }
    QString GetItemCaption() const override { return QString::fromUtf8(m_items.caption); }
    bool GetIsEmploymentItem() const override { return m_items.isEmployment; }
    bool IsOwnSDXM(const QString &code) const override;
    QString GetPersonRule() const override;

protected:
    explicit TKRV_FJM_TaxItemManager(const NonResidentItems &items);

    Ref<IIncomeRow> MakeRow() const override;
    Ref<IIncomeRows> MakeRows() const override;
    Ref<IIncomeQueryCondition> MakeCondition() const override;
    QString DoGetColumnConfigName() const override { return QString::fromLatin1(m_items.columns); }
    QStringList DoGetSDXMList() const override;
    IKRV_DeclareManager *Declarations() const override;

    void DoCheckSave(IIncomeRows *, const QString &) override { RequireUndeclared(KRV_FJM_CategoryManager()); }
    void DoNewTaxItem(IIncomeRow &row) override;
    QStringList DoGetKeyColumns(const IIncomeRow &row) const override;
    int DoFilterLoadedList(const IIncomeRow &wanted, const IIncomeRows &stored) override;
    virtual bool IsOnlyRow(const IIncomeRow &) const { return m_items.isEmployment; } // its person has one a month
    QString DoGetDisplayText(const QString &value, const IColumnInfo &column) override;
    bool ConvertColumnValue(IIncomeRow &row, const IColumnInfo &column, const QString &text) override;
    void SetImportedCell(IIncomeRow &row, const IColumnInfo &column, const QString &text) override;
    bool DoAllowRepeatedLines() const override { return false; }
    bool DoItemsEndImport() const override { return false; }
    void DoBeforeModifyColumn(IIncomeRow &row, const QString &property) override;
    std::optional<PersonRefusal> DoFilterNsr(const INsrItem &person, const IIncomeRow *row) override;
    std::optional<PersonRefusal> DoFilterKind(int employment, const IIncomeRow *row) const override;

private:
    const NonResidentItems &m_items;
};
