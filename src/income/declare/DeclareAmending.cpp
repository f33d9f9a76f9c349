#include "DeclareManager.h"
#include "DeclaredMonths.h"
#include "Requests.h"
#include "YearSums.h"
#include "frame/Ask.h"
#include "frame/LostConnection.h"
#include "frame/MonthText.h"
#include "frame/Painting.h"
#include "frame/Transaction.h"
#include "frame/Waiting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "income/IncomeMonth.h"
#include "income/Statements.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_CategoryManager.h"

ResultCode TDeclareManager::InvalidDeclare(IKRV_DeclareInfo *record, IProgressView *view)
{
    return Run("InvalidDeclare", -1, [&] {
        m_error->Clear();
        RequireOwn(record, QStringLiteral("作废申报参数异常。"));
        RequireAction(*record, daCancel, QStringLiteral("当前申报记录不可执行作废操作。"));
        RequireMonth(*record);

        Progress progress(view, QStringLiteral("正在作废申报记录，请稍候..."));
        progress.MoveTo(50);
        const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
        // Open from here on, until the tax authority or a certain failure says otherwise.
        const int former = record->ZFBZ();
        SetVoiding(*record, vsInProgress);
        QJsonObject reply;
        try {
            reply = Post("ND005",
                         {{"ywlxDm", m_kind.businessKind},
                          {"bmbh", DeclaringDepartment(m_kind.reportKind, record->SDYF())},
                          {"sblsh", record->SBLSH()},
                          {"skssqq", GetBaseFuncs()->PeriodFirstDay(record->SDYF()).toString(Qt::ISODate)},
                          {"skssqz", GetBaseFuncs()->PeriodLastDay(record->SDYF()).toString(Qt::ISODate)},
                          {"swjgDm", company->ZGSWJG()}});
        } catch (const RequestFailure &failure) {
            if (failure.mayHaveArrived) {
                throw Refusal(failure.code,
                              failure.Message()
                                  + QStringLiteral("\r\n作废申请可能已送达税务局，请稍后点击【获取反馈】查询结果。"));
            }
            SetVoiding(*record, former);
            throw;
        }
        m_error->SetError(ecMessage, ReadVoiding(*record, reply));
        progress.MoveTo(100);
        GetGlobalVars()->WriteDKDJLog(QStringLiteral("ID[%1]税号[%2]登记序号[%3]所得月份[%4]报表类别[%5]：作废申报。")
                                          .arg(record->KJYWRID())
                                          .arg(company->KJYWRBM(), company->DJXH(), record->SDYF(), m_kind.name));
        return 0;
    });
}

void TDeclareManager::SetVoiding(IKRV_DeclareInfo &record, int state)
{
    const Ref<IKRV_DeclareInfo> copy = Copy(record);
    copy->SetZFBZ(state);
    Keep(record, *copy);
}

// What a void leaves here is declared next, and may not be what was.
static QString DescribeRowsLeft(const IKRV_DeclareInfo &record)
{
    return record.RowsHere() == rhDeclared ? QString()
                                           : QStringLiteral("本机的数据与作废的申报不一致，请核对后再发送。\r\n");
}

// Stores what the tax authority has decided; gives the text for the user.
QString TDeclareManager::ReadVoiding(IKRV_DeclareInfo &record, const QJsonObject &reply)
{
    const QJsonObject data = reply[QStringLiteral("data")].toObject();
    const auto member = [&](const char *name) { return GetBaseFuncs()->GetJsonStr(data, QLatin1String(name)); };
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    QString result =
        QStringLiteral("\r\n") + QString(66, QLatin1Char('-')) + QStringLiteral("\r\n作废反馈信息如下：\r\n");
    if (member("djxh").compare(company->DJXH(), Qt::CaseInsensitive) != 0)
        throw Refusal(ecMessage, result + QStringLiteral("作废反馈的企业登记序号与当前企业的登记序号不一致。"));
    if (member("sblsh") != record.SBLSH())
        throw Refusal(ecMessage, result + QStringLiteral("校验出错，反馈和本地申报流水号不匹配。"));

    const bool isVoided = member("zfjg").trimmed().toInt() == 1;
    const QString reason = isVoided ? QStringLiteral("作废成功") : member("errorMessage").trimmed();
    if (isVoided) {
        result += DescribeRowsLeft(record);
        TakeVoid(record);
    } else {
        const Ref<IKRV_DeclareInfo> refused = Copy(record);
        refused->SetZFBZ(vsRefused);
        refused->SetFKSJ(QDateTime::currentDateTime());
        refused->SetSBFKXX(reason);
        Keep(record, *refused);
        if (const QString news = FindOut(record); !news.isEmpty())
            result += news + QStringLiteral("\r\n");
    }
    result += QStringLiteral("所得月份：%1\r\n").arg(MonthText(record.SDYF()));
    return result + QStringLiteral("作废反馈信息：%1\r\n").arg(reason);
}

// The month goes on with a new record, unless it has one already.
void TDeclareManager::TakeVoid(IKRV_DeclareInfo &record)
{
    const Ref<IKRV_DeclareInfo> voided = Copy(record);
    voided->SetZFBZ(vsVoided);
    voided->SetFKSJ(QDateTime::currentDateTime());
    NoteVoided(record);
    const Ref<IKRV_DeclareInfo> newest = Newest(record.SDYF());
    if (!newest || newest->SBCS() <= record.SBCS()) {
        const Ref<IKRV_DeclareInfo> next = Copy(*voided);
        next->SetSBLX(dtNormal);
        next->SetSBBZ(dsNew);
        next->SetSBCS(record.SBCS() + 1);
        next->SetWYSBH(BuildWYSBH(m_kind.reportKind, dtNormal, next->SBCS()));
        next->SetSBFKBZ(fsNone);
        next->SetKKFKBZ(psDue);
        next->SetZFBZ(vsNone);
        next->SetYBLSH({});
        next->SetSBLSH({});
        next->SetSBXH({});
        next->SetSBFKXX(DescribeRowsLeft(record).trimmed());
        next->SetKKFKXX({});
        Keep(record, *next, [&] { Store(*voided); });
    } else {
        Keep(record, *voided);
    }
}

// Does something with the record's rows of a table, which lie close together, in portions between which the windows
// paint. The statement has a place for the condition.
static void WalkRows(const QString &table, const IKRV_DeclareInfo &record, const QString &condition,
                     const QString &statement)
{
    constexpr qint64 portion = 2000;
    const Ref<IDBQuery> range =
        Select(QStringLiteral("SELECT MIN(ROWID)-1,MAX(ROWID) FROM %1 WHERE KJYWRID=? AND SDYF=?").arg(table),
               {record.KJYWRID(), record.SDYF()});
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    const QString sql =
        statement.arg(QStringLiteral("+KJYWRID=? AND +SDYF=?%1 AND ROWID>? AND ROWID<=?").arg(condition));
    const qint64 last = range->Record()->Value(1)->AsInteger();
    for (qint64 before = range->Record()->Value(0)->AsInteger(); before < last; before += portion) {
        PaintNowAndThen();
        Execute(command.Get(), sql, {record.KJYWRID(), record.SDYF(), before, before + portion});
    }
}

static void ClearTable(const QString &table, const IKRV_DeclareInfo &record, const QString &condition)
{
    WalkRows(table, record, condition, QStringLiteral("DELETE FROM %1 WHERE ").arg(table) + QStringLiteral("%1"));
}

// The columns are named, since a repair may have added some in another order.
static void CopyTable(const QString &table, const IKRV_DeclareInfo &record, const QString &condition, bool restore)
{
    const QString backup = table + QStringLiteral("BG");
    const QString &source = restore ? backup : table;
    const QString &target = restore ? table : backup;
    const Ref<IDBQuery> query = Select(QStringLiteral("SELECT * FROM %1 WHERE 0").arg(table), {});
    QStringList columns;
    for (int index = 0; index < query->FieldCount(); ++index)
        columns.append(query->Fields()->At(index)->Name());
    const QString list = columns.join(QLatin1Char(','));
    ClearTable(target, record, condition);
    WalkRows(source, record, condition,
             QStringLiteral("INSERT INTO %1(%2) SELECT %2 FROM %3 WHERE ").arg(target, list, source)
                 + QStringLiteral("%1 ORDER BY ROWID"));
}

void TDeclareManager::RowsRestored()
{
    if (IKRV_CategoryManager *const categories = Categories())
        (void)categories->ReSet();
}

// Views keep the current record, so it has to outlive the reset.
void TDeclareManager::ForgetRows()
{
    const Ref<IKRV_DeclareInfo> current = m_current;
    RowsRestored();
    m_current = current;
}

static const QString DonationTable = QStringLiteral("KRV_FLSD_JZMXB"); // that all declarations share

static QString DonationsOf(int kind)
{
    return QStringLiteral(" AND MKLX=%1").arg(kind);
}

void TDeclareManager::RemoveRows(const IKRV_DeclareInfo &record) const
{
    for (const QString &table : m_kind.amendedTables)
        ClearTable(table, record, {});
    if (m_kind.amendedDonations != 0)
        ClearTable(DonationTable, record, DonationsOf(m_kind.amendedDonations));
}

void TDeclareManager::RemoveRecord(const IKRV_DeclareInfo &record) const
{
    Execute(QStringLiteral("DELETE FROM %1 WHERE KJYWRID=? AND SDYF=? AND SBCS=?").arg(m_kind.table),
            {record.KJYWRID(), record.SDYF(), record.SBCS()});
}

void TDeclareManager::CopyRows(const IKRV_DeclareInfo &record, bool restore) const
{
    for (const QString &table : m_kind.amendedTables)
        CopyTable(table, record, {}, restore);
    if (m_kind.amendedDonations != 0)
        CopyTable(DonationTable, record, DonationsOf(m_kind.amendedDonations), restore);
}

Ref<IKRV_DeclareInfo> TDeclareManager::NewAmendment(const IKRV_DeclareInfo &declared)
{
    Ref<IKRV_DeclareInfo> amendment = NewDeclareInfo();
    amendment->SetSBLX(dtAmendment);
    amendment->SetSBCS(declared.SBCS() + 1);
    amendment->SetWYSBH(BuildWYSBH(m_kind.reportKind, dtAmendment, amendment->SBCS()));
    amendment->SetSDYF(declared.SDYF());
    amendment->SetSBRS(declared.SBRS());
    amendment->SetSBRC(declared.SBRC());
    amendment->SetSRE(declared.SRE());
    amendment->SetYNSE(declared.YNSE());
    amendment->SetYINGKJSE(declared.YINGKJSE());
    amendment->SetYKJSE(declared.YKJSE());
    amendment->SetYBTSE(declared.YBTSE());
    amendment->SetSBBZ(dsOpen);
    amendment->SetYZPZXH(declared.YZPZXH());
    amendment->SetSYBZ(declared.SYBZ());
    amendment->SetYSBLSH(declared.SBLSH());
    return amendment;
}

void TDeclareManager::TellFollowed(IKRV_DeclareInfo &record, const QStringList &persons)
{
    if (persons.isEmpty())
        return;
    (void)Summarize(&record, nullptr); // the next change of a row does it as well
    m_error->SetError(ecMessage, DescribeFollowed(persons));
}

ResultCode TDeclareManager::StartAmend(IKRV_DeclareInfo *record, IProgressView *view)
{
    return Run("StartAmend", -1, [&] {
        m_error->Clear();
        RequireOwn(record, QStringLiteral("启动更正参数异常，请联系主管税务机关。"));
        const QString refusal = QStringLiteral("当前申报记录不可执行更正操作。");
        RequireMonth(*record);
        RequireAction(*record, daStartAmend, refusal);

        Progress progress(view, QStringLiteral("正在启动更正，请稍候"));
        RequireHolding(*record);
        if (!MayWait()) // 取消 means the amendment, too
            throw Refusal(ecMessage, GivenUp);
        KeepReport(*record);
        QStringList followed;
        Keep(*record, *NewAmendment(*record), [&] {
            RequireNewest(*record, refusal);
            CopyRows(*record, false);
            followed = FollowYear(*record);
        });
        WriteLog(*record, "启动更正");
        TellFollowed(*record, followed);
        return 0;
    });
}

ResultCode TDeclareManager::RevokeAmend(IKRV_DeclareInfo *record, IProgressView *view)
{
    return Run("RevokeAmend", -1, [&] {
        m_error->Clear();
        RequireOwn(record, QStringLiteral("撤销更正参数异常，请联系主管税务机关。"));
        const QString refusal = QStringLiteral("当前所得月份申报数据不可执行撤销更正操作。");
        RequireAction(*record, daRevokeAmend, refusal);

        Progress progress(view, QStringLiteral("正在撤销更正，请稍候"));
        PaintDuring([&] { // on a connection of its own: to write it all takes a while
            Transaction transaction(GlobalDKDJMechanism());
            RequireNewest(*record, refusal);
            CopyRows(*record, true);
            RemoveRecord(*record);
            Execute(QStringLiteral("UPDATE %1 SET GZQDS=1 WHERE KJYWRID=? AND SDYF=? AND SBCS=? AND SBLX=%2")
                        .arg(m_kind.table)
                        .arg(dtAmendment),
                    {record->KJYWRID(), record->SDYF(), record->SBCS() - 1});
            Commit(transaction);
        });
        record->AssignFrom(Load(record->SDYF()).Get());

        ForgetRows();
        FollowChange(*record);
        WriteLog(*record, "撤销更正");
        return 0;
    });
}
