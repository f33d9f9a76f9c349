#include "Values.h"
#include "frame/ErrorInfo.h"
#include "frame/Module.h"
#include "frame/RowReader.h"
#include "frame/services/AuthorityDate.h"
#include "income/Answers.h"
#include "income/Statements.h"
#include "interfaces/business/ISCJYDecFeedManager.h"

#include <QMap>

namespace {

VALUE_RECORD(TSCJYDeclareInfo, ISCJYDeclareInfo, SCJY_SBZB_VALUES)

class TSCJYDeclareInfos final : public TInvestorList<ISCJYDeclareInfos, ISCJYDeclareInfo> { };

class TSCJYDeclareCondition final : public TBusinessObject, public ISCJYDeclareCondition {
    TELQUIN_VALUE(int, BBLB)
    TELQUIN_VALUE(QString, NSRID)
    TELQUIN_VALUE(QString, SKSSQQ)
    TELQUIN_VALUE(QString, SKSSQZ)
};

Ref<TSCJYDeclareInfos> ReadAll(IDBQuery *query)
{
    const auto infos = MakeRef<TSCJYDeclareInfos>();
    for (const RowReader reader(query, TSCJYDeclareInfo::Table()); !query->Eof(); query->Next()) {
        const auto info = MakeRef<TSCJYDeclareInfo>();
        reader.Read(*info);
        infos->Add(info.Get());
    }
    return infos;
}

class TSCJYDecFeedManager final : public TBusinessObject, public ISCJYDecFeedManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    Ref<ISCJYDeclareCondition> NewCondition() override { return MakeRef<TSCJYDeclareCondition>(); }
    Ref<ISCJYDeclareInfo> NewDeclareInfo() override { return MakeRef<TSCJYDeclareInfo>(); }
    Ref<ISCJYDeclareInfos> NewDeclareInfos() override { return MakeRef<TSCJYDeclareInfos>(); }

    ResultCode QueryDeclareInfos(Ref<ISCJYDeclareInfos> &items, ISCJYDeclareCondition *condition) override
    {
        return Run("TSCJYDecFeedManager.QueryDeclareInfos", m_error.Get(), [&] {
            const Ref<ISCJYDeclareCondition> wanted = condition ? Ref(condition) : NewCondition();
            const Ref<IDBQuery> query = Select(
                QStringLiteral("SELECT * FROM KRV_SCJY_SBZB WHERE KJYWRID=?1 AND (?2=0 OR BBLB=?2) AND (?3='' OR "
                               "NSRID=?3) AND (?4='' OR SKSSQQ=?4) AND (?5='' OR SKSSQZ=?5) ORDER BY SKSSQZ, ROWID"),
                {Company(), wanted->BBLB(), wanted->NSRID(), wanted->SKSSQQ(), wanted->SKSSQZ()});
            items = ReadAll(query.Get());
            return 0;
        });
    }
    ResultCode SaveDeclareInfos(ISCJYDeclareInfos *items) override
    {
        return Run("TSCJYDecFeedManager.SaveDeclareInfos", m_error.Get(), [&] {
            RowWriter writer = Writer();
            AsOne([&] {
                for (int index = 0; items && index < items->GetCount(); ++index)
                    Require(writer.Replace(*items->At<TSCJYDeclareInfo>(index)), writer);
            });
            return 0;
        });
    }
    ResultCode DeleteDeclareInfos(ISCJYDeclareInfos *items) override
    {
        return Run("TSCJYDecFeedManager.DeleteDeclareInfos", m_error.Get(), [&] {
            RowWriter writer = Writer();
            AsOne([&] {
                for (int index = 0; items && index < items->GetCount(); ++index)
                    Require(writer.Remove(*items->At<TSCJYDeclareInfo>(index)), writer);
            });
            return 0;
        });
    }
    bool CanStartCorrection(ISCJYDeclareInfo *record, IProgressView *) override
    {
        m_error->Clear();
        return GuardedOrRefused("TSCJYDecFeedManager.CanStartCorrection", m_error.Get(), false, [&] {
            if (!record)
                return false;
            const QString year = record->SKSSQZ().left(4);
            return !Select(
                        QStringLiteral("SELECT 1 FROM KRV_SCJY_SBZB WHERE KJYWRID=? AND BBLB=? AND NSRID=? AND "
                                       "SKSSQZ>? AND SKSSQZ<=? AND SBZT IN (2,4)"),
                        {Company(), record->BBLB(), record->NSRID(), record->SKSSQZ(), year + QStringLiteral("-12-31")})
                        ->Eof();
        });
    }
    QString GetBBLBName(int code) override
    {
        return code == brAdvance ? QStringLiteral("预缴纳税申报")
            : code == brAnnual   ? QStringLiteral("年度汇算清缴")
                                 : QString();
    }
    QString GetSBLXName(int code) override
    {
        return code == 0 ? QStringLiteral("正常申报") : code == 1 ? QStringLiteral("更正申报") : QString();
    }
    QString GetSBZTName(int code) override
    {
        return code == bsDeclared ? QStringLiteral("申报成功")
            : code == bsSent      ? QStringLiteral("申报待反馈")
                                  : QStringLiteral("待申报");
    }

    ResultCode QueryCompanyStates(Ref<ISCJYDeclareInfos> &items, IProgressView *) override
    {
        return Run("TSCJYDecFeedManager.QueryCompanyStates", m_error.Get(), [&] {
            const QDate today = AuthorityDate();
            const Ref<TSCJYDeclareInfos> all =
                ReadAll(Select(QStringLiteral("SELECT * FROM KRV_SCJY_SBZB WHERE BBLB=1 AND SKSSQZ>=? AND SKSSQZ<?"),
                               {today.addYears(-1).toString(Qt::ISODate), today.toString(Qt::ISODate)})
                            .Get());
            QMap<int, std::vector<ISCJYDeclareInfo *>> byCompany;
            for (int index = 0; index < all->GetCount(); ++index)
                byCompany[all->GetItem(index)->KJYWRID()].push_back(all->GetItem(index));
            items = MakeRef<TSCJYDeclareInfos>();
            for (const std::vector<ISCJYDeclareInfo *> &records : std::as_const(byCompany)) {
                const QString period = LastPeriod(records, today);
                ISCJYDeclareInfo *slowest = nullptr;
                for (ISCJYDeclareInfo *record : records) {
                    if (record->SKSSQZ() == period && (!slowest || record->SBZT() < slowest->SBZT()))
                        slowest = record;
                }
                if (slowest)
                    items->Add(slowest);
            }
            return 0;
        });
    }

private:
    static int Company() { return GlobalKjywrInfo()->KJYWRID(); }
    static RowWriter Writer()
    {
        RowWriter writer(GlobalDKDJMechanism(), QStringLiteral("KRV_SCJY_SBZB"),
                         {"KJYWRID", "BBLB", "NSRID", "SKSSQQ", "SKSSQZ", "SBZT", "SBLX", "SBCS", "SBXH"},
                         TSCJYDeclareInfo::Table(), {"KJYWRID", "BBLB", "NSRID", "SKSSQQ", "SKSSQZ"});
        writer.SetValue(QStringLiteral("KJYWRID"), Company());
        return writer;
    }
    // The end of the last quarter, or of last month for who declares by months.
    static QString LastPeriod(const std::vector<ISCJYDeclareInfo *> &records, const QDate &today)
    {
        const bool isMonthly = std::ranges::any_of(
            records, [](ISCJYDeclareInfo *record) { return record->SKSSQZ().mid(5, 2).toInt() % 3 != 0; });
        const QDate lastMonth = today.addDays(-today.day());
        const QDate quarter = lastMonth.addMonths(-(lastMonth.month() % 3));
        return (isMonthly ? lastMonth : QDate(quarter.year(), quarter.month(), quarter.daysInMonth()))
            .toString(Qt::ISODate);
    }

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

const ServiceRegistration<ISCJYDecFeedManager, TSCJYDecFeedManager> registration;

} // namespace
