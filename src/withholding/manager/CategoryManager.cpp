#include "Public.h"
#include "Settlements.h"
#include "TaxItemManagers.h"
#include "frame/Ask.h"
#include "frame/BusinessObject.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "income/IncomeMonth.h"
#include "income/ReportCategories.h"
#include "income/Statements.h"
#include "interfaces/income/IKRV_ExportMgr.h"
#include "interfaces/income/IMonthRows.h"

namespace {

class TKRV_YKYJ_CategoryManager final : public TBusinessObject, public IKRV_YKYJ_CategoryManager, public IMonthRows {
public:
    TKRV_YKYJ_CategoryManager()
    {
        Guarded("TKRV_YKYJ_CategoryManager.Load", nullptr, false, [&] {
            m_categories.Load(QStringLiteral("KRV_YKYJ_CategoryConfig.dat"), {});
            return true;
        });
    }

    IKRV_CategoryItems *GetReportCategories() override { return m_categories.Reports(); }
    IKRV_CategoryItems *GetAnnexCategories() override { return m_categories.Annexes(); }
    IKRV_DeclareManager *GetDeclareManager() override { return GetYKYJDeclareManager(); }
    IKRV_YKYJ_DeclareManager *GetYKYJDeclareManager() override
    {
        if (!m_declarations)
            m_declarations = NewYKYJDeclareManager();
        return m_declarations.Get();
    }
    IKRV_ExportMgr *GetExportMgr() override { return m_exports.Get(); }
    IYKYJCalcDetail *GetCalcDetail() override { return m_detail.Get(); }
    IKRV_YKYJ_TaxItemManagerHZXM *GetSummaryManager() override { return m_summaries.Get(); }
    ResultCode ClearForbiddenDeductions(bool &ofBonuses, bool &donations) override;
    ResultCode DescribeSettlement(const INsrItem &person, const QString &year, QString &text) override;

    QList<IKRV_YKYJ_TaxItemManager *> GetTaxItemManagers() override
    {
        if (m_items.isEmpty())
            m_items = NewTaxItemManagers();
        QList<IKRV_YKYJ_TaxItemManager *> managers;
        for (const Ref<IKRV_YKYJ_TaxItemManager> &manager : m_items)
            managers.append(manager.Get());
        return managers;
    }
    IKRV_YKYJ_TaxItemManager *GetTaxItemManager(const QString &sdxm) override
    {
        const QString code = sdxm == QLatin1String("0100") ? QStringLiteral("0101") : sdxm;
        for (IKRV_YKYJ_TaxItemManager *manager : GetTaxItemManagers()) {
            if (manager->ServesSDXM(code))
                return manager;
        }
        return nullptr;
    }

    ResultCode ReSet() override
    {
        return Guarded("TKRV_YKYJ_CategoryManager.ReSet", nullptr, -1, [&] {
            ReSetRows();
            if (m_declarations)
                m_declarations->ClearDeclareInfo();
            return 0;
        });
    }

private:
    void ReSetRows()
    {
        for (const Ref<IKRV_YKYJ_TaxItemManager> &manager : m_items)
            manager->ResetObjects();
        m_summaries->ResetObjects();
        for (IBusinessObject *schedule : {static_cast<IBusinessObject *>(KRV_YKYJ_JMXXManager()),
                                          static_cast<IBusinessObject *>(KRV_YKYJ_SYJKBXManager()),
                                          static_cast<IBusinessObject *>(KRV_YKYJ_SYYLBXManager())}) {
            if (auto *const rows = As<IMonthRows>(schedule))
                (void)rows->ReSet();
        }
    }

    static IBusinessObject *FindSchedule(const QString &guid)
    {
        if (guid == QLatin1String(IKRV_YKYJ_JMXXManager::Guid))
            return KRV_YKYJ_JMXXManager();
        if (guid == QLatin1String(IKRV_YKYJ_SYJKBXManager::Guid))
            return KRV_YKYJ_SYJKBXManager();
        return guid == QLatin1String(IKRV_YKYJ_SYYLBXManager::Guid) ? KRV_YKYJ_SYYLBXManager() : nullptr;
    }

    ReportCategories m_categories{{[](const QString &) -> IBusinessObject * { return nullptr; }, &FindSchedule}};
    Ref<IKRV_YKYJ_DeclareManager> m_declarations;
    const Ref<IKRV_ExportMgr> m_exports = NewYKYJExportManager();
    QList<Ref<IKRV_YKYJ_TaxItemManager>> m_items;
    Ref<IKRV_YKYJ_TaxItemManagerHZXM> m_summaries = NewSummaryManager();
    Ref<IYKYJCalcDetail> m_detail = NewCalcDetail();
};

ResultCode TKRV_YKYJ_CategoryManager::DescribeSettlement(const INsrItem &person, const QString &year, QString &text)
{
    try {
        text = ::DescribeSettlement(person, year);
        return 0;
    } catch (const AskError &error) {
        text = QString::fromUtf8(error.what());
        return -1;
    }
}

ResultCode TKRV_YKYJ_CategoryManager::ClearForbiddenDeductions(bool &ofBonuses, bool &donations)
{
    ofBonuses = donations = false;
    return Guarded("TKRV_YKYJ_CategoryManager.ClearForbiddenDeductions", nullptr, -1, [&] {
        if (GetYKYJDeclareManager()->IsDeclared())
            return 0;
        const IncomeMonth month = IncomeMonth::Current();
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        Transaction transaction(GlobalDKDJMechanism());
        const auto clear = [&](const char *statement) {
            Execute(command.Get(), QString::fromLatin1(statement), {month.company, month.month});
            return command->ChangedRows() > 0;
        };
        const bool bonuses = clear("UPDATE KRV_YKYJ_QNJMXB SET BQQTKCHJ=BQQTKCHJ-NJ-SYJKBX-SYYLBX,"
                                   "KCJJCHJ=KCJJCHJ-NJ-SYJKBX-SYYLBX,GXBZ=1,NJ=0,SYJKBX=0,SYYLBX=0 WHERE KJYWRID=? AND "
                                   "SDYF=? AND (NJ>0 OR SYJKBX>0 OR SYYLBX>0)");
        const bool labour = clear("UPDATE KRV_YKYJ_FGZXJB SET KCJJCHJ=KCJJCHJ-ZYKCDJZE,GXBZ=1,ZYKCDJZE=0 WHERE "
                                  "KJYWRID=? AND SDYF=? AND ZYKCDJZE>0");
        Commit(transaction);
        ofBonuses = bonuses;
        donations = labour;
        if (bonuses || labour)
            ReSetRows();
        return 0;
    });
}

} // namespace

IKRV_DeclareManager *YKYJDeclareManager()
{
    IKRV_YKYJ_CategoryManager *const categories = GetYKYJCategoryManager();
    return categories ? categories->GetDeclareManager() : nullptr;
}

void RequireOpenYKYJMonth()
{
    RequireUndeclared(GetYKYJCategoryManager());
}

bool IsAmendmentBeforeDeclared()
{
    IKRV_DeclareManager *const declarations = YKYJDeclareManager();
    const Ref<IKRV_DeclareInfo> record = declarations ? declarations->GetDeclareInfo() : nullptr;
    return record && record->SBLX() == dtAmendment && declarations->HasLaterDeclared(record.Get()) == 1;
}

static const ServiceRegistration<IKRV_YKYJ_CategoryManager, TKRV_YKYJ_CategoryManager> registration;
