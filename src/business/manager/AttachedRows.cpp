/*
 * Reads, deletes and writes the rows attached to investors. AttachedTable runs its select and
 * delete as SQL with the table's name put in, while inserts and replacements go through a
 * RowWriter that Writer() makes for each call. All of these are bound to the current KJYWRID, and
 * a failed delete or write is logged and then raised as a Refusal.
 */
#include "AttachedRows.h"

#include "interfaces/globals/IKjywrInfo.h"

IJMSXItem *TJMSXItems::Find(const QString &jmsxdm, const QString &jmxzdm) const
{
    // Searched from the end, so of two rows with the same pair the one added later is found. Case
    // makes no difference.
    for (int index = GetCount() - 1; index >= 0; --index) {
        IJMSXItem *const item = GetItem(index);
        if (item->JMSXDM().compare(jmsxdm, Qt::CaseInsensitive) == 0
            && item->JMXZDM().compare(jmxzdm, Qt::CaseInsensitive) == 0)
            return item;
    }
    return nullptr;
}

QStringList ColumnsOf(const PropertyTable &properties, const QStringList &without)
{
    QStringList columns;
    for (int index = 0; index < properties.Count(); ++index) {
        if (!without.contains(properties.At(index).name))
            columns += properties.At(index).name;
    }
    return columns;
}

void RequireStored(bool isStored, const RowWriter &writer, const QString &message)
{
    if (isStored)
        return;
    LogSQLError(writer.Table(), writer.LastError());
    throw Refusal(ecMessage, message);
}

RowWriter AttachedTable::Writer() const
{
    // KJYWRID is put in front and kept out of ColumnsOf, so that it is named once. Its value is
    // set on the writer rather than taken from a row.
    RowWriter writer(GlobalDKDJMechanism(), m_table,
                     QStringList{"KJYWRID"} + ColumnsOf(m_properties, {"KJYWRID", "UPDATESTATUS", "XDGJDM"}),
                     m_properties, {"KJYWRID", "NSRID", "SKSSQQ", "SKSSQZ", "BBLB"}, RowWriter::InCents);
    writer.SetValue(QStringLiteral("KJYWRID"), GlobalKjywrInfo()->KJYWRID());
    return writer;
}

Ref<IDBQuery> AttachedTable::Open(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid) const
{
    // ?5 is bound once and used twice; where it is '' the test on NSRID lets every row pass.
    return Select(QStringLiteral("SELECT * FROM %1 WHERE KJYWRID=?1 AND SKSSQQ=?2 AND SKSSQZ=?3 AND BBLB=?4 AND "
                                 "(?5='' OR NSRID=?5) ORDER BY ROWID")
                      .arg(m_table),
                  {GlobalKjywrInfo()->KJYWRID(), skssqq, skssqz, bblb, nsrid}, ecMessage,
                  QStringLiteral("查询%1失败。").arg(m_query));
}

void AttachedTable::Remove(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid) const
{
    const QString sql =
        QStringLiteral("DELETE FROM %1 WHERE KJYWRID=? AND NSRID=? AND SKSSQQ=? AND SKSSQZ=? AND BBLB=?").arg(m_table);
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    if (command->Execute(sql, {GlobalKjywrInfo()->KJYWRID(), nsrid, skssqq, skssqz, bblb}))
        return;
    LogSQLError(sql, command->LastError());
    throw Refusal(ecMessage, QStringLiteral("删除%1失败。").arg(m_subject));
}

void AttachedTable::Save(const IItems *items) const
{
    RowWriter writer = Writer();
    AsOne([&] {
        // A null list stores nothing and isn't an error. The first row that fails raises a Refusal
        // out of AsOne, so the rows before it aren't kept either.
        for (int index = 0; items && index < items->GetCount(); ++index)
            RequireStored(writer.Insert(*items->At<TBusinessObject>(index)), writer,
                          QStringLiteral("保存%1失败。").arg(m_subject));
    });
}

void AttachedTable::Replace(const TBusinessObject &item) const
{
    RowWriter writer = Writer();
    AsOne([&] { RequireStored(writer.Replace(item), writer, QStringLiteral("保存%1失败。").arg(m_query)); });
}
