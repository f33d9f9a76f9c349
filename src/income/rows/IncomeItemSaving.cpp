#include "IncomeItemManager.h"
#include "RowTable.h"
#include "frame/FormatSQL.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "income/ResultFile.h"
#include "income/Statements.h"
#include "income/Steps.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/income/IKRV_DeclareManager.h"

namespace {

enum {
    ecQuery = 2002007,
    ecSaveType = 2002009,
    ecNoRows = 2002011,
};
constexpr int NothingToSave = 6;

const QString Line = QString(51, QLatin1Char('=')) + QStringLiteral("\r\n");
const QString StateKey = QStringLiteral("STATE");
const QString EditStateKey = QStringLiteral("EDITSTATE");
const QString SaveTypeKey = QStringLiteral("SAVETYPE");
const QString SaveResultKey = QStringLiteral("SAVERESULT");

const QString SaveTypes[] = {QStringLiteral("INSERT"), QStringLiteral("UPDATE"), QStringLiteral("DELETE")};
const QString ActionWords[] = {QStringLiteral("新增"), QStringLiteral("更新"), QStringLiteral("删除")};

// The rows of the month that are stored, by the columns that tell them apart. Texts match in any letter case.
class StoredRows {
public:
    StoredRows(const QString &table, const QStringList &columns, const PropertyTable &properties,
               const QStringList &persons)
    {
        for (const QString &column : columns)
            m_columns.push_back(properties.Find(column));
        QString which;
        if (!persons.isEmpty())
            which = QStringLiteral(" AND NSRID IN (") + persons.join(QLatin1Char(',')) + QLatin1Char(')');
        const IncomeMonth current = IncomeMonth::Current();
        const Ref<IDBQuery> query =
            Select(QStringLiteral("SELECT WYID, %1 FROM %2 WHERE KJYWRID=? AND SDYF=?%3")
                       .arg(columns.join(QStringLiteral(", ")), table, which),
                   {current.company, current.month}, ecQuery, QStringLiteral("查询数据库信息失败！"));
        for (; !query->Eof(); query->Next()) {
            QStringList key;
            for (int index = 0; index < columns.size(); ++index) {
                const IDBValue *const value = query->Record()->Value(index + 1);
                const bool isAmount = m_columns[static_cast<size_t>(index)]->type == pdtMoney;
                key += isAmount ? PropertyText::FromValue(value->AsMoney()) : value->AsText();
            }
            m_ids.insert(Joined(key), query->Record()->Value(0)->AsText());
        }
    }

    QString &IdOf(const TBusinessObject &row)
    {
        QStringList key;
        for (const PropertyInfo *column : m_columns)
            key += PropertyText::FromValue(column->value(row));
        return m_ids[Joined(key)];
    }

private:
    static QString Joined(const QStringList &key) { return key.join(QLatin1Char('_')).toUpper(); }

    std::vector<const PropertyInfo *> m_columns;
    QHash<QString, QString> m_ids; // WYID
};

} // namespace

// What one call saves.
struct TIncomeItemManager::Batch {
    IIncomeRows *rows;
    QString params;
    QString saveType;
    RowTable table;
    QString month; // of a whole-month delete
    QString range; // of its data sources

    std::vector<RowTable::Action> actions; // one for each row
    std::vector<IIncomeRow *> saved;
    QString report;
    QString failure; // of the last row that was refused

    bool OfWholeMonth() const
    {
        return saveType == QLatin1String("DELFFYF") || saveType == QLatin1String("CANCELFFYF")
            || saveType == QLatin1String("DELETEBySJLY");
    }
};

TIncomeItemManager::Batch TIncomeItemManager::NewBatch(IIncomeRows *items, const QString &params)
{
    const auto value = [&](const char *name) { return GetBaseFuncs()->GetValue(params, QString::fromLatin1(name)); };
    const bool isBackup = !value("SAVEBG").isEmpty();
    Batch batch{
        .rows = items,
        .params = params,
        .saveType = value("SAVETYPE"),
        .table = RowTable(isBackup ? GetBGTableName() : GetTableName(), m_columns.Get(), isBackup),
        .month = value("DELSDYF"),
        .range = value("DELSJLY"),
    };
    if (batch.month.isEmpty())
        batch.month = IncomeMonth::Current().month;
    return batch;
}

ResultCode TIncomeItemManager::SaveObjects(IIncomeRows *items, const QString &params, IProgressView *progress)
{
    return Run("SaveObjects", -1, [&] {
        m_error->Clear();
        if (!Ready())
            return -1;
        Batch batch = NewBatch(items, params);
        const int result = Save(batch, progress);
        if (batch.report.isEmpty() || (result != 0 && !batch.saved.empty()))
            return result;
        // A report that can't be written makes no failure of what is saved.
        return Run("GiveResultFile", result, [&] {
            GiveResultFile(batch.report, m_error.Get());
            return result;
        });
    });
}

ResultCode TIncomeItemManager::SaveObject(IIncomeRow *item, const QString &params)
{
    return Run("SaveObject", -1, [&] {
        m_error->Clear();
        if (!Ready())
            return -1;
        const Ref<IIncomeRows> rows = NewTaxItems();
        rows->AddTaxItem(item);
        Batch batch = NewBatch(rows.Get(), params);
        const int result = Save(batch, nullptr);
        return batch.failure.isEmpty() ? result : Fail(ecMessage, batch.failure);
    });
}

ResultCode TIncomeItemManager::Save(Batch &batch, IProgressView *progress)
{
    if (const int refused = DoCheckBatch(batch))
        return refused;
    Transaction transaction(GlobalDKDJMechanism());
    if (const int result = DoSaveObjects(batch, progress))
        return result;
    if (!transaction.Commit())
        return Fail(ecDatabase, GlobalDKDJMechanism()->LastError());
    ForgetTotals();
    // Only now are the rows in the table for sure.
    for (IIncomeRow *row : batch.saved) {
        row->SetRowParam(StateKey, QStringLiteral("0"));
        row->SetRowParam(SaveResultKey, QStringLiteral("1"));
        row->SetRowParam(EditStateKey, QStringLiteral("0"));
    }
    return 0;
}

// What the batch does with its rows. One that can't be saved ends here, before a transaction of the caller's is
// touched.
int TIncomeItemManager::DoCheckBatch(Batch &batch)
{
    if (batch.OfWholeMonth()) {
        DoCheckSave(nullptr, batch.params);
        return 0;
    }
    const auto type = std::find(std::begin(SaveTypes), std::end(SaveTypes), batch.saveType);
    if (type == std::end(SaveTypes))
        return Fail(ecSaveType, QStringLiteral("设置保存数据集出错，不支持的保存类型参数[%1]！").arg(batch.saveType));
    if (!batch.rows || batch.rows->GetCount() == 0) {
        Fail(ecNoRows, QStringLiteral("没有可处理的数据！"));
        return NothingToSave;
    }
    batch.actions.assign(static_cast<size_t>(batch.rows->GetCount()),
                         static_cast<RowTable::Action>(type - std::begin(SaveTypes)));
    DoCheckSave(batch.rows, batch.params);
    return 0;
}

int TIncomeItemManager::DoSaveObjects(Batch &batch, IProgressView *progress)
{
    const int result =
        batch.OfWholeMonth() ? DoDeleteObjectsBySDYF(batch, progress) : DoSaveObjectsByList(batch, progress);
    if (result != 0)
        return result;
    DoAfterSaveObjects(batch.saved, batch.params);
    return Summarize();
}

QStringList TIncomeItemManager::DoGetKeyColumns(const IIncomeRow &) const
{
    return {QStringLiteral("NSRID"), QStringLiteral("SDXM")};
}

int TIncomeItemManager::Summarize()
{
    IKRV_DeclareManager *const declarations = Declarations();
    if (!declarations)
        return Fail(ecMessage, QStringLiteral("未指定申报信息。"));
    return declarations->Summarize(declarations->GetDeclareInfo(), m_error.Get()) ? 0 : -1;
}

// Decides for each row what happens to it: with the duplicate check, a new row of a key that exists already
// takes that row's place.
void TIncomeItemManager::ChooseActions(Batch &batch, const PropertyTable &properties) const
{
    constexpr int few = 50; // the whole month is read for more
    QMap<QStringList, StoredRows> stored; // by key columns
    QStringList persons;
    const int count = batch.rows->GetCount();
    for (int index = 0; index < count && count <= few; ++index)
        persons += QuoteSQL(batch.rows->GetTaxItem(index)->NSRID());

    for (int index = 0; index < count; ++index) {
        IIncomeRow &row = *batch.rows->GetTaxItem(index);
        RowTable::Action &action = batch.actions[static_cast<size_t>(index)];
        if (action == RowTable::Insert && row.GetRowParam(StateKey) == QLatin1String("0"))
            row.SetWYID(GetBaseFuncs()->NewGUIDStr()); // saved before: this time it becomes another row
        if (action == RowTable::Insert && m_duplicateCheck) {
            const QStringList columns = DoGetKeyColumns(row);
            auto found = stored.find(columns);
            if (found == stored.end())
                found = stored.insert(columns, StoredRows(batch.table.Name(), columns, properties, persons));
            QString &wyid = found->IdOf(dynamic_cast<TBusinessObject &>(row));
            if (wyid.isEmpty()) {
                wyid = row.WYID();
            } else {
                row.SetWYID(wyid);
                action = RowTable::Update;
            }
        }
        row.SetRowParam(SaveTypeKey, SaveTypes[action]);
        row.SetRowParam(SaveResultKey, {});
    }
}

int TIncomeItemManager::DoSaveObjectsByList(Batch &batch, IProgressView *progress)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    const int count = batch.rows->GetCount();
    const PropertyTable &properties = dynamic_cast<TBusinessObject &>(*batch.rows->GetTaxItem(0)).Properties();
    ChooseActions(batch, properties);
    std::optional<RowTable::Statement> statements[std::size(SaveTypes)];
    int done[std::size(SaveTypes)] = {};
    QString report = Line + GetItemName() + QStringLiteral(" 保存信息\r\n") + Line;

    Steps steps(progress, QStringLiteral("正在保存[%1/%2]，请稍等"), count);
    for (int index = 0; index < count; ++index) {
        steps.MoveTo(index);
        IIncomeRow *const row = batch.rows->GetTaxItem(index);
        const RowTable::Action action = batch.actions[static_cast<size_t>(index)];
        std::optional<RowTable::Statement> &statement = statements[action];
        if (!statement)
            statement = batch.table.Prepare(database, action, properties);
        const auto &object = dynamic_cast<TBusinessObject &>(*row);
        if (&object.Properties() != &properties)
            throw Error(QStringLiteral("The rows belong to different groups"));
        QString refusal = action == RowTable::Delete ? QString() : row->CalcError();
        if (refusal.isEmpty()) {
            try {
                DoBeforeSaveObject(*row, action);
                if (!statement->Execute(object))
                    refusal = statement->LastError();
            } catch (const Refusal &reason) {
                refusal = reason.Message();
            }
        }
        if (refusal.isEmpty()) {
            ++done[action];
            batch.saved.push_back(row);
        } else {
            batch.failure = refusal;
            report += QStringLiteral("\r\n纳税人[%1]：%2出错:%3").arg(row->XM(), ActionWords[action], refusal);
        }
    }

    const QString counts = QStringLiteral("[%1]条%2信息，其中新增[%3]条，修改[%4]条，删除[%5]条。");
    const auto counted = [&](const char *bracket) {
        return counts.arg(count)
            .arg(QString::fromLatin1(bracket))
            .arg(done[RowTable::Insert])
            .arg(done[RowTable::Update])
            .arg(done[RowTable::Delete]);
    };
    report += QStringLiteral("\r\n") + Line + QStringLiteral("共处理") + counted("") + QStringLiteral("\r\n") + Line;
    GetGlobalVars()->WriteDKDJLog(
        QStringLiteral("所得月份[%1]所得项目[%2]：共导入").arg(IncomeMonth::Current().month, GetItemName())
        + counted("]"));

    batch.report = report;
    return batch.saved.empty() ? -1 : 0;
}

int TIncomeItemManager::DoDeleteObjectsBySDYF(const Batch &batch, IProgressView *progress)
{
    const QString table = batch.table.Name();
    const int company = IncomeMonth::Current().company;
    QString which = FormatSQL(QStringLiteral("KJYWRID=%d AND SDYF=%q"), {company, batch.month}) + ItemCondition();
    if (batch.saveType == QLatin1String("DELETEBySJLY")) {
        bool isFirst = false;
        bool isLast = false;
        const int first = batch.range.section(QLatin1Char(','), 0, 0).trimmed().toInt(&isFirst);
        const int last = batch.range.section(QLatin1Char(','), 1).trimmed().toInt(&isLast);
        if (!isFirst || !isLast)
            return Fail(ecMessage, QStringLiteral("数据来源不是整数！"));
        which += FormatSQL(QStringLiteral(" AND SJLY>=%d AND SJLY<=%d"), {first, last});
    }

    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT MIN(ROWID), MAX(ROWID), COUNT(*) FROM %1 WHERE %2").arg(table, which), {},
               ecMessage, QStringLiteral("查询[%1]表数据时出错！").arg(table));
    const qint64 lowest = query->Record()->Value(0)->AsInteger();
    const qint64 highest = query->Record()->Value(1)->AsInteger();
    if (query->Record()->Value(2)->AsInteger() == 0)
        return 0;

    // In pieces, so that the progress window stays alive.
    const int size = std::max(GlobalSysConfig()->MaxPrompt(), 1);
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    const QString statement = QStringLiteral("DELETE FROM %1 WHERE ROWID>=? AND ROWID<? AND %2").arg(table, which);
    if (progress)
        progress->ShowProgress(QStringLiteral("正在清除[%1]月份数据").arg(batch.month), 100, QStringLiteral("进度"));
    const auto hide = qScopeGuard([&] {
        if (progress)
            progress->Hide();
    });
    for (qint64 from = lowest; from <= highest; from += size) {
        if (progress)
            progress->SetPosition(static_cast<int>(100 * (from - lowest) / (highest - lowest + 1)));
        if (!command->Execute(statement, {from, from + size})) {
            return Fail(
                ecMessage,
                QStringLiteral("分段删除[%1]表ID为[%2-%3]间数据时出错！").arg(table).arg(from).arg(from + size));
        }
    }
    GetGlobalVars()->WriteDKDJLog(
        QStringLiteral("所得月份[%1]所得项目[%2]：删除整月数据。").arg(batch.month, GetItemName()));
    return 0;
}
