/*
 * Declares the base of the managers for classified income, which answers the questions of
 * TIncomeItemManager from the description of one income group.
 */
#pragma once

#include "income/items/IncomeItemManager.h"
#include "interfaces/classified/IKRV_FLSD_TaxItemManager.h"

// Declared without its members, as a reference is all that is needed here; the tables stay private
// to the implementation.
struct TaxItemGroup;

// What the four groups of classified income have in common: one table, and the month's declaration.
class TKRV_FLSD_TaxItemManager : public TIncomeItemManager, public virtual IKRV_FLSD_TaxItemManager {
public:
    // The groups share this table, so their rows are told apart by the income item code and not by
    // where they are stored.
    QString GetTableName() const override { return QStringLiteral("KRV_FLSD_MXB"); }
    QString GetItemName() const override;
    QString GetItemCaption() const override;

protected:
    explicit TKRV_FLSD_TaxItemManager(const TaxItemGroup &group);

    Ref<IIncomeRow> MakeRow() const override;
    Ref<IIncomeRows> MakeRows() const override;
    Ref<IIncomeQueryCondition> MakeCondition() const override;
    QString DoGetColumnConfigName() const override;
    QStringList DoGetSDXMList() const override;
    bool IsOwnSDXM(const QString &code) const override;
    IKRV_DeclareManager *Declarations() const override;
    bool AllowsSeveralRows(const IIncomeRow &) const override { return true; }
    void DoCheckSave(IIncomeRows *, const QString &) override;

private:
    // Refers to the caller's object without copying it, so the group must live as long as the
    // manager; the constants in the implementation have static storage.
    const TaxItemGroup &m_group;
};
