#include "DeclareManager.h"
#include "DeclareTime.h"
#include "DeclaredMonths.h"
#include "QueryFile.h"
#include "ReportParts.h"
#include "Requests.h"
#include "WorkFolder.h"
#include "frame/Ask.h"
#include "frame/Module.h"
#include "frame/services/AuthorityDate.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/IncomeMonth.h"
#include "income/Statements.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/frame/IServiceFactory.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QFile>
#include <QScopeGuard>

// Components of the desktop that share the root's values encipher what they send meanwhile.
class ForcedCipher {
public:
    ForcedCipher() { Values()->Add(Name, QStringLiteral("1")); }
    ~ForcedCipher() { Values()->Delete(Values()->IndexOf(Name)); }
    Q_DISABLE_COPY_MOVE(ForcedCipher)

private:
    static ISharedValues *Values() { return GetServiceFactory()->SharedValues(); }
    static inline const QString Name = QStringLiteral("Force_Crypt");
};

void TDeclareManager::RequireRecord(const IKRV_DeclareInfo *record, const QString &message) const
{
    if (!record || record->KJYWRID() == 0)
        throw Refusal(ecMessage, message);
}

// A view may have been left open over a switch of the company.
void TDeclareManager::RequireOwn(const IKRV_DeclareInfo *record, const QString &message) const
{
    if (!record || record->KJYWRID() != IncomeMonth::Current().company)
        throw Refusal(ecMessage, message);
}

void TDeclareManager::RequireMonth(const IKRV_DeclareInfo &record) const
{
    if (!FirstDeclaredMonth.HoldsIn(record.SDYF()))
        throw Refusal(ecMessage, QStringLiteral("系统当前不支持2019年8月及之前属期的申报表操作。"));
}

void TDeclareManager::RequireAction(const IKRV_DeclareInfo &record, TDeclareAction action, const QString &message) const
{
    const TDeclareActions allowed = record.GetDeclareActions();
    if (allowed.testFlag(action))
        return;
    LogMessage(QStringLiteral("申报记录：唯一识别号【%1】、申报标志【%2】、申报反馈标志【%3】、扣款反馈标志【%4】、"
                              "作废标志【%5】不可执行【%6】操作，当前可操作【%7】")
                   .arg(record.WYSBH())
                   .arg(record.SBBZ())
                   .arg(record.SBFKBZ())
                   .arg(record.KKFKBZ())
                   .arg(record.ZFBZ())
                   .arg(ActionNames(action), ActionNames(allowed)));
    throw Refusal(ecMessage, message);
}

// Another window may have sent, reset or replaced the record since this one was shown, or taken it back.
void TDeclareManager::RequireNewest(const IKRV_DeclareInfo &record, const QString &message) const
{
    const Ref<IKRV_DeclareInfo> stored = Newest(record.SDYF());
    if (stored && (stored->SBCS() != record.SBCS() || (stored->SBBZ() == dsSent) != (record.SBBZ() == dsSent)))
        throw Refusal(ecMessage, message);
}

void TDeclareManager::RequireReportedPersons(const IKRV_DeclareInfo &record) const
{
    QSet<QString> unreported; // mostly nobody
    const INsrItems &persons = *GetTaxNsrManager()->GetAllNsrItems();
    for (int index = 0; index < persons.GetCount(); ++index) {
        if (const INsrItem &person = *persons.GetNsrItem(index); person.ZRRDZDAH().isEmpty())
            unreported.insert(person.NSRID());
    }
    for (const QString &table : unreported.isEmpty() ? QStringList() : m_kind.rowTables) {
        MonthRows rows(table, QStringLiteral("NSRID"), {record.KJYWRID(), record.SDYF()});
        while (const Ref<IDBQuery> page = rows.NextPage()) {
            for (IDBRecord *const row = page->Record(); !page->Eof(); page->Next()) {
                rows.Passed(row->Value(0)->AsInteger());
                if (unreported.contains(row->Value(1)->AsText())) {
                    throw Refusal(
                        ecMessage,
                        QStringLiteral("存在人员信息采集后，从未报送成功过的人员，请从【人员信息采集】菜单进行"
                                       "【报送】，稍后再点一次取回结果。"));
                }
            }
        }
    }
}

static const QString CannotDeclare = QStringLiteral("当前申报记录不可执行申报操作。");

// From here on the month counts as sent, until the tax authority or a certain failure says otherwise.
void TDeclareManager::Lock(IKRV_DeclareInfo &record)
{
    const Ref<IKRV_DeclareInfo> copy = Copy(record);
    if (record.SBLX() == dtNormal) {
        const ISystemBusinessInfo *const periods = GlobalSystemBusinessInfo();
        const int flag = periods->GetServerCloudFlag();
        if (flag == -1)
            throw Refusal(periods->GetErrorInfo());
        copy->SetSYBZ(flag);
        copy->SetQDSY(1);
    }
    copy->SetSBBZ(dsSent);
    copy->SetSBSJ(AuthorityTime()); // by which months are in order
    copy->SetSBFKBZ(fsInProgress);
    copy->SetSBFKXX({}); // what was refused before is no answer to this one
    copy->SetRowsHere(rhDeclared);
    copy->SetYBLSH(GetBaseFuncs()->NewGUIDStr());

    Keep(record, *copy, [&] { RequireNewest(record, CannotDeclare); });
}

// Nothing was sent. The number of an earlier submission stays, since that one may still arrive.
void TDeclareManager::Unlock(IKRV_DeclareInfo &record, const QString &former)
{
    Guarded((m_kind.manager + ".UnLockSBB").constData(), nullptr, false, [&] {
        const Ref<IKRV_DeclareInfo> copy = Copy(record);
        copy->SetSBFKBZ(fsNone);
        copy->SetSBBZ(dsOpen);
        copy->SetSBSJ(QDateTime(PropertyText::ClearedDate, QTime(0, 0)));
        copy->SetYBLSH(former);
        Keep(record, *copy);
        return true;
    });
}

// An earlier submission that was given up for lost may have arrived late; then the tax authority refuses every
// further one, and only the earlier number finds out. True when that one is accepted or still worked on.
bool TDeclareManager::FindFormer(IKRV_DeclareInfo &record, const QString &number)
{
    if (number.isEmpty())
        return false;
    record.SetYBLSH(number);
    return Guarded((m_kind.manager + ".FindFormer").constData(), nullptr, false, [&] {
        const QString company = GetGlobalVars()->GetKjywrInfo()->DJXH();
        ReadFeedback(record, Post("ND003", {{"djxh", company}, {"yblsh", number}}));
        return record.SBBZ() == dsSent;
    });
}

static void SendReport(const IKRV_DeclareInfo &record, const QString &archive, const QString &businessKind)
{
    QFile file(archive);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(file.errorString());
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    // The record that follows a voided amendment still names what that one had corrected.
    const QString corrected = record.SBLX() == dtAmendment ? record.YSBLSH() : QString();
    Post("ND002",
         {{"yblsh", record.YBLSH()},
          {"djxh", company->DJXH()},
          {"nsrsbh", company->KJYWRBM()},
          {"sblx", QString::number(record.SBLX())},
          {"ysblsh", corrected},
          {"bmbh", DeclaringDepartment(record.GetBBLB(), record.SDYF())},
          {"ywbw", QString::fromLatin1(file.readAll().toBase64())},
          {"skssqq", GetBaseFuncs()->PeriodFirstDay(record.SDYF()).toString(Qt::ISODate)},
          {"skssqz", GetBaseFuncs()->PeriodLastDay(record.SDYF()).toString(Qt::ISODate)},
          {"swjgDm", company->ZGSWJG()},
          {"ywlxDm", businessKind}});
}

ResultCode TDeclareManager::Declare(IKRV_DeclareInfo *record, IProgressView *view)
{
    return Run("Declare", -1, [&] {
        m_error->Clear();
        RequireOwn(record, QStringLiteral("参数异常。"));
        const ForcedCipher cipher;
        RequireMonth(*record);
        RequireAction(*record, daDeclare, CannotDeclare);
        RequireReportedPersons(*record);
        RequireUnamended(*record);

        Progress progress(view, QStringLiteral("正在生成申报信息，请稍候..."));
        const QString former = record->YBLSH();
        const QString changed = former.isEmpty() ? QString() : ChangedSinceSent(*record);
        const WorkFolder folder;
        // What was sent then is told by its copy, in whose place that of the new report comes.
        const QString sent = GetQueryFileName(*record), kept = folder.Path() + QStringLiteral("former.dat");
        if (!former.isEmpty())
            CopyQueryFile(sent, kept);
        Lock(*record);
        auto unlock = qScopeGuard([&] {
            CopyQueryFile(kept, sent);
            Unlock(*record, former);
        });
        progress.MoveTo(10);
        const QString archive = PackReport(*record, folder.Path());

        progress.MoveTo(70);
        if (view)
            view->SetPrompt(QStringLiteral("正在发送申报信息，请稍候..."));
        try {
            SendReport(*record, archive, m_kind.businessKind);
        } catch (const RequestFailure &failure) {
            unlock.dismiss();
            if (failure.mayHaveArrived) {
                throw Refusal(failure.code,
                              failure.Message()
                                  + QStringLiteral("\r\n申报信息可能已送达税务局，请稍后点击【获取反馈】查询结果。"));
            }
            CopyQueryFile(kept, sent);
            if (!failure.isLoginExpired && FindFormer(*record, former)) {
                if (changed.isEmpty())
                    throw;
                NoteChanged(*record);
                throw Refusal(failure.code, failure.Message() + QStringLiteral("\r\n") + changed);
            }
            Unlock(*record, former);
            const QString news = failure.isLoginExpired ? QString() : FindOut(*record);
            if (news.isEmpty())
                throw;
            throw Refusal(ecMessage, failure.Message() + QStringLiteral("\r\n") + news);
        }
        unlock.dismiss();
        WriteLog(*record, "发送申报信息");
        return 0;
    });
}

void TDeclareManager::WriteLog(const IKRV_DeclareInfo &record, const char *what) const
{
    GetGlobalVars()->WriteDKDJLog(
        QStringLiteral("所得月份[%1]报表类别[%2]：%3。").arg(record.SDYF(), m_kind.name, QString::fromUtf8(what)));
}
