#include "EarlierSums.h"
#include "WageRequests.h"
#include "frame/ErrorInfo.h"
#include "frame/Module.h"
#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "income/Dictionaries.h"
#include "income/Statements.h"
#include "interfaces/globals/IUserConfig.h"

#include <QJsonArray>

namespace {

bool IsJanuary(const QString &month)
{
    return month.endsWith(QLatin1String("01"));
}

// Whose income a row of the tax authority is. Who has got another document since is known by his archive numbers.
class Earners {
public:
    Earners()
    {
        if (!m_persons)
            throw Refusal(ecMessage, QStringLiteral("创建纳税人管理接口失败！"));
    }
    const INsrItem *Find(const QJsonValue &row)
    {
        const INsrItem *const person =
            m_persons->FindNsrByCertificate(row[u"sfzjlxdm"].toString(), row[u"sfzjhm"].toString());
        if (!person && m_archives.isEmpty())
            ReadArchives();
        return person ? person : m_archives.value(row[u"zrrdah"].toString());
    }

private:
    void ReadArchives()
    {
        const INsrItems *const persons = m_persons->GetAllNsrItems();
        for (int index = 0; index < persons->GetCount(); ++index) {
            const INsrItem *const person = persons->GetNsrItem(index);
            const QStringList archives = person->BDDAH().split(u',', Qt::SkipEmptyParts) << person->ZRRDZDAH();
            for (const QString &archive : archives)
                m_archives.insert(archive, person);
        }
        m_archives.remove({}); // of who was never reported
    }

    ITaxNsrManager *const m_persons = GetTaxNsrManager();
    QHash<QString, const INsrItem *> m_archives;
};

class TYKYJPreviousTaxManager final : public TBusinessObject, public IYKYJPreviousTaxManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }

    ResultCode Download(IProgressView *progress) override
    {
        return Run("Download", -1, [&] {
            m_error->Clear();
            const IncomeMonth month = FirstMissing();
            if (IsJanuary(month.month))
                return 0;
            const QJsonObject answer = AskForIncomes(GetBaseFuncs()->PrevPeriod(month.month), progress);
            QStringList hints;
            if (const int unknown = Store(month, answer)) {
                hints += QStringLiteral("往月累计数据中有%1条记录的人员未在人员信息采集中登记，已忽略。").arg(unknown);
            }
            for (const QString &undeclared : Undeclared(month)) {
                hints += QStringLiteral("【%1】的申报表尚未申报成功，累计数据中不包含该月。")
                             .arg(GetBaseFuncs()->FormatPeriod(undeclared, QStringLiteral("yyyy年MM月")));
            }
            if (hints.isEmpty())
                return 0;
            m_error->SetError(ecMessage, hints.join(QStringLiteral("\r\n")));
            return 1;
        });
    }

    bool IsComplete() override
    {
        return Run("IsComplete", false, [&] {
            const IncomeMonth month = FirstMissing();
            if (IsJanuary(month.month))
                return true;
            const std::optional<QString> downloaded = DownloadedSerials(month);
            return downloaded && !HasNewcomers(month) && (!IsOnline() || AreUpToDate(month, downloaded->split(u',')));
        });
    }

    bool IsOnline() override
    {
        return GlobalUserConfig()->ReadValue(Section(), Key(), QStringLiteral("1")) == QLatin1String("1");
    }
    void SetOnline(bool value) override { GlobalUserConfig()->WriteValue(Section(), Key(), QString::number(value)); }

    // By the way in which the month was calculated: the authority's declarations or those stored here.
    int GetPreviousChanged(const QString &, bool &changed, IProgressView *) override
    {
        changed = false;
        return Run("GetPreviousChanged", -1, [&] {
            m_error->Clear();
            const IncomeMonth month = IncomeMonth::Current();
            if (IsJanuary(month.month))
                return 0;
            const Ref<IDBQuery> query =
                Select(QStringLiteral("SELECT JSFS,SQSBLSH FROM KRV_YKYJ_JSB WHERE KJYWRID=? AND SDYF=? AND JSSJ<>''"),
                       {month.company, month.month});
            if (query->Eof())
                return 0;
            const bool wasOnline = query->Record()->Value(0)->AsInteger() == 1;
            const QString serials =
                wasOnline ? AskForSerials(GetBaseFuncs()->PrevPeriod(month.month)) : EarlierSerials(month);
            changed = query->Record()->Value(1)->AsText() != serials;
            return 0;
        });
    }

private:
    template <class Result, class Body>
    Result Run(const char *operation, Result failure, Body &&body)
    {
        return GuardedOrRefused(QByteArrayLiteral("TYKYJPreviousTaxManager.") + operation, m_error.Get(), failure,
                                std::forward<Body>(body));
    }
    static QString Section() { return QStringLiteral("TaxBasis"); }
    static QString Key() { return QString::number(IncomeMonth::Current().company); }

    // The month before which all has to come from the tax authority; January when nothing has.
    IncomeMonth FirstMissing()
    {
        IncomeMonth month = IncomeMonth::Current();
        if (!IsOnline())
            month.month = FirstMonthHere(month);
        return month;
    }

    static int Store(const IncomeMonth &month, const QJsonObject &answer);
    static bool HasNewcomers(const IncomeMonth &month);
    static QStringList Undeclared(const IncomeMonth &month);
    static bool AreUpToDate(const IncomeMonth &month, const QStringList &downloaded);

    Ref<IErrorInfo> m_error = CreateErrorInfo();
};

// Gives the number of rows whose persons aren't in the register. They are kept under the documents, which no NSRID
// looks like.
int TYKYJPreviousTaxManager::Store(const IncomeMonth &month, const QJsonObject &answer)
{
    constexpr const char *members[] = {"ljsre",    "ljfy",       "ljmssr", "ljzxkcHj",
                                       "ljqtkcHj", "ljzykcdjze", "ljjmse", "ljyiyujse"};
    Earners earners;
    int unknown = 0;
    QHash<std::pair<QString, QString>, std::array<Money, std::size(members)>> incomes; // by person and item
    for (const QJsonValue &row : answer[QStringLiteral("mxList")].toArray()) {
        PaintNowAndThen();
        const INsrItem *const person = earners.Find(row);
        unknown += !person;
        const QString key = person ? person->NSRID() : row[u"sfzjlxdm"].toString() + u'/' + row[u"sfzjhm"].toString();
        auto &sums = incomes[{key, StoredItemCode(row[u"sdxmdm"].toString())}];
        for (size_t sum = 0; sum < sums.size(); ++sum)
            sums[sum] += Money::FromDouble(row[QLatin1String(members[sum])].toVariant().toDouble());
    }

    const QString last = GetBaseFuncs()->PrevPeriod(month.month);
    Transaction transaction(GlobalDKDJMechanism());
    Execute(QStringLiteral("DELETE FROM KRV_YKYJ_WQLJB WHERE KJYWRID=? AND SDYF=?"), {month.company, last});
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    for (auto income = incomes.cbegin(); income != incomes.cend(); ++income) {
        PaintNowAndThen();
        const auto &[nsrid, sdxm] = income.key();
        const auto &sums = *income;
        Execute(
            command.Get(),
            QStringLiteral("INSERT INTO KRV_YKYJ_WQLJB(KJYWRID,SDYF,NSRID,SDXM,LJSRE,LJFY,LJMSSR,LJZXKC,LJQTKC,"
                           "LJZYKCDJZE,LJJMSE,YKJSE) VALUES(?,?,?,?,?,?,?,?,?,?,?,?)"),
            {month.company, last, nsrid, sdxm, sums[0], sums[1], sums[2], sums[3], sums[4], sums[5], sums[6], sums[7]});
    }
    Execute(QStringLiteral("INSERT OR IGNORE INTO KRV_YKYJ_JSB(KJYWRID,SDYF) VALUES(?,?)"), {month.company, last});
    Execute(QStringLiteral("UPDATE KRV_YKYJ_JSB SET XZSJ=?,XZSBLSH=? WHERE KJYWRID=? AND SDYF=?"),
            {QDateTime::currentDateTime(), answer[QStringLiteral("sblshList")].toString(), month.company, last});
    Commit(transaction);
    return unknown;
}

// Whether somebody has joined the register whose sums the download left out.
bool TYKYJPreviousTaxManager::HasNewcomers(const IncomeMonth &month)
{
    ITaxNsrManager *const persons = GetTaxNsrManager();
    const Ref<IDBQuery> query = Select(
        QStringLiteral("SELECT DISTINCT NSRID FROM KRV_YKYJ_WQLJB WHERE KJYWRID=? AND SDYF=? AND INSTR(NSRID,'/')>0"),
        {month.company, GetBaseFuncs()->PrevPeriod(month.month)});
    for (IDBValue *const key = query->Record()->Value(0); !query->Eof(); query->Next()) {
        const QString document = key->AsText();
        if (persons && persons->FindNsrByCertificate(document.section(u'/', 0, 0), document.section(u'/', 1)))
            return true;
    }
    return false;
}

// Months of the download that have rows here but no declaration that holds.
QStringList TYKYJPreviousTaxManager::Undeclared(const IncomeMonth &month)
{
    QStringList selects;
    for (const QString &table : TaxItemTables())
        selects += QStringLiteral("SELECT SDYF FROM %1 WHERE KJYWRID=?1 AND SDYF>=?2 AND SDYF<?3").arg(table);
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT DISTINCT SDYF FROM (%1) r WHERE NOT EXISTS (SELECT 1 FROM KRV_YKYJ_SBZB d WHERE "
                              "d.KJYWRID=?1 AND d.SDYF=r.SDYF AND d.SBBZ=2 AND IFNULL(d.ZFBZ,0)<>1 AND d.SBLSH<>'') "
                              "ORDER BY SDYF")
                   .arg(selects.join(QStringLiteral(" UNION "))),
               {month.company, month.month.left(4) + QStringLiteral("01"), month.month});
    QStringList months;
    for (IDBValue *const value = query->Record()->Value(0); !query->Eof(); query->Next())
        months += value->AsText();
    return months;
}

// What was declared here since, or doesn't hold any more, isn't in the download.
bool TYKYJPreviousTaxManager::AreUpToDate(const IncomeMonth &month, const QStringList &downloaded)
{
    const QStringList valid = EarlierSerials(month).split(u',', Qt::SkipEmptyParts);
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT SBLSH FROM KRV_YKYJ_SBZB WHERE KJYWRID=? AND SDYF>=? AND SDYF<? AND SBLSH<>''"),
               {month.company, month.month.left(4) + QStringLiteral("01"), month.month});
    for (IDBValue *const serial = query->Record()->Value(0); !query->Eof(); query->Next()) {
        if (downloaded.contains(serial->AsText()) != valid.contains(serial->AsText()))
            return false;
    }
    return true;
}

} // namespace

static const ServiceRegistration<IYKYJPreviousTaxManager, TYKYJPreviousTaxManager> registration;
