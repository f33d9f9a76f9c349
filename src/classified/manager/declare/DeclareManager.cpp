/*
 * Sets up the declaration of general classified income: which tables it covers and which report
 * files it consists of. The constructor hands the fixed codes and table names to TDeclareManager,
 * which does the general work. A full report is the income report followed by the schedules for
 * reductions, donations and share transfers; the main report is the income report alone.
 */
#include "DeclareManager.h"

#include "IncomeReport.h"
#include "frame/services/ClassifiedIncome.h"
#include "income/declare/ScheduleReports.h"

namespace {

template <class Manager>
Manager *Require(Manager *manager)
{
    // Stops with an error here instead of passing a null manager on to the schedule writers.
    if (!manager)
        throw Error(QStringLiteral("A schedule manager is missing"));
    return manager;
}

class TKRV_FLSD_DeclareManager final : public TDeclareManager {
public:
    // The amended tables take in reductions and share transfers besides the income rows, and
    // donations are named by their own field.
    TKRV_FLSD_DeclareManager()
        : TDeclareManager({
            .manager = "TKRV_FLSD_DeclareManager",
            .name = QStringLiteral("一般分类所得代扣代缴"),
            .reportKind = QStringLiteral("SB0702"),
            .businessKind = QStringLiteral("A061005018"),
            .stateFileKind = QStringLiteral("2"),
            .table = QStringLiteral("KRV_FLSD_SBZB"),
            .rowTables = {QStringLiteral("KRV_FLSD_MXB")},
            .amendedTables = {QStringLiteral("KRV_FLSD_JMMXB"), QStringLiteral("KRV_FLSD_MXB"),
                              QStringLiteral("KRV_FLSD_GQZRFB"), QStringLiteral("KRV_FLSD_GQZR_MXB")},
            .amendedDonations = dkClassified,
        })
    { }

protected:
    DeclareReport WriteReport(const IKRV_DeclareInfo &record, const QString &folder) override
    {
        // Done first: when a row can't be declared this raises Refusal, and no schedule is
        // written. It also supplies the totals, to which the schedules just add files.
        DeclareReport report = WriteIncomeReport(record, folder);
        // The list is built before the loop begins, so the three schedules are written in this
        // order before the first name is appended.
        for (const QString &file : {WriteReductions(Require(KRV_FLSD_JMXXManager()), record.SDYF(), folder),
                                    WriteDonations(dkClassified, record.SDYF(), folder),
                                    WriteShareTransfers(Require(FLSD_GQZRFB_Manager()), record.SDYF(), folder)}) {
            // An empty name means that the schedule had nothing to report.
            if (!file.isEmpty())
                report.files.append(file);
        }
        return report;
    }
    DeclareReport WriteMainReport(const IKRV_DeclareInfo &record, const QString &folder) override
    {
        return WriteIncomeReport(record, folder);
    }
    IKRV_CategoryManager *Categories() const override { return CategoryManager(); }
};

} // namespace

Ref<IKRV_DeclareManager> NewDeclareManager()
{
    return MakeRef<TKRV_FLSD_DeclareManager>();
}
