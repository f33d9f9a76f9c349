/*
 * Sets up three schedule managers of withholding: reductions, health insurance and pension
 * insurance. The work itself lies in the two base classes; each class here hands its base a
 * description with the table, the layouts, the texts and a query over the income items. IncomeRows
 * builds that query when a manager is constructed, and the static objects at the end register each
 * class under its interface.
 */
#include "interfaces/withholding/ScheduleManagers.h"
#include "frame/Module.h"
#include "income/schedules/InsuranceManager.h"
#include "income/schedules/ReductionManager.h"
#include "withholding/items/TaxItemGroup.h"
#include "withholding/manager/Public.h"

namespace {

// The rows of all income items with persons, as one table with these columns.
QString IncomeRows(const char *columns)
{
    // The text of columns goes into the SQL as it stands, so it must be a fixed list of names that
    // each of the tables has. "SRE,SYJKBX" gives SELECT KJYWRID,SDYF,NSRID,SDXM,SRE,SYJKBX for one
    // table after the other.
    QStringList tables;
    for (const QString &table : TaxItemTables())
        tables += QStringLiteral("SELECT KJYWRID,SDYF,NSRID,SDXM,%1 FROM %2").arg(QLatin1String(columns), table);
    // UNION ALL keeps equal rows. A plain UNION would merge them, and their amounts would be
    // missing from a sum. The brackets let the whole stand where a table name would.
    return u'(' + tables.join(QStringLiteral(" UNION ALL ")) + u')';
}

class TKRV_YKYJ_JMXXManager final : public TAuthorsReductionManager, public IKRV_YKYJ_JMXXManager {
public:
    TKRV_YKYJ_JMXXManager()
        : TAuthorsReductionManager({
            .manager = "TKRV_YKYJ_JMXXManager",
            .incomeRows = IncomeRows("SRE,FY,JMSE,MSSD"),
            .table = QStringLiteral("KRV_YKYJ_JMMXB"),
            .reducedLayout = QStringLiteral("YKYJ_QTFB_JMSXFB_JMSXEdit.dat"),
            .exemptLayout = QStringLiteral("YKYJ_QTFB_JMSXFB_MSSREdit.dat"),
            .income = QStringLiteral("综合所得"),
            .itemGroups = {QStringLiteral("01"), QStringLiteral("04"), QStringLiteral("06")},
        })
    { }

protected:
    // The base class leaves the check of the month to its heirs; all three here use the one of
    // YKYJ.
    void RequireOpenMonth() const override { RequireOpenYKYJMonth(); }
};

class TKRV_YKYJ_SYJKBXManager final : public TInsuranceManager, public IKRV_YKYJ_SYJKBXManager {
public:
    // incomeRows is a query and cannot be updated; incomeTables names the tables behind it singly.
    // The deduction column must also be among the columns asked of IncomeRows.
    TKRV_YKYJ_SYJKBXManager()
        : TInsuranceManager({
            .manager = "TKRV_YKYJ_SYJKBXManager",
            .kind = InsuranceKind::Health,
            .incomeRows = IncomeRows("SRE,SYJKBX"),
            .incomeTables = TaxItemTables(),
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
            .incomeTables = TaxItemTables(),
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

// Nothing refers to these three objects by name. Constructing them when the module is loaded is
// what makes the managers known, so they must not be removed as unused.
static const ServiceRegistration<IKRV_YKYJ_JMXXManager, TKRV_YKYJ_JMXXManager> reductions;
static const ServiceRegistration<IKRV_YKYJ_SYJKBXManager, TKRV_YKYJ_SYJKBXManager> healthInsurance;
static const ServiceRegistration<IKRV_YKYJ_SYYLBXManager, TKRV_YKYJ_SYYLBXManager> pensionInsurance;
