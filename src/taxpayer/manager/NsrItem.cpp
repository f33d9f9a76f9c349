/*
 * Expands the column list in NsrColumns.def once per operation: for the property table, for
 * copying, for two comparisons and for filling gaps, so a column added there takes part in them
 * without further code. Copies and fills go through the setters, so TNsrItem::Store sees these
 * writes too. The rest passes the person to NsrRules for checking or works out values from the
 * document number.
 */
#include "NsrItem.h"

#include "frame/Guarded.h"
#include "frame/PlainText.h"
#include "frame/services/BaseFuncs.h"

const PropertyTable &TNsrItem::Table()
{
    static const PropertyTable table = [] {
        // Own columns are appended behind the base properties, so a column's place in the table
        // isn't its Column value; Facts() in NsrMerge.cpp adds the offset.
        PropertyTable columns(BaseProperties());
#define MAIN(Type, Name, ...) columns.Property<&TNsrItem::Name, &TNsrItem::Set##Name>(#Name);
#define FOREIGN MAIN
#include "interfaces/taxpayer/NsrColumns.def"
        return columns;
    }();
    return table;
}

// Persons are copied by the ten thousand.
void TNsrItem::AssignFrom(IBusinessObject *source)
{
    const auto *const other = As<TNsrItem>(source);
    if (!other)
        return TBusinessObject::AssignFrom(source);
// Works on members directly instead of looking properties up by name. The error info and the named
// values in m_values are not copied.
#define MAIN(Type, Name, ...) Set##Name(other->m_##Name);
#define FOREIGN MAIN
#include "interfaces/taxpayer/NsrColumns.def"
}

bool TNsrItem::IsToldLike(const TNsrItem &other) const
{
// A column that isn't told passes whatever its values are. The trailing && of the last column is
// closed by the true below.
#define MAIN(Type, Name, ...) (!IsTold(Column##Name) || m_##Name == other.m_##Name) &&
#define FOREIGN MAIN
    return
#include "interfaces/taxpayer/NsrColumns.def"
        true;
}

bool TNsrItem::IsLike(const TNsrItem &other) const
{
#define MAIN(Type, Name, ...) m_##Name == other.m_##Name &&
#define FOREIGN MAIN
    return
#include "interfaces/taxpayer/NsrColumns.def"
        true;
}

void TNsrItem::FillFrom(const TNsrItem &other)
{
    // A blank person supplies the defaults. A value that was entered but equals its default counts
    // as unfilled and is replaced as well.
    static const Ref<TNsrItem> first = MakeRef<TNsrItem>();
#define MAIN(Type, Name, ...)                                                                                          \
    if (m_##Name == first->m_##Name)                                                                                   \
        Set##Name(other.m_##Name);
#define FOREIGN MAIN
#include "interfaces/taxpayer/NsrColumns.def"
}

IErrorInfo *TNsrItem::ErrorInfo()
{
    if (!m_error)
        m_error = CreateErrorInfo();
    return m_error.Get();
}

bool TNsrItem::SFWJR() const
{
    // A person without a document type yields false, not true.
    return !m_ZZLX.isEmpty() && m_ZZLX != NsrRules::ResidentCard && m_ZZLX != NsrRules::GroupDocument;
}

bool TNsrItem::IsVirtual() const
{
    return m_ZZLX == NsrRules::GroupDocument && m_NSRID.startsWith(NsrRules::GroupDocument + u'_');
}

ResultCode TNsrItem::VerifyByParams(QString &question, const QString &parameters)
{
    ErrorInfo()->Clear();
    return Guarded("TNsrItem.VerifyByParams", ErrorInfo(), -1, [&] {
        const auto value = [&](const char *name) { return GetBaseFuncs()->GetValue(parameters, QLatin1String(name)); };
        // One sign is enough: with an NSRID present, SAVETYPE=insert still makes the document new,
        // as case is ignored.
        const bool isNew = m_NSRID.isEmpty() || !value("COL_USERCHANGE").isEmpty()
            || value("SAVETYPE").compare(QLatin1String("INSERT"), Qt::CaseInsensitive) == 0;
        const auto document = isNew ? NsrRules::Document::New : NsrRules::Document::Stored;
        const std::vector<NsrRules::Fault> faults = NsrRules::Faults(*this, document, value("VERIFY_PROP"));
        if (!faults.empty()) {
            // Just the first fault is told; question stays as the caller passed it.
            ErrorInfo()->SetError(ecMessage, faults.front().message);
            return -1;
        }
        question = NsrRules::SaveQuestion(*this, document);
        return 0;
    });
}

void TNsrItem::DeriveFromProp(const QString &column)
{
    if (column != QLatin1String("ZZHM") || m_ZZLX != NsrRules::ResidentCard)
        return;
    // Depends on the type being set already: a number entered before its type derives nothing. If
    // no valid ISO date comes out, birth date and sex both stay as they are.
    const QString number = PlainNumber(m_ZZHM);
    const QDate born = QDate::fromString(GetBaseFuncs()->IDCardBirthDate(number), Qt::ISODate);
    if (!born.isValid())
        return;
    SetCSNY(born);
    SetXB(GetBaseFuncs()->IDCardSex(number));
}

int TNsrItem::CheckZZLXGJ(const QString &zzlx, const QString &gj) const
{
    return NsrRules::NationalityFits(zzlx, gj) ? 0 : -1;
}
