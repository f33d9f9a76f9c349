/*
 * Describes each group of income items by one constant, with its codes, table, rates and places in
 * menus and reports, and answers questions about it. Find leads from an item's code to its group,
 * whose methods then decide, by their word lists and TaxItemColumns, what is entered, calculated
 * or imported. Groups are told apart by their address, so they have to be passed by pointer or
 * reference: a copy would no longer be recognised. A new group also needs its place in All(), or
 * neither Find nor the report knows it.
 */
#include "TaxItemGroup.h"

#include "TaxItemColumns.h"

#include <QSet>

namespace {

constexpr char IncentivesOfYear[] = "MSSD QT ZYKCDJZE JMSE YKJSE"; // what 0109 counts since January
constexpr char AnyEmployment[] = "*";
constexpr char Employees[] = "10";

// Whether a list of words, separated by blanks, has this one in any letter case.
bool Lists(const char *words, QStringView word)
{
    const QLatin1StringView list(words);
    // Whole words are compared, so 040 isn't found in "0401 0404". An empty list contains nothing.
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

} // namespace

namespace TaxItemGroups {

// Several groups keep their rows in this table, and only SDXM tells them apart: a query for one
// group must ask for it.
constexpr char Apart[] = "KRV_YKYJ_DDJSB";
// Shared in the same way, by labour of both kinds, authors' pay and royalties.
constexpr char Labours[] = "KRV_YKYJ_FGZXJB";

// cumulative has effects beyond the calculation: ReportedValue then reports the stored sums since
// January, and UseDeclaredSums compares them with the declared ones.
const TaxItemGroup Wages{
    .codes = "0101",
    .table = "KRV_YKYJ_GZXJB",
    .name = "正常工资薪金所得",
    .menuPlace = 1,
    .reportPlace = 1,
    .function = "06-02-01-00",
    .checkKeys = "wage",
    .calculation = "KRV_YKYJ_CalcTax",
    .employment = Employees,
    .rates = TaxLaw::YearRates,
    .cumulative = true,
};
// The two places are separate orders: this group is ninth in menus but tenth in reports. Code 0404
// belongs here, but SummaryCodes leaves it out.
const TaxItemGroup Labour{
    .codes = "0401 0404 0499",
    .table = Labours,
    .name = "劳务报酬所得(一般劳务、其他劳务)",
    .menuName = "劳务报酬所得(一般、法律援助补贴、其他非连续劳务)",
    .menuPlace = 9,
    .reportPlace = 10,
    .function = "06-02-02-00",
    .checkKeys = "labor",
    .calculation = "KRV_YKYJ_CalcTax_LWBC",
    .employment = "",
    .rates = TaxLaw::LabourRates,
};
// The employments 21, 22 and 23 are those that ContinuousLabourOf turns into the three codes here,
// so a change in one place needs the other.
const TaxItemGroup CumulativeLabour{
    .codes = "0402 0403 0489",
    .table = Labours,
    .name = "劳务报酬所得(保险营销员、证券经纪人、其他连续劳务)",
    .menuName = "劳务报酬所得(保险营销员、证券经纪人、其他连续劳务)",
    .reportName = "劳务报酬(保险营销员、证券经纪人、其他连续劳务)",
    .menuPlace = 8,
    .reportPlace = 11,
    .function = "06-02-06-00",
    .checkKeys = "laboraccu",
    .calculation = "KRV_YKYJ_CalcTax_AccuLabor",
    .employment = "21 22 23",
    .rates = TaxLaw::YearRates,
    .cumulative = true,
};
const TaxItemGroup AuthorsPay{
    .codes = "0501",
    .table = Labours,
    .name = "稿酬所得",
    .menuPlace = 10,
    .reportPlace = 9,
    .function = "06-02-03-00",
    .checkKeys = "Royalty",
    .calculation = "KRV_YKYJ_CalcTax_GCSD",
    .employment = AnyEmployment,
    .rates = TaxLaw::RoyaltyRates,
};
const TaxItemGroup Royalties{
    .codes = "0601",
    .table = Labours,
    .name = "特许权使用费所得",
    .reportName = "特许权使用费",
    .menuPlace = 11,
    .reportPlace = 12,
    .function = "06-02-04-00",
    .checkKeys = "Franchise",
    .calculation = "KRV_YKYJ_CalcTax_TXQSD",
    .employment = AnyEmployment,
    .rates = TaxLaw::RoyaltyRates,
};
const TaxItemGroup Bonus{
    .codes = "0103",
    .table = "KRV_YKYJ_QNJMXB",
    .name = "全年一次性奖金收入",
    .menuPlace = 2,
    .reportPlace = 2,
    .function = "06-02-01-01",
    .checkKeys = "qnj",
    .calculation = "KRV_YKYJ_CalcTax_QNJ",
    .employment = Employees,
    .rates = TaxLaw::MonthRates,
};
const TaxItemGroup InternalRetirement{
    .codes = "0107",
    .table = Apart,
    .name = "内退一次性补偿金",
    .menuPlace = 3,
    .reportPlace = 3,
    .function = "06-02-01-07",
    .checkKeys = "NTBC",
    .calculation = "KRV_YKYJ_CalcTax_NTBC",
    .employment = Employees,
    .rates = TaxLaw::MonthRates,
};
const TaxItemGroup Severance{
    .codes = "0108",
    .table = Apart,
    .name = "解除劳动合同一次性补偿金",
    .menuPlace = 5,
    .reportPlace = 5,
    .function = "06-02-01-04",
    .checkKeys = "jcht JCHT",
    .calculation = "KRV_YKYJ_CalcTax_JCLDHTYCXBC",
    .employment = Employees,
    .rates = TaxLaw::YearRates,
};
// entered makes LJSRE and YKJSE columns of entry in this group, whatever their use in the table,
// so IsCalculated is false for them. The group isn't cumulative although it carries sums of the
// year: code that cares about those has to name it or ask RestsOnYear.
const TaxItemGroup ShareIncentives{
    .codes = "0109",
    .table = Apart,
    .name = "个人股权激励收入",
    .menuPlace = 13,
    .reportPlace = 13,
    .function = "06-02-05-00",
    .checkKeys = "GRGQJL",
    .calculation = "KRV_YKYJ_CalcTax_GQJL",
    .entered = "LJSRE YKJSE",
    .employment = Employees,
    .rates = TaxLaw::YearRates,
};
const TaxItemGroup Annuities{
    .codes = "0110",
    .table = Apart,
    .name = "年金领取",
    .menuPlace = 4,
    .reportPlace = 4,
    .function = "06-02-01-02",
    .checkKeys = "njlq",
    .calculation = "KRV_YKYJ_CalcTax_NJLQ",
    .employment = AnyEmployment,
    .rates = TaxLaw::MonthRates,
};
const TaxItemGroup EarlyRetirement{
    .codes = "0111",
    .table = Apart,
    .name = "提前退休一次性补贴",
    .menuPlace = 12,
    .reportPlace = 8,
    .function = "06-02-01-03",
    .checkKeys = "TQTX",
    .calculation = "KRV_YKYJ_CalcTax_TQTX",
    .employment = Employees,
    .rates = TaxLaw::YearRates,
};
const TaxItemGroup EnterpriseHeads{
    .codes = "0112",
    .table = Apart,
    .name = "央企负责人绩效薪金延期兑现收入和任期奖励",
    .menuPlace = 6,
    .reportPlace = 6,
    .function = "06-02-01-05",
    .checkKeys = "yqfzrsr",
    .calculation = "KRV_YKYJ_CalcTax_YQFZRSRMXB",
    .employment = Employees,
    .rates = TaxLaw::MonthRates,
};
const TaxItemGroup Housing{
    .codes = "0113",
    .table = Apart,
    .name = "单位低价向职工售房",
    .menuPlace = 7,
    .reportPlace = 7,
    .function = "06-02-01-06",
    .checkKeys = "dwdjxzgsf",
    .calculation = "KRV_YKYJ_CalcTax_DWDJXZGSF",
    .employment = Employees,
    .rates = TaxLaw::MonthRates,
};
const TaxItemGroup DeferredPension{
    .codes = "0114",
    .table = Apart,
    .name = "税收递延型商业养老金",
    .menuPlace = 14,
    .reportPlace = 14,
    .function = "06-02-01-08",
    .checkKeys = "SSDYXSYYLJ",
    .calculation = "KRV_YKYJ_CalcTax_SSDYXSYYLJ",
    .employment = AnyEmployment,
    .rates = TaxLaw::DeferredPensionRates,
};

std::span<const TaxItemGroup *const> All()
{
    // This order decides the order of TaxItemTables, and with it that of the tables in the report.
    // Menus and lists sort by InOrderOf instead.
    static constexpr const TaxItemGroup *all[] = {
        &Wages,           &Labour,          &AuthorsPay,         &Royalties,       &Bonus,
        &Annuities,       &EarlyRetirement, &Severance,          &ShareIncentives, &CumulativeLabour,
        &EnterpriseHeads, &Housing,         &InternalRetirement, &DeferredPension,
    };
    return all;
}

// The caller names the member to sort by, menuPlace or reportPlace; both begin with Wages, Bonus
// and InternalRetirement. Places must differ within one order, because the sort doesn't keep equal
// ones in sequence.
std::vector<const TaxItemGroup *> InOrderOf(int TaxItemGroup::*place)
{
    std::vector<const TaxItemGroup *> groups(All().begin(), All().end());
    std::ranges::sort(groups, {}, place);
    return groups;
}

// Null for a code that no group has, so callers must test the result. No code stands in two
// groups, so the first match is the right one.
const TaxItemGroup *Find(const QString &code)
{
    for (const TaxItemGroup *group : All()) {
        if (group->Serves(code))
            return group;
    }
    return nullptr;
}

} // namespace TaxItemGroups

// Wider than cumulative: share incentives and the yearly bonus are included by their address.
bool TaxItemGroup::RestsOnYear() const
{
    return cumulative || this == &TaxItemGroups::ShareIncentives || this == &TaxItemGroups::Bonus;
}

QStringList TaxItemGroup::Codes() const
{
    return QString::fromLatin1(codes).split(u' ');
}

// The percentages as text, in the order of the brackets that apply in the month. The same group
// may give others for another month.
QStringList TaxItemGroup::Rates(const QString &month) const
{
    QStringList percentages;
    for (const TaxLaw::Bracket &bracket : rates.In(month))
        percentages += QString::number(bracket.percent);
    return percentages;
}

// Legal aid is exempt as a whole: there is no rate to sum it up by.
QStringList TaxItemGroup::SummaryCodes() const
{
    QStringList summed = Codes();
    // Labour's 0401, 0404 and 0499 become 0401 and 0499. Groups without the code keep their list
    // as it is.
    summed.removeOne(QLatin1StringView("0404"));
    return summed;
}

bool TaxItemGroup::Serves(const QString &code) const
{
    return code.size() == 4 && Lists(codes, code);
}

bool TaxItemGroup::Has(QStringView column) const
{
    const TaxItemColumn *const known = TaxItemColumns::Find(column);
    // A column that the table doesn't know counts as present, and "*" stands for all groups.
    // Otherwise only the group's first code is looked up: for Labour the list must contain 0401,
    // and 0499 alone wouldn't do.
    return !known || qstrcmp(known->items, "*") == 0 || Lists(known->items, FirstCode());
}

bool TaxItemGroup::IsEntered(QStringView column) const
{
    const TaxItemColumn *const known = TaxItemColumns::Find(column);
    // A known column is entered if its use says so and the group has it, or if the group's own
    // list names it. Of the unknown ones only BZ is entered.
    return known ? (known->IsEntered() && Has(column)) || Lists(entered, column) : column == u"BZ";
}

bool TaxItemGroup::IsCalculated(const QString &column) const
{
    // Built once, at the first call. Names are kept as the table writes them, so letter case
    // counts here, unlike in TaxItemColumns::Find.
    static const QSet<QString> results = [] { // lists ask for every cell
        QSet<QString> names;
        for (const TaxItemColumn &each : TaxItemColumns::All()) {
            if (each.IsCalculated())
                names += QString::fromLatin1(each.name);
        }
        return names;
    }();
    // Entry takes precedence: LJSRE may be a result elsewhere, but not for share incentives, which
    // list it as entered.
    return results.contains(column) && !IsEntered(column);
}

QString TaxItemGroup::CaptionOf(QStringView column, const QString &usual) const
{
    if (column == u"LJSRE" && !IsEntered(column)) // this month included
        return QStringLiteral("累计收入");
    if (this != &TaxItemGroups::ShareIncentives || !Lists(IncentivesOfYear, column))
        return usual;
    // For example, 本期收入 becomes 本年累计收入. A caption without 本期 just gets the words in front.
    return QStringLiteral("本年累计") + QString(usual).remove(QStringLiteral("本期"));
}

bool TaxItemGroup::Imports(const QString &propName, bool isOfPerson) const
{
    // The item has to be given only where there is a choice: Labour with its three codes takes it
    // from the import, Wages doesn't.
    if (propName == QLatin1String("SDXM"))
        return Codes().size() > 1;
    // Columns of the person and the month are taken in any case. For the rest the name behind the
    // last dot must be one of entry.
    return isOfPerson || propName == QLatin1String("SDYF")
        || IsEntered(QStringView(propName).mid(propName.lastIndexOf(u'.') + 1));
}

// Wages go by 0100 instead of their own 0101, and the groups whose first code starts with 04 all
// go by 0401. Both kinds of labour therefore share one code, and it takes CalculatedParams to tell
// them apart.
QString TaxItemGroup::CalculatedCode() const
{
    const QString code = FirstCode();
    return this == &TaxItemGroups::Wages           ? QStringLiteral("0100")
        : code.startsWith(QLatin1StringView("04")) ? QStringLiteral("0401")
                                                   : code;
}

// Empty for groups outside labour, whose code says enough.
QString TaxItemGroup::CalculatedParams() const
{
    if (!FirstCode().startsWith(QLatin1StringView("04")))
        return {};
    return cumulative ? QStringLiteral("LWBC=ACCUMULATE;") : QStringLiteral("LWBC=INDIVIDUAL;");
}

// Empty for any other employment, so callers can tell that no continuous labour applies.
QString ContinuousLabourOf(int employment)
{
    constexpr int insuranceAgent = 21, securitiesBroker = 22, student = 23;
    return employment == insuranceAgent  ? QStringLiteral("0402")
        : employment == securitiesBroker ? QStringLiteral("0403")
        : employment == student          ? QStringLiteral("0489")
                                         : QString();
}

// Each table once, in the order of its first group: the fourteen groups come down to four tables.
// Without the test the report would write the rows of a shared table again for each of its groups.
QStringList TaxItemTables()
{
    QStringList tables;
    for (const TaxItemGroup *group : TaxItemGroups::All()) {
        if (const QString table = QString::fromLatin1(group->table); !tables.contains(table))
            tables += table;
    }
    return tables;
}
