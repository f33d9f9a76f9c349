#include "Store.h"

#include "Rules.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"

namespace DeductionStore {

namespace {

quint64 changes = 0;

// Columns of every row, before those of its kind.
constexpr const char *CommonColumns[] = {"NSRID",  "BSND",   "MXID", "XH",   "JLID", "CJLY", "CZBZ",
                                         "KCYXQQ", "KCYXQZ", "YZZT", "FKXX", "GXSJ", "BZ"};

QStringList ColumnsOf(TDeductionKind kind)
{
    QStringList names;
    for (const char *column : CommonColumns)
        names.append(QLatin1String(column));
    for (const DeductionColumn &column : InfoOf(kind).columns)
        names.append(QLatin1String(column.name));
    return names;
}

QStringList ColumnsOf(DeductionGroup group)
{
    QStringList names;
    for (int index = 0; index < TDeductionHeader::Table().Count(); ++index)
        names.append(TDeductionHeader::Table().At(index).name);
    return group == DeductionGroup::SYLR ? names : names.first(names.indexOf(QStringLiteral("NSRSF")));
}

QString TableOf(TDeductionKind kind)
{
    return QString::fromLatin1(InfoOf(kind).table);
}

QString TableOf(DeductionGroup group)
{
    return QString::fromLatin1(InfoOf(group).table);
}

const QString OfPerson = QStringLiteral(" WHERE KJYWRID=? AND BSND=? AND NSRID=?");

void Insert(const QString &table, const QStringList &columns, const TBusinessObject &object, const int *kjywrid)
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    const QString names = (kjywrid ? QStringLiteral("KJYWRID,") : QString()) + columns.join(u',');
    const qsizetype count = columns.size() + (kjywrid != nullptr);
    const QString sql =
        QStringLiteral("INSERT INTO %1 (%2) VALUES (?%3)").arg(table, names, QStringLiteral(",?").repeated(count - 1));
    command->SetSQL(sql);
    int place = 0;
    if (command->Prepare()) {
        if (kjywrid)
            command->Params()->At(place++)->SetValue(qint64(*kjywrid));
        for (const QString &column : columns)
            command->Params()->At(place++)->SetValue(object.Properties().Find(column)->value(object));
        if (command->Execute())
            return;
    }
    LogSQLError(sql, command->LastError());
    throw Refusal(ecDatabase, DatabaseFailure);
}

void LoadRows(TDeductionHeader &header, TDeductionKind kind)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT %1 FROM %2").arg(ColumnsOf(kind).join(u','), TableOf(kind)) + OfPerson
                   + QStringLiteral(" ORDER BY XH,ROWID"),
               {header.KJYWRID(), header.BSND(), header.NSRID()});
    for (const RowReader reader(query.Get(), TDeductionRow::Table(), RowReader::Leaves); !query->Eof(); query->Next()) {
        const Ref<TDeductionRow> row = MakeRef<TDeductionRow>(kind);
        reader.Read(*row);
        header.Add(*row);
    }
}

// The spouse stands in the family record; headers have a copy.
void TakeSpouse(TDeductionHeader &header)
{
    const Ref<IDBQuery> spouse =
        Select(QStringLiteral("SELECT XM,ZZLX,ZZHM FROM KRV_ZXFJKC_JTCYB") + OfPerson + QStringLiteral(" AND CYGX='1'"),
               {header.KJYWRID(), header.BSND(), header.NSRID()});
    if (!spouse->Eof())
        header.SetSpouse(true, spouse->Record()->Value(0)->AsText(), spouse->Record()->Value(1)->AsText(),
                         spouse->Record()->Value(2)->AsText());
}

const QString OnlyByTaxpayer = QStringLiteral("该支出信息已由纳税人自行采集过，只能由其本人通过其他渠道修改。");

// Brings the rows together with what is stored of them.
void Join(TDeductionHeader &header, const TDeductionHeader *stored, const QString &now)
{
    QHash<QString, TDeductionRow *> known;
    if (stored) {
        header.Follow(*stored);
        for (TDeductionRow *row : stored->Rows())
            known.insert(row->MXID(), row);
    }
    for (TDeductionRow *row : header.Rows()) {
        row->SetNSRID(header.NSRID());
        row->SetBSND(header.BSND());
        TDeductionRow *const before = row->MXID().isEmpty() ? nullptr : known.take(row->MXID());
        if (row->MXID().isEmpty())
            row->SetMXID(GetBaseFuncs()->NewGUIDStr());
        if (row->IsOfTaxpayer()) {
            if (before)
                row->AssignFrom(before);
            continue;
        }
        row->SetWindow();
        if (before)
            row->Follow(*before);
        const bool isChanged = !before || row->CZBZ() != before->CZBZ() || row->FKXX() != before->FKXX();
        if (isChanged && !row->JLID().isEmpty() && header.IsCollectedByTaxpayer())
            throw Refusal(ecMessage, OnlyByTaxpayer);
        if (isChanged || row->GXSJ().isEmpty())
            row->SetGXSJ(now);
    }
    for (TDeductionRow *row : known) {
        if (row->JLID().isEmpty())
            continue;
        if (!row->IsOfTaxpayer())
            row->SetCZBZ(dmDeleted);
        header.Add(*row);
    }
}

// A row that the authority never heard of goes as soon as it is deleted.
void DropUntold(IItems &rows)
{
    for (int index = rows.GetCount() - 1; index >= 0; --index) {
        const TDeductionRow &row = *rows.At<TDeductionRow>(index);
        if (row.CZBZ() == dmDeleted && row.JLID().isEmpty())
            rows.Delete(index);
    }
}

} // namespace

quint64 Changes()
{
    return changes;
}

Ref<TDeductionHeader> Load(DeductionGroup group, int kjywrid, const QString &year, const QString &nsrid)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT %1 FROM %2").arg(ColumnsOf(group).join(u','), TableOf(group)) + OfPerson,
               {kjywrid, year, nsrid});
    if (query->Eof())
        return {};
    Ref<TDeductionHeader> header = MakeRef<TDeductionHeader>(group);
    RowReader(query.Get(), TDeductionHeader::Table(), RowReader::Leaves).Read(*header);
    LoadRows(*header, InfoOf(group).kind);
    if (InfoOf(group).HasTwoKinds())
        LoadRows(*header, InfoOf(group).otherKind);
    return header;
}

int State(int kjywrid, const QString &year, const QString &nsrid)
{
    static const QString sql = [] {
        QStringList tables;
        for (int group = 0; group < DeductionGroups; ++group)
            tables.append(QStringLiteral("SELECT SBBZ FROM %1 WHERE KJYWRID=?1 AND BSND=?2 AND NSRID=?3")
                              .arg(TableOf(DeductionGroup(group))));
        return tables.join(QStringLiteral(" UNION ALL ")) + QStringLiteral(" LIMIT 1");
    }();
    const Ref<IDBQuery> query = Select(sql, {kjywrid, year, nsrid});
    return query->Eof() ? int(dsToReport) : static_cast<int>(query->Record()->Value(0)->AsInteger());
}

void SetState(int kjywrid, const QString &year, const QString &nsrid, int state)
{
    ++changes;
    for (int group = 0; group < DeductionGroups; ++group)
        Execute(QStringLiteral("UPDATE %1 SET SBBZ=?").arg(TableOf(DeductionGroup(group))) + OfPerson,
                {state, kjywrid, year, nsrid});
}

void Write(TDeductionHeader &header)
{
    if (header.NSRID().isEmpty() || header.BSND().size() != 4)
        throw Error(QStringLiteral("A header without a person or year can't be stored"));
    DeductionRules::CheckState(State(header.KJYWRID(), header.BSND(), header.NSRID()));
    const Ref<TDeductionHeader> stored = Load(header.Group(), header.KJYWRID(), header.BSND(), header.NSRID());
    const QString now = QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd hh:mm:ss.zzz"));
    Join(header, stored.Get(), now);
    DropUntold(*header.GetDetails());
    DropUntold(*header.GetOtherDetails());
    TakeSpouse(header);
    DeductionRules::Check(header);

    ++changes;
    const TDeductionKind kinds[] = {header.Info().kind, header.Info().otherKind};
    for (const TDeductionKind kind : kinds)
        Execute(QStringLiteral("DELETE FROM ") + TableOf(kind) + OfPerson,
                {header.KJYWRID(), header.BSND(), header.NSRID()});
    Execute(QStringLiteral("DELETE FROM ") + TableOf(header.Group()) + OfPerson,
            {header.KJYWRID(), header.BSND(), header.NSRID()});
    header.SetStored(dsToReport, now);
    int line = 0;
    const int kjywrid = header.KJYWRID();
    for (TDeductionRow *row : header.Rows()) {
        row->SetXH(++line);
        Insert(TableOf(row->Kind()), ColumnsOf(row->Kind()), *row, &kjywrid);
    }
    if (line > 0)
        Insert(TableOf(header.Group()), ColumnsOf(header.Group()), header, nullptr);
    SetState(kjywrid, header.BSND(), header.NSRID(), dsToReport);
}

void Save(TDeductionHeader &header)
{
    AsOne([&] {
        Write(header);
        DeductionRules::CheckOthers(header);
    });
}

} // namespace DeductionStore
