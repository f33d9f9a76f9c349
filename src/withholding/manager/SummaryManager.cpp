#include "Public.h"
#include "frame/CommonObjects.h"
#include "frame/services/BaseFuncs.h"
#include "income/Dictionaries.h"
#include "income/Statements.h"
#include "income/items/IncomeItemManager.h"
#include "income/rows/IncomeQueryCondition.h"
#include "interfaces/income/IKRV_DeclareManager.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManagerHZXM.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItems.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxQueryCondition.h"
#include "tax/SummaryRow.h"

namespace {

class TKRV_YKYJ_TaxItemsHZXM final : public TIncomeRows, public IKRV_YKYJ_TaxItems { };
class TSummaryCondition final : public TIncomeQueryCondition, public IKRV_YKYJ_TaxQueryCondition { };

QStringList AllCodes()
{
    QStringList codes;
    for (const TaxItemGroup *group : TaxItemGroups::All())
        codes += group->Codes();
    return codes;
}

class TKRV_YKYJ_TaxItemManagerHZXM final : public TIncomeItemManager, public IKRV_YKYJ_TaxItemManagerHZXM {
public:
    TKRV_YKYJ_TaxItemManagerHZXM() : TIncomeItemManager("TKRV_YKYJ_TaxItemManagerHZXM", {}), m_codes(AllCodes())
    {
        SetDuplicateCheck(true); // one row an item and rate
    }

    QString GetTableName() const override { return QStringLiteral("KRV_YKYJ_HZXMB"); }
    QString GetItemName() const override { return QStringLiteral("汇总申报"); }
    QString GetItemCaption() const override { return GetItemName(); }
    bool IsOwnSDXM(const QString &code) const override
    {
        return !TKRV_YKYJ_TaxItemHZXM::Rates(code, IncomeMonth::Current().month).isEmpty();
    }

    int GetRows(const QString &sdxm) override { return static_cast<int>(Read("COUNT(*)", sdxm).ToDouble()); }
    Money GetSRE(const QString &sdxm) override { return Read("SUM(SRE)", sdxm); }
    Money GetLJSRE(const QString &sdxm) override { return Read("SUM(LJSRE)", sdxm); }
    Money GetYKJSE(const QString &sdxm) override { return Read("SUM(YKJSE)", sdxm); }
    Money GetYBTSE(const QString &sdxm) override { return Read("SUM(YBTSE)", sdxm); }
    Money GetYNSE(const QString &sdxm) override { return Read("SUM(YNSE)", sdxm); }
    bool GetSLList(const QString &sdxm, const QString &month, QString &names, QString &values) override
    {
        const QStringList rates = TKRV_YKYJ_TaxItemHZXM::Rates(StoredItemCode(sdxm), month);
        values = rates.join(u',');
        names = rates.isEmpty() ? QString() : rates.join(QStringLiteral("%,")) + u'%';
        return !rates.isEmpty();
    }

    ResultCode Init() override;
    ResultCode SaveObjects(IIncomeRows *items, const QString &params, IProgressView *progress) override;
    ResultCode LoadExistData(IIncomeRow *item, bool &found) override;
    void SetItemValue(IIncomeRow *item, int column, const QString &text) override;

protected:
    Ref<IIncomeRow> MakeRow() const override { return MakeRef<TKRV_YKYJ_TaxItemHZXM>(); }
    Ref<IIncomeRows> MakeRows() const override { return MakeRef<TKRV_YKYJ_TaxItemsHZXM>(); }
    Ref<IIncomeQueryCondition> MakeCondition() const override { return MakeRef<TSummaryCondition>(); }
    QString DoGetColumnConfigName() const override { return QStringLiteral("KRV_YKYJ_TaxItem"); }
    QStringList DoGetSDXMList() const override { return m_codes; }
    IKRV_DeclareManager *Declarations() const override { return YKYJDeclareManager(); }
    QByteArray DoGetIncome() const override { return "SRE"; }
    QStringList DoGetKeyColumns(const IIncomeRow &) const override
    {
        return {QStringLiteral("SDXM"), QStringLiteral("SL")};
    }
    QString DoGetNewSDXM(const QString &wanted) const override
    {
        const QString code = StoredItemCode(wanted);
        if (!IsOwnSDXM(code))
            throw ForeignItem(wanted);
        return code;
    }
    void DoNewTaxItem(IIncomeRow &row) override;
    void DoCheckSave(IIncomeRows *rows, const QString &params) override;
    // There is no person to be found.
    int DoUpdateNsrInfo(const QString &, IIncomeRow &row, bool, int) override
    {
        dynamic_cast<TKRV_YKYJ_TaxItemHZXM &>(row).KeepTax();
        return 0;
    }

private:
    Money Read(const char *column, const QString &sdxm);
    QString StoredRow(const IIncomeRow &row) const; // the WYID of that item and rate

    QStringList m_codes; // whose rows are meant
};

Money TKRV_YKYJ_TaxItemManagerHZXM::Read(const char *column, const QString &sdxm)
{
    return Run("Read", Money(), [&] {
        const IncomeMonth month = IncomeMonth::Current();
        return Select(QStringLiteral("SELECT %1 FROM KRV_YKYJ_HZXMB WHERE KJYWRID=?1 AND SDYF=?2 AND ?3 IN ('',SDXM)")
                          .arg(QString::fromLatin1(column)),
                      {month.company, month.month, StoredItemCode(sdxm)})
            ->Record()
            ->Value(0)
            ->AsMoney();
    });
}

QString TKRV_YKYJ_TaxItemManagerHZXM::StoredRow(const IIncomeRow &row) const
{
    const IncomeMonth month = IncomeMonth::Current();
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT WYID FROM KRV_YKYJ_HZXMB WHERE KJYWRID=? AND SDYF=? AND SDXM=? AND SL=?"),
               {month.company, month.month, row.SDXM(), row.SL()});
    return query->Eof() ? QString() : query->Record()->Value(0)->AsText();
}

ResultCode TKRV_YKYJ_TaxItemManagerHZXM::Init()
{
    if (GetInited())
        return 0;
    const int result = TIncomeItemManager::Init();
    if (result != 0)
        return result;
    const Ref<IColumnInfo> deduction = CreateColumnInfo();
    deduction->SetCaption(QStringLiteral("减除费用标准"));
    deduction->SetPropName(QStringLiteral("YJCFY"));
    deduction->SetFieldName(QStringLiteral("YJCFY"));
    deduction->SetFieldType(3);
    deduction->SetColumnType(2);
    GetColumnInfos()->Add(deduction.Get());
    return 0;
}

void TKRV_YKYJ_TaxItemManagerHZXM::DoNewTaxItem(IIncomeRow &row)
{
    TIncomeItemManager::DoNewTaxItem(row);
    const QStringList rates = TKRV_YKYJ_TaxItemHZXM::Rates(row.SDXM(), row.SDYF());
    row.SetSL(rates.isEmpty() ? Money() : Money(rates.first().toInt()));
}

// Forms write back every field; what the row works out stays.
void TKRV_YKYJ_TaxItemManagerHZXM::SetItemValue(IIncomeRow *item, int column, const QString &text)
{
    static const QStringList computed{QStringLiteral("YJCFY"), QStringLiteral("YNSSDE"), QStringLiteral("SSKCS"),
                                      QStringLiteral("YBTSE")};
    if (column < 0 || column >= GetColumnInfos()->GetCount()
        || computed.contains(GetColumnInfos()->Items(column)->PropName()))
        return;
    const int type = GetColumnInfos()->Items(column)->ColumnType();
    try {
        TIncomeItemManager::SetItemValue(item, column, text.trimmed());
    } catch (const ConvertError &) {
        if (type != 2)
            throw;
        TIncomeItemManager::SetItemValue(item, column, QStringLiteral("0")); // a number that is only begun
    }
}

// Deletes a month's rows for all items that one manager serves.
ResultCode TKRV_YKYJ_TaxItemManagerHZXM::SaveObjects(IIncomeRows *items, const QString &params, IProgressView *progress)
{
    const QString code = StoredItemCode(GetBaseFuncs()->GetValue(params, QStringLiteral("SDXM")));
    const auto restore = qScopeGuard([this] { m_codes = AllCodes(); });
    if (const TaxItemGroup *const group = TaxItemGroups::Find(code))
        m_codes = group->Codes();
    return TIncomeItemManager::SaveObjects(items, params, progress);
}

void TKRV_YKYJ_TaxItemManagerHZXM::DoCheckSave(IIncomeRows *rows, const QString &params)
{
    RequireOpenYKYJMonth();
    YKYJDeclareManager()->ExpectChanges({});
    if (!rows || GetBaseFuncs()->GetValue(params, QStringLiteral("SAVETYPE")) != QLatin1String("UPDATE"))
        return;
    for (int index = 0; index < rows->GetCount(); ++index) {
        IIncomeRow &row = *rows->GetTaxItem(index);
        if (const QString stored = StoredRow(row); !stored.isEmpty())
            row.SetWYID(stored); // a new row may take the place of a stored one
    }
}

ResultCode TKRV_YKYJ_TaxItemManagerHZXM::LoadExistData(IIncomeRow *item, bool &found)
{
    found = false;
    return Run("LoadExistData", -1, [&] {
        found = !StoredRow(*item).isEmpty();
        return 0;
    });
}

} // namespace

Ref<IKRV_YKYJ_TaxItemManagerHZXM> NewSummaryManager()
{
    return MakeRef<TKRV_YKYJ_TaxItemManagerHZXM>();
}
