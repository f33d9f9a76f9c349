#include "BusinFuncs.h"

#include "frame/Guarded.h"
#include "frame/InterfacedObject.h"
#include "frame/Transaction.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"

#include <QCoreApplication>

namespace {

class TBusinFuncs final : public TInterfacedObject, public IBusinFuncs {
public:
    QString GetTempFileName(const QString &name, const QString &extension) override;
    bool UpdateDKDJCSB(const QString &kind, const QString &name, const QString &value, const QString &note) override;
    bool BlockDeleteTable(const QString &table, QString &error, const QString &condition) override;
    bool BlockUpdateTable(const QString &table, const QString &assignment, QString &error,
                          const QString &condition) override;
    QString GetKeyField(const QString &table) override;
    QString JoinCompanyCode(const QString &name) override;
    QString GetRegionCode(IKjywrInfo *company) override;

private:
    QString InSegments(const QString &verb, const QString &statement, const QString &table, const QString &condition);
};

// The windows repaint, but nobody can click into the work.
void LetWindowsPaint()
{
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

// Runs the work, which gives the text of its failure.
template <class Work>
bool Report(const QString &operation, QString &error, Work work)
{
    const LogScope scope(operation);
    try {
        error = work();
    } catch (const std::exception &exception) {
        error = QString::fromUtf8(exception.what());
        LogMessage(QStringLiteral("[%1]%2").arg(operation, error));
        return false;
    }
    return error.isEmpty();
}

QString TBusinFuncs::GetTempFileName(const QString &name, const QString &extension)
{
    return GlobalDKDJSubAppInfo()->TempPath()
        + QStringLiteral("%1_%2_%3").arg(name, GlobalKjywrInfo()->KJYWRBM(), GetBaseFuncs()->NowStamp()) + extension;
}

bool TBusinFuncs::UpdateDKDJCSB(const QString &kind, const QString &name, const QString &value, const QString &note)
{
    return Guarded("TBusinFuncs.UpdateDKDJCSB", nullptr, false, [&] {
        IDBMechanism *const database = GlobalDKDJMechanism();
        const QString key = kind.trimmed().toUpper();
        const QString row = name.trimmed().toUpper();
        if (!database->HasTable(QStringLiteral("CSB")) || key.isEmpty() || row.isEmpty())
            return false;
        const std::initializer_list<DBValue> values = {value.trimmed(), QDateTime::currentDateTime(), note.trimmed(),
                                                       key, row};
        const Ref<IDBCommand> command = database->NewCommand();
        return command->Execute(QStringLiteral("UPDATE CSB SET CSZ=?, GXSJ=?, BZ=? WHERE CSLX=? AND CSM=?"), values)
            && (command->ChangedRows() > 0
                || command->Execute(QStringLiteral("INSERT INTO CSB(CSZ, GXSJ, BZ, CSLX, CSM) VALUES(?, ?, ?, ?, ?)"),
                                    values));
    });
}

bool TBusinFuncs::BlockDeleteTable(const QString &table, QString &error, const QString &condition)
{
    return Report(QStringLiteral("TBusinFuncs.BlockDeleteTable"), error, [&] {
        return InSegments(QStringLiteral("删除"), QStringLiteral("DELETE FROM %1").arg(table), table, condition);
    });
}

bool TBusinFuncs::BlockUpdateTable(const QString &table, const QString &assignment, QString &error,
                                   const QString &condition)
{
    return Report(QStringLiteral("TBusinFuncs.BlockUpdateTable"), error, [&] {
        if (!table.trimmed().isEmpty() && assignment.trimmed().isEmpty())
            return QStringLiteral("更新字段信息不能为空！");
        return InSegments(QStringLiteral("更新"), QStringLiteral("UPDATE %1 SET %2").arg(table, assignment), table,
                          condition);
    });
}

// Changes the rows that meet the condition, in ranges of row ids; gives the text of the failure.
QString TBusinFuncs::InSegments(const QString &verb, const QString &statement, const QString &table,
                                const QString &condition)
{
    if (table.trimmed().isEmpty())
        return QStringLiteral("表名不能为空！");
    const QString where = condition.trimmed().isEmpty() ? QString() : QStringLiteral("AND (%1)").arg(condition);
    const QString key = GetKeyField(table);
    IDBMechanism *const database = GlobalDKDJMechanism();
    const Ref<IDBCommand> command = database->NewCommand();
    if (key.isEmpty()) {
        return command->Execute(QStringLiteral("%1 WHERE 1=1 %2").arg(statement, where))
            ? QString()
            : QStringLiteral("%1[%2]表数据时出错！").arg(verb, table);
    }

    LetWindowsPaint();
    const Ref<IDBQuery> query = database->NewQuery();
    if (!query->Open(QStringLiteral("SELECT max(%1), min(%1), count(*) FROM %2 WHERE 1=1 %3").arg(key, table, where)))
        return QStringLiteral("查询[%1]表数据时出错！").arg(table);
    const qint64 last = query->Record()->Value(0)->AsInteger();
    const qint64 first = query->Record()->Value(1)->AsInteger();
    if (query->Record()->Value(2)->AsInteger() < 1)
        return {};

    const int size = qMax(1, GlobalSysConfig()->BlockSize());
    Transaction transaction(database); // one write to the disk instead of one a segment
    QString error;
    command->SetSQL(QStringLiteral("%1 WHERE %2>? AND %2<=? %3").arg(statement, key, where));
    for (qint64 lower = first - 1, upper = first + size; error.isEmpty() && lower < last; upper += size) {
        LetWindowsPaint();
        command->Params()->SetValues({lower, upper});
        if (!command->Execute())
            error = QStringLiteral("分段%1[%2]表%3为[%4-%5]间数据时出错！").arg(verb, table, key).arg(lower).arg(upper);
        lower = upper;
    }
    if (!transaction.Commit() && error.isEmpty())
        error = database->LastError();
    LetWindowsPaint();
    return error;
}

QString TBusinFuncs::GetKeyField(const QString &table)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    if (database->Kind().compare(QLatin1String("SQLITE"), Qt::CaseInsensitive) == 0)
        return QStringLiteral("ROWID");
    return database->HasField(table, QStringLiteral("ID")) ? QStringLiteral("ID") : QString();
}

QString TBusinFuncs::JoinCompanyCode(const QString &name)
{
    return GlobalKjywrInfo()->KJYWRBM() + QLatin1Char('_') + name.section(QLatin1Char('_'), 2, 2);
}

QString TBusinFuncs::GetRegionCode(IKjywrInfo *company)
{
    const QString region = (company ? company : GlobalKjywrInfo())->ZGSWJG().mid(1, 4);
    static const QStringList cities = {QStringLiteral("2102"), QStringLiteral("3302"), QStringLiteral("3502"),
                                       QStringLiteral("3702"), QStringLiteral("4403")};
    return cities.contains(region) ? region : region.left(2);
}

} // namespace

Ref<IBusinFuncs> NewBusinFuncs()
{
    return MakeRef<TBusinFuncs>();
}
