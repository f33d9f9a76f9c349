/*
 * Applies a fixed list of one-time corrections to the local database, in table order, each time
 * RepairData is called. RunOnce looks up a repair's mark, opens a transaction, runs the body, sets
 * the mark and commits. A body that returns false stays unmarked and is tried again later; an
 * Error from Execute or Select leaves RunOnce before the mark is set. Several repairs work on the
 * persons that MovePersons copies, so the order of the table counts.
 */
#include "Repairs.h"

#include "frame/FormatSQL.h"
#include "frame/Guarded.h"
#include "frame/Transaction.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfos.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/IUserDBConfig.h"

#include <QDateTime>
#include <QDir>

namespace {

constexpr int AllCompanies = -1;
const QString Done = QStringLiteral("1");

// Raises with the database's reason.
void Execute(const QString &sql, std::initializer_list<DBValue> values = {})
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    if (!command->Execute(sql, values))
        throw Error(command->LastError());
}

Ref<IDBQuery> Select(const QString &sql, std::initializer_list<DBValue> values = {})
{
    const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    if (!query->Open(sql, values))
        throw Error(query->LastError());
    return query;
}

QString IdentityCard()
{
    return GetZZLXCodeDict()->GetCode201();
}

// An old date as it is stored now; the empty date of the platform is none.
QString Date(const QByteArray &column)
{
    // Comparing as text is enough for yyyy-MM-dd: '2019-05-06 00:00:00' is cut to '2019-05-06',
    // while '1899-12-30' lies below the range and gives ''. NULL ends in the ELSE too, so the
    // result is never NULL.
    return QStringLiteral("CASE WHEN substr(%1,1,10) BETWEEN '1900-01-01' AND '9999-12-31' THEN substr(%1,1,10)"
                          " ELSE '' END")
        .arg(QLatin1String(column));
}

// Those that are there already stay as they are.
void MovePersons()
{
    const QString types = GetZZLXCodeDict()->GetCodeList() + GetZZLXCodeDict()->GetPersonCodeList();
    // The left join keeps persons without a '999999' row; their B columns are NULL, hence the
    // ifnull around NSRZT below. Both placeholders stand in this tail and are bound in its order:
    // the list of types, then the identity card.
    const QString old = QStringLiteral("FROM NSRJCXXZB A LEFT JOIN NSRJCXXBDB B ON B.KJYWRID=A.KJYWRID AND"
                                       " B.NSRID=A.NSRID AND B.BDYF='999999' WHERE instr(?, char(10) || A.ZZLX ||"
                                       " char(10)) > 0 AND NOT (A.ZZLX=? AND length(A.ZZHM)=15)");
    // Line feeds at both ends and around the searched code make instr match whole entries: 20 is
    // not found in a list that holds only 201.
    const QString supported = u'\n' + QString(types).remove(u'\r') + u'\n';
    Execute(QStringLiteral(
                "INSERT OR IGNORE INTO KRV_NSRJCXXZB(KJYWRID, NSRID, ZZLX, ZZHM, NSRSBH, GH, XM, GJ, XB, CSNY,"
                " JCJZD_SHENG, JCJZD_SHI, JCJZD_QX, JCJZD_JD, JCJZD_XXDZ,"
                " HJSZD_SHENG, HJSZD_SHI, HJSZD_QX, HJSZD_JD, HJSZD_XXDZ,"
                " LXDZ_SHENG, LXDZ_SHI, LXDZ_QX, LXDZ_JD, LXDZ_XXDZ, LXDH, DZYX, ZW, XL, SJLY, GRTZE, GRTZBL, GXSJ,"
                " KHYH, YHZH, SFBMD, RZSGLX, RZSGRQ, LZRQ, ZRRDJXH, ZRRDZDAH, SBZT, RZZT, NSRZT, FKXX, BDDAH,"
                " SFCJ, SFGL, SFLS, CJZH, LSZH, BZ)"
                " SELECT A.KJYWRID, A.NSRID, A.ZZLX, A.ZZHM, A.NSRSBH, A.GH, A.XM, A.GJ, A.XB, %1,"
                " A.LXDZ_SHENG, A.LXDZ_SHI, A.LXDZ_QX, A.LXDZ_JD, A.LXDZ,"
                " A.HJSZD_SHENG, A.HJSZD_SHI, A.HJSZD_QX, A.HJSZD_JD, A.HJSZD_XXDZ,"
                " A.NEWLXDZ_SHENG, A.NEWLXDZ_SHI, A.NEWLXDZ_QX, A.NEWLXDZ_JD, A.NEWLXDZ_XXDZ,"
                " A.LXDH, A.DZYX, A.ZW, A.XL, A.SJLY, A.GRGBZE, A.GRTZBL, %2,"
                " A.KHYH, A.YHZH, A.SFBMD, B.SFGY, %3, %4, A.ZZRDJXH, A.ZZRDZDAH,"
                " CASE A.SBZT WHEN 1 THEN 0 ELSE A.SBZT END, A.RZZT, ifnull(B.NSRZT,0), A.FKXX, A.BDDAH,"
                " A.SFCJ, A.SFGL, A.SFLS, A.CJZH, A.LSZH, A.NSRBZ %5")
                .arg(Date("A.CSNY"), Date("A.GXSJ"), Date("A.RZSGRQ"), Date("A.LZRQ"), old),
            {supported, IdentityCard()});
    // Has to follow the first insert, because the join admits only persons who are in the new
    // table; holders of the identity card get no row here.
    Execute(
        QStringLiteral("INSERT OR IGNORE INTO KRV_NSRJCXXFB(KJYWRID, NSRID, WJR_XM, WJR_QTZZLX, WJR_QTZZHM, WJR_CSGJ,"
                       " WJR_SCRJSJ, WJR_YJLJSJ, WJR_SSSY)"
                       " SELECT F.KJYWRID, F.NSRID, F.XMZW, CASE WHEN ifnull(F.QTZZHM,'')='' THEN '' ELSE F.QTZZLX END,"
                       " F.QTZZHM, F.CSD, %1, %2, F.SSSY FROM NSRJCXXFB F JOIN KRV_NSRJCXXZB P"
                       " ON P.KJYWRID=F.KJYWRID AND P.NSRID=F.NSRID WHERE P.ZZLX<>?")
            .arg(Date("F.SCRJSJ"), Date("F.YJLJSJ")),
        {IdentityCard()});
}

// Old numbers of 15 digits, and documents that nobody may show any more: these persons have to be entered anew.
bool TellWhoStayedBehind()
{
    constexpr int shown = 20;
    // Name and key must equal those of the MovePersons entry in Repairs. Before that repair is
    // done, persons still to be moved would be reported as left behind.
    if (GlobalUserDBConfig()->GetConfigParam(AllCompanies, QStringLiteral("NsrDataTransfer"), {},
                                             QStringLiteral("Transferred"))
        != Done)
        return false;
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT A.XM, A.ZZHM FROM NSRJCXXZB A WHERE NOT EXISTS (SELECT 1 FROM KRV_NSRJCXXZB P"
                              " WHERE P.KJYWRID=A.KJYWRID AND P.NSRID=A.NSRID) ORDER BY A.KJYWRID, A.ROWID"));
    const int count = query->RecordCount();
    QStringList persons;
    // The names stop at 20 while count covers everyone: with 23 persons the message says 23, lists
    // 20 and adds 等.
    for (; !query->Eof() && persons.size() < shown; query->Next())
        persons
            << QStringLiteral("%1（%2）").arg(query->Record()->Value(0)->AsText(), query->Record()->Value(1)->AsText());
    if (count == 0)
        return true;
    const QString text = QStringLiteral("有%1位人员的证件已不再使用，未能转入人员信息采集，请重新采集：%2%3。")
                             .arg(count)
                             .arg(persons.join(u'、'), count > shown ? QStringLiteral("等") : QString());
    GlobalUIService()->ShowInfo(text);
    return true;
}

// A day that is missing now, or that there can't be, is taken from the old register.
void RepairPersonDates()
{
    // Used twice, as the source of the old date and as the test that an old record exists. Without
    // that test, persons known only to the new table would get NULL for a missing date.
    const QString old = QStringLiteral(" FROM NSRJCXXZB A WHERE A.KJYWRID=KRV_NSRJCXXZB.KJYWRID AND"
                                       " A.NSRID=KRV_NSRJCXXZB.NSRID");
    QStringList dates;
    // nullif turns an unusable date into NULL and coalesce then takes the old one: '0001-01-01'
    // becomes the old day, or '' if that is out of range too. A usable date stays, cut to ten
    // characters.
    for (const char *column : {"CSNY", "RZSGRQ", "LZRQ"})
        dates << QStringLiteral("%1=coalesce(nullif(%2,''),(SELECT %3%4))")
                     .arg(QLatin1String(column), Date(column), Date("A." + QByteArray(column)), old);
    Execute(QStringLiteral("UPDATE KRV_NSRJCXXZB SET %1 WHERE EXISTS (SELECT 1%2)").arg(dates.join(u','), old));
}

// The spouses of the first year's deductions, each from the record that was changed last.
void TakeSpousesAsFamily()
{
    QStringList parts;
    for (const char *table : {"KRV_ZXFJKC_ZNJYZB", "KRV_ZXFJKC_ZFDKZCZB", "KRV_ZXFJKC_ZFZJZCZB"})
        parts << QStringLiteral("SELECT KJYWRID, NSRID, GXSJ, POXM, POZZLX, POZZHM FROM %1 WHERE BSND='2019' AND"
                                " instr(POZZHM,'*')<=0 AND HASPO=1 AND POZZLX<>0 AND POZZHM<>''")
                     .arg(QLatin1String(table));
    // SQLite takes the bare columns of a group from the row that holds max(GXSJ), so name,
    // document type and number come from one record. CYID is random: a second run would give the
    // same spouses new ids, so the mark set by RunOnce matters here.
    Execute(QStringLiteral(
                "INSERT INTO KRV_ZXFJKC_JTCYB(KJYWRID, NSRID, BSND, CYID, CYGX, XM, ZZLX, ZZHM, GJDQ, CSNY, RZZT,"
                " CYXH) SELECT KJYWRID, NSRID, '2019', upper(hex(randomblob(16))), ?, POXM, POZZLX, POZZHM,"
                " CASE WHEN POZZLX=201 THEN '156' ELSE '' END, '', 0, '' FROM (%1)"
                " GROUP BY KJYWRID, NSRID HAVING GXSJ=max(GXSJ)")
                .arg(parts.join(QStringLiteral(" UNION "))),
            {QStringLiteral("1")});
}

// A whole number tells by its digit for the sex whether the child is a son or a daughter. Later years have always
// had the present codes.
void RepairChildren()
{
    // For the 17th digit, 4 & 1 is 0 and gives 3, while 7 & 1 is 1 and gives 2. Masked numbers,
    // other lengths and other documents get 2 as well. A missing BSND counts as old, since ifnull
    // makes it ''.
    Execute(
        QStringLiteral(
            "UPDATE KRV_ZXFJKC_ZNJYMXB SET GX=CASE WHEN ZNZZLX=? AND length(ZNZZHM)=18 AND"
            " instr(ZNZZHM,'*')<=0 AND (substr(ZNZZHM,17,1) & 1)=0 THEN 3 ELSE 2 END WHERE ifnull(BSND,'')<='2019'"),
        {IdentityCard()});
}

// Banks got longer codes once. What the present list knows is no old code.
void RepairBanks()
{
    const QString known = u'\n' + GetBanksCodeDict()->GetCodeList().remove(u'\r') + u'\n';
    // If 102 is not in the list it becomes 102000000001, whereas the four codes named here are
    // emptied. Listed codes and empty ones stay.
    Execute(QStringLiteral("UPDATE KRV_NSRJCXXZB SET KHYH=CASE WHEN KHYH IN ('313','314','323','402') THEN ''"
                           " ELSE KHYH || '000000001' END WHERE KHYH<>'' AND instr(?, char(10) || KHYH || char(10))=0"),
            {known});
}

// A file that a release can ship names the amendments concerned: DJXH=SBLSH=SBXH. False: it is tried again.
bool RepairPayments()
{
    QFile file(GlobalDKDJSubAppInfo()->MiscPath() + QStringLiteral("HintAndRepairJKZB.txt"));
    if (!file.open(QIODevice::ReadOnly))
        return false;
    QHash<QString, QStringList> amended;
    // Only lines of exactly three parts count. If a DJXH occurs twice, the later line replaces the
    // earlier one.
    for (const QString &line : QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts)) {
        if (const QStringList parts = line.trimmed().split(u'='); parts.size() == 3)
            amended.insert(parts[0], parts);
    }
    if (amended.isEmpty()) {
        LogMessage(QStringLiteral("HintAndRepairJKZB解析文件异常。"));
        return false;
    }
    bool found = false;
    const IKjywrInfos *companies = GetDKDJCompanyManager()->Companies();
    for (int index = 0; index < companies->Count(); ++index) {
        const QStringList parts = amended.value(companies->Item(index)->DJXH());
        const int company = companies->Item(index)->KJYWRID();
        if (parts.isEmpty())
            continue;
        // WYSBH leads from the declaration to its row in JKZB. Without a declaration neither table
        // is touched and the company does not count as found.
        const Ref<IDBQuery> declaration =
            Select(QStringLiteral("SELECT WYSBH FROM KRV_YKYJ_SBZB WHERE KJYWRID=? AND SBLSH=? AND SBXH=?"),
                   {company, parts[1], parts[2]});
        if (declaration->Eof())
            continue;
        found = true;
        Execute(QStringLiteral("UPDATE KRV_YKYJ_SBZB SET KKFKBZ=0, KKFKXX='' WHERE KJYWRID=? AND SBLSH=? AND SBXH=?"),
                {company, parts[1], parts[2]});
        Execute(QStringLiteral("UPDATE JKZB SET KKFHDM='' WHERE KJYWRID=? AND WYSBH=?"),
                {company, declaration->Record()->Value(0)->AsText()});
    }
    if (found)
        GlobalUIService()->ShowInfo(QStringLiteral("由于系统原因，您于2月27号更正申报后，申报表的缴款状态可能存在异常，"
                                                   "请通过【税款缴纳】菜单确认是否存在欠税。"));
    // Also reached when no company was concerned: a file that could be read completes the repair,
    // then without a message.
    return true;
}

void CloseOldNotices()
{
    // Text in this form sorts by time, so it can be compared with the stored bounds as a string.
    // Notices with an empty bound keep their state.
    const QString now = QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd hh:mm:ss"));
    Execute(
        QStringLiteral("UPDATE MSG_TZGGXXB SET ISREAD='1' WHERE YXQQ<>'' AND YXQZ<>'' AND NOT (YXQQ<=? AND YXQZ>=?)"),
        {now, now});
}

void RepairRemarks()
{
    const QString old = QStringLiteral("上年各月均有申报且收入不超过6万元");
    const QString now = QStringLiteral("上年各月均有申报且全年收入不超过6万元");
    // The new wording does not contain the old one, so a corrected remark no longer matches. The
    // condition on SDYF admits 202101 and later.
    for (const char *table : {"KRV_YKYJ_GZXJB", "KRV_YKYJ_FGZXJB"})
        Execute(QStringLiteral("UPDATE %1 SET BZ=replace(BZ,?,?) WHERE SDYF>'202012' AND instr(BZ,?)>0")
                    .arg(QLatin1String(table)),
                {old, now, old});
}

template <void (*Body)()>
bool Always()
{
    Body();
    return true;
}

struct Repair {
    const char *name;
    const char *key;
    const char *note;
    bool (*run)(); // false: not yet
};

// MovePersons comes first so that the repairs of dates and banks also reach the rows it copies.
// Name and key together find the mark: changing either in an entry makes its repair run again on
// installations that have done it.
constexpr Repair Repairs[] = {
    {"NsrDataTransfer", "Transferred", "人员重构数据迁移", Always<MovePersons>},
    {"RepairRQGSForNSR", "Repaired", "人员日期修复", Always<RepairPersonDates>},
    {"NsrDataLeftBehind", "Hinted", "未迁移人员提示", TellWhoStayedBehind},
    {"TBZxfjkcPoXX", "Repaired", "同步专项附加扣除配偶信息", Always<TakeSpousesAsFamily>},
    {"RepairZxfjkcZnjyGX", "Repaired", "修改专扣子女教育中的关系字段", Always<RepairChildren>},
    {"UpdateNsrKHYH", "Updated", "更新人员开户银行", Always<RepairBanks>},
    {"HintAndRepairJKZB", "Hinted", "修复问题39434", RepairPayments},
    {"UpdateTzggIsRead", "Updated", "更新上云前通知公告已读标志", Always<CloseOldNotices>},
    {"Repair6WBZ", "Repaired", "6万备注修复", Always<RepairRemarks>},
};

void RunOnce(const Repair &repair)
{
    IUserDBConfig *marks = GlobalUserDBConfig();
    const QString name = QString::fromLatin1(repair.name);
    const QString key = QString::fromLatin1(repair.key);
    // A mark that was never written reads as "0", which makes the repair due.
    if (marks->GetConfigParam(AllCompanies, name, QStringLiteral("0"), key) == Done)
        return;
    IDBMechanism *database = GlobalDKDJMechanism();
    Transaction transaction(database);
    if (!repair.run())
        return;
    marks->SetConfigParam(AllCompanies, name, Done, key, QString::fromUtf8(repair.note));
    if (!transaction.Commit())
        throw Error(database->LastError());
}

// What an older browser of the program has left.
void ClearEnvironment()
{
    // The path is relative, so the current directory decides. For a file that is already gone
    // remove just returns false, so this needs no mark and runs at every call.
    for (const char *name : {"libcef.dll", "libcef.lib", "libEGL.dll", "libGLESv2.dll"})
        QFile::remove(QStringLiteral("CefLib/") + QLatin1String(name));
}

} // namespace

void RepairData()
{
    for (const Repair &repair : Repairs)
        Guarded(repair.name, nullptr, 0, [&] { return RunOnce(repair), 0; });
    ClearEnvironment();
}
