/*
 * Describes one kind of yearly filing, its people abroad, and finds what keeps it from being sent.
 * The generic filing code works through the function pointers in Dispatches. FaultOf checks the
 * year, then has each row verify itself and compares it with earlier rows of the same person and
 * country. Fields lists what is stored, sent and compared, while Properties adds what is merely
 * shown. Cells swap names and codes through the dictionary that DictionaryOf picks.
 */
#include "Dispatch.h"

#include "FilingColumns.h"
#include "RowChecks.h"
#include "frame/services/CodeDictService.h"
#include "frame/sheets/CellTexts.h"
#include "income/schedules/ScheduleSheet.h"

namespace {

constexpr FilingRows Rows[] = {{"", "KRV_YHBA_PYCJBGB_MX", "派遣人员"}};
// The code is empty because record.table holds a year here, which matches no code, so
// FilingKind::Table falls back to this first entry.
constexpr FilingTable Tables[] = {{"", "派员出境个人所得税事项报告表", "KRV_YHBA_PYCJBGB", Rows}};

QString FaultOf(const TFiling &filing)
{
    const auto &report = dynamic_cast<const TDispatch &>(filing);
    if (report.PCSSND().toInt() > FilingDay().year())
        return QStringLiteral("派出年度不能晚于当前年度。");
    using Placed = std::pair<const TDispatchedPerson *, int>;
    // Grouping keeps each row from being compared with all others. Only rows that passed their own
    // checks are entered, so the dates compared are already in order.
    QHash<QString, std::vector<Placed>> stays; // by person and country
    const IItems &rows = *filing.List();
    int place = 0;
    return FirstRowFault(rows, QString::fromUtf8(Rows[0].sheet), [&](const TFilingRow &row) {
        const auto &person = dynamic_cast<const TDispatchedPerson &>(row);
        QString message;
        if (person.Verify(&report, message) != 0)
            return message;
        // The place only moves forward, so rows have to arrive in list order. Counting in the list
        // itself keeps the reported line right even if some rows are passed over.
        while (rows.At<TFilingRow>(place) != &row)
            ++place;
        std::vector<Placed> &others = stays[person.PersonID() + u'/' + person.PWJGHDQ()];
        for (const auto &[other, line] : others) {
            // A row equal in all fields is let through here, so only differing rows count as
            // overlapping.
            if (person.IsAtTheSamePlace(*other) && !person.Equals(other))
                return QStringLiteral("与第%1行的派遣期限重叠。").arg(line);
        }
        others.emplace_back(&person, place + 1);
        return message;
    });
}

} // namespace

const FilingKind Dispatches = {
    .code = "PYCJBGB",
    .tables = Tables,
    .newFiling = [](const QString &year) -> Ref<TFiling> { return MakeRef<TDispatch>(year); },
    .newRow = [](const QString &rows) -> Ref<TFilingRow> { return MakeRef<TDispatchedPerson>(rows); },
    .caption = [](const TFiling &filing) { return QStringLiteral("派员出境报告【%1年度】").arg(filing.BALB()); },
    .fault = FaultOf,
    .hasCorrections = true,
};

const PropertyTable &TDispatch::Properties() const
{
    static const auto table = PropertyTable(BaseProperties()).ReadOnly<&TDispatch::PCSSND>("PCSSND");
    return table;
}

const PropertyTable &TDispatchedPerson::Fields() const
{
// The macro takes the member and its text name from one word, so ZW binds m_ZW to "ZW".
// DictionaryOf and the stored JSON use the same names.
#define FIELD(Name) .Field<&TDispatchedPerson::m_##Name>(#Name)
    // clang-format off
    static const auto table = PropertyTable(BaseProperties())
        FIELD(ZW) FIELD(PWJGHDQ) FIELD(JWGZDWMC) FIELD(JWGZDWDZ) FIELD(PQQXQ) FIELD(PQQXZ) FIELD(JNWSR) FIELD(JSQK)
        FIELD(BZ);
    // clang-format on
#undef FIELD
    return table;
}

const PropertyTable &TDispatchedPerson::Properties() const
{
    static const PropertyTable table = WithPerson(Fields());
    return table;
}

static Ref<IBaseCodeDict> DictionaryOf(const PropertyInfo &field)
{
    return field.name == u"ZW"     ? Ref<IBaseCodeDict>(GetZIWUCodeDict())
        : field.name == u"PWJGHDQ" ? Ref<IBaseCodeDict>(GetGJDQCodeDict())
                                   : nullptr;
}

QString TDispatchedPerson::CellText(const PropertyInfo &field) const
{
    const Ref<IBaseCodeDict> names = DictionaryOf(field);
    return names ? names->GetNameByCode(Text(field)) : TFilingRow::CellText(field);
}

void TDispatchedPerson::SetCellText(const PropertyInfo &field, const QString &caption, const QString &text)
{
    const Ref<IBaseCodeDict> names = DictionaryOf(field);
    if (!names)
        return TFilingRow::SetCellText(field, caption, text);
    // A text for which the dictionary yields no code is refused, so no name gets stored where a
    // code belongs.
    const QString code = CellTexts::Code(*names, text);
    code.isEmpty() ? RefuseText(caption, text) : field.parse(*this, code);
}

ResultCode TDispatchedPerson::Verify(const IKRV_YHBA_PYCJBGBSBInfo *report, QString &message) const
{
    message.clear();
    if (PersonID().isEmpty()) {
        message = QStringLiteral("请选择人员。");
        return -1;
    }
    FieldChecks checks(*this, Rows[0].columns);
    checks.NeedAll();
    if (m_PWJGHDQ == GetGJDQCodeDict()->GetCode156())
        checks.Refuse("PWJGHDQ", QStringLiteral("【%1】不能是中国。"));
    checks.NotBeforeField("PQQXZ", "PQQXQ");
    const int year = report->PCSSND().toInt();
    // The stay has to touch the year, not lie within it: for 2023, May 2022 to March 2024 passes,
    // while a start in 2024 or an end in 2022 is refused. The year fills %1 here, so Refuse finds
    // no place left for a caption.
    if (checks && (PQQXQ().year() > year || PQQXZ().year() < year))
        checks.Refuse("PQQXQ", QStringLiteral("派遣期限不在派出年度%1年内。").arg(year));
    message = checks.message;
    return checks ? 0 : -1;
}

bool TDispatchedPerson::IsAtTheSamePlace(const TDispatchedPerson &other) const
{
    // Both ends count as days of the stay: one ending on June 30 overlaps one starting on June 30,
    // but not one starting on July 1.
    return PersonID() == other.PersonID() && m_PWJGHDQ == other.m_PWJGHDQ && PQQXQ() <= other.PQQXZ()
        && other.PQQXQ() <= PQQXZ();
}
