/*
 * Checks and describes the report of an incentive with shares and the persons who were granted
 * them. Incentives hands the shared filing code its tables, the makers of head and rows, the
 * caption and FaultOf, which checks the whole report. FaultOf looks at the head first and goes on
 * to the rows only when that is in order; TIncentive::Verify gives the same answer as a result
 * code. The field tables tie property names to members, and the checks and CellText go by those
 * names.
 */
#include "Incentive.h"

#include "FilingColumns.h"
#include "RowChecks.h"
#include "frame/services/CodeDictService.h"
#include "frame/sheets/CellTexts.h"
#include "income/Refusal.h"
#include "income/schedules/ScheduleSheet.h"

namespace {

// Codes as GQJLXS holds them; Other serves for SSQYBDQYGX as well.
enum Form { Options = 1, Rights = 3, Other = 9 };

constexpr FilingRows Rows[] = {{"", "KRV_YHBA_GQJLQKBGB_MX", "被激励对象基本情况"}};
constexpr FilingTable Tables[] = {{"", "股权激励情况报告表", "KRV_YHBA_GQJLQKBGB", Rows}};

// The text alone tells whether there is a fault, so the result code is dropped.
QString RowFaultOf(const TFilingRow &row)
{
    QString message;
    (void)dynamic_cast<const TGrantedPerson &>(row).Verify(message);
    return message;
}

QString FaultOf(const TFiling &filing)
{
    const auto &report = dynamic_cast<const TIncentive &>(filing);
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    FieldChecks checks(filing, Tables[0].columns);
    checks.NeedAll();
    // The tax number, and below also the province, is asked for only when the country has the code
    // 156.
    if (report.SSQYGJ() == countries->GetCode156())
        checks.Need("SSQYNSRSBH");
    if (report.BDQYGJ() == countries->GetCode156()) {
        checks.Need("BDQYNSRSBH");
        checks.Need("BDQYSHENG");
    }
    const std::tuple<int, const char *, const char *> choices[] = {{report.SSQYBDQYGX(), "SSQYBDQYGX", "SSQYBDQYGXBZ"},
                                                                   {report.GQJLXS(), "GQJLXS", "GQJLXSBZ"}};
    // Zero means that nothing was chosen. The code 9 needs the note beside it, so 9 in GQJLXS with
    // an empty GQJLXSBZ is refused.
    for (const auto &[choice, property, note] : choices) {
        if (choice == 0)
            checks.Refuse(property, QStringLiteral("【%1】不能为空。"));
        if (choice == Other)
            checks.Need(note);
    }
    checks.Need("JDSSGQJLJHRQ");
    checks.UntilToday("JDSSGQJLJHRQ");
    if (!checks)
        return checks.message;
    const bool isExercised = report.GQJLXS() == Options || report.GQJLXS() == Rights;
    // The row's own Verify doesn't look at the form, so the day that options and rights need is
    // checked here. A fault of the row itself is reported first.
    return FirstRowFault(*filing.List(), QString::fromUtf8(Rows[0].sheet), [&](const TFilingRow &row) {
        const QString fault = RowFaultOf(row);
        FieldChecks day(row, Rows[0].columns);
        if (isExercised)
            day.Need("KXQRQ");
        return fault.isEmpty() ? day.message : fault;
    });
}

QString ChoiceName(const QString &property, const QString &code)
{
// The included list expands to an if for each entry made with one of these two macros; a code
// without an entry ends in the empty text below.
#define INCENTIVE_RELATION(Code, Button, Caption)                                                                      \
    if (property == u"SSQYBDQYGX" && code == QLatin1String(Code))                                                      \
        return QStringLiteral(Caption);
#define INCENTIVE_FORM(Code, Button, Caption)                                                                          \
    if (property == u"GQJLXS" && code == QLatin1String(Code))                                                          \
        return QStringLiteral(Caption);
#include "interfaces/filings/IncentiveChoices.def"
    return {};
}

} // namespace

const FilingKind Incentives = {
    .code = "GQJLQKBGB",
    .tables = Tables,
    .newFiling = [](const QString &) -> Ref<TFiling> { return MakeRef<TIncentive>(); },
    .newRow = [](const QString &rows) -> Ref<TFilingRow> { return MakeRef<TGrantedPerson>(rows); },
    .caption =
        [](const TFiling &filing) {
            return QStringLiteral("股权激励报告【%1】").arg(dynamic_cast<const TIncentive &>(filing).BDQYMC());
        },
    .fault = FaultOf,
    .hasCorrections = true,
};

const PropertyTable &TIncentive::Fields() const
{
// The property gets the member's name without m_, so whoever renames a member must also change the
// texts compared in CellText and passed to the checks.
#define FIELD(Name) .Field<&TIncentive::m_##Name>(#Name)
    // clang-format off
    static const auto table = PropertyTable(BaseProperties())
        FIELD(SSQYMC) FIELD(SSQYNSRSBH) FIELD(SSQYGJ) FIELD(SSQYDZ) FIELD(SSQYLXR) FIELD(SSQYDH)
        FIELD(BDQYMC) FIELD(BDQYNSRSBH) FIELD(BDQYGJ) FIELD(BDQYSHENG) FIELD(BDQYDZ) FIELD(BDQYLXR) FIELD(BDQYDH)
        FIELD(SSQYBDQYGX) FIELD(SSQYBDQYGXBZ) FIELD(GQJLXS) FIELD(GQJLXSBZ) FIELD(JDSSGQJLJHRQ);
    // clang-format on
#undef FIELD
    return table;
}

QString TIncentive::CellText(const PropertyInfo &field) const
{
    const QString text = Text(field);
    if (field.name == u"SSQYGJ" || field.name == u"BDQYGJ")
        return GetGJDQCodeDict()->GetShortNameByCode(text);
    if (field.name == u"BDQYSHENG")
        return GetJZDZCodeDict()->GetProvinceNameByCode(text);
    if (field.name == u"SSQYBDQYGX" || field.name == u"GQJLXS")
        return ChoiceName(field.name, text);
    return text;
}

// Takes in the rows too, and empties the message when there is no fault.
ResultCode TIncentive::Verify(QString &message) const
{
    message = FaultOf(*this);
    return message.isEmpty() ? 0 : -1;
}

const PropertyTable &TGrantedPerson::Fields() const
{
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&TGrantedPerson::m_ZW>("ZW")
                                  .Field<&TGrantedPerson::m_SYGS>("SYGS")
                                  .Field<&TGrantedPerson::m_SYJG>("SYJG")
                                  .Field<&TGrantedPerson::m_SYRQ>("SYRQ")
                                  .Field<&TGrantedPerson::m_KXQRQ>("KXQRQ");
    return table;
}

const PropertyTable &TGrantedPerson::Properties() const
{
    static const PropertyTable table = WithPerson(Fields());
    return table;
}

QString TGrantedPerson::CellText(const PropertyInfo &field) const
{
    return field.name == u"ZW" ? GetZIWUCodeDict()->GetNameByCode(m_ZW) : TFilingRow::CellText(field);
}

void TGrantedPerson::SetCellText(const PropertyInfo &field, const QString &caption, const QString &text)
{
    if (field.name != u"ZW")
        return TFilingRow::SetCellText(field, caption, text);
    // Stored before it is looked at: after the Refusal below m_ZW is empty, not what it was.
    m_ZW = CellTexts::Code(*GetZIWUCodeDict(), text);
    static const QRegularExpression between(QStringLiteral("[\r\n]+"));
    if (m_ZW.isEmpty()) {
        throw Refusal(
            ecMessage,
            QStringLiteral("【%1】不能是“%2”，应为%3。")
                .arg(caption, text, GetZIWUCodeDict()->GetNameList().split(between, Qt::SkipEmptyParts).join(u'、')));
    }
}

ResultCode TGrantedPerson::Verify(QString &message) const
{
    message.clear();
    // Without a person nothing else is looked at, so this is the only message then.
    if (PersonID().isEmpty()) {
        message = QStringLiteral("请选择人员。");
        return -1;
    }
    FieldChecks checks(*this, Rows[0].columns);
    checks.NeedAll();
    checks.NotBeforeField("KXQRQ", "SYRQ");
    message = checks.message;
    return checks ? 0 : -1;
}
