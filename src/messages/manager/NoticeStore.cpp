#include "NoticeStore.h"

#include "NoticeInfo.h"
#include "frame/Dates.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"

namespace {

const QString TimeFormat = QStringLiteral("yyyy-MM-dd hh:mm:ss");

Ref<IDBQuery> Open(const QString &sql, const std::vector<DBValue> &values)
{
    Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    query->SetSQL(sql);
    for (size_t index = 0; index < values.size(); ++index)
        query->Params()->At(static_cast<int>(index))->SetValue(values[index]);
    if (!query->Open())
        throw Error(QStringLiteral("数据查询失败：") + query->LastError());
    return query;
}

qint64 Execute(const QString &sql, std::initializer_list<DBValue> values)
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    if (!command->Execute(sql, values)) {
        LogSQLError(sql, command->LastError());
        throw Error(QStringLiteral("执行数据库操作失败，请联系主管税务机关。"));
    }
    return command->ChangedRows();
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
    return end == QDate(100, 1, 1) || end >= QDate::currentDate();
}

QString LikePattern(QString text)
{
    for (const char *special : {"\\", "%", "_"})
        text.replace(QLatin1String(special), QLatin1Char('\\') + QLatin1String(special));
    return QLatin1Char('%') + text + QLatin1Char('%');
}

} // namespace

void NoticeStore::Load(const INoticeQuery &query, INoticeInfos &infos) const
{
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
        conditions += QStringLiteral(" AND XXLX IN (?%1)").arg(QStringLiteral(",?").repeated(types.size() - 1));
        values.insert(values.end(), types.begin(), types.end());
    } else if (!query.XXLX().isEmpty()) {
        add("XXLX=?", query.XXLX());
    }
    if (!query.XXBT().isEmpty())
        add("BT LIKE ? ESCAPE '\\'", LikePattern(query.XXBT()));
    if (query.CheckFSSJ()) {
        const QDate month(query.FSSJ().date().year(), query.FSSJ().date().month(), 1);
        add("FBGXSJ>=?", month.toString(Qt::ISODate));
        add("FBGXSJ<?", month.addMonths(1).toString(Qt::ISODate));
    }
    infos.Clear();
    const Ref<IDBQuery> rows =
        Open(QStringLiteral("SELECT *, SCHQSJ QUERYSERVERTIME, XXLX LX FROM MSG_TZGGXXB WHERE KJYWRID=?%1"
                            " ORDER BY FBGXSJ DESC")
                 .arg(conditions),
             values);
    for (; !rows->Eof(); rows->Next()) {
        const Ref<TNoticeInfo> info = MakeRef<TNoticeInfo>();
        for (int index = 0; index < rows->FieldCount(); ++index) {
            const QString name = rows->Fields()->At(index)->Name();
            if (info->HasProperty(name) && !rows->Record()->Value(index)->IsNull())
                info->SetPropValueByName(name, rows->Record()->Value(index)->AsText());
        }
        if (IsVisible(*info))
            infos.Add(info.Get());
    }
}

int NoticeStore::UnreadCount() const
{
    const QString today = QDate::currentDate().toString(Qt::ISODate) + QStringLiteral(" 00:00:00");
    return static_cast<int>(
        Open(QStringLiteral("SELECT COUNT(*) FROM MSG_TZGGXXB WHERE KJYWRID=? AND ISREAD=0"
                            " AND (XXLX NOT IN ('FXTS','ZYSS','XSXZ','ZYSSFX') OR YXQZ>=? OR IFNULL(YXQZ,'')='')"),
             {m_company, today})
            ->Record()
            ->Value(0)
            ->AsInteger());
}

bool NoticeStore::Update(const INoticeInfo &info, qint64 id) const
{
    return Execute(QStringLiteral("UPDATE MSG_TZGGXXB SET BT=?,FUBT=?,NR=?,YXQQ=?,YXQZ=?,FBGXSJ=?,DJS=?,SFTC=?"
                                  " WHERE KJYWRID=? AND ID=?"),
                   {info.BT(), info.FUBT(), info.NR(), info.YXQQ(), info.YXQZ(), info.FBGXSJ(), info.DJS(), info.SFTC(),
                    m_company, id})
        > 0;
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
    Execute(QStringLiteral("UPDATE MSG_TZGGXXB SET CREATETIME=?,ISREAD=?,READTIME=? WHERE KJYWRID=? AND ID=?"),
            {info.CREATETIME(), info.ISREAD(), info.READTIME(), m_company, info.ID()});
}

void NoticeStore::Merge(const INoticeInfo &info) const
{
    // Older rows may hold only the lower half of the number.
    if (!Update(info, info.ID()) && !Update(info, static_cast<qint32>(info.ID())))
        Insert(info);
}

QString NoticeStore::LastQueryTime() const
{
    const Ref<IDBQuery> rows = Open(QStringLiteral("SELECT MAX(SCHQSJ) FROM MSG_TZGGXXB WHERE KJYWRID=?"
                                                   " AND XXLX IN ('ZYSS','FXTS')"),
                                    {m_company});
    return rows->Record()->Value(0)->AsText();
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
