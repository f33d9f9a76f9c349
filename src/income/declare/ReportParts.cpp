#include "ReportParts.h"

#include "DeclaredMonths.h"
#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "income/Dictionaries.h"
#include "income/Refusal.h"
#include "income/Statements.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

static constexpr int PageSize = 1000;

QString ReportHandler()
{
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    IDKDJCompanyManager *const companies = GetDKDJCompanyManager();
    if (companies && IsAccountLogin(companies->LoginKind()))
        return GetIdentityManager()->Name();
    return company->BSRXM().isEmpty() ? QStringLiteral("未实名") : company->BSRXM();
}

void WriteReportHead(TaxML &xml, const IKRV_DeclareInfo &record, bool withDepartment, const char *office)
{
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    const QDate today = QDate::currentDate();
    xml.Open("head");
    xml.Write("sblxDm", record.SBLX());
    xml.Write("kjywrlx", 2);
    xml.Write("kjywrtyshxydm", company->KJYWRBM());
    xml.Write("kjywrmc", company->KJYWRMC());
    xml.Write("kjywrdjxh", company->DJXH());
    xml.Write("skssqq", GetBaseFuncs()->PeriodFirstDay(record.SDYF()));
    xml.Write("skssqz", GetBaseFuncs()->PeriodLastDay(record.SDYF()));
    xml.Write("tbrq1", today);
    if (withDepartment) {
        const QString department = DeclaringDepartment(record.GetBBLB(), record.SDYF());
        const bool isOwn = department == company->BMBH();
        xml.Write("sffbmsb", isOwn && company->FBMSBSFQY() ? "Y" : "N");
        xml.Write("bmbh", department);
        xml.Write("bmmc", isOwn ? company->BMMC() : QString());
    }
    xml.Write("fddbrfzrxm", company->FRDB());
    xml.Write("jbrxm", ReportHandler());
    xml.Write("dljgr", QString());
    xml.Write("dljgjbrxm", QString());
    xml.Write("dljgjbrzyzjhm", QString());
    xml.Write("dlsbrq", today);
    xml.Write((QByteArray(office) + "Dm").constData(), company->ZGSWSKFJ_DM());
    xml.Write((QByteArray(office) + "Mc").constData(), company->ZGSWSKFJ_MC());
    xml.Write("slrDm", "99999999999");
    xml.Write("slrxm", "受理人");
    xml.Write("slrq", today);
    xml.Write("jdxzDm", company->JDXZDM());
    xml.Close("head");
}

Money ShownIncomeOfYear(const QString &sdxm, Money income, Money costs, Money exempt)
{
    if (exempt.IsZero())
        return income;
    return income - exempt - (sdxm == GetSDXMCodeDict()->GetCode0101() ? Money() : costs);
}

QString PersonFault(const INsrItem *person, const QString &nsrid)
{
    return person ? QString() : QStringLiteral("纳税人ID【%1】不存在对应的人员信息。").arg(nsrid);
}

Money ReportedRate(Money percent, const INsrItem &person)
{
    const Money rate = Money::FromDouble(percent.ToDouble() / 100);
    if (rate.IsZero()) {
        LogMessage(QStringLiteral("姓名：%1，证件类型：%2，证件号码：%3人员存在税率为：%4的异常数据。")
                       .arg(person.XM(), person.ZZLX(), person.ZZHM(), percent.ToText()));
        throw Refusal(ecMessage,
                      QStringLiteral("系统检测到您本次申报数据中存在税率非法的异常数据，无法完成申报。"
                                     "请联系主管税务机关处理。"));
    }
    return rate;
}

void WriteTaxedPart(TaxML &xml, const QString &sdxm, Money percent)
{
    if (IsTaxedInPart(sdxm))
        xml.Write("jjbl", Money::FromDouble(percent.ToDouble() / 100).Rounded());
    else
        xml.Write("jjbl", QString());
}

MonthRows::MonthRows(const QString &table, const QString &columns, IncomeMonth month, const QString &joined)
    : m_month(std::move(month))
{
    // The rows of a month lie close together: walking them by number is faster than sorting each page.
    const Ref<IDBQuery> range =
        Select(QStringLiteral("SELECT MIN(ROWID)-1,MAX(ROWID) FROM %1 WHERE KJYWRID=? AND SDYF=?").arg(table),
               {m_month.company, m_month.month}, ecMessage);
    m_before = range->Record()->Value(0)->AsInteger();
    m_last = range->Record()->Value(1)->AsInteger();
    m_sql = QStringLiteral("SELECT r.ROWID AS ROWNUMBER,%1 FROM %2 r %3 WHERE +r.KJYWRID=? AND +r.SDYF=? AND r.ROWID>? "
                           "AND r.ROWID<=? ORDER BY r.ROWID LIMIT ?")
                .arg(columns, table, joined);
}

Ref<IDBQuery> MonthRows::NextPage()
{
    if (m_before >= m_last)
        return nullptr;
    PaintWindows();
    Ref<IDBQuery> page = Select(m_sql, {m_month.company, m_month.month, m_before, m_last, PageSize}, ecMessage);
    if (page->RecordCount() < PageSize)
        m_before = m_last;
    return page;
}
