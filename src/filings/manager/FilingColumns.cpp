/*
 * Supplies column descriptions, the day to check against and the checks of a filing's fields.
 * FilingColumns reads each description once and keeps it. FieldChecks looks up values by property
 * name and words its messages with the captions of those columns. Its checks all end in Refuse,
 * which keeps the first message, so the order of the calls decides what the user is told.
 */
#include "FilingColumns.h"

#include "frame/BusinessObject.h"
#include "frame/ColumnInfos.h"
#include "frame/services/AuthorityDate.h"
#include "frame/sheets/CellTexts.h"
#include "income/schedules/ScheduleManager.h"

#include <QElapsedTimer>

// The static table owns the result, which all callers share. Whoever wants to change columns
// should take CopyFilingColumns instead.
IColumnInfos *FilingColumns(const char *name)
{
    static QHash<QByteArray, Ref<IColumnInfos>> files;
    // Refers to the entry inside the table, so nothing may add another name before it is filled.
    // If reading throws, the entry stays null and the next call tries again.
    Ref<IColumnInfos> &columns = files[name];
    if (!columns) {
        const Ref<IColumnInfos> read = RequiredColumns(QString::fromLatin1(name) + QStringLiteral(".dat"));
        const Ref<IColumnInfos> kept = MakeRef<TColumnInfos>(); // of this module, with which it goes
        kept->Assign(read.Get());
        for (int index = 0; index < kept->GetCount(); ++index)
            kept->Items(index)->SetFieldName(kept->Items(index)->PropName());
        columns = kept;
    }
    return columns.Get();
}

Ref<IColumnInfos> CopyFilingColumns(const char *name)
{
    const Ref<IColumnInfos> copy = MakeRef<TColumnInfos>();
    copy->Assign(FilingColumns(name));
    return copy;
}

bool IsNumberColumn(int columnType)
{
    return columnType == 1 || columnType == 2 || columnType == 3 || columnType == 10 || columnType == 12;
}

QDate FilingDay()
{
    constexpr qint64 longEnough = 10000; // milliseconds: without a connection it takes its time
    static QElapsedTimer asked;
    static QDate day;
    // Checking many rows in a row thus asks once, and an answer may be up to ten seconds old.
    if (!asked.isValid() || asked.elapsed() > longEnough) {
        day = AuthorityDate();
        // Started after the answer: if asking took 12 seconds, a timer started before it would
        // have run out already.
        asked.start();
    }
    return day;
}

FieldChecks::FieldChecks(const TBusinessObject &object, const char *columns)
    : m_object(object), m_columns(*FilingColumns(columns))
{ }

void FieldChecks::NeedAll()
{
    for (int index = 0; index < m_columns.GetCount() && message.isEmpty(); ++index) {
        const IColumnInfo &column = *m_columns.Items(index);
        const QByteArray name = column.PropName().toLatin1();
        // Columns may name things the object doesn't have; those are passed over.
        if (!m_object.Properties().Find(column.PropName()))
            continue;
        // Comes before Need, so -5 in a required column is reported as below 0 and not as missing.
        if (IsNumberColumn(column.ColumnType()) && Number(name) < 0)
            Refuse(name, QStringLiteral("【%1】不能小于0。"));
        if (column.IsMust())
            Need(name);
        // A width of 0 sets no limit. With 10, ten characters pass and eleven are refused. Giving
        // both arguments at once puts "%1" back in its place for Refuse to fill with the caption;
        // a lone arg(width) would have put the width there.
        if (column.FieldWidth() > 0 && m_object.GetPropValueByName(column.PropName()).size() > column.FieldWidth())
            Refuse(name,
                   QStringLiteral("【%1】不能超过%2个字。")
                       .arg(QStringLiteral("%1"), QString::number(column.FieldWidth())));
    }
}

void FieldChecks::Need(const char *name)
{
    const TPropDataType type = m_object.GetPropDataTypeByName(QLatin1String(name));
    const bool isNumber = type == pdtMoney || type == pdtInt64 || type == pdtInteger || type == pdtFloat;
    // A required number counts as missing at 0, a text when it is empty or blank.
    if (isNumber ? Number(name) <= 0 : IsEmpty(name))
        Refuse(name, isNumber ? QStringLiteral("【%1】应大于0。") : QStringLiteral("【%1】不能为空。"));
}

void FieldChecks::NeedOneOf(const char *first, const char *second)
{
    // One positive number is enough. If both are missing, the first field is the one marked.
    if (Number(first) <= 0 && Number(second) <= 0)
        Refuse(first, QStringLiteral("【%1】和【%2】至少填写一项。").arg(QStringLiteral("%1"), Caption(second)));
}

void FieldChecks::NotBefore(const char *name, const QDate &day)
{
    // The day itself passes. A missing or unreadable date passes too, so a required one needs Need
    // or NeedAll as well.
    if (const QDate date = Date(name); date.isValid() && day.isValid() && date < day)
        Refuse(name, QStringLiteral("【%1】不能早于%2。").arg(QStringLiteral("%1"), day.toString(Qt::ISODate)));
}

void FieldChecks::NotAfter(const char *name, const QDate &day)
{
    if (const QDate date = Date(name); date.isValid() && day.isValid() && date > day)
        Refuse(name, QStringLiteral("【%1】不能晚于%2。").arg(QStringLiteral("%1"), day.toString(Qt::ISODate)));
}

void FieldChecks::NotBeforeField(const char *name, const char *other)
{
    // Equal days pass, and so does a pair with one date missing.
    if (const QDate date = Date(name), first = Date(other); date.isValid() && first.isValid() && date < first)
        Refuse(name, QStringLiteral("【%1】不能早于【%2】。").arg(QStringLiteral("%1"), Caption(other)));
}

// A day that was typed may be none.
void FieldChecks::UntilToday(const char *name)
{
    // An empty field passes both tests: an invalid QDate sorts before valid ones, so it isn't
    // later than today.
    const QDate date = Date(name);
    if (!date.isValid() && !IsEmpty(name))
        Refuse(name, QStringLiteral("【%1】填写不正确。"));
    else if (date > FilingDay())
        Refuse(name, QStringLiteral("【%1】不能晚于今天。"));
}

void FieldChecks::AtMostAll(const char *name)
{
    // The number is in percent: 100 passes, 100.01 doesn't.
    if (Number(name) > 100)
        Refuse(name, QStringLiteral("【%1】不能大于100%。"));
}

void FieldChecks::NotAbove(const char *name, const char *other)
{
    if (Number(name) > Number(other))
        Refuse(name, QStringLiteral("【%1】不能大于【%2】。").arg(QStringLiteral("%1"), Caption(other)));
}

void FieldChecks::Refuse(const char *name, const QString &text)
{
    if (!message.isEmpty())
        return;
    // A plain replacement leaves a text without %1 as it is, so callers may pass finished
    // messages.
    message = QString(text).replace(QStringLiteral("%1"), Caption(name));
    property = QString::fromLatin1(name);
}

bool FieldChecks::IsEmpty(const char *name) const
{
    return m_object.GetPropValueByName(QLatin1String(name)).trimmed().isEmpty();
}

QDate FieldChecks::Date(const char *name) const
{
    // Empty and unreadable texts both give an invalid date; UntilToday needs IsEmpty to tell them
    // apart.
    return CellTexts::Date(m_object.GetPropValueByName(QLatin1String(name))).value_or(QDate());
}

QString FieldChecks::Caption(const char *name) const
{
    return m_columns.CaptionOfPropName(QString::fromLatin1(name));
}

double FieldChecks::Number(const char *name) const
{
    const PropertyInfo *const field = m_object.Properties().Find(QString::fromLatin1(name));
    // Reads the held value and not the shown text, which may be rounded. A property that doesn't
    // exist counts as 0, so a misspelt name makes NotAbove compare with 0.
    return field ? PropertyText::FromValue(field->value(m_object)).toDouble() : 0;
}
