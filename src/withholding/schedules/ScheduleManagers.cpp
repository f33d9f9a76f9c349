#include "interfaces/withholding/ScheduleManagers.h"
#include "frame/Module.h"
#include "frame/services/GlobalVars.h"
#include "income/IncomeRow.h"
#include "income/schedules/InsuranceManager.h"
#include "income/schedules/ReductionManager.h"
#include "interfaces/globals/ISysConfig.h"
#include "withholding/manager/Public.h"
#include "withholding/manager/tax/TaxItemGroup.h"

namespace {

// The rows of all income items with persons, as one table with these columns.
QString IncomeRows(const char *columns)
{
    QStringList tables;
    for (const QString &table : TaxItemTables())
        tables += QStringLiteral("SELECT KJYWRID,SDYF,NSRID,SDXM,%1 FROM %2").arg(QLatin1String(columns), table);
    return u'(' + tables.join(QStringLiteral(" UNION ALL ")) + u')';
}

class TKRV_YKYJ_JMXXManager final : public TReductionManager, public IKRV_YKYJ_JMXXManager {
public:
    TKRV_YKYJ_JMXXManager()
        : TReductionManager({
            .manager = "TKRV_YKYJ_JMXXManager",
            .incomeRows = IncomeRows("JMSE,MSSD"),
            .table = QStringLiteral("KRV_YKYJ_JMMXB"),
            .reducedLayout = QStringLiteral("YKYJ_QTFB_JMSXFB_JMSXEdit.dat"),
            .exemptLayout = QStringLiteral("YKYJ_QTFB_JMSXFB_MSSREdit.dat"),
            .income = QStringLiteral("综合所得"),
            .itemGroups = {QStringLiteral("01"), QStringLiteral("04"), QStringLiteral("06")},
        })
    { }

    int DeleteInvalidData() override;
    int GetNeedAutoCreateJMItemsForGCSD(const QString &month, Ref<IKRV_JMSummarys> &summarys) override;
    int SaveAutoCreateJMItemsForGCSD(IKRV_JMSummarys *summarys, IProgressView *progress) override
    {
        return SaveObjects(summarys, {}, progress);
    }

protected:
    void RequireOpenMonth() const override { RequireOpenYKYJMonth(); }
};

int TKRV_YKYJ_JMXXManager::DeleteInvalidData()
{
    if (TReductionManager::DeleteInvalidData() != 0)
        return -1;
    IKRV_JMSummarys *const useless = GetUseLessSummarys();
    const int result = SaveObjects(useless, QStringLiteral("SAVETYPE=DELETE;"), nullptr);
    if (result == 0)
        useless->Clear();
    return result;
}

// 30 % of what is left after costs. Who has more exempt income than that fills in the rest himself.
int TKRV_YKYJ_JMXXManager::GetNeedAutoCreateJMItemsForGCSD(const QString &month, Ref<IKRV_JMSummarys> &summarys)
{
    return Run("GetNeedAutoCreateJMItemsForGCSD", -1, [&] {
        m_error->Clear();
        summarys = NewJMSummarys();
        if (!GlobalSysConfig()->MSEnabled())
            return 0;
        const int company = IncomeMonth::Current().company;
        const Ref<IDBQuery> rows = Select(
            QStringLiteral("SELECT r.NSRID,r.SRE-r.FY,r.MSSD FROM KRV_YKYJ_FGZXJB r WHERE r.KJYWRID=? AND r.SDYF=? "
                           "AND r.SDXM='0501' AND r.MSSD>0 AND NOT EXISTS (SELECT 1 FROM KRV_YKYJ_JMMXB j WHERE "
                           "j.KJYWRID=r.KJYWRID AND j.SDYF=r.SDYF AND j.NSRID=r.NSRID AND j.SDXM=r.SDXM AND "
                           "j.JMFS=1) ORDER BY r.ROWID"),
            {company, month}, ecMessage, QStringLiteral("查询稿酬所得数据失败。"));
        for (IDBRecord *const row = rows->Record(); !rows->Eof(); rows->Next()) {
            const QString nsrid = row->Value(0)->AsText();
            const auto identify = [&](auto &record) {
                record.SetKJYWRID(company);
                record.SetSDYF(month);
                record.SetNSRID(nsrid);
                record.SetNsr(FindItemPerson(nsrid));
                record.SetSDXM(QStringLiteral("0501"));
                record.SetJMFS(1);
            };
            const Money exempt = row->Value(2)->AsMoney().Rounded();
            const Ref<IKRV_JMSummary> summary = NewJMSummary();
            identify(*summary);
            summary->SetJMJE(exempt);
            const Ref<IKRV_JMItem> item = NewJMItem();
            identify(*item);
            item->SetJMSX(QStringLiteral("SXA031999999"));
            item->SetJMXZ(QStringLiteral("0005129999"));
            item->SetJMJE(std::min(CentsOf(row->Value(1)->AsMoney().Rounded(), 30), exempt));
            summary->GetJMItems()->Add(item.Get());
            summarys->Add(summary.Get());
        }
        return 0;
    });
}

class TKRV_YKYJ_SYJKBXManager final : public TInsuranceManager, public IKRV_YKYJ_SYJKBXManager {
public:
    TKRV_YKYJ_SYJKBXManager()
        : TInsuranceManager({
            .manager = "TKRV_YKYJ_SYJKBXManager",
            .kind = InsuranceKind::Health,
            .incomeRows = IncomeRows("SRE,SYJKBX"),
            .deduction = QStringLiteral("SYJKBX"),
            .table = QStringLiteral("KRV_YKYJ_SYJKBXMXB"),
            .layout = QStringLiteral("YKYJ_QTFB_SYJKBX_Edit.dat"),
            .name = QStringLiteral("商业健康保险"),
            .form = QStringLiteral("商业健康保险税前扣除情况明细表"),
            .formColumns = {"SYSBM", "", "", "BDSXRQ", "NDBF", "YDBF", "BQKCJE"},
        })
    { }

protected:
    void RequireOpenMonth() const override { RequireOpenYKYJMonth(); }
};

class TKRV_YKYJ_SYYLBXManager final : public TInsuranceManager, public IKRV_YKYJ_SYYLBXManager {
public:
    TKRV_YKYJ_SYYLBXManager()
        : TInsuranceManager({
            .manager = "TKRV_YKYJ_SYYLBXManager",
            .kind = InsuranceKind::Pension,
            .incomeRows = IncomeRows("SRE,SYYLBX"),
            .deduction = QStringLiteral("SYYLBX"),
            .table = QStringLiteral("KRV_YKYJ_SYYLBXMXB"),
            .layout = QStringLiteral("YKYJ_QTFB_SYYLBX_Edit.dat"),
            .name = QStringLiteral("税延养老保险"),
            .form = QStringLiteral("税延型商业养老保险税前扣除明细表"),
            .formColumns = {"SYYLZHBH", "", "", "SBKCYF_Q", "BSJYM", "NDBF", "YDBF", "BQKCJE"},
        })
    { }

protected:
    void RequireOpenMonth() const override { RequireOpenYKYJMonth(); }
};

} // namespace

static const ServiceRegistration<IKRV_YKYJ_JMXXManager, TKRV_YKYJ_JMXXManager> reductions;
static const ServiceRegistration<IKRV_YKYJ_SYJKBXManager, TKRV_YKYJ_SYJKBXManager> healthInsurance;
static const ServiceRegistration<IKRV_YKYJ_SYYLBXManager, TKRV_YKYJ_SYYLBXManager> pensionInsurance;
