/*
 * Declares a month's withholding on comprehensive income: it prepares and calculates the tax,
 * checks staff and amendments, and writes the report with its schedules. The manager gives its
 * tables and codes to TDeclareManager and fills in that class's hooks, while the figures
 * themselves come from DeclaredSums and IncomeReport. The checks run inside Run, which turns a
 * Refusal into a failure value, and leave what they find in the shared error info. They clear it
 * after their search and before they write to it, because its message or code is part of the
 * answer. FollowAmendedIncentives stands outside the class and carries amended earlier months into
 * the share incentives.
 */
#include "Checks.h"
#include "DeclaredSums.h"
#include "IncomeReport.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "income/ResultFile.h"
#include "income/Statements.h"
#include "income/declare/ScheduleReports.h"
#include "income/declare/YearSums.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/income/IKRV_ExportMgr.h"
#include "law/TaxLaw.h"
#include "withholding/items/TaxItemGroup.h"
#include "withholding/manager/EarlierSums.h"
#include "withholding/manager/Public.h"

#include <QDir>
#include <QJsonDocument>
#include <QStandardPaths>

namespace {

class TKRV_YKYJ_DeclareManager final : public TDeclareManager, public IKRV_YKYJ_DeclareManager {
public:
    // amendedTables starts from the same item tables as rowTables and adds the summary table and
    // three more. TaxItemTables() builds a new list at each call, so the << here leaves rowTables
    // as it is.
    TKRV_YKYJ_DeclareManager()
        : TDeclareManager({
            .manager = "TKRV_YKYJ_DeclareManager",
            .name = QStringLiteral("综合所得预扣预缴"),
            .reportKind = QStringLiteral("SB0701"),
            .businessKind = QStringLiteral("A061005019"),
            .stateFileKind = QStringLiteral("1"),
            .table = QStringLiteral("KRV_YKYJ_SBZB"),
            .rowTables = TaxItemTables(),
            .amendedTables = TaxItemTables()
                << QStringLiteral("KRV_YKYJ_HZXMB") << QStringLiteral("KRV_YKYJ_JMMXB")
                << QStringLiteral("KRV_YKYJ_SYJKBXMXB") << QStringLiteral("KRV_YKYJ_SYYLBXMXB"),
            .summaryTable = QStringLiteral("KRV_YKYJ_HZXMB"),
            .amendedDonations = dkComprehensive,
        })
    { }

    bool VerifyReport() override;
    ResultCode ExportReport(IKRV_DeclareInfo *record, const QString &fileName) override;
    ResultCode Check(IProgressView *progress, const QString &params) override;

protected:
    DeclareReport WriteReport(const IKRV_DeclareInfo &record, const QString &folder) override;
    // The report alone, without the schedules that WriteReport appends and without its refusal of
    // marked rows.
    DeclareReport WriteMainReport(const IKRV_DeclareInfo &record, const QString &folder) override
    {
        return WriteYKYJReport(record, folder);
    }
    // Begins lets the work go ahead even while the record is being amended, and leaves LJSRE and
    // YKJSE out of the sums.
    QStringList FollowYear(const IKRV_DeclareInfo &record) override
    {
        return FollowAmendedIncentives(record, Following::Begins);
    }
    IKRV_CategoryManager *Categories() const override { return GetYKYJCategoryManager(); }
    void KeepReport(IKRV_DeclareInfo &record) override;
    void PrepareTax(IProgressView *progress) override;
    void CalculateTax(const ReportedRows &declared, IProgressView *progress) override;

private:
    int CheckAmendment();
    int CheckWholeStaff();
};

// True only if the search ran to its end and left no message. Faults of items stay in the error
// info as compact JSON. A failure of the search itself is logged and cleared, so the caller then
// gets false with an empty message and can tell the two cases apart.
bool TKRV_YKYJ_DeclareManager::VerifyReport()
{
    const bool isDone = Run("VerifyReport", false, [&] {
        const Ref<const IKRV_DeclareInfo> record = GetDeclareInfo();
        const QJsonObject faults = FindItemFaults(*record);
        // Cleared after the search, since the result below depends on the message being empty: an
        // old one would count as a fault.
        GetErrorInfo()->Clear();
        if (!faults.isEmpty())
            GetErrorInfo()->SetError(ecMessage,
                                     QString::fromUtf8(QJsonDocument(faults).toJson(QJsonDocument::Compact)));
        return true;
    });
    if (!isDone) { // no item is to blame
        LogMessage(GetErrorInfo()->GetMessage());
        GetErrorInfo()->Clear();
    }
    return isDone && GetErrorInfo()->GetMessage().isEmpty();
}

// The export manager does the work, and its error info is copied here whether it succeeded or not.
// Without an export manager the result is -1 and the error info stays as it was.
ResultCode TKRV_YKYJ_DeclareManager::ExportReport(IKRV_DeclareInfo *record, const QString &fileName)
{
    IKRV_ExportMgr *const exports = GetYKYJCategoryManager()->GetExportMgr();
    const ResultCode result = exports ? exports->ExportDeclaration(record, fileName) : ResultCode(-1);
    if (exports)
        GetErrorInfo()->Assign(exports->GetErrorInfo());
    return result;
}

// Later months were worked out from what is amended now: it is kept as a workbook, unless the user switched that off.
void TKRV_YKYJ_DeclareManager::KeepReport(IKRV_DeclareInfo &record)
{
    const auto setting = [](const char *key, const char *otherwise) {
        return GlobalUserConfig()->ReadValue(QStringLiteral("SysConfig"), QString::fromLatin1(key),
                                             QString::fromLatin1(otherwise));
    };
    // The setting counts as "1" when it is absent, and any other value switches the workbook off.
    // HasLaterDeclared must answer exactly 1; on any other answer nothing is kept.
    if (setting("AmendBackup", "1") != u"1" || HasLaterDeclared(&record) != 1)
        return;
    // An empty path, which is also the default, means the desktop.
    QString folder = setting("AmendBackupPath", "");
    if (folder.isEmpty())
        folder = QStandardPaths::writableLocation(QStandardPaths::DesktopLocation);
    // The time down to the second keeps the workbooks of repeated amendments of one month apart.
    const QString file = QStringLiteral("%1/%2_综合所得申报_%3_更正前_%4.xls")
                             .arg(folder, GlobalKjywrInfo()->KJYWRBM(), record.SDYF(),
                                  QDateTime::currentDateTime().toString(QStringLiteral("yyyyMMddhhmmss")));
    // mkpath is also true for a folder that exists already. If either step fails, the refusal
    // shows the folder with the platform's own separators, so that the user can find it in the
    // settings.
    if (!QDir().mkpath(folder) || ExportReport(&record, file) != 0)
        throw Refusal(ecMessage,
                      QStringLiteral("更正前的申报表无法保存到【%1】，请在【系统设置】的【更正申报备份】中修改。")
                          .arg(QDir::toNativeSeparators(folder)));
}

// The result of FetchEarlierSums is dropped, so it doesn't hold up the preparation. The list of
// confirmed persons is different: in months where DeductionAtOnce holds, a failed fetch ends in a
// Refusal.
void TKRV_YKYJ_DeclareManager::PrepareTax(IProgressView *progress)
{
    (void)FetchEarlierSums(progress);
    if (!TaxLaw::DeductionAtOnce.HoldsIn(GetSDYF()))
        return;
    IYKYJ_KC6WManager *const confirmed = GetYKYJKC6WManager(); // on another computer, maybe
    if (Ref<IKRV_YKYJ_Jcfy6wItems> persons; confirmed->FetchRemoteList(persons, progress) != 0)
        throw Refusal(confirmed->GetErrorInfo());
}

void TKRV_YKYJ_DeclareManager::CalculateTax(const ReportedRows &declared, IProgressView *progress)
{
    const IncomeMonth month = IncomeMonth::Current();
    // The order of the two conditions matters: UseDeclaredSums writes to the stored sums, so it
    // must not run while the manager is offline. isOutdated is then false and nothing is forgotten
    // afterwards. This has to come before Calculate, which should work with the sums put in place
    // here.
    const bool isOutdated = GetYKYJPreviousTaxManager()->IsOnline() && UseDeclaredSums(declared, month);
    IYKYJUnevenTaxManager *const tax = GetYKYJUnevenTaxManager();
    // Results are stored only after a calculation that returned 0. If either step fails, the
    // Refusal leaves before ForgetDeclaredSums is reached.
    if (tax->Calculate({}, {}, progress, {}) != 0 || !tax->StoreResults(progress))
        throw Refusal(tax->GetErrorInfo());
    if (isOutdated)
        ForgetDeclaredSums(month);
}

// Only the value WholeClerk leads to the check of the staff. Any other value, or none, checks the
// amendment.
ResultCode TKRV_YKYJ_DeclareManager::Check(IProgressView *, const QString &params)
{
    const QString check = GetBaseFuncs()->GetValue(params, QStringLiteral("Check"));
    return check == QLatin1String("WholeClerk") ? CheckWholeStaff() : CheckAmendment();
}

// Gives 0 when nothing stands in the way. Forbidden changes are thrown as one Refusal with a line
// for each, and Run turns that into -1.
int TKRV_YKYJ_DeclareManager::CheckAmendment()
{
    return Run("CheckAmendment", -1, [&] {
        GetErrorInfo()->Clear();
        const Ref<IKRV_DeclareInfo> record = GetDeclareInfo();
        // Changes are restricted only in an amendment that has a later declared month, because
        // that month builds on this one. In all other cases the rows aren't compared.
        if (record->SBLX() != dtAmendment || HasLaterDeclared(record.Get()) != 1)
            return 0;
        const QStringList changes = FindForbiddenChanges(*record);
        if (changes.isEmpty())
            return 0;
        throw Refusal(ecMessage, ForbiddenInAmendment + QStringLiteral("\r\n") + changes.join(QStringLiteral("\r\n")));
    });
}

// Below a heading for each kind of finding; a large company makes long lists.
static QString Describe(const StaffFindings &findings)
{
    // The limit holds for each list by itself, while the heading counts the whole list. With 620
    // names the heading says 620, then 500 names follow and a line of dots.
    constexpr int most = 500;
    // The pairs refer to the lists in findings and don't copy them. Errors come first and have no
    // heading, so they are never counted in the text.
    const std::pair<QString, const QStringList &> lists[] = {
        {QString(), findings.errors},
        {QStringLiteral("以下%1条收入与人员信息采集中的任职受雇信息不符，请确认是否申报："), findings.unfit},
        {QStringLiteral("以下%1人离职后仍有收入，请确认是否申报；已重新入职的，请先在【人员信息采集】中填写新的"
                        "【任职受雇从业日期】："),
         findings.left},
        {QStringLiteral("以下%1人已改变任职受雇从业类型，仍有原类型的收入，请确认是否申报："), findings.changed},
        {QStringLiteral("以下%1人在【任职受雇从业日期】之前已有收入，其原任职月份按下列月份计算累计减除费用，请确认："),
         findings.returned},
        {QStringLiteral("以下%1人今年已由其他部门发放工资，各部门分别累计计税，在本部门申报会少扣税款，请确认："),
         findings.moved},
        {QStringLiteral("以下%1名雇员本月没有正常工资薪金收入，请确认是否漏报："), findings.missing},
    };
    QStringList parts;
    for (const auto &[heading, names] : lists) {
        // An empty list adds nothing, neither heading nor names. If all are empty the text is
        // empty too, which CheckWholeStaff takes as nothing found.
        if (!names.isEmpty() && !heading.isEmpty())
            parts += heading.arg(names.size());
        parts += names.first(std::min<qsizetype>(names.size(), most));
        if (names.size() > most)
            parts += QStringLiteral("......");
    }
    return parts.join(QStringLiteral("\r\n"));
}

// Whatever it finds stands in a file.
int TKRV_YKYJ_DeclareManager::CheckWholeStaff()
{
    // The result is -1 for errors, 1 for findings that the user is only asked to confirm, and 0
    // for none. Errors win when there are both, but the report holds all of them.
    const int result = Run("CheckWholeStaff", -1, [&] {
        const Ref<const IKRV_DeclareInfo> record = GetDeclareInfo();
        const StaffFindings findings = CheckStaff(*record);
        GetErrorInfo()->Clear();
        const QString report = Describe(findings);
        if (!report.isEmpty())
            GiveResultFile(report, GetErrorInfo());
        return !findings.errors.isEmpty() ? -1 : report.isEmpty() ? 0 : 1;
    });
    // Here -1 can mean two things: errors were found and already stand in a result file, or the
    // check itself failed and left a plain message. The code ecResultFile tells them apart, and
    // the plain message is now put in a file as well. The value of this second Run is ignored, so
    // the result stays -1.
    if (result == -1 && GetErrorInfo()->GetCode() != ecResultFile)
        Run("CheckWholeStaff", -1, [&] {
            GiveResultFile(GetErrorInfo()->GetMessage(), GetErrorInfo());
            return 0;
        });
    return result;
}

DeclareReport TKRV_YKYJ_DeclareManager::WriteReport(const IKRV_DeclareInfo &record, const QString &folder)
{
    if (HasMarkedRows(record)) // the page's own look may be old
        throw Refusal(ecMessage, QStringLiteral("存在人员的税款未进行计算，不能申报，请重新进入[税款计算]进行计算。"));

    DeclareReport report = WriteYKYJReport(record, folder);
    const QString &month = record.SDYF();
    // The braces build the whole list first, so all four schedules are written before the first
    // name is appended. An empty name stands for a schedule without a file.
    for (const QString &file : {WriteReductions(KRV_YKYJ_JMXXManager(), month, folder),
                                WriteInsurances(KRV_YKYJ_SYJKBXManager(), HealthReport, month, folder),
                                WriteInsurances(KRV_YKYJ_SYYLBXManager(), PensionReport, month, folder),
                                WriteDonations(dkComprehensive, month, folder)}) {
        if (!file.isEmpty())
            report.files.append(file);
    }
    return report;
}

} // namespace

// Works on the rows of item 0109 alone and returns the persons that FollowAmendedMonths reports.
// An open month that is being amended gives an empty list at once.
QStringList FollowAmendedIncentives(const IKRV_DeclareInfo &record, Following month)
{
    if (month == Following::Open && record.IsAmending()) // it has followed when it began
        return {};
    const QString incentives = TaxItemGroups::ShareIncentives.FirstCode();
    std::vector<YearSum> sums{{"MSSD", "MSSD"}, {"QT", "QT"}, {"ZYKCDJZE", "ZYKCDJZE"}, {"JMSE", "JMSE"}};
    // An earlier row's own month is added to its running sum: SRE 100 with LJSRE 300 gives 400 to
    // carry on.
    if (month == Following::Open) // else the tax sums them up
        sums.insert(sums.end(), {{"LJSRE", "SRE+LJSRE", true}, {"YKJSE", "YKJSE+YBTSE", true}});
    const QStringList persons = FollowAmendedMonths(*GetYKYJCategoryManager()->GetTaxItemManager(incentives), record,
                                                    QStringLiteral("KRV_YKYJ_SBZB"), sums, month);
    // The mark goes to the month's rows of the whole item, not just to those of the persons
    // returned. If nobody is returned, no row is marked.
    if (!persons.isEmpty())
        Execute(QStringLiteral("UPDATE KRV_YKYJ_DDJSB SET GXBZ=1 WHERE KJYWRID=? AND SDYF=? AND SDXM=?"),
                {record.KJYWRID(), record.SDYF(), incentives});
    return persons;
}

// The class sits in an unnamed namespace, so other sources get it from here and know it by its
// interface.
Ref<IKRV_YKYJ_DeclareManager> NewYKYJDeclareManager()
{
    return MakeRef<TKRV_YKYJ_DeclareManager>();
}
