#pragma once

#include "SharesRow.h"
#include "income/items/IncomeItemManager.h"
#include "income/rows/IncomeQueryCondition.h"

class TKRV_FLSD_XSGItems final : public TIncomeRows, public IKRV_FLSD_XSGItems { };

class TKRV_FLSD_XSGQueryCondition final : public TIncomeQueryCondition, public IKRV_FLSD_XSGQueryCondition {
    TELQUIN_VALUE(QString, ZQZH)
};

// Loads, saves, adds up and reads the transfers of restricted shares like the rows of any other income.
class SharesRows final : public TIncomeItemManager {
public:
    SharesRows() : TIncomeItemManager("TKRV_FLSD_XSGMgr", QStringLiteral("0903")) { }

    QString GetTableName() const override { return QStringLiteral("KRV_FLSD_XSGZR_MXB"); }
    QString GetItemName() const override { return QStringLiteral("限售股转让所得"); }
    QString GetItemCaption() const override { return GetItemName(); }
    bool IsOwnSDXM(const QString &code) const override { return code == GetSDXM(); }
    // Also that the month has no other row of the same transfer. Each row that is found good is one from then on.
    ResultCode VerifyObject(IIncomeRow *item, QString &caption, const QString &params) override;

    void BeginChecks(const QStringList &replaced = {}); // ids of stored rows that get new values
    // From a file that was made from the template; raises when it wasn't.
    void ReadSheet(const QString &fileName, IIncomeRows &good, IIncomeRows &faulty, IProgressView *progress);

protected:
    Ref<IIncomeRow> MakeRow() const override { return Ref<IIncomeRow>(new TKRV_FLSD_XSGItem); }
    Ref<IIncomeRows> MakeRows() const override { return Ref<IIncomeRows>(new TKRV_FLSD_XSGItems); }
    Ref<IIncomeQueryCondition> MakeCondition() const override
    {
        return Ref<IIncomeQueryCondition>(new TKRV_FLSD_XSGQueryCondition);
    }
    QString DoGetColumnConfigName() const override { return QStringLiteral("XSGZRSDB"); }
    QStringList DoGetSDXMList() const override { return {GetSDXM()}; }
    IKRV_DeclareManager *Declarations() const override;
    QByteArray DoGetIncome() const override { return "SRE"; }
    QByteArrayList DoGetSums() const override { return {"SRE", "YNSE", "YINGKJSE", "YKJSE", "YBTSE"}; }
    QString DoFilterRows(const IIncomeQueryCondition &condition) const override;
    QStringList DoGetKeyColumns(const IIncomeRow &) const override { return {QStringLiteral("WYID")}; }
    void DoCheckSave(IIncomeRows *, const QString &) override { RequireUndeclared(Declarations()); }
    void DoBeginImport() override { BeginChecks(); }
    void DoCompleteImported(IIncomeRow &row, const QStringList &entered) override;
    void SetImportedCell(IIncomeRow &row, const IColumnInfo &column, const QString &text) override;

private:
    QHash<QString, QString> m_transfers; // the id of the row that each transfer stands in
};
