#include "Reports.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "income/IncomeMonth.h"
#include "income/Statements.h"
#include "income/declare/TaxML.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

namespace {

constexpr int PageSize = 1000;

// The amounts of a row in the order of its elements, and the elements of their totals.
constexpr struct {
    const char *element;
    const char *column;
    const char *total;
} Amounts[] = {
    {"sre", "SRE", "hjSre"},
    {"mssr", "MSSD", "hjMssr"},
    {"ccyz", "CCYZ", "hjCcyz"},
    {"yxkcdsf", "YXKCSF", "hjYxkcdsf"},
    {"tzdk", "TZDK", "hjTzdk"},
    {"qtje", "QT", "hjQtje"},
    {"sqkcxmhj", "SQKCXMHJ", "hjSqkcxmhj"},
    {"jcfy", "JCFY", "hjJcfy"},
    {"zykcdjze", "ZYKCJZE", "hjZykcdjze"},
    {"ynssde", "YNSSDE", "hjYnssde"},
    {"ynse", "YNSE", "hjYnse"},
    {"jmse", "JMSE", "hjJmse"},
    {"yingkjse", "YINGKJSE", "hjYingkjse"},
    {"yikjse", "YKJSE", "hjYikjse"},
    {"ybtse", "YBTSE", "hjYbtse"},
};
constexpr size_t RateAfter = 9;
constexpr size_t TotalOrder[] = {0, 1, 7, 2, 3, 4, 5, 6, 8, 9, 10, 11, 12, 13, 14};

QString Handler(const IKjywrInfo *company)
{
    IDKDJCompanyManager *const companies = GetDKDJCompanyManager();
    if (companies && IsAccountLogin(companies->LoginKind()))
        return GetIdentityManager()->Name();
    return company->BSRXM().isEmpty() ? QStringLiteral("未实名") : company->BSRXM();
}

void WriteHead(TaxML &xml, const IKRV_DeclareInfo &record)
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
    xml.Write("fddbrfzrxm", company->FRDB());
    xml.Write("jbrxm", Handler(company));
    xml.Write("dljgr", QString());
    xml.Write("dljgjbrxm", QString());
    xml.Write("dljgjbrzyzjhm", QString());
    xml.Write("dlsbrq", today);
    xml.Write("slswjgDm", company->ZGSWSKFJ_DM());
    xml.Write("slswjgMc", company->ZGSWSKFJ_MC());
    xml.Write("slrDm", "99999999999");
    xml.Write("slrxm", "受理人");
    xml.Write("slrq", today);
    xml.Write("jdxzDm", company->JDXZDM());
    xml.Close("head");
}

// The rows of a month, page by page, so that they are never in memory all at once.
class MonthRows {
public:
    MonthRows(int company, const QString &month) : m_company(company), m_month(month)
    {
        // The rows of a month lie close together: walking them by number is faster than sorting each page.
        const Ref<IDBQuery> range =
            Select(QStringLiteral("SELECT MIN(ROWID)-1,MAX(ROWID) FROM KRV_FLSD_MXB WHERE KJYWRID=? AND SDYF=?"),
                   {m_company, m_month}, ecMessage);
        m_before = range->Record()->Value(0)->AsInteger();
        m_last = range->Record()->Value(1)->AsInteger();
        QStringList columns{QStringLiteral("ROWID AS ROWNUMBER,NSRID,SDXM,SL,BZ,JJBL")};
        for (const auto &amount : Amounts)
            columns.append(QLatin1String(amount.column));
        m_sql = QStringLiteral("SELECT %1 FROM KRV_FLSD_MXB WHERE +KJYWRID=? AND +SDYF=? AND ROWID>? AND ROWID<=? "
                               "ORDER BY ROWID LIMIT ?")
                    .arg(columns.join(QLatin1Char(',')));
    }

    // Null after the last page.
    Ref<IDBQuery> NextPage()
    {
        if (m_before >= m_last)
            return nullptr;
        Ref<IDBQuery> page = Select(m_sql, {m_company, m_month, m_before, m_last, PageSize}, ecMessage);
        if (page->RecordCount() < PageSize)
            m_before = m_last;
        return page;
    }
    void Passed(qint64 rowNumber) { m_before = std::max(m_before, rowNumber); }

private:
    int m_company;
    QString m_month;
    QString m_sql;
    qint64 m_before = 0;
    qint64 m_last = 0;
};

class IncomeReport {
public:
    IncomeReport(const IKRV_DeclareInfo &record, const QString &folder)
        : m_record(record),
          m_xml(folder, QStringLiteral("A061005018"), "flsddkdjbgbYwbw", "TaxMLBd_A061005018_v1.1.xsd", true),
          m_items(GetSDXMCodeDict()), m_isOpenMonth(record.SDYF() >= GlobalSystemBusinessInfo()->KJYF())
    { }

    DeclareReport Write()
    {
        WriteHead(m_xml, m_record);
        m_xml.Open("body");
        m_xml.Open("flsddkdjbgbMxLb");
        MonthRows rows(m_record.KJYWRID(), m_record.SDYF());
        while (const Ref<IDBQuery> page = rows.NextPage())
            WritePage(page.Get(), rows);
        m_xml.Close("flsddkdjbgbMxLb");
        m_xml.Open("flsddkdjbgbMxHj");
        for (const size_t index : TotalOrder)
            m_xml.Write(Amounts[index].total, m_totals[index].ToText());
        m_xml.Close("flsddkdjbgbMxHj");
        m_xml.Close("body");
        m_xml.Write("bodyAffix", "text");
        const QString file = m_xml.Finish();
        if (!m_faults.isEmpty())
            throw Refusal(ecMessage, m_faults.join(QStringLiteral("\r\n")));
        return {{file}, m_totals[0], m_totals[10], m_totals[12], m_totals[14]};
    }

private:
    void WritePage(IDBQuery *page, MonthRows &rows)
    {
        IDBRecord *const row = page->Record();
        IDBValue *const number = row->Value(0);
        IDBValue *const nsrid = row->Value(1);
        IDBValue *const sdxm = row->Value(2);
        constexpr int firstAmount = 6;
        std::array<IDBValue *, std::size(Amounts)> amounts;
        for (size_t index = 0; index < amounts.size(); ++index)
            amounts[index] = row->Value(firstAmount + static_cast<int>(index));

        for (; !page->Eof(); page->Next()) {
            rows.Passed(number->AsInteger());
            const INsrItem *const person = FindItemPerson(nsrid->AsText());
            const QString item = sdxm->AsText();
            if (const QString fault = FaultOf(person, nsrid->AsText(), item); !fault.isEmpty()) {
                LogMessage(fault);
                m_faults.append(fault);
                continue;
            }
            const Money rate = Money::FromDouble(row->Value(3)->AsMoney().ToDouble() / 100);
            if (rate.IsZero()) {
                LogMessage(QStringLiteral("【%1】税率非法：%2").arg(person->XM(), row->Value(3)->AsText()));
                throw Refusal(ecMessage,
                              QStringLiteral("系统检测到您本次申报数据中存在税率非法的异常数据，无法完成申报。"
                                             "请联系主管税务机关处理。"));
            }

            m_xml.Open("flsddkdjbgbMx");
            m_xml.Write("xh", ++m_rowCount);
            m_xml.Write("sfmxsb", person->IsVirtual() ? "0" : "1");
            m_xml.WritePerson("nsrxm", person->IsVirtual() ? nullptr : person);
            m_xml.Write("sdxmdm", m_items->GetNewCodeByCode(item));
            m_xml.Write("sdxmmc", m_items->GetNameByCode(item));
            for (size_t index = 0; index < amounts.size(); ++index) {
                const Money amount = amounts[index]->AsMoney();
                m_totals[index] += amount;
                m_xml.Write(Amounts[index].element, amount);
                if (index == RateAfter)
                    m_xml.Write("sl1", rate);
            }
            m_xml.Write("bz", row->Value(4)->AsText());
            WriteShare(item, row->Value(5)->AsMoney());
            m_xml.Close("flsddkdjbgbMx");
        }
    }

    QString FaultOf(const INsrItem *person, const QString &nsrid, const QString &item) const
    {
        if (!person)
            return QStringLiteral("纳税人ID【%1】不存在对应的人员信息。").arg(nsrid);
        constexpr int abnormal = 1;
        if (m_isOpenMonth && person->NSRZT() == abnormal) {
            return QStringLiteral("【%1：%2】状态为【非正常】，但存在【%3】收入，请修改。")
                .arg(person->XM(), person->ZZHM(), m_items->GetNameByCode(item));
        }
        return {};
    }

    // Only these items can be taxed on a part of the income.
    void WriteShare(const QString &item, Money percent)
    {
        const bool isShared =
            item == m_items->GetCode0701() || item == m_items->GetCode0702() || item == m_items->GetCode0709();
        if (isShared)
            m_xml.Write("jjbl", Money::FromDouble(percent.ToDouble() / 100).Rounded());
        else
            m_xml.Write("jjbl", QString());
    }

    const IKRV_DeclareInfo &m_record;
    TaxML m_xml;
    const Ref<ISDXMCodeDict> m_items;
    const bool m_isOpenMonth;
    int m_rowCount = 0;
    std::array<Money, std::size(Amounts)> m_totals;
    QStringList m_faults;
};

} // namespace

DeclareReport WriteIncomeReport(const IKRV_DeclareInfo &record, const QString &folder)
{
    return IncomeReport(record, folder).Write();
}
