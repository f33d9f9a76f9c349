#include "NsrRules.h"

#include "frame/Gbk.h"
#include "frame/PropertyText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QDate>

namespace NsrRules {

namespace {

struct Rule {
    const char *column;
    QString (*fault)(const INsrItem &person);
};

struct Limit {
    const char *column;
    const char *caption;
    int length;
    QString (INsrItem::*text)() const;
};

constexpr int MostDocumentBytes = 30;
constexpr Limit Limits[] = {
    {"XM", "姓名", 150, &INsrItem::XM},
    {"CJZH", "残疾证号", 22, &INsrItem::CJZH},
    {"LSZH", "烈属证号", 32, &INsrItem::LSZH},
    {"DZYX", "电子邮箱", 60, &INsrItem::DZYX},
    {"YHZH", "银行账号", 30, &INsrItem::YHZH},
    {"JCJZD_XXDZ", "经常居住地", 80, &INsrItem::JCJZD_XXDZ},
    {"LXDZ_XXDZ", "联系地址", 80, &INsrItem::LXDZ_XXDZ},
    {"HJSZD_XXDZ", "户籍所在地", 80, &INsrItem::HJSZD_XXDZ},
    {"BZ", "备注", 250, &INsrItem::BZ},
};

QString Missing(const char *caption)
{
    return QStringLiteral("人员[%1]未填写。").arg(QString::fromUtf8(caption));
}

QString TooLong(const char *caption, int length)
{
    return QStringLiteral("人员[%1]长度不能超过%2位。").arg(QString::fromUtf8(caption)).arg(length);
}

bool IsForeignEmployee(const INsrItem &person)
{
    return person.SFWJR() && person.GJ() != Domestic && person.RZSGLX() == Employee;
}

QString DocumentFault(const INsrItem &person)
{
    if (person.ZZHM().isEmpty())
        return Missing("证件号码");
    if (ToGbk(person.ZZHM()).size() > MostDocumentBytes)
        return TooLong("证件号码", MostDocumentBytes);
    if (HasSpecialChar(person.ZZHM()))
        return QStringLiteral("人员[证件号码]不能包含特殊字符%1。").arg(SpecialChars);
    QString reason;
    // Some resident numbers don't follow the general rule; the tax authority has vouched for those.
    if (person.ZZLX() == ResidentCard && !person.SFBMD() && GetBaseFuncs()->CheckIDCard(person.ZZHM(), reason) != 0)
        return QStringLiteral("人员[证件号码]不正确，%1").arg(reason);
    return {};
}

QString BirthFault(const INsrItem &person)
{
    if (!HasDate(person.CSNY()))
        return Missing("出生日期");
    return person.CSNY() < QDate::currentDate() ? QString() : QStringLiteral("人员[出生日期]不能大于等于今天。");
}

QString MobileFault(const INsrItem &person)
{
    const ISysConfig *settings = GlobalSysConfig();
    const bool needed = person.RZSGLX() == Employee && (settings->CheckLXDH() || settings->OnlyCheckGYLXDH());
    if (person.LXDH().isEmpty() ? !needed : GetBaseFuncs()->IsMobileNo(person.LXDH()))
        return {};
    return QStringLiteral("请填写以1开头的11位手机号码。");
}

QString LeavingFault(const INsrItem &person)
{
    if (!HasDate(person.LZRQ()))
        return person.NSRZT() != 0 && person.RZSGLX() != OtherEmployment ? Missing("离职日期") : QString();
    return HasDate(person.RZSGRQ()) && person.LZRQ() < person.RZSGRQ()
        ? QStringLiteral("人员[离职日期]必须晚于[任职受雇从业日期]。")
        : QString();
}

QString ExitFault(const INsrItem &person)
{
    if (!HasDate(person.WJR_YJLJSJ()))
        return IsForeignEmployee(person) ? QStringLiteral("境外雇员的[预计离境时间]不能为空。") : QString();
    return HasDate(person.WJR_SCRJSJ()) && person.WJR_SCRJSJ() > person.WJR_YJLJSJ()
        ? QStringLiteral("人员[预计离境时间]必须大于[首次入境时间]。")
        : QString();
}

// In the order of the editor's fields, which is that in which faults are told.
constexpr Rule Rules[] = {
    {"ZZLX",
     [](const INsrItem &person) {
         return GetZZLXCodeDict()->IndexOfPersonCode(person.ZZLX()) < 0 ? QStringLiteral("人员[证件类型]未正确选择。")
                                                                        : QString();
     }},
    {"ZZHM", DocumentFault},
    {"XM", [](const INsrItem &person) { return person.XM().trimmed().isEmpty() ? Missing("姓名") : QString(); }},
    {"GJ",
     [](const INsrItem &person) {
         if (GetGJDQCodeDict()->IndexOfCode(person.GJ()) < 0)
             return QStringLiteral("人员[国籍(地区)]未正确填写。");
         return NationalityFits(person.ZZLX(), person.GJ()) ? QString()
                                                            : QStringLiteral("人员[国籍(地区)]与[证件类型]不符。");
     }},
    {"WJR_CSGJ",
     [](const INsrItem &person) {
         return person.SFWJR() && person.GJ() != Domestic && person.WJR_CSGJ().isEmpty()
             ? QStringLiteral("人员[出生国家(地区)]未正确选择，请修改！")
             : QString();
     }},
    {"XB", [](const INsrItem &person) { return person.XB() < 0 ? Missing("性别") : QString(); }},
    {"CSNY", BirthFault},
    {"CJZH",
     [](const INsrItem &person) { return person.SFCJ() && person.CJZH().isEmpty() ? Missing("残疾证号") : QString(); }},
    {"LSZH",
     [](const INsrItem &person) { return person.SFLS() && person.LSZH().isEmpty() ? Missing("烈属证号") : QString(); }},
    {"LXDH", MobileFault},
    {"DZYX",
     [](const INsrItem &person) {
         return GetBaseFuncs()->IsEmail(person.DZYX()) ? QString() : QStringLiteral("人员[电子邮箱]格式不正确。");
     }},
    {"RZSGLX",
     [](const INsrItem &person) {
         return GetRZSGCYLXCodeDict()->IndexOfCode(QString::number(person.RZSGLX())) < 0
             ? QStringLiteral("人员[任职受雇从业类型]未选择。")
             : QString();
     }},
    {"RZSGRQ",
     [](const INsrItem &person) {
         const bool needed = person.SFBMD() ? person.RZSGLX() == Employee : person.RZSGLX() != OtherEmployment;
         return needed && !HasDate(person.RZSGRQ()) ? Missing("任职受雇从业日期") : QString();
     }},
    {"LZRQ", LeavingFault},
    {"WJR_SSSY",
     [](const INsrItem &person) {
         return person.SFWJR() && person.GJ() != Domestic && person.WJR_SSSY().isEmpty()
             ? QStringLiteral("人员[涉税事由]未选择。")
             : QString();
     }},
    {"WJR_SCRJSJ",
     [](const INsrItem &person) {
         return IsForeignEmployee(person) && !HasDate(person.WJR_SCRJSJ())
             ? QStringLiteral("境外雇员的[首次入境时间]不能为空。")
             : QString();
     }},
    {"WJR_YJLJSJ", ExitFault},
    {"GRTZE",
     [](const INsrItem &person) {
         return person.GRTZE() < Money() ? QStringLiteral("人员[个人投资额]不能小于0。") : QString();
     }},
    {"GRTZBL",
     [](const INsrItem &person) {
         return person.GRTZBL() < Money() || person.GRTZBL() > Money(100)
             ? QStringLiteral("人员[个人投资比例(%)]必须在0到100之间。")
             : QString();
     }},
};

} // namespace

QString Verify(const INsrItem &person, const QString &column)
{
    for (const Limit &limit : Limits) {
        if ((column.isEmpty() || column == QLatin1String(limit.column)) && (person.*limit.text)().size() > limit.length)
            return TooLong(limit.caption, limit.length);
    }
    for (const Rule &rule : Rules) {
        if (!column.isEmpty() && column != QLatin1String(rule.column))
            continue;
        const QString fault = rule.fault(person);
        if (!fault.isEmpty())
            return fault;
    }
    return {};
}

QString SaveQuestion(const INsrItem &person)
{
    return IsOrdinaryName(person.XM())
        ? QString()
        : QStringLiteral("人员姓名[%1]中含有数字或特殊字符，是否继续保存？").arg(person.XM());
}

// Documents that only people of some countries or regions have.
bool NationalityFits(const QString &zzlx, const QString &gj)
{
    static const struct {
        QStringList documents, regions;
        bool only;
    } kinds[] = {
        {{"201", "203", "30", "40", "227"}, {"156"}, true},
        {{"213", "220", "238"}, {"158"}, true},
        {{"210", "237"}, {"344", "446"}, true},
        {{"208", "233"}, {"156", "158", "344", "446"}, false},
    };
    for (const auto &kind : kinds) {
        if (kind.documents.contains(zzlx))
            return kind.regions.contains(gj) == kind.only;
    }
    return true;
}

bool HasSpecialChar(const QString &text)
{
    return std::any_of(text.begin(), text.end(), [](QChar character) { return SpecialChars.contains(character); });
}

bool IsOrdinaryName(const QString &name)
{
    const std::u32string characters = name.toStdU32String();
    return std::all_of(characters.begin(), characters.end(), [](char32_t character) {
        return QChar::isLetter(character)
            || std::u32string_view(U" .·•-'").find(character) != std::u32string_view::npos;
    });
}

bool HasDate(const QDate &date)
{
    return date.isValid() && date != PropertyText::ClearedDate;
}

} // namespace NsrRules
