/*
 * Keeps a company's messages in MSG_TZGGXXB and its answered appeals in MSG_SSZYXXB, with every
 * statement bound to the company number in KJYWRID. Load builds a query from the filters that are
 * set, turns its rows into TNoticeInfo objects and drops those whose time is over. Save and Merge
 * both try Update first and call Insert when no row changed; Save then writes the read state too,
 * while Merge leaves it alone. LoadAppeal and SaveAppeal have to stay mirror images, because the
 * ssmxlb text is stored as base64 over GBK bytes.
 */
#include "NoticeStore.h"

#include "Dispute.h"
#include "NoticeInfo.h"
#include "frame/Base64.h"
#include "frame/Dates.h"
#include "frame/Gbk.h"
#include "frame/RowReader.h"
#include "frame/services/AuthorityDate.h"
#include "income/Statements.h"

namespace {

const QString TimeFormat = QStringLiteral("yyyy-MM-dd hh:mm:ss");

// Values fill the placeholders by position from 0, so they must come in the order of the question
// marks. A query that can't be opened is logged with its SQL and raised, so what is returned has
// been opened.
Ref<IDBQuery> Open(const QString &sql, const std::vector<DBValue> &values)
{
    Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    query->SetSQL(sql);
    for (size_t index = 0; index < values.size(); ++index)
        query->Params()->At(static_cast<int>(index))->SetValue(values[index]);
    if (!query->Open()) {
        LogSQLError(sql, query->LastError());
        throw Refusal(ecDatabase, DescribeFailure(query->LastError()));
    }
    return query;
}

QString Now()
{
    return QDateTime::currentDateTime().toString(TimeFormat);
}

// Risk warnings, and appeals that nobody has read, go when their time is over.
bool IsVisible(const INoticeInfo &info)
{
    if (info.XXLX() != u"FXTS" && (info.XXLX() != u"ZYSS" || info.ISREAD() != 0))
        return true;
    const QDate end = StrToDateTimeDefEx(info.YXQZ(), QDateTime::currentDateTime()).date();
    // Whole days are compared: a deadline of today at 08:00 still shows at 20:00. The first of
    // January of the year 100 counts as having no deadline.
    return end == QDate(100, 1, 1) || end >= AuthorityDate();
}

QString LikePattern(QString text)
{
    // The backslash has to be escaped first, or the ones put before % and _ would be doubled. The
    // input 50%_a becomes %50\%\_a%, which finds that text literally anywhere in the title.
    for (const char *special : {"\\", "%", "_"})
        text.replace(QLatin1String(special), QLatin1Char('\\') + QLatin1String(special));
    return QLatin1Char('%') + text + QLatin1Char('%');
}

} // namespace

void NoticeStore::Load(const INoticeQuery &query, INoticeInfos &infos) const
{
    // The company leads the values because KJYWRID=? is the first placeholder. Each filter below
    // must append its condition and its values together, or the later values land on the wrong
    // placeholders.
    QString conditions;
    std::vector<DBValue> values = {m_company};
    const auto add = [&](const char *condition, const DBValue &value) {
        conditions += QLatin1String(" AND ") + QLatin1String(condition);
        values.push_back(value);
    };
    if (!query.SFTC().isEmpty())
        add("SFTC=?", query.SFTC().toLongLong());
    if (!query.ISREAD().isEmpty())
        add("ISREAD=?", query.ISREAD().toLongLong());
    if (const QStringList types = query.XXLXList().split(QLatin1Char(';'), Qt::SkipEmptyParts); !types.isEmpty()) {
        // One question mark per type: three types repeat ",?" twice and give IN (?,?,?). A list
        // with at least one type takes precedence over the single XXLX.
        conditions += QStringLiteral(" AND XXLX IN (?%1)").arg(QStringLiteral(",?").repeated(types.size() - 1));
        values.insert(values.end(), types.begin(), types.end());
    } else if (!query.XXLX().isEmpty()) {
        add("XXLX=?", query.XXLX());
    }
    if (!query.XXBT().isEmpty())
        add("BT LIKE ? ESCAPE '\\'", LikePattern(query.XXBT()));
    if (query.CheckFSSJ()) {
        // A half-open range covers the whole month whatever its length: 2024-12-31 asks for >=
        // 2024-12-01 and < 2025-01-01.
        const QDate month(query.FSSJ().date().year(), query.FSSJ().date().month(), 1);
        add("FBGXSJ>=?", month.toString(Qt::ISODate));
        add("FBGXSJ<?", month.addMonths(1).toString(Qt::ISODate));
    }
    // Cleared before the query runs, so a query that fails leaves an empty list and not the former
    // rows.
    infos.Clear();
    const Ref<IDBQuery> rows = Open(QStringLiteral("SELECT *, XXLX LX FROM MSG_TZGGXXB WHERE KJYWRID=?%1"
                                                   " ORDER BY FBGXSJ DESC")
                                        .arg(conditions),
                                    values);
    const RowReader reader(rows.Get(), MakeRef<TNoticeInfo>()->Properties(), RowReader::Leaves);
    for (; !rows->Eof(); rows->Next()) {
        const Ref<TNoticeInfo> info = MakeRef<TNoticeInfo>();
        reader.Read(*info);
        if (IsVisible(*info))
            infos.Add(info.Get());
    }
}

int NoticeStore::UnreadCount() const
{
    const QString today = AuthorityDate().toString(Qt::ISODate); // a deadline may lack its time
    // Deadlines are compared as text. With today at 2024-05-10, both 2024-05-10 and 2024-05-10
    // 18:00:00 still count, but 2024-05-09 23:59:59 doesn't. A null or empty deadline never runs
    // out.
    return static_cast<int>(
        Select(QStringLiteral("SELECT COUNT(*) FROM MSG_TZGGXXB WHERE KJYWRID=? AND ISREAD=0"
                              " AND (XXLX NOT IN ('FXTS','ZYSS','XSXZ','ZYSSFX') OR YXQZ>=? OR IFNULL(YXQZ,'')='')"),
               {m_company, today})
            ->Record()
            ->Value(0)
            ->AsInteger());
}

// Leaves CREATETIME, ISREAD, READTIME and XXLX as they are, which is what lets Merge keep the read
// state. The id is separate from the info so that Merge can try another one. The numbered
// placeholders allow ?5 to be used twice. False means that no row changed, and the callers then
// insert.
bool NoticeStore::Update(const INoticeInfo &info, qint64 id) const
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    // The deadline of an appeal is known once it was opened; the message itself has none.
    Execute(
        command.Get(),
        QStringLiteral("UPDATE MSG_TZGGXXB SET BT=?1,FUBT=?2,NR=?3,YXQQ=?4,YXQZ=CASE ?5 WHEN '' THEN YXQZ ELSE ?5 END,"
                       "FBGXSJ=?6,DJS=?7,SFTC=?8 WHERE KJYWRID=?9 AND ID=?10"),
        {info.BT(), info.FUBT(), info.NR(), info.YXQQ(), info.YXQZ(), info.FBGXSJ(), info.DJS(), info.SFTC(), m_company,
         id});
    return command->ChangedRows() > 0;
}

void NoticeStore::Insert(const INoticeInfo &info) const
{
    Execute(QStringLiteral("INSERT INTO MSG_TZGGXXB (KJYWRID,ID,BT,FUBT,NR,YXQQ,YXQZ,FBGXSJ,DJS,SFTC,CREATETIME,ISREAD,"
                           "READTIME,XXLX,SCHQSJ,YWKZZD) VALUES (?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?)"),
            {m_company, info.ID(), info.BT(), info.FUBT(), info.NR(), info.YXQQ(), info.YXQZ(), info.FBGXSJ(),
             info.DJS(), info.SFTC(), info.CREATETIME(), info.ISREAD(), info.READTIME(), info.XXLX(),
             info.QUERYSERVERTIME(), info.YWKZZD()});
}

void NoticeStore::Save(const INoticeInfo &info) const
{
    if (!Update(info, info.ID()))
        return Insert(info);
    // Only a row that was there already needs this second statement, since Insert writes these
    // three columns itself.
    Execute(QStringLiteral("UPDATE MSG_TZGGXXB SET CREATETIME=?,ISREAD=?,READTIME=? WHERE KJYWRID=? AND ID=?"),
            {info.CREATETIME(), info.ISREAD(), info.READTIME(), m_company, info.ID()});
}

// The cast keeps the low 32 bits as a signed number: 4294967301 is also looked for as 5, and
// 3000000000 as -1294967296. A row found that way keeps its short ID, because Update doesn't write
// that column.
void NoticeStore::Merge(const INoticeInfo &info) const
{
    // Older rows may hold only the lower half of the number.
    if (!Update(info, info.ID()) && !Update(info, static_cast<qint32>(info.ID())))
        Insert(info);
}

QString NoticeStore::NewestTime() const
{
    // MAX without grouping gives one row even when nothing matches, so the record can be read
    // without testing for the end.
    return Select(QStringLiteral("SELECT MAX(FBGXSJ) FROM MSG_TZGGXXB WHERE KJYWRID=? AND XXLX IN ('ZYSS','FXTS')"),
                  {m_company})
        ->Record()
        ->Value(0)
        ->AsText();
}

void NoticeStore::MarkRead(const QString &type) const
{
    Execute(QStringLiteral("UPDATE MSG_TZGGXXB SET ISREAD=1,READTIME=? WHERE KJYWRID=? AND XXLX=?"),
            {Now(), m_company, type});
}

void NoticeStore::MarkRead(qint64 id) const
{
    Execute(QStringLiteral("UPDATE MSG_TZGGXXB SET ISREAD=1,READTIME=? WHERE KJYWRID=? AND ID=?"),
            {Now(), m_company, id});
}

void NoticeStore::SetDeadline(qint64 id, const QString &time) const
{
    Execute(QStringLiteral("UPDATE MSG_TZGGXXB SET YXQZ=? WHERE KJYWRID=? AND ID=?"), {time, m_company, id});
}

bool NoticeStore::LoadAppeal(const QString &number, TDispute &appeal) const
{
    const Ref<IDBQuery> rows = Select(
        QStringLiteral("SELECT *, SFCZMX ExistMX FROM MSG_SSZYXXB WHERE KJYWRID=? AND ZYSSXH=?"), {m_company, number});
    if (rows->Eof())
        return false;
    RowReader(rows.Get(), TDispute::Table()).Read(appeal);
    // Decoded in place after the read, which has put the stored base64 text into the field.
    appeal.Setssmxlb(FromGbk(Base64DecodeString(appeal.ssmxlb())));
    return true;
}

void NoticeStore::SaveAppeal(TDispute &appeal) const
{
    const QStringList columns =
        QStringLiteral("KJYWRID,ZYSSXH,SSSXDM,SSLXMC,XQFKRQ,SSRXM,SSRSFZJLXMC,SSRSFZJHM,SSRQ,BCSM,"
                       "SSZTDM,FKSM,FKRXM,FKRLXDH,SSMXLB,SFCZMX,SFFK,FKRQ,LZRQ")
            .split(u',');
    const bool isNew =
        Select(QStringLiteral("SELECT 1 FROM MSG_SSZYXXB WHERE KJYWRID=? AND ZYSSXH=?"), {m_company, appeal.zyssxh()})
            ->Eof();
    // Only a first save fills in the time, and only when the caller gave none. It is set on the
    // caller's object too, so that both agree with the row.
    if (isNew && appeal.fkrq().isEmpty())
        appeal.Setfkrq(Now());
    RowWriter writer(GlobalDKDJMechanism(), QStringLiteral("MSG_SSZYXXB"), columns, TDispute::Table());
    // The company number comes from the store, and the next two columns have a stored form of
    // their own; all three are set before Replace writes the row.
    writer.SetValue(QStringLiteral("KJYWRID"), m_company);
    writer.SetValue(QStringLiteral("SSMXLB"), Base64EncodeString(ToGbk(appeal.ssmxlb())));
    writer.SetValue(QStringLiteral("SFCZMX"), appeal.ExistMX() ? 1 : 0);
    Require(writer.Replace(appeal), writer);
}

void NoticeStore::RemoveAppeal(const QString &number) const
{
    Execute(QStringLiteral("DELETE FROM MSG_SSZYXXB WHERE KJYWRID=? AND ZYSSXH=?"), {m_company, number});
}
