/*
 * Keeps a schedule in memory for one company and month, and reads it again when either of them or
 * the data version of its tables has changed. Load sets the month and has the derived class read
 * it through DoLoad; a failure leaves the schedule empty. ForgetOtherCompany empties it once the
 * current company is another. The functions at the end filter and describe persons, read
 * parameters and check records against a column layout.
 */
#include "ScheduleManager.h"

#include "frame/CommonObjects.h"
#include "frame/ErrorInfo.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/frame/IQueryCondition.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QFile>

TScheduleManager::TScheduleManager(const char *name) : m_error(CreateErrorInfo()), m_name(name) { }

void TMonthScheduleManager::Load(const QString &month, bool again, IProgressView *progress)
{
    const IncomeMonth wanted{IncomeMonth::Current().company, month};
    // Taken before reading: if something is stored meanwhile, the version kept is the older one
    // and the next Load reads again. Taken afterwards, it would hide that change.
    const QString version = GlobalDKDJMechanism()->DataVersion(m_tables);
    if (m_loaded && !again && m_month == wanted && m_version == version)
        return;
    Forget();
    m_error->Clear();
    // Has to be set before DoLoad, which reads the schedule of m_month.
    m_month = wanted;
    try {
        DoLoad(progress);
    } catch (...) {
        // Drops what was read before the failure, so that half a month isn't shown as a whole one.
        Forget();
        throw;
    }
    m_loaded = true;
    m_version = version;
}

void TMonthScheduleManager::KeepLoaded()
{
    // Without this the next Load would see another version and read everything again. The lists
    // have to match what is stored by now, as earlier changes no longer cause a read.
    m_version = GlobalDKDJMechanism()->DataVersion(m_tables);
}

void TMonthScheduleManager::Forget()
{
    // m_month keeps its value and counts only while m_loaded is set.
    m_loaded = false;
    DoClear();
}

void TMonthScheduleManager::ForgetOtherCompany()
{
    if (m_loaded && m_month.company != IncomeMonth::Current().company)
        Forget();
}

void TMonthScheduleManager::LoadIfNeeded(const QString &month)
{
    ForgetOtherCompany();
    const QString &loaded = m_month.month;
    // A loaded month goes before the one given: with January loaded, a call for February stays
    // with January. Load still reads it again if its tables have changed.
    Load(m_loaded ? loaded : month.isEmpty() ? IncomeMonth::Current().month : month, false);
}

bool Shows(const IQueryCondition &condition, const INsrItem *person)
{
    // A row without a person is shown only when nothing is filtered by.
    if (!person)
        return condition.GH().isEmpty() && condition.XM().isEmpty() && condition.ZZHM().isEmpty()
            && condition.ZZLX().isEmpty();
    // Every text contains the empty one, so an empty filter lets all pass. Parts are enough for
    // the first three, as 23 finds 1234, but ZZLX has to match whole.
    return person->GH().contains(condition.GH()) && person->XM().contains(condition.XM())
        && person->ZZHM().contains(condition.ZZHM())
        && (condition.ZZLX().isEmpty() || person->ZZLX().compare(condition.ZZLX(), Qt::CaseInsensitive) == 0);
}

QString DescribePerson(const INsrItem *person)
{
    // All three are put in by one call, so a name that holds %2 isn't taken for a place to fill.
    return QStringLiteral("姓名【%1】证件类型【%2】证件号码【%3】")
        .arg(person ? person->XM() : QString(), person ? GetZZLXCodeDict()->GetNameByCode(person->ZZLX()) : QString(),
             person ? person->ZZHM() : QString());
}

bool OnlyRemoves(const QString &params)
{
    const QString type = GetBaseFuncs()->GetValue(params, QStringLiteral("SAVETYPE"));
    return type.compare(QLatin1String("DELETE"), Qt::CaseInsensitive) == 0;
}

Ref<IColumnInfos> RequiredColumns(const QString &layout)
{
    const QString path = GlobalDKDJSubAppInfo()->ColumnInfoPath() + layout;
    // Asked separately, so that the message tells a missing file from one that can't be read.
    if (!QFile::exists(path))
        throw Refusal(ecSchedule, QStringLiteral("%1文件不存在。").arg(path));
    const Ref<IColumnInfos> columns = CreateColumnInfos();
    if (!columns || !columns->Init(path))
        throw Refusal(ecSchedule, QStringLiteral("%1文件加载失败。").arg(path));
    return columns;
}

QString FindEmptyColumn(const TBusinessObject &record, const IColumnInfos &columns)
{
    for (int index = 0; index < columns.GetCount(); ++index) {
        const IColumnInfo *const column = columns.Items(index);
        if (!column->IsMust())
            continue;
        const PropertyInfo *const property = record.Properties().Find(column->PropName());
        // A property that the record doesn't have, or that can't be read, is passed over and not
        // reported as empty.
        if (!property || !property->value)
            continue;
        const PropertyValue value = property->value(record);
        const Money *const amount = std::get_if<Money>(&value);
        const QDate *const date = std::get_if<QDate>(&value);
        // Amounts and dates have values that stand for nothing, though their text need not be
        // empty: 0 for an amount, an invalid or cleared date. Other kinds go by their text.
        const bool empty = amount ? amount->IsZero()
            : date                ? !date->isValid() || *date == PropertyText::ClearedDate
                                  : record.Text(*property).isEmpty();
        if (empty)
            return column->Caption();
    }
    return {};
}
