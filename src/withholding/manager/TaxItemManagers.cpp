#include "TaxItemManagers.h"

#include "EarlierSums.h"
#include "TaxItemManager.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/Deductions.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Statements.h"
#include "income/Steps.h"

namespace {

// Answers the marker by which the forms know it.
template <class Marker>
class TMarkedManager : public TKRV_YKYJ_TaxItemManager, public virtual Marker {
public:
    using TKRV_YKYJ_TaxItemManager::TKRV_YKYJ_TaxItemManager;
};

class TKRV_YKYJ_TaxItemManagerGQJL final : public TMarkedManager<IKRV_YKYJ_TaxItemManagerGQJL> {
public:
    TKRV_YKYJ_TaxItemManagerGQJL() : TMarkedManager(TaxItemGroups::ShareIncentives) { }

    ResultCode PrepareGQJL(IIncomeRow *item) override
    {
        return Run("PrepareGQJL", -1, [&] {
            auto &row = dynamic_cast<TKRV_YKYJ_TaxItem &>(*item);
            const IncomeMonth month = IncomeMonth::Current();
            const Ref<IDBQuery> query = Select(
                QStringLiteral("SELECT SUM(SRE),SUM(YBTSE),MSSD,QT,ZYKCDJZE,JMSE,MAX(SDYF) FROM KRV_YKYJ_DDJSB WHERE "
                               "KJYWRID=? AND NSRID=? AND SDXM='0109' AND SDYF>=? AND SDYF<?"),
                {month.company, row.NSRID(), month.month.left(4) + QStringLiteral("01"), month.month});
            IDBRecord *const year = query->Record();
            if (year->Value(6)->IsNull())
                return 0;
            row.SetLJSRE(year->Value(0)->AsMoney());
            row.SetYKJSE(year->Value(1)->AsMoney());
            row.SetMSSD(year->Value(2)->AsMoney()); // of the latest row
            row.SetQT(year->Value(3)->AsMoney());
            row.SetZYKCDJZE(year->Value(4)->AsMoney());
            row.SetJMSE(year->Value(5)->AsMoney());
            return 0;
        });
    }
};

class TKRV_YKYJ_TaxItemManagerGZXJ final : public TMarkedManager<IKRV_YKYJ_TaxItemManagerGZXJ> {
public:
    TKRV_YKYJ_TaxItemManagerGZXJ() : TMarkedManager(TaxItemGroups::Wages) { }

    ResultCode PrefillDeductions(INsrItems *persons, const QString &params, IProgressView *progress) override;
    bool CanImportFromPreMonth(const QString &month) override;
    ResultCode GetDeductionHints(Ref<INsrItems> &left, Ref<INsrItems> &uncollected) override;
    ResultCode AskBeforeSave(const QString &params, IIncomeRow *item, IIncomeRow *edited) override;

protected:
    bool SupportsPreMonthCopy() const override { return true; }
    void DoCopyTaxItem(IIncomeRow &row) override;
    void DoAfterSaveObjects(const std::vector<IIncomeRow *> &rows, const QString &params) override;

private:
    QHash<QString, ZXFJKCAmounts> Collected(INsrItems *persons) const;
};

// What is since January belongs to the month, and donations and reductions to a single case.
void TKRV_YKYJ_TaxItemManagerGZXJ::DoCopyTaxItem(IIncomeRow &row)
{
    auto &item = dynamic_cast<TKRV_YKYJ_TaxItem &>(row);
    for (void (IKRV_YKYJ_TaxItem::*set)(Money) :
         {&IKRV_YKYJ_TaxItem::SetZNJYZC, &IKRV_YKYJ_TaxItem::SetZFDKLXZC, &IKRV_YKYJ_TaxItem::SetZFZJZC,
          &IKRV_YKYJ_TaxItem::SetJXJYZC, &IKRV_YKYJ_TaxItem::SetSYLRZC, &IKRV_YKYJ_TaxItem::SetYYZHZC,
          &IKRV_YKYJ_TaxItem::SetGRYLJ, &IKRV_YKYJ_TaxItem::SetZYKCDJZE})
        (item.*set)({});
    item.SetJMSE({});
    item.ClearResults();
}

// The tax on a compensation for internal retirement depends on the wages beside it.
void TKRV_YKYJ_TaxItemManagerGZXJ::DoAfterSaveObjects(const std::vector<IIncomeRow *> &, const QString &params)
{
    const IncomeMonth month = IncomeMonth::Current();
    const bool isDeleted =
        GetBaseFuncs()->GetValue(params, QStringLiteral("SAVETYPE")).startsWith(QLatin1String("DEL"));
    Execute(QStringLiteral("UPDATE KRV_YKYJ_DDJSB SET GXBZ=1 WHERE KJYWRID=?1 AND SDYF=?2 AND SDXM='0107'%1")
                .arg(isDeleted ? QString()
                               : QStringLiteral(" AND EXISTS (SELECT 1 FROM KRV_YKYJ_GZXJB w WHERE w.KJYWRID=?1 AND "
                                                "w.SDYF=?2 AND w.SDXM='0101' AND w.NSRID=KRV_YKYJ_DDJSB.NSRID AND "
                                                "w.GXBZ=1)")),
            {month.company, month.month});
}

bool TKRV_YKYJ_TaxItemManagerGZXJ::CanImportFromPreMonth(const QString &month)
{
    return Run("CanImportFromPreMonth", false, [&] {
        return !Select(QStringLiteral("SELECT 1 FROM KRV_YKYJ_GZXJB WHERE KJYWRID=? AND SDYF=? LIMIT 1"),
                       {IncomeMonth::Current().company, GetBaseFuncs()->PrevPeriod(month)})
                    ->Eof();
    });
}

QHash<QString, ZXFJKCAmounts> TKRV_YKYJ_TaxItemManagerGZXJ::Collected(INsrItems *persons) const
{
    IKRV_ZXFJKC_CategoryManager *const deductions = GetZXFJKCCategoryManager();
    if (!deductions)
        throw Refusal(ecMessage, QStringLiteral("创建专项附加扣除综合管理接口失败！"));
    QHash<QString, ZXFJKCAmounts> amounts;
    if (deductions->GetAccumulated(IncomeMonth::Current().month, persons, amounts) != 0)
        throw Refusal(deductions->GetErrorInfo());
    return amounts;
}

ResultCode TKRV_YKYJ_TaxItemManagerGZXJ::PrefillDeductions(INsrItems *persons, const QString &, IProgressView *progress)
{
    return Run("PrefillDeductions", -1, [&] {
        GetErrorInfo()->Clear();
        const QHash<QString, ZXFJKCAmounts> amounts = Collected(persons);
        return Prefill(nullptr, QStringLiteral("专项附加扣除预填成功%1人。"), progress, [&](TKRV_YKYJ_TaxItem &row) {
            const auto found = amounts.constFind(row.NSRID());
            if (found == amounts.constEnd())
                return false; // nothing was collected: what was entered stays
            row.SetZNJYZC(found->ZNJY);
            row.SetZFDKLXZC(found->ZFDK);
            row.SetZFZJZC(found->ZFZJ);
            row.SetJXJYZC(found->JXJY);
            row.SetSYLRZC(found->SYLR);
            row.SetYYZHZC(found->YYZH);
            return true;
        });
    });
}

ResultCode TKRV_YKYJ_TaxItemManagerGZXJ::GetDeductionHints(Ref<INsrItems> &left, Ref<INsrItems> &uncollected)
{
    return Run("GetDeductionHints", -1, [&] {
        ITaxNsrManager *const persons = GetTaxNsrManager();
        left = persons->NewNsrItems();
        uncollected = persons->NewNsrItems();
        const QHash<QString, ZXFJKCAmounts> amounts = Collected(nullptr);
        const IncomeMonth month = IncomeMonth::Current();
        const Ref<IDBQuery> query =
            Select(QStringLiteral("SELECT NSRID,%1 FROM KRV_YKYJ_GZXJB WHERE KJYWRID=? AND SDYF=?")
                       .arg(QLatin1String(SpecialAdditional)),
                   {month.company, month.month});
        for (; !query->Eof(); query->Next()) {
            INsrItem *const person = persons->FindNsrByID(query->Record()->Value(0)->AsText());
            if (!person)
                continue;
            const bool deducts = query->Record()->Value(1)->AsMoney() > 0;
            const auto found = amounts.constFind(person->NSRID());
            const bool isCollected = found != amounts.constEnd();
            const bool hasLeft =
                person->LZRQ().year() > 100 && GetBaseFuncs()->PeriodOfDate(person->LZRQ()) <= month.month;
            if (!deducts && hasLeft && isCollected && *found != ZXFJKCAmounts())
                left->AddNsrItem(person);
            else if (deducts && !isCollected)
                uncollected->AddNsrItem(person);
        }
        return 0;
    });
}

ResultCode TKRV_YKYJ_TaxItemManagerGZXJ::AskBeforeSave(const QString &, IIncomeRow *item, IIncomeRow *)
{
    return Run("AskBeforeSave", 0, [&] {
        const INsrItem *const person = item->GetNsr();
        if (!person || item->SRE() <= 0 || person->LZRQ().year() <= 100
            || GetBaseFuncs()->PeriodOfDate(person->LZRQ()) >= item->SDYF())
            return 0;
        Fail(ecMessage,
             QStringLiteral("该人员已于%1离职，是否继续保存？")
                 .arg(person->LZRQ().toString(QStringLiteral("yyyy-MM-dd"))));
        return 1;
    });
}

template <class Marker>
Ref<IKRV_YKYJ_TaxItemManager> Make(const TaxItemGroup &group)
{
    return MakeRef<TMarkedManager<Marker>>(group);
}

} // namespace

QList<Ref<IKRV_YKYJ_TaxItemManager>> NewTaxItemManagers()
{
    using namespace TaxItemGroups;
    return {
        MakeRef<TKRV_YKYJ_TaxItemManagerGZXJ>(),
        Make<IKRV_YKYJ_TaxItemManagerLWBC>(Labour),
        Make<IKRV_YKYJ_TaxItemManagerGCSD>(AuthorsPay),
        Make<IKRV_YKYJ_TaxItemManagerTXQSD>(Royalties),
        Make<IKRV_YKYJ_TaxItemManagerQNJ>(Bonus),
        Make<IKRV_YKYJ_TaxItemManagerNJLQ>(Annuities),
        Make<IKRV_YKYJ_TaxItemManagerTQTX>(EarlyRetirement),
        Make<IKRV_YKYJ_TaxItemManagerJCHT>(Severance),
        MakeRef<TKRV_YKYJ_TaxItemManagerGQJL>(),
        Make<IKRV_YKYJ_TaxItemManagerLWBCAccumulate>(CumulativeLabour),
        Make<IKRV_YKYJ_TaxItemManagerYQFZRSR>(EnterpriseHeads),
        Make<IKRV_YKYJ_TaxItemManagerDWDJXZGSF>(Housing),
        Make<IKRV_YKYJ_TaxItemManagerNTBC>(InternalRetirement),
        Make<IKRV_YKYJ_TaxItemManagerSSDYXSYYLJ>(DeferredPension),
    };
}
