/*
 * Describes the monthly declaration of non-residents' withheld tax to the shared TDeclareManager:
 * which tables hold it, which belong to an amendment and how its files are written. WriteReport
 * adds the schedules to the income report, while WriteMainReport stops at the income. Changes to
 * equity incentives are carried into later months through FollowAmendedIncentives, which other
 * code can call with its own starting point.
 */
#include "DeclareManager.h"

#include "IncomeReport.h"
#include "frame/services/NonResidents.h"
#include "income/declare/ScheduleReports.h"
#include "income/declare/YearSums.h"

namespace {

const QString Declarations = QStringLiteral("KRV_FJM_SBZB");

class TFJMDeclareManager final : public TDeclareManager {
public:
    // The two income tables stand in both lists; the second list adds the schedules' tables, so a
    // new schedule table belongs there and not among the row tables.
    TFJMDeclareManager()
        : TDeclareManager({
            .manager = "TFJMDeclareManager",
            .name = QStringLiteral("综合所得非居民代扣代缴"),
            .reportKind = QStringLiteral("SB0703"),
            .businessKind = QStringLiteral("A061005020"),
            .stateFileKind = QStringLiteral("3"),
            .table = Declarations,
            .rowTables = {QStringLiteral("KRV_FJM_LDSDB"), QStringLiteral("KRV_FJM_FLDSDB")},
            .amendedTables = {QStringLiteral("KRV_FJM_LDSDB"), QStringLiteral("KRV_FJM_FLDSDB"),
                              QStringLiteral("KRV_FJM_JMMXB"), QStringLiteral("KRV_FJM_SSXDSXB"),
                              QStringLiteral("KRV_FJM_GQZRFB"), QStringLiteral("KRV_FJM_GQZR_MXB")},
            .amendedDonations = dkNonResident,
        })
    { }

protected:
    DeclareReport WriteReport(const IKRV_DeclareInfo &record, const QString &folder) override
    {
        DeclareReport report = WriteFJMReport(record, folder);
        const QString &month = record.SDYF();
        // A braced list is evaluated from left to right, so the schedules are written in this
        // order and follow the income file. An empty name means that a schedule had nothing to
        // write, as WriteTreaties returns without items.
        for (const QString &file :
             {WriteReductions(KRV_FJM_JMXXManager(), month, folder), WriteTreaties(month, folder),
              WriteShareTransfers(FJM_GQZRFB_Manager(), month, folder), WriteDonations(dkNonResident, month, folder)}) {
            if (!file.isEmpty())
                report.files.append(file);
        }
        return report;
    }
    DeclareReport WriteMainReport(const IKRV_DeclareInfo &record, const QString &folder) override
    {
        return WriteFJMReport(record, folder);
    }
    QStringList FollowYear(const IKRV_DeclareInfo &record) override
    {
        return FollowAmendedIncentives(record, Following::Begins);
    }
    IKRV_CategoryManager *Categories() const override { return KRV_FJM_CategoryManager(); }
};

} // namespace

Ref<IKRV_DeclareManager> NewFJMDeclareManager()
{
    return MakeRef<TFJMDeclareManager>();
}

QStringList FollowAmendedIncentives(const IKRV_DeclareInfo &record, Following month)
{
    // Each entry pairs a column with an expression over a row. LJXQSR, the income before a month,
    // takes SRE+LJXQSR: 1000 in the month and 5000 before it make 6000. The two entries marked
    // true are those whose expression differs from the column itself.
    return FollowAmendedMonths(*KRV_FJM_TaxItemManagerGPQQXQSR(), record, Declarations,
                               {{"LJXQSR", "SRE+LJXQSR", true},
                                {"YKJSE", "YKJSE+YBTSE", true},
                                {"MSSD", "MSSD"},
                                {"QT", "QT"},
                                {"ZYKCDJZE", "ZYKCDJZE"},
                                {"JMSE", "JMSE"}},
                               month);
}
