/*
 * Defines the groups of income items as constant records and answers which codes, columns and
 * tables belong to each. Codes and columns are kept as blank-separated words in string literals,
 * which Lists searches for whole words. All() is the central register: Find walks it to get from a
 * stored code to its group, and TaxItemTables collects the table names from it. A group that isn't
 * registered there would be found by neither.
 */
#include "TaxItemGroup.h"

namespace {

constexpr char Common[] = "SRE MSSD QT JMSE BZ";
constexpr char CommonComputed[] = "BQQTKCHJ KCJJCHJ YNSSDE SL SSKCS YNSE YINGKJSE YKJSE YBTSE";
constexpr char AnyEmployment[] = "*";

// Whether a list of words, separated by blanks, has this one in any letter case.
bool Lists(const char *words, QStringView word)
{
    // Whole words are compared, so a part of a word doesn't match. For "FY ZYCB" and zycb, the
    // first pass compares FY; the second starts at 3, finds no further blank, takes the end at 7
    // and matches. An empty list gives false.
    const QLatin1StringView list(words);
    for (qsizetype start = 0; start < list.size();) {
        qsizetype end = list.indexOf(u' ', start);
        if (end < 0)
            end = list.size();
        if (list.sliced(start, end - start).compare(word, Qt::CaseInsensitive) == 0)
            return true;
        start = end + 1;
    }
    return false;
}

bool IsColumnOfItems(QStringView column)
{
    // These columns belong to some groups only. Has() grants a column that isn't named here to
    // every group, so a new column for certain items must be added here as well as to its groups.
    static constexpr char columns[] =
        "FY JBYLAOBXF JBYLBXF SYBXF ZFGJJ BQZXKCHJ NJ SYJKBX SYYLBX YXKCDSF ZYCB JCFY ZYKCDJZE ZNJYZC ZFDKLXZC ZFZJZC "
        "JXJYZC SYLRZC YYZHZC GRYLJ SYGS JNTS JWTS JNZF JWZF FTYFS FTYSRE YEARNUM NJJCFY YWSJFE QBJFE SFYCXLQ LQFS "
        "LQYY "
        "YGZXJSDYJCFYECE LJSRE LJFY LJMSSR LJJCFY LJZXKC LJQTKC LJZYKCDJZE LJJMSE YJCFY";
    return Lists(columns, column);
}

// Literals placed before this macro must end with a blank; otherwise the last word and LJSRE would
// merge into one that matches neither.
#define SUMS "LJSRE LJFY LJMSSR LJJCFY LJZXKC LJQTKC LJJMSE"
#define FOREIGN_STAFF "SYGS JNTS JWTS JNZF JWZF"

} // namespace

namespace TaxItemGroups {

constexpr char Apart[] = "KRV_YKYJ_DDJSB";
constexpr char Labours[] = "KRV_YKYJ_FGZXJB";

const TaxItemGroup Wages{
    "0101",
    "KRV_YKYJ_GZXJB",
    "正常工资薪金所得",
    "JBYLAOBXF JBYLBXF SYBXF ZFGJJ NJ SYJKBX SYYLBX ZNJYZC ZFDKLXZC ZFZJZC JXJYZC SYLRZC YYZHZC GRYLJ "
    "ZYKCDJZE " FOREIGN_STAFF,
    "BQZXKCHJ JCFY LJZYKCDJZE " SUMS,
    "10",
    true,
};
const TaxItemGroup Labour{
    "0401 0404 0499", Labours, "劳务报酬所得(一般劳务、其他劳务)", "SYJKBX SYYLBX YXKCDSF", "FY", "", false,
};
const TaxItemGroup CumulativeLabour{
    "0402 0403 0489",
    Labours,
    "劳务报酬所得(保险营销员、证券经纪人、其他连续劳务)",
    "SYJKBX SYYLBX YXKCDSF GRYLJ",
    "FY ZYCB JCFY " SUMS,
    "21 22 23",
    true,
};
const TaxItemGroup AuthorsPay{"0501", Labours, "稿酬所得", "", "FY", AnyEmployment, false};
const TaxItemGroup Royalties{"0601", Labours, "特许权使用费所得", "", "FY", AnyEmployment, false};
const TaxItemGroup Bonus{
    "0103", "KRV_YKYJ_QNJMXB", "全年一次性奖金收入", "ZYKCDJZE", "", "10", false,
};
const TaxItemGroup InternalRetirement{
    "0107", Apart, "内退一次性补偿金", "FTYFS ZYKCDJZE", "FTYSRE JCFY", "10", false,
};
const TaxItemGroup Severance{"0108", Apart, "解除劳动合同一次性补偿金", "ZYKCDJZE", "", "10", false};
// LJSRE and YKJSE are entered by hand here, whereas wages have LJSRE among their computed columns.
const TaxItemGroup ShareIncentives{
    "0109", Apart, "个人股权激励收入", "LJSRE YKJSE ZYKCDJZE " FOREIGN_STAFF, "", "10", false,
};
const TaxItemGroup Annuities{
    "0110", Apart, "年金领取", "YWSJFE QBJFE SFYCXLQ LQFS LQYY SYJKBX SYYLBX ZYKCDJZE", "", AnyEmployment, false,
};
const TaxItemGroup EarlyRetirement{
    "0111", Apart, "提前退休一次性补贴", "YEARNUM ZYKCDJZE", "NJJCFY JCFY", "10", false,
};
const TaxItemGroup EnterpriseHeads{
    "0112", Apart, "央企负责人绩效薪金延期兑现收入和任期奖励", "ZYKCDJZE", "", "10", false,
};
const TaxItemGroup Housing{"0113", Apart, "单位低价向职工售房", "ZYKCDJZE", "", "10", false};
const TaxItemGroup DeferredPension{"0114", Apart, "税收递延型商业养老金", "ZYKCDJZE", "", AnyEmployment, false};

// No code occurs in two groups, so the order doesn't affect Find; it does set the order of
// TaxItemTables.
std::span<const TaxItemGroup *const> All()
{
    static constexpr const TaxItemGroup *all[] = {
        &Wages,           &Labour,          &AuthorsPay,         &Royalties,       &Bonus,
        &Annuities,       &EarlyRetirement, &Severance,          &ShareIncentives, &CumulativeLabour,
        &EnterpriseHeads, &Housing,         &InternalRetirement, &DeferredPension,
    };
    return all;
}

const TaxItemGroup *Find(const QString &code)
{
    for (const TaxItemGroup *group : All()) {
        if (group->Serves(code))
            return group;
    }
    return nullptr;
}

} // namespace TaxItemGroups

QStringList TaxItemGroup::Codes() const
{
    return QString::fromLatin1(codes).split(u' ');
}

bool TaxItemGroup::Serves(const QString &code) const
{
    return code.size() == 4 && Lists(codes, code);
}

bool TaxItemGroup::IsEntered(QStringView column) const
{
    return Lists(Common, column) || Lists(entered, column);
}

bool TaxItemGroup::Has(QStringView column) const
{
    // For labour, FTYFS is refused because it is listed as a column of certain items and labour
    // has it in neither list; SRE isn't listed there and is accepted.
    return !IsColumnOfItems(column) || Lists(entered, column) || Lists(computed, column);
}

bool TaxItemGroup::Imports(const QString &propName, bool isOfPerson) const
{
    // A sheet needs to name the item only where the group has several codes. This test comes
    // first, so isOfPerson can't override it.
    if (propName == QLatin1String("SDXM"))
        return Codes().size() > 1;
    return isOfPerson || propName == QLatin1String("SDYF")
        || IsEntered(QStringView(propName).mid(propName.lastIndexOf(u'.') + 1));
}

QStringList TaxItemTables()
{
    // Several groups share a table, so each name is added once, at its first use: the fourteen
    // groups give four tables.
    QStringList tables;
    for (const TaxItemGroup *group : TaxItemGroups::All()) {
        if (const QString table = QString::fromLatin1(group->table); !tables.contains(table))
            tables += table;
    }
    return tables;
}
