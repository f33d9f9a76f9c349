/*
 * Describes the four tables of deferral filings and their eight data types of rows, and decides
 * whether a filing or a row may be kept or sent. The constant Deferrals ties this together: its
 * makers create objects with the interface of their table or data type, and its fault function
 * runs the checks before sending. That function first checks the head, then each row, then what
 * only both together can show. Property tables give the fields by name, and the checks, the
 * display texts and the yearly totals rely on these names.
 */
#include "Deferral.h"

#include "FilingColumns.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/filings/DeferredForms.h"
#include "law/TaxLaw.h"

#include <QSet>

namespace {

// An object offers the interface of its own table or data type and no other, or values would land in the wrong one.
template <class Base, class Interface>
class Typed final : public Base, public Interface {
    using Base::Base;
};
// Each interface makes a class of its own from the same base, so a cast to the interface of
// another table fails although the fields are all there.
template <class Interface>
Ref<TFiling> NewFiling(const QString &table)
{
    return MakeRef<Typed<TDeferral, Interface>>(table);
}
template <class Interface>
Ref<TFilingRow> NewRow(const QString &dataType)
{
    return MakeRef<Typed<TDeferralRow, Interface>>(dataType);
}

// The rows stand in the order 01, 03, 02, not in the order of their codes.
constexpr FilingRows UnlistedRows[] = {{"DYBA0101", "KRV_YHBA_DYBA0101", "股票(权)期权"},
                                       {"DYBA0103", "KRV_YHBA_DYBA0103", "限制性股票"},
                                       {"DYBA0102", "KRV_YHBA_DYBA0102", "股权奖励"}};
constexpr FilingRows ListedRows[] = {{"DYBA0201", "KRV_YHBA_DYBA0201", "股票(权)期权"},
                                     {"DYBA0203", "KRV_YHBA_DYBA0203", "限制性股票"},
                                     {"DYBA0202", "KRV_YHBA_DYBA0202", "股权奖励"}};
constexpr FilingRows TechnologyRows[] = {{"DYBA0301", "KRV_YHBA_DYBA0301", "其他信息"}};
constexpr FilingRows ReportRows[] = {{"DYBA0401", "KRV_YHBA_DYBA0401", "递延纳税明细情况"}};
// A table added here also needs an entry in the makers of Deferrals, and its data types need
// theirs.
constexpr FilingTable Tables[] = {
    {"DYBA01", "非上市公司股权激励个人所得税递延纳税备案表", "KRV_YHBA_DYBA01", UnlistedRows},
    {"DYBA02", "上市公司股权激励个人所得税延期纳税备案表", "KRV_YHBA_DYBA02", ListedRows},
    {"DYBA03", "技术成果投资入股个人所得税递延纳税备案表", "KRV_YHBA_DYBA03", TechnologyRows},
    {"DYBA04", "递延纳税情况年度报告表", "KRV_YHBA_DYBA04", ReportRows},
};

// The day on which the tax of a row would be due.
struct TaxDay {
    const char *dataType, *field;
};
// DYBA0301 and DYBA0401 have no entry, so Verify makes no date checks for them.
constexpr TaxDay TaxDays[] = {{"DYBA0101", "XQR"}, {"DYBA0103", "JJR"}, {"DYBA0102", "SYR"},
                              {"DYBA0201", "XQR"}, {"DYBA0203", "JJR"}, {"DYBA0202", "SYR"}};

QString TableName(const TFiling &filing)
{
    return GetDYBASBLBCodeDict()->GetNameByCode(filing.record.table);
}

// Returns the first fault found, or an empty text when there is none. The head is checked with
// Sending, the strictest case, before any row is looked at.
QString FaultOf(const TFiling &filing)
{
    const auto &head = dynamic_cast<const TDeferral &>(filing);
    QString message, property;
    if (!head.Check(TDeferral::Sending, message, property))
        return message;
    const std::vector<TFilingRow *> rows = filing.Rows();
    if (rows.empty())
        return QStringLiteral("没有明细数据");
    QSet<QString> persons, dataTypes;
    for (const TFilingRow *item : rows) {
        const auto &row = dynamic_cast<const TDeferralRow &>(*item);
        // Verify also refuses a row without a person, and then there is no name to put before the
        // message.
        if (!row.Verify(message))
            return row.Person() ? row.XM() + QStringLiteral("：") + message : message;
        persons.insert(row.PersonID());
        dataTypes.insert(row.code);
    }
    // A ticked box promises rows of its data type. With the box for DYBA0103 ticked and only
    // DYBA0101 rows present, the filing is refused under the caption of that box.
    if (filing.record.table == u"DYBA01" || filing.record.table == u"DYBA02") {
        for (const DeferredForm &form : DeferredForms(filing.record.table)) {
            if (head.Has(form.box) && !dataTypes.contains(QLatin1String(form.rows)))
                return QStringLiteral("【%1】没有明细数据。")
                    .arg(FilingColumns(filing.Table().columns)->CaptionOfPropName(QLatin1String(form.box)));
        }
    }
    // The limit is kept in whole numbers to avoid rounding, and each person counts once however
    // many rows he has. With a staff of 50, 15 persons give 150 against 150 and pass, while 16
    // give 160 and are refused.
    if (const qint64 staff = head.GetPropValueByName(QStringLiteral("LYPJRS")).toLongLong();
        filing.record.table == u"DYBA01" && persons.size() * 10 > staff * 3)
        return QStringLiteral("激励对象%1人，超过近6个月平均人数%2人的30%。").arg(persons.size()).arg(staff);
    return {};
}

} // namespace

const FilingKind Deferrals = {
    .code = "DYBA",
    .tables = Tables,
    .newFiling =
        [](const QString &table) {
            // The key has to be one of these four codes, since the function found is called at
            // once.
            static const QHash<QString, Ref<TFiling> (*)(const QString &)> makers = {
                {"DYBA01", NewFiling<IKRV_YHBA_DYBAFSSGSDeclareInfo>},
                {"DYBA02", NewFiling<IKRV_YHBA_DYBASSGSDeclareInfo>},
                {"DYBA03", NewFiling<IKRV_YHBA_DYBAJSRGDeclareInfo>},
                {"DYBA04", NewFiling<IKRV_YHBA_DYBANDBGBDeclareInfo>},
            };
            return makers[table](table);
        },
    .newRow =
        [](const QString &dataType) {
            static const QHash<QString, Ref<TFilingRow> (*)(const QString &)> makers = {
                {"DYBA0101", NewRow<IKRV_YHBA_DYBAFSSGSGPQQItem>},  {"DYBA0102", NewRow<IKRV_YHBA_DYBAFSSGSGQJLItem>},
                {"DYBA0103", NewRow<IKRV_YHBA_DYBAFSSGSXZXGPItem>}, {"DYBA0201", NewRow<IKRV_YHBA_DYBASSGSGPQQItem>},
                {"DYBA0202", NewRow<IKRV_YHBA_DYBASSGSGQJLItem>},   {"DYBA0203", NewRow<IKRV_YHBA_DYBASSGSXZXGPItem>},
                {"DYBA0301", NewRow<IKRV_YHBA_DYBAJSRGItem>},       {"DYBA0401", NewRow<IKRV_YHBA_DYBANDBGBItem>},
            };
            return makers[dataType](dataType);
        },
    .caption = TableName,
    .fault = FaultOf,
};

const PropertyTable &TDeferral::Fields() const
{
// The text of the macro argument becomes the name of the property, so renaming a member also
// renames the property that the rest of the program asks for.
#define FIELD(Name) .Field<&TDeferral::m_##Name>(#Name)
// These two go through getter and setter instead of the member, because the setter turns "-1" into
// an empty text.
#define ANSWER(Name) .Property<&TDeferral::Name, &TDeferral::Set##Name>(#Name)
    // clang-format off
    static const auto table = PropertyTable(BaseProperties())
        FIELD(LXR) FIELD(LXDH) FIELD(GQJLFSGPQQ) FIELD(GQJLFSXZXGP) FIELD(GQJLFSGQJL) FIELD(GQJLFSJSRG) FIELD(LYPJRS)
        ANSWER(BGSSFXZXHY) FIELD(BDGSMC) ANSWER(BDGSSFXZXHY) FIELD(BDGSNSRSBH) FIELD(GPDM)
        FIELD(JSCGMC) FIELD(JSCGLX) FIELD(FZBM) FIELD(JSCGZSBH) FIELD(PGJ) FIELD(JSCGYZ) FIELD(HLSF);
    // clang-format on
#undef ANSWER
#undef FIELD
    return table;
}

const PropertyTable &TDeferral::Properties() const
{
    // Adds what is not a field of the class: the number of persons, which comes from the record
    // and ignores writing, and the computed report year.
    static const auto table = PropertyTable(Fields())
                                  .Property<&TDeferral::NSRS, &TDeferral::IgnoreNSRS>("NSRS")
                                  .ReadOnly<&TDeferral::ReportYear>("ReportYear");
    return table;
}

QString TDeferral::CellText(const PropertyInfo &field) const
{
    // Only 1 and 0 have a caption. An unanswered question shows as an empty cell and not as a no.
    const QString text = Text(field);
    if (field.type == pdtEnumeration || field.name == u"BGSSFXZXHY" || field.name == u"BDGSSFXZXHY")
        return text == u'1' ? QStringLiteral("是") : text == u'0' ? QStringLiteral("否") : QString();
    // 0 is the initial value and means that nothing was chosen yet, so it is not looked up in the
    // dictionary.
    if (field.name == u"JSCGLX")
        return text == u'0' ? QString() : GetDYBAJSCGCodeDict()->GetNameByCode(text);
    return text;
}

// A report is made in the month after the one that the program works in.
QString TDeferral::ReportYear() const
{
    // The month is yyyyMM and gets a first day to become a date. 201712 leads to January 2018 and
    // the year 2017, while 201711 leads to December 2017 and the year 2016. A month that cannot be
    // read gives an empty text.
    const QDate month = QDate::fromString(record.month + QStringLiteral("01"), u"yyyyMMdd");
    return month.isValid() ? QString::number(month.addMonths(1).year() - 1) : QString();
}

bool TDeferral::Has(const char *box) const
{
    return GetPropValueByName(QLatin1String(box)) == u'1';
}

bool TDeferral::Verify(QString &message, QString &property, const QString &tag) const
{
    // Every tag other than TAG_ADD counts as a change. Sending cannot be asked for here; FaultOf
    // passes it to Check directly.
    return Check(tag == u"TAG_ADD" ? Adding : Changing, message, property);
}

// As long as nothing hangs on it, a filing may be incomplete, but not wrong.
bool TDeferral::Check(When when, QString &message, QString &property) const
{
    FieldChecks checks(*this, Table().columns);
    // A changed filing without persons skips the required fields. Adding and Sending demand them
    // even when there are no persons.
    if (when != Changing || record.persons > 0) {
        if (record.table == u"DYBA03") {
            checks.Need("JSCGMC");
            // A text that is no number converts to 0 and is refused like the initial value 0.
            if (m_JSCGLX.toInt() < 1 || m_JSCGLX.toInt() > 6)
                checks.Refuse("JSCGLX", QStringLiteral("【%1】不能为空。"));
        }
        checks.NeedAll();
    }
    const std::span<const DeferredForm> forms = DeferredForms(record.table);
    // none_of is true for an empty range, so without the test for empty a table that has no forms
    // could never be added or sent.
    if (when != Changing && !forms.empty()
        && std::ranges::none_of(forms, [this](const DeferredForm &form) { return Has(form.box); }))
        checks.Refuse("",
                      record.table == u"DYBA04" ? QStringLiteral("请选择递延纳税股票（权）形式。")
                                                : QStringLiteral("请选择股权激励方式。"));
    // Unlike the checks above, this one also holds for a change of a filing without persons. When
    // both companies are in such a trade, the fault is put on BGSSFXZXHY.
    if (record.table == u"DYBA01" && m_GQJLFSGQJL && (m_BGSSFXZXHY == u'1' || m_BDGSSFXZXHY == u'1'))
        checks.Refuse(m_BGSSFXZXHY == u'1' ? "BGSSFXZXHY" : "BDGSSFXZXHY",
                      QStringLiteral("限制性行业的股权奖励不能递延纳税。"));
    // Both results are overwritten on each call, so message is empty after a successful check.
    message = checks.message;
    property = checks.property;
    return message.isEmpty();
}

const PropertyTable &TDeferralRow::Fields() const
{
#define FIELD(Name) .Field<&TDeferralRow::m_##Name>(#Name)
// Each form has the same four fields, told apart by prefix. CheckReport puts the names together
// from the same prefixes and suffixes.
#define FORM(Name) FIELD(Name##_ZRGS) FIELD(Name##_ZRCGBL) FIELD(Name##_SYGS) FIELD(Name##_SYCGBL)
    // clang-format off
    static const auto table = PropertyTable(BaseProperties())
        FIELD(SYR) FIELD(XQR) FIELD(JJR) FIELD(KCSR) FIELD(GPDJR) FIELD(QDCB) FIELD(GS) FIELD(CGBL) FIELD(RZSGYS)
        FIELD(XQRSJ) FIELD(XQJ) FIELD(XQGS) FIELD(GPDJRSJ) FIELD(JJRSJ) FIELD(SJCZZE) FIELD(BPCJJS) FIELD(ZGPS)
        FIELD(SYRSJ) FIELD(JLGPS) FIELD(LXDZ) FIELD(LXDH)
        FORM(GPQQ) FORM(XZXGP) FORM(GQJL) FORM(JSRG) FORM(ZTQK) FIELD(SE);
    // clang-format on
#undef FORM
#undef FIELD
    return table;
}

const PropertyTable &TDeferralRow::Properties() const
{
    static const PropertyTable table = WithPerson(Fields());
    return table;
}

void TDeferralRow::Recompute()
{
// ZTQK is the sum of the four forms, field by field, and whatever was in it is replaced. Shares of
// 100, 50, 0 and 0 give 150, and rates are added in the same way. Call it after changing a form,
// or the total stays as it was.
#define SUM(Field)                                                                                                     \
    m_ZTQK_##Field.value = m_GPQQ_##Field.value + m_XZXGP_##Field.value + m_GQJL_##Field.value + m_JSRG_##Field.value;
    SUM(ZRGS)
    SUM(ZRCGBL)
    SUM(SYGS)
    SUM(SYCGBL)
#undef SUM
}

QString TDeferralRow::DisplayText(const QString &property) const
{
    // A property that does not exist gives an empty text and no error.
    const PropertyInfo *const field = Properties().Find(property);
    return field ? CellText(*field) : QString();
}

// Shares of an unlisted company have to be held for some time; the tax is deferred until they are sold.
static void CheckUnlisted(FieldChecks &checks, const QString &dataType, const char *taxDay)
{
    // SYR is the day from which the periods below are counted. For DYBA0102 it is also the tax day
    // itself, so that row needs no separate year after the tax day.
    const QDate given = checks.Date("SYR");
    checks.NeedOneOf("GS", "CGBL");
    checks.NotBefore(taxDay, given);
    // An option granted on 2017-03-01 may be exercised up to 2027-03-01.
    if (dataType == u"DYBA0101")
        checks.NotAfter(taxDay, given.addYears(10));
    // Both limits hold, so the later one decides. Shares granted on 2017-01-10 and taxed on
    // 2019-06-01 are held to 2020-01-10 by the first rule and to 2020-06-01 by the second.
    checks.NotBefore("KCSR", given.addYears(3));
    if (dataType != u"DYBA0102")
        checks.NotBefore("KCSR", checks.Date(taxDay).addYears(1));
}

// Tax on shares of a listed company is deferred for a time that the law sets.
static void CheckListed(FieldChecks &checks, const QString &dataType, const char *taxDay)
{
    if (dataType == u"DYBA0201")
        checks.NotAbove("XQJ", "XQRSJ");
    if (dataType == u"DYBA0203") {
        checks.NotBefore("JJR", checks.Date("GPDJR"));
        checks.NotAbove("BPCJJS", "ZGPS");
    }
    // The length is looked up by the month of the tax day, not by today. If it were 12 months, a
    // tax day of 2017-05-10 would end on 2018-05-10, and a filing on that very day would still
    // pass.
    const QDate day = checks.Date(taxDay), end = day.addMonths(TaxLaw::DeferralMonths.In(day.toString(u"yyyyMM")));
    // An invalid date sorts before every valid one, so without the first test a missing day would
    // be reported as an expired period.
    if (day.isValid() && end < FilingDay())
        checks.Refuse(taxDay, QStringLiteral("延期缴税期限已于%1届满，不能备案。").arg(end.toString(Qt::ISODate)));
}

static void CheckReport(FieldChecks &checks, const TDeferralRow &row)
{
    bool isFilled = false;
    // The first six characters of a data type are its table, so DYBA0401 asks for the forms of
    // DYBA04.
    for (const DeferredForm &form : DeferredForms(row.code.left(6))) {
        for (const char *field : {"_ZRGS", "_ZRCGBL", "_SYGS", "_SYCGBL"}) {
            const QByteArray name = QByteArray(form.fields) + field;
            // Once something is filled in, the value is no longer read, but the loop goes on
            // because each rate still has to be checked.
            isFilled = isFilled || row.GetPropValueByName(QString::fromLatin1(name)).toDouble() > 0;
            if (name.endsWith("BL"))
                checks.AtMostAll(name);
        }
    }
    // The fault concerns the row as a whole and is put on GPQQ_ZRGS to have a place. One value
    // above zero in any form is enough.
    if (!isFilled)
        checks.Refuse("GPQQ_ZRGS", QStringLiteral("请填写递延纳税情况。"));
}

bool TDeferralRow::Verify(QString &message) const
{
    // Without a person nothing else is checked, so this message comes alone.
    message = Person() ? QString() : QStringLiteral("请选择人员。");
    if (!message.isEmpty())
        return false;
    FieldChecks checks(*this, "KRV_YHBA_" + code.toLatin1());
    checks.NeedAll();
    for (const TaxDay &day : TaxDays) {
        if (code != QLatin1String(day.dataType))
            continue;
        // The tax day has to lie between the start of the deferral rules and the filing day; the
        // checks for unlisted or listed companies come on top of that.
        checks.NotBefore(day.field, TaxLaw::DeferralMonths.Start().Day());
        checks.NotAfter(day.field, FilingDay());
        code.startsWith(QLatin1String("DYBA01")) ? CheckUnlisted(checks, code, day.field)
                                                 : CheckListed(checks, code, day.field);
    }
    checks.AtMostAll("CGBL");
    if (code == u"DYBA0401")
        CheckReport(checks, *this);
    message = checks.message;
    return message.isEmpty();
}
