/*
 * Checks the record of one person column by column, collects questions the user has to confirm,
 * and clears fields that don't apply. Faults walks the sheet columns and calls the functions that
 * a compile-time table has paired with them; such a function gets a Case and answers with a
 * message, or with an empty text when nothing is wrong. Papers is the shared knowledge about
 * document types: the checks of type, number and nationality and the softer format question in
 * SaveQuestion read it through PaperOf. Tidy alone changes the person. The checks strip document
 * numbers through PlainNumber themselves, so they don't depend on Tidy having run.
 */
#include "NsrRules.h"

#include "NsrSheetColumns.h"
#include "NsrTexts.h"
#include "frame/Dates.h"
#include "frame/Gbk.h"
#include "frame/PlainText.h"
#include "frame/PropertyText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "law/TaxLaw.h"

#include <QDate>
#include <QRegularExpression>

namespace NsrRules {

namespace {

struct Paper {
    const char *code;
    const char *regions; // the nationalities that have it, behind "!" those that don't; empty for any
    const char *form = nullptr; // what its numbers usually look like
    // Null and empty differ here: null means the number isn't put to the card rule, while empty
    // means it is, with no demand on the first digits. A filled list adds the demand that the
    // first six digits are one of its entries.
    const char *area = nullptr; // of numbers that follow the rule of the resident card, with their first digits
    bool isOffered = true;
};

// The first entry with a code wins. A type that has no entry isn't refused by that alone: a stored
// record may still use it if the dictionary knows it, and the number and nationality checks let it
// pass.
constexpr Paper Papers[] = {
    {"201", "156", nullptr, ""},
    {"227", "156", "^[A-Z0-9]{8,9}$"},
    {"210", "344,446", "^[HM]\\d{8}(\\d\\d)?$"},
    {"237", "344,446", nullptr, "810000,820000"},
    {"213", "158", "^\\d{8}(\\d\\d)?$"},
    {"238", "158", nullptr, "830000"},
    {"208", "!156,158,344,446", "^[A-Z0-9]+$"},
    {"233", "!156,158,344,446", "^([A-Z]{3}\\d{12}|9\\d{16}[\\dX])$"},
    {"239", ""},
    {"240", ""},
    {"241", ""},
    // Of earlier times.
    {"203", "156", nullptr, nullptr, false},
    {"30", "156", nullptr, nullptr, false},
    {"40", "156", nullptr, nullptr, false},
    {"220", "158", nullptr, nullptr, false},
};

// The result points into the static table, so it can be kept without owning it. It is null for a
// code without an entry, which callers have to test.
const Paper *PaperOf(const QString &code)
{
    const auto paper =
        std::ranges::find_if(Papers, [&](const Paper &known) { return code == QLatin1String(known.code); });
    return paper == std::end(Papers) ? nullptr : paper;
}

// This is a plain text search, not a comparison of entries. It holds because the codes sought are
// as long as those in the list; a shorter piece, or an empty text, would be found too, so callers
// rule those out first.
bool Has(const char *list, const QString &code)
{
    return QLatin1String(list).contains(code);
}

// Counted in GBK, where a Chinese character takes two bytes: 30 Latin letters or digits fit, but
// just 15 Chinese characters.
constexpr int MostDocumentBytes = 30;

// Holds references to the person and the column, so it must not outlive them. Faults builds a new
// one for the column at hand.
struct Case {
    const INsrItem &person;
    const NsrSheetColumn &column;
    Document document;

    QString Message(const QString &text) const { return text.arg(QString::fromUtf8(column.caption)); }
    QString Missing() const { return Message(QStringLiteral("人员[%1]未填写。")); }
    QString Wrong() const { return Message(QStringLiteral("人员[%1]未正确填写。")); }
    // Message fills %1 with the caption first; the second arg then takes the lowest marker left,
    // which is %2.
    QString TooLong(int limit) const { return Message(QStringLiteral("人员[%1]长度不能超过%2位。")).arg(limit); }

    // Both conditions count: the flag alone isn't enough when the nationality is 156.
    bool IsForeign() const { return person.SFWJR() && person.GJ() != Domestic; }
    bool IsForeignEmployee() const { return IsForeign() && person.RZSGLX() == Employee; }
};

// A code that the dictionary doesn't know may be the fault of the dictionary.
QString Unknown(const ICodeDict &dictionary, const QString &message)
{
    // When the dictionary reports a failure of its own, that text replaces the complaint, so the
    // user isn't blamed for a code that couldn't be looked up.
    const QString failure = NsrTexts::FailureOf(dictionary);
    return failure.isEmpty() ? message : failure;
}

// Types on offer pass at once. A stored record may also keep a retired type or one that just the
// dictionary knows: 203 passes as Stored but is refused as New.
QString TypeFault(const Case &c)
{
    const Paper *const paper = PaperOf(c.person.ZZLX());
    if (paper && paper->isOffered)
        return {};
    const Ref<IZZLXCodeDict> papers = GetZZLXCodeDict();
    if (c.document == Document::Stored && (paper || papers->IndexOfPersonCode(c.person.ZZLX()) >= 0))
        return {};
    return QStringLiteral("人员[证件类型]未正确选择。");
}

// The numbers that the tax authority refuses in any case.
QString HardFault(const Paper &paper, const QString &number)
{
    if (!paper.area)
        return {};
    // The length is tested first because Has would find a short piece such as 8100 inside 810000.
    // For type 237 the number has to begin with 810000 or 820000, and the message joins the two
    // with "或".
    if (*paper.area && (number.size() < 6 || !Has(paper.area, number.left(6))))
        return QStringLiteral("前6位应为%1。").arg(QString::fromLatin1(paper.area).replace(u',', QStringLiteral("或")));
    QString reason;
    // A result of 0 means the number passed; otherwise the reason filled in by the call becomes
    // the message.
    return GetBaseFuncs()->CheckIDCard(number, reason) == 0 ? QString() : reason;
}

// An empty number passes here; whether one is required is left to the callers.
QString NumberFault(const Case &c, const QString &number)
{
    if (ToGbk(number).size() > MostDocumentBytes)
        return c.TooLong(MostDocumentBytes);
    return HasSpecialChar(number)
        ? c.Message(QStringLiteral("人员[%1]不能包含特殊字符")) + SpecialChars + QStringLiteral("。")
        : QString();
}

QString DocumentFault(const Case &c)
{
    const QString number = PlainNumber(c.person.ZZHM());
    if (number.isEmpty())
        return c.Missing();
    // Even a stored record needs a number, so this exit comes after the test for an empty one.
    // Length, characters and card rule matter for new documents.
    if (c.document == Document::Stored)
        return {};
    // Length and special characters are checked before the exemption below, so they bind vouched
    // numbers as well.
    const QString fault = NumberFault(c, number);
    const Paper *const paper = PaperOf(c.person.ZZLX());
    // Some numbers don't follow the rules; the tax authority has vouched for those.
    if (!fault.isEmpty() || !paper || c.person.SFBMD())
        return fault;
    const QString reason = HardFault(*paper, number);
    return reason.isEmpty() ? QString() : QStringLiteral("人员[证件号码]不正确，%1").arg(reason);
}

QString NationalityFault(const Case &c)
{
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    if (countries->IndexOfCode(c.person.GJ()) < 0)
        return Unknown(*countries, c.Wrong());
    // The type's list of regions can be wider than what the number says. With type 237, a number
    // beginning with 81 and nationality 446, the list 344,446 fits, but the number allows just
    // 344, so this is a fault.
    const QString only = OnlyNationality(c.person);
    return NationalityFits(c.person.ZZLX(), c.person.GJ()) && (only.isEmpty() || only == c.person.GJ())
        ? QString()
        : QStringLiteral("人员[国籍(地区)]与[证件类型]不符。");
}

QString BirthFault(const Case &c)
{
    // Tidy tests the same conditions before it derives from the number, so that a missing or
    // impossible date still shows up here. Change both together.
    if (!HasDate(c.person.CSNY()))
        return c.Missing();
    return c.person.CSNY() < QDate::currentDate() ? QString() : QStringLiteral("人员[出生日期]不能大于等于今天。");
}

QString EmploymentFault(const Case &c)
{
    const Ref<IRZSGCYLXCodeDict> types = GetRZSGCYLXCodeDict();
    return types->IndexOfCode(QString::number(c.person.RZSGLX())) < 0
        ? Unknown(*types, QStringLiteral("人员[任职受雇从业类型]未选择。"))
        : QString();
}

QString MobileFault(const Case &c)
{
    const ISysConfig *const settings = GlobalSysConfig();
    // Either setting makes the number compulsory, but for type Employee alone.
    const bool needed = c.person.RZSGLX() == Employee && (settings->CheckLXDH() || settings->OnlyCheckGYLXDH());
    // An empty number is a fault when it is needed; a filled one has to be a mobile number
    // whatever the employment type.
    if (c.person.LXDH().isEmpty() ? !needed : GetBaseFuncs()->IsMobileNo(c.person.LXDH()))
        return {};
    return QStringLiteral("请填写以1开头的11位手机号码。");
}

QString HireFault(const Case &c)
{
    const int type = c.person.RZSGLX();
    // A vouched person needs the date just as Employee, others for each type but OtherEmployment.
    // An InsuranceAgent without a date is thus a fault normally, but not when SFBMD is set.
    const bool needed = c.person.SFBMD() ? type == Employee : type != OtherEmployment;
    return needed && !HasDate(c.person.RZSGRQ()) ? c.Missing() : QString();
}

QString LeavingFault(const Case &c)
{
    const INsrItem &person = c.person;
    // Without a leaving date there is nothing to compare; it is missing just when NSRZT isn't 0
    // and the type isn't OtherEmployment.
    if (!HasDate(person.LZRQ()))
        return person.NSRZT() != 0 && person.RZSGLX() != OtherEmployment ? c.Missing() : QString();
    return HasDate(person.RZSGRQ()) && person.LZRQ() < person.RZSGRQ()
        ? QStringLiteral("人员[离职日期]必须晚于[任职受雇从业日期]。")
        : QString();
}

QString OtherTypeFault(const Case &c)
{
    const INsrItem &person = c.person;
    // The second document is optional as a whole. A number without a type is reported here, a type
    // without a number by OtherNumberFault, so a half-filled pair gives one such message.
    if (!person.SFWJR() || (person.WJR_QTZZLX().isEmpty() && person.WJR_QTZZHM().isEmpty()))
        return {};
    if (person.WJR_QTZZLX().isEmpty())
        return c.Missing();
    const Ref<IZZLXCodeDict> papers = GetZZLXCodeDict();
    // The dictionary links types by name and returns the related ones as a single text with line
    // breaks, hence the comparison of names instead of codes.
    const QStringList fitting =
        papers->GetRelatedNames(papers->GetNameByCode(person.ZZLX())).split(QStringLiteral("\r\n"));
    return fitting.contains(papers->GetNameByCode(person.WJR_QTZZLX()))
        ? QString()
        : QStringLiteral("人员[其他证件类型]与[证件类型]不符。");
}

QString OtherNumberFault(const Case &c)
{
    const QString number = PlainNumber(c.person.WJR_QTZZHM());
    if (!c.person.SFWJR())
        return {};
    // With type and number both empty, NumberFault receives an empty text and finds nothing.
    return number.isEmpty() && !c.person.WJR_QTZZLX().isEmpty() ? c.Missing() : NumberFault(c, number);
}

QString ExitFault(const Case &c)
{
    const INsrItem &person = c.person;
    // The date is compulsory for a foreign employee; other people may leave it out. Once filled,
    // it is compared with the entry date if there is one.
    if (!HasDate(person.WJR_YJLJSJ()))
        return c.IsForeignEmployee() ? QStringLiteral("境外雇员的[预计离境时间]不能为空。") : QString();
    return HasDate(person.WJR_SCRJSJ()) && person.WJR_SCRJSJ() > person.WJR_YJLJSJ()
        ? QStringLiteral("人员[预计离境时间]必须大于[首次入境时间]。")
        : QString();
}

using I = INsrItem;
using Getter = QString (I::*)() const;

// A level of an address can't be without those above it.
template <Getter Level, Getter... Below>
QString RegionFault(const Case &c)
{
    // The fold asks whether at least one lower level is filled. If JCJZD_JD is filled and JCJZD_QX
    // empty, JCJZD_QX is at fault; if the two above are empty as well, they are reported too. The
    // lowest level has nothing below it and needs no such rule.
    return (c.person.*Level)().isEmpty() && (... || !(c.person.*Below)().isEmpty()) ? c.Wrong() : QString();
}

using Rule = QString (*)(const Case &);
// Serves two tables: in Rules the function returns a message, in Texts the value whose length is
// measured.
struct NamedRule {
    // Has to equal the name in NsrSheetColumns exactly. An entry whose name isn't found there is
    // silently left unused.
    const char *column;
    Rule fault;
};

// The order here has no effect on the result, since Faults follows the sheet columns. The lambdas
// must stay without captures to convert to Rule.
constexpr NamedRule Rules[] = {
    {"XM", [](const Case &c) { return c.person.XM().trimmed().isEmpty() ? c.Missing() : QString(); }},
    {"ZZLX", TypeFault},
    {"ZZHM", DocumentFault},
    {"GJ", NationalityFault},
    {"XB", [](const Case &c) { return c.person.XB() < 0 ? c.Missing() : QString(); }},
    {"CSNY", BirthFault},
    {"RZSGLX", EmploymentFault},
    {"LXDH", MobileFault},
    {"RZSGRQ", HireFault},
    {"LZRQ", LeavingFault},
    {"WJR_QTZZLX", OtherTypeFault},
    {"WJR_QTZZHM", OtherNumberFault},
    {"WJR_CSGJ",
     [](const Case &c) {
         return c.IsForeign() && c.person.WJR_CSGJ().isEmpty()
             ? QStringLiteral("人员[出生国家(地区)]未正确选择，请修改！")
             : QString();
     }},
    {"WJR_SSSY",
     [](const Case &c) {
         return c.IsForeign() && c.person.WJR_SSSY().isEmpty() ? QStringLiteral("人员[涉税事由]未选择。") : QString();
     }},
    {"WJR_SCRJSJ",
     [](const Case &c) {
         return c.IsForeignEmployee() && !HasDate(c.person.WJR_SCRJSJ())
             ? QStringLiteral("境外雇员的[首次入境时间]不能为空。")
             : QString();
     }},
    {"WJR_YJLJSJ", ExitFault},
    {"CJZH", [](const Case &c) { return c.person.SFCJ() && c.person.CJZH().isEmpty() ? c.Missing() : QString(); }},
    {"LSZH", [](const Case &c) { return c.person.SFLS() && c.person.LSZH().isEmpty() ? c.Missing() : QString(); }},
    {"DZYX",
     [](const Case &c) {
         // Also called for an empty address, so IsEmail decides whether one may be left out.
         return GetBaseFuncs()->IsEmail(c.person.DZYX()) ? QString() : QStringLiteral("人员[电子邮箱]格式不正确。");
     }},
    {"JCJZD_SHENG", RegionFault<&I::JCJZD_SHENG, &I::JCJZD_SHI, &I::JCJZD_QX, &I::JCJZD_JD>},
    {"JCJZD_SHI", RegionFault<&I::JCJZD_SHI, &I::JCJZD_QX, &I::JCJZD_JD>},
    {"JCJZD_QX", RegionFault<&I::JCJZD_QX, &I::JCJZD_JD>},
    {"LXDZ_SHENG", RegionFault<&I::LXDZ_SHENG, &I::LXDZ_SHI, &I::LXDZ_QX, &I::LXDZ_JD>},
    {"LXDZ_SHI", RegionFault<&I::LXDZ_SHI, &I::LXDZ_QX, &I::LXDZ_JD>},
    {"LXDZ_QX", RegionFault<&I::LXDZ_QX, &I::LXDZ_JD>},
    {"HJSZD_SHENG", RegionFault<&I::HJSZD_SHENG, &I::HJSZD_SHI, &I::HJSZD_QX, &I::HJSZD_JD>},
    {"HJSZD_SHI", RegionFault<&I::HJSZD_SHI, &I::HJSZD_QX, &I::HJSZD_JD>},
    {"HJSZD_QX", RegionFault<&I::HJSZD_QX, &I::HJSZD_JD>},
    {"GRTZE",
     [](const Case &c) {
         return c.person.GRTZE() < Money() ? QStringLiteral("人员[个人投资额]不能小于0。") : QString();
     }},
    {"GRTZBL",
     [](const Case &c) {
         // Both ends are allowed: 0 and 100 pass.
         return c.person.GRTZBL() < Money() || c.person.GRTZBL() > Money(100)
             ? QStringLiteral("人员[个人投资比例(%)]必须在0到100之间。")
             : QString();
     }},
};

// Columns with a limit of characters, and the texts that have one.
#define MAIN(Type, Name, ...) {#Name, [](const Case &c) { return TextOf(c.person.Name()); }},
// Both kinds of column in the included list expand to the same entry.
#define FOREIGN MAIN
// For a QString this overload is preferred to the template. The lambda in MAIN returns by value,
// so the text is copied before a temporary from the getter goes away.
const QString &TextOf(const QString &text)
{
    return text;
}
// Takes the values that aren't texts, such as dates or amounts. Their empty result never exceeds a
// limit, and the list can be expanded without sorting out the types.
template <class T>
QString TextOf(const T &)
{
    return {};
}
constexpr NamedRule Texts[] = {
#include "interfaces/taxpayer/NsrColumns.def"
};

// Compares the contents of the names, not the pointers, and gives null for a column without an
// entry.
template <size_t Count>
constexpr Rule RuleOf(const NamedRule (&rules)[Count], std::string_view column)
{
    for (const NamedRule &rule : rules) {
        if (rule.column == column)
            return rule.fault;
    }
    return nullptr;
}

struct ColumnRules {
    Rule text, fault;
};

// In the order of the columns.
constexpr auto RulesOfColumns = [] {
    // Index for index the same as NsrSheetColumns; Faults relies on that to find the functions
    // without a search by name.
    std::array<ColumnRules, NsrSheetColumns.size()> rules{};
    for (size_t index = 0; index < rules.size(); ++index) {
        const std::string_view name = NsrSheetColumns[index].name;
        // A limit of 0 means no limit, so the text function is left out.
        rules[index] = {NsrSheetColumns[index].limit ? RuleOf(Texts, name) : nullptr, RuleOf(Rules, name)};
    }
    return rules;
}();

} // namespace

std::vector<Fault> Faults(const INsrItem &person, Document document, const QString &column)
{
    std::vector<Fault> faults;
    for (size_t index = 0; index < NsrSheetColumns.size(); ++index) {
        const NsrSheetColumn &checked = NsrSheetColumns[index];
        const auto [text, rule] = RulesOfColumns[index];
        // A named column that doesn't exist gives an empty list, which looks the same as a column
        // without faults.
        if ((!text && !rule) || (!column.isEmpty() && column != QLatin1String(checked.name)))
            continue;
        const Case c{person, checked, document};
        QString message = rule ? rule(c) : QString();
        // The length is looked at just when the rule found nothing, so a column yields at most one
        // fault. The size counts UTF-16 units, unlike the GBK bytes of document numbers.
        if (message.isEmpty() && text && text(c).size() > checked.limit)
            message = c.TooLong(checked.limit);
        if (!message.isEmpty())
            faults.push_back({checked.name, message});
    }
    return faults;
}

QString SaveQuestion(const INsrItem &person, Document document)
{
    QStringList questions;
    if (!IsOrdinaryName(person.XM()))
        questions.append(QStringLiteral("人员姓名[%1]中含有数字或特殊字符，是否继续保存？").arg(person.XM()));
    // The usual form is a matter of new documents without a vouched number; a null paper skips the
    // question below.
    const Paper *const paper = document == Document::New && !person.SFBMD() ? PaperOf(person.ZZLX()) : nullptr;
    // A mismatch is a question and not a fault, because the form is just the usual one. For type
    // 213, 8 or 10 digits pass and 9 digits raise it.
    if (paper && paper->form
        && !QRegularExpression(QLatin1String(paper->form)).match(PlainNumber(person.ZZHM())).hasMatch())
        questions.append(QStringLiteral("人员[证件号码]与[证件类型]的一般格式不符，是否继续保存？"));
    return questions.join(QStringLiteral("\r\n"));
}

void Tidy(INsrItem &person)
{
    person.SetXM(person.XM().trimmed());
    // The numbers are stripped before the derivation below, which starts from ZZHM.
    person.SetZZHM(PlainNumber(person.ZZHM()));
    person.SetWJR_QTZZHM(PlainNumber(person.WJR_QTZZHM()));
    // A resident card tells sex and birthday, unless the tax authority has vouched for an odd number. What is missing
    // or impossible remains a fault.
    if (!person.SFBMD() && person.XB() >= 0 && HasDate(person.CSNY()) && person.CSNY() < QDate::currentDate())
        person.DeriveFromProp(QStringLiteral("ZZHM"));
    if (!person.SFWJR()) {
        const QDate none = PropertyText::ClearedDate;
        // The setters in such a list must share one type, which is why the two dates are cleared
        // separately.
        for (const auto clear :
             {&INsrItem::SetWJR_QTZZLX, &INsrItem::SetWJR_QTZZHM, &INsrItem::SetWJR_CSGJ, &INsrItem::SetWJR_SSSY})
            (person.*clear)({});
        person.SetWJR_SCRJSJ(none);
        person.SetWJR_YJLJSJ(none);
    } else {
        // A foreigner loses the HJSZD address here, so its level rules have nothing left to report
        // after Tidy.
        for (const auto clear : {&INsrItem::SetHJSZD_SHENG, &INsrItem::SetHJSZD_SHI, &INsrItem::SetHJSZD_QX,
                                 &INsrItem::SetHJSZD_JD, &INsrItem::SetHJSZD_XXDZ})
            (person.*clear)({});
    }
    static const QStringList namedInChinese = {"208", "233", "239", "240", "241"};
    // Depends on the document type, not on SFWJR: for types outside the list the name is emptied.
    person.SetWJR_XM(namedInChinese.contains(person.ZZLX()) ? person.WJR_XM().trimmed() : QString());
    if (!person.SFCJ())
        person.SetCJZH({});
    if (!person.SFLS())
        person.SetLSZH({});
    const int type = person.RZSGLX();
    // The value survives for types 10, 21 and 22 when the job began on or after the day of
    // FirstJobs. Someone of type 29 loses it whatever the date.
    if ((type != Employee && type != InsuranceAgent && type != SecuritiesBroker)
        || person.RZSGRQ() < TaxLaw::FirstJobs.Day())
        person.SetRZNDJYQK({});
}

QString OnlyNationality(const INsrItem &person)
{
    // The residence permit of Hong Kong and Macao tells in its number which of them it is.
    if (person.ZZLX() == QLatin1String("237")) {
        // A number beginning with 81 gives 344, one with 82 gives 446. Other beginnings leave the
        // question open with an empty result.
        const QString area = PlainNumber(person.ZZHM()).left(2);
        return area == QLatin1String("81") ? QStringLiteral("344")
            : area == QLatin1String("82")  ? QStringLiteral("446")
                                           : QString();
    }
    const Paper *const paper = PaperOf(person.ZZLX());
    const QString regions = paper ? QString::fromLatin1(paper->regions) : QString();
    // A single code is the answer itself, such as 158 for type 213. An exclusion or a list of
    // several doesn't settle it, so types 208 and 210 give an empty text, as does an unknown type.
    return regions.startsWith(u'!') || regions.contains(u',') ? QString() : regions;
}

// Documents that only people of some countries or regions have.
bool NationalityFits(const QString &zzlx, const QString &gj)
{
    const Paper *const paper = PaperOf(zzlx);
    // Without a restriction even an empty nationality fits; that it is missing is for
    // NationalityFault to report.
    if (!paper || !*paper->regions)
        return true;
    const bool isExcluded = *paper->regions == '!';
    // The empty code is ruled out first because Has would find it in any list. For type 208, code
    // 156 is in the list and the list excludes, so it doesn't fit; a code outside the list does.
    return !gj.isEmpty() && Has(paper->regions, gj) != isExcluded;
}

bool HasSpecialChar(const QString &text)
{
    return std::any_of(text.begin(), text.end(), [](QChar character) { return SpecialChars.contains(character); });
}

bool IsOrdinaryName(const QString &name)
{
    // Rare Chinese characters take two UTF-16 units, neither of which is a letter alone. Whole
    // code points let such names pass. An empty name passes too, since its absence is a fault and
    // not a question.
    const std::u32string characters = name.toStdU32String();
    return std::all_of(characters.begin(), characters.end(), [](char32_t character) {
        return QChar::isLetter(character)
            || std::u32string_view(U" .·•-'").find(character) != std::u32string_view::npos;
    });
}

} // namespace NsrRules
