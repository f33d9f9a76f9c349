/*
 * Holds what filings of all kinds and their rows have in common: creating, copying, comparing,
 * captions and cell texts. What differs comes from the FilingKind and from the Fields() of the
 * derived classes. Filings walk the row kinds of their table and ask List for each. As several
 * kinds may share one list, Rows and AssignFrom remember the lists they have handled.
 */
#include "Filing.h"

#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/sheets/CellTexts.h"
#include "income/schedules/ScheduleSheet.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QSet>

namespace {

void TakeCellText(TBusinessObject &object, const PropertyInfo &field, const QString &caption, const QString &text)
{
    if (field.type == pdtDate) {
        const std::optional<QDate> date = CellTexts::Date(text);
        // RefuseText has to leave by an exception, as the date is dereferenced right after.
        if (!date)
            RefuseText(caption, text);
        return field.parse(object, PropertyText::FromDate(*date));
    }
    // Everything after the first point: "3.00" gives "00" and passes as whole, "3" gives nothing
    // and passes, "3.5" is refused.
    const QString decimals = text.section(u'.', 1);
    const bool isWhole = field.type == pdtInteger || field.type == pdtInt64;
    if (isWhole && decimals.count(u'0') != decimals.size()) // half a share is a slip
        RefuseText(caption, text);
    try {
        // Rates are kept in percent, so "12.5%" is parsed as 12.5 and not as 0.125.
        const bool isRate = field.type == pdtMoney && text.endsWith(u'%');
        field.parse(object, isRate ? text.chopped(1) : text);
    } catch (const Error &) {
        RefuseText(caption, text);
    }
}

} // namespace

const FilingTable &FilingKind::Table(const QString &table) const
{
    for (const FilingTable &found : tables) {
        if (table == QLatin1String(found.code))
            return found;
    }
    // Also reached for tables named by a year. A kind must have at least one table, or front() has
    // nothing to return.
    return tables.front();
}

TFiling::TFiling(const FilingKind &kind, const QString &table) : kind(kind)
{
    record.key = GetBaseFuncs()->NewGUIDStr();
    record.table = table;
    record.month = GlobalSystemBusinessInfo()->SDYF();
}

std::vector<TFilingRow *> TFiling::Rows() const
{
    std::vector<TFilingRow *> rows;
    QSet<IItems *> seen;
    for (const FilingRows &part : Table().rows) {
        IItems *const list = List(QString::fromUtf8(part.code));
        // Without this check, rows of a shared list would be returned once for each kind of row.
        if (!list || seen.contains(list))
            continue;
        seen.insert(list);
        for (int index = 0; index < list->GetCount(); ++index) {
            if (auto *const row = list->At<TFilingRow>(index); row && !row->IsBlankRow())
                rows.push_back(row);
        }
    }
    return rows;
}

void TFiling::AssignFrom(IBusinessObject *source)
{
    const auto &other = dynamic_cast<const TFiling &>(*source);
    // Clearing the target list below would otherwise empty the source as well.
    if (&other == this)
        return;
    // Comes first because Table() below looks up record.table. The key and id are copied too, so
    // the result stands for the same filing and not for a new one.
    record = other.record;
    TakeFields(*this, Fields(), ReadFields(other, other.Fields()));
    QSet<IItems *> seen;
    for (const FilingRows &part : Table().rows) {
        IItems *const from = other.List(QString::fromUtf8(part.code)), *const to = List(QString::fromUtf8(part.code));
        if (!from || !to || seen.contains(to))
            continue;
        seen.insert(to);
        to->Clear();
        for (int index = 0; index < from->GetCount(); ++index) {
            auto *const row = from->At<TFilingRow>(index);
            // The kind makes the row, so the copy has the right class. Its code is const and has
            // to be given here, as AssignFrom can't set it.
            const Ref<TFilingRow> copy = kind.newRow(row->code);
            copy->AssignFrom(row);
            to->Add(copy.Get());
        }
    }
}

// State, receipt and the rest of the record don't count, only the table, the fields and the rows.
// Rows are compared by position, so swapping two different ones is a change. Both filings need a
// list for each kind of row.
bool TFiling::IsUnchanged(const IFiling *other) const
{
    const auto &filing = dynamic_cast<const TFiling &>(*other);
    if (record.table != filing.record.table || ReadFields(*this, Fields()) != ReadFields(filing, Fields()))
        return false;
    return std::ranges::all_of(Table().rows, [&](const FilingRows &part) {
        const IItems &own = *List(QString::fromUtf8(part.code)), &others = *filing.List(QString::fromUtf8(part.code));
        bool isSame = own.GetCount() == others.GetCount();
        // The count is compared first, so the loop doesn't run past the shorter list.
        for (int index = 0; isSame && index < own.GetCount(); ++index)
            isSame = own.At<TFilingRow>(index)->Equals(others.At<IFilingRow>(index));
        return isSame;
    });
}

int TFiling::Outcome() const
{
    switch (record.state) {
    case fisSent:
        return 5;
    case fisAccepted:
        return 3;
    case fisRefused:
        return 4;
    default:
        return 0;
    }
}

QString TFiling::Caption() const
{
    const QString caption = kind.caption(*this);
    // NoTime marks a filing that hasn't been saved, which gets the plain caption.
    return record.saved == NoTime
        ? caption
        : caption + QStringLiteral("（备案时间：%1）").arg(PropertyText::FromDateTime(record.saved));
}

void TFiling::SetCellText(const PropertyInfo &field, const QString &caption, const QString &text)
{
    TakeCellText(*this, field, caption, text);
}

void TFilingRow::AssignFrom(IBusinessObject *source)
{
    auto &other = dynamic_cast<TFilingRow &>(*source);
    TakeFields(*this, Fields(), ReadFields(other, other.Fields()));
    // Both rows then refer to the same person object; only the reference is copied.
    m_person = other.m_person;
    key = other.key;
    number = other.number;
    group = other.group;
}

bool TFilingRow::IsBlankRow() const
{
    // Uses the trimmed fields, so a row in which somebody typed only blanks is still blank. Equals
    // reads them untrimmed and sees a difference there.
    return PersonID().isEmpty() && SentFields(*this, Fields()).isEmpty();
}

bool TFilingRow::Equals(const IFilingRow *other) const
{
    const auto &row = dynamic_cast<const TFilingRow &>(*other);
    // Key, number and group are left out, so a stored row can equal one that was just typed.
    return PersonID() == row.PersonID() && ReadFields(*this, Fields()) == ReadFields(row, Fields());
}

QString TFilingRow::CellText(const PropertyInfo &field) const
{
    return field.name == u"ZZLX" ? GetZZLXCodeDict()->GetNameByCode(Text(field)) : Text(field);
}

void TFilingRow::SetCellText(const PropertyInfo &field, const QString &caption, const QString &text)
{
    TakeCellText(*this, field, caption, text);
}

// Works on a copy of the table, so the caller's Fields() stay without these columns and they are
// shown but neither stored nor compared.
PropertyTable TFilingRow::WithPerson(PropertyTable fields)
{
    return fields.ReadOnly<&TFilingRow::GH>("GH")
        .ReadOnly<&TFilingRow::XM>("XM")
        .ReadOnly<&TFilingRow::ZZLX>("ZZLX")
        .ReadOnly<&TFilingRow::ZZHM>("ZZHM");
}
