/*
 * Describes the columns of a taxed income row, gives access to them by name and checks what was
 * entered. One column list, expanded under different macros, yields both the member pointers that
 * SumOf, Verify and Fingerprint walk through and the property table for named access. The item
 * code in m_SDXM selects a group, and the group decides which columns the row has and which are
 * entered. A write by name may also change foreign pay and income and mark the year's sums as
 * entered.
 */
#include "TaxItem.h"

#include "frame/Guarded.h"
#include "frame/services/CodeDictService.h"
#include "income/Dictionaries.h"
#include "income/rows/ForeignPay.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

// Without a dot, lastIndexOf gives -1 and the whole name is returned; BQZXKC.ZFGJJ becomes ZFGJJ.
QString Leaf(const QString &path)
{
    return path.mid(path.lastIndexOf(u'.') + 1);
}

} // namespace

// Each entry sets exactly one of the three member pointers, and callers test them for null to
// learn the type. Shared columns live in the base row, whose member pointers convert to those of
// this class.
std::span<const TKRV_YKYJ_TaxItem::Column> TKRV_YKYJ_TaxItem::Columns()
{
    using T = TKRV_YKYJ_TaxItem;
#define AMOUNT(Name, Group, Use, ...) {{#Name, Group, TaxItemColumn::Use, __VA_ARGS__}, &T::m_##Name},
#define COUNT(Name, Group, Use, ...) {{#Name, Group, TaxItemColumn::Use, __VA_ARGS__}, nullptr, &T::m_##Name},
#define TEXT(Name, Group, Use, ...) {{#Name, Group, TaxItemColumn::Use, __VA_ARGS__}, nullptr, nullptr, &T::m_##Name},
#define SHARED AMOUNT
    static const Column columns[] = {
#include "interfaces/withholding/TaxItemColumns.def"
    };
    return columns;
}

// The split is worked out once and keyed by the address of the group. Group() returns only objects
// that All() lists, so the lookup finds its entry.
const TKRV_YKYJ_TaxItem::Entries &TKRV_YKYJ_TaxItem::EnteredColumns() const
{
    static const auto entries = [] {
        QHash<const TaxItemGroup *, Entries> columnsOf;
        for (const TaxItemGroup *group : TaxItemGroups::All()) {
            for (const Column &column : Columns()) {
                if (group->IsEntered(QString::fromLatin1(column.name)))
                    columnsOf[group].own.push_back(&column);
                else if (column.IsEntered())
                    columnsOf[group].foreign.push_back(&column);
            }
        }
        return columnsOf;
    }();
    return *entries.constFind(&Group());
}

const PropertyTable &TKRV_YKYJ_TaxItem::Properties() const
{
    using T = TKRV_YKYJ_TaxItem;
    using Row = TIncomeRow;
    static const auto properties = [] {
        PropertyTable table(RowProperties());
#define AMOUNT(Name, ...) table.Field<&T::m_##Name>(#Name);
#define COUNT AMOUNT
#define TEXT AMOUNT
#define SHARED(Name, ...) table.Property<&Row::Name, &Row::Set##Name>(#Name);
#include "interfaces/withholding/TaxItemColumns.def"
        // As the column configuration and the forms name them.
#define AMOUNT(Name, Group, ...)                                                                                       \
    if constexpr (sizeof(Group) > 1)                                                                                   \
        table.Field<&T::m_##Name>(Group "." #Name);
// Only amounts whose group literal isn't empty get this second, dotted name; "" has size 1 for its
// terminating zero.
#define COUNT(...)
#define TEXT(...)
#define SHARED AMOUNT
#include "interfaces/withholding/TaxItemColumns.def"
        return table.ReadOnly<&T::LJZXFJKCHJ>("LJZXFJKCHJ")
            .Field<&T::m_BZ>("BZ")
            .Field<&T::m_exemptOf>("MSSDSRE")
            .Field<&T::m_Tag>("Tag")
            .ReadOnly<&Row::GetUniqueID>("UniqueID")
            .Field<&T::m_ErrorMsg>("ErrorMsg")
            .Field<&T::m_ExcelContent>("ExcelContent");
    }();
    return properties;
}

// A column that doesn't hold in the row's month is left out of the sum, even if it has an amount;
// IsTooEarly reports that case.
Money TKRV_YKYJ_TaxItem::SumOf(std::string_view group) const
{
    const int month = m_SDYF.toInt();
    Money sum;
    for (const Column &column : Columns()) {
        if (column.amount && column.IsEntered() && group == column.group && column.since.HoldsIn(month))
            sum += this->*column.amount;
    }
    return sum;
}

// The result is kept until SetSDXM clears it, so a direct change of m_SDXM would leave the old
// group in use. An unknown code counts as wages and is looked up again on each call.
const TaxItemGroup &TKRV_YKYJ_TaxItem::Group() const
{
    if (!m_group)
        m_group = TaxItemGroups::Find(m_SDXM);
    return m_group ? *m_group : TaxItemGroups::Wages;
}

void TKRV_YKYJ_TaxItem::SetSDXM(const QString &value)
{
    m_SDXM = StoredItemCode(value);
    m_group = nullptr;
}

// An exempt amount that comes back unchanged from a form doesn't count as entered for another income.
void TKRV_YKYJ_TaxItem::SetMSSD(Money value)
{
    // The comparison must come before the assignment. With SRE 10000, entering MSSD 500 stores
    // 10000 in m_exemptOf; if SRE then becomes 8000 and a form writes 500 again, m_exemptOf stays
    // 10000.
    if (value != m_MSSD)
        m_exemptOf = m_SRE;
    m_MSSD = value;
}

bool TKRV_YKYJ_TaxItem::HasProperty(const QString &name) const
{
    // The group is part of the key because the same name can have another answer for another item.
    // Each thread fills its own hash, so no lock is needed, but answers are never renewed:
    // properties and groups must stay fixed at run time.
    thread_local QHash<std::pair<const TaxItemGroup *, QString>, bool> known; // grids ask for every cell
    const std::pair<const TaxItemGroup *, QString> key(&Group(), name);
    const auto answer = known.constFind(key);
    if (answer != known.constEnd())
        return *answer;
    const QString column = Leaf(name);
    return *known.insert(key, TIncomeRow::HasProperty(column) && Group().Has(column));
}

QString TKRV_YKYJ_TaxItem::GetPropValueByName(const QString &name) const
{
    return TIncomeRow::GetPropValueByName(Leaf(name));
}

// What somebody enters takes the place of what was worked out.
void TKRV_YKYJ_TaxItem::SetPropValueByName(const QString &name, const QString &text)
{
    // These copies must be taken before the base class writes the value, since the steps below
    // compare the row before and after.
    const Money income = m_SRE;
    const ForeignPay before = Pay();
    const auto sums = std::pair(m_LJSRE, m_YKJSE);
    TIncomeRow::SetPropValueByName(Leaf(name), text);
    ForeignPay pay = Pay();
    // FollowEntry returns the income to keep and may change pay, so its five parts are written
    // back to the row.
    m_SRE = pay.FollowEntry(before, income, m_SRE);
    std::tie(m_SYGS, m_JNTS, m_JWTS, m_JNZF, m_JWZF) =
        std::tie(pay.formula, pay.daysHere, pay.daysAbroad, pay.paidHere, pay.paidAbroad);
    // With m_JZBZ at 0, Fingerprint also counts own columns that their use doesn't mark as
    // entered, which covers sums typed in by hand.
    if (sums != std::pair(m_LJSRE, m_YKJSE))
        m_JZBZ = 0;
}

bool TKRV_YKYJ_TaxItem::AwaitsTax(const QString &property) const
{
    return m_GXBZ != 0 && Group().IsCalculated(Leaf(property));
}

QByteArrayList TKRV_YKYJ_TaxItem::ResultColumns()
{
    QByteArrayList names;
    for (const Column &column : Columns()) {
        if (column.use == TaxItemColumn::Adjusted || (!column.IsEntered() && column.use != TaxItemColumn::Kept))
            names += column.name;
    }
    return names;
}

// It is stored: an empty column adds nothing, so that old rows stay unchanged when there is a new one.
int TKRV_YKYJ_TaxItem::Fingerprint() const
{
    // Column hashes are added up, so the order of the column list doesn't matter. Each hash starts
    // with the column's name: the same amount in another column counts as a change, and so does
    // renaming a column.
    quint64 sum = 0;
    const auto add = [&sum](QLatin1StringView name, const auto &value) {
        quint64 hash = 14695981039346656037u;
        const auto mix = [&hash](quint64 part) { hash = (hash ^ part) * 1099511628211u; };
        for (const char letter : name)
            mix(static_cast<quint64>(letter));
        for (const auto part : value)
            mix(static_cast<quint64>(part));
        sum += hash ^ (hash >> 32);
    };
    const auto addNumber = [&](QLatin1StringView name, qint64 number) {
        if (number != 0)
            add(name, std::array{number});
    };
    const auto addText = [&](QLatin1StringView name, const QString &text) {
        if (!text.isEmpty())
            add(name, text.toStdU16String());
    };
    for (const Column *column : EnteredColumns().own) {
        // A group can list a column as entered that other groups compute, such as LJSRE for share
        // incentives, so being in this list isn't enough.
        if (m_JZBZ != 0 && column->use != TaxItemColumn::Adjusted && !column->IsEntered())
            continue; // nobody entered it
        const QLatin1StringView name(column->name);
        if (column->amount)
            addNumber(name, (this->*column->amount).Count());
        else if (column->count)
            addNumber(name, this->*column->count);
        else
            addText(name, this->*column->text);
    }
    // Items of one group share their columns, so 0401 and 0499 with equal entries differ only by
    // this.
    addText(QLatin1StringView("SDXM"), m_SDXM);
    // The mask keeps 31 bits, so the result is never negative, and the lower bound keeps it from
    // being 0.
    return std::max(1, static_cast<int>(sum & 0x7fffffff));
}

// What is entered into a month that doesn't have the column yet.
bool TKRV_YKYJ_TaxItem::IsTooEarly(Findings &found, const Column &column) const
{
    // The column must be an amount, as the pointer is followed without a test. A zero amount gives
    // no error. Month() % 100 keeps the last two digits: 202201 gives 1.
    return !column.since.HoldsIn(m_SDYF)
        && found.Error(!(this->*column.amount).IsZero(), column.Path(),
                       QStringLiteral("%1从%2年%3月起才能扣除，请清空该项。")
                           .arg(QString::fromUtf8(column.caption))
                           .arg(column.since.Year())
                           .arg(column.since.Month() % 100));
}

bool TKRV_YKYJ_TaxItem::MayBeZero() const
{
    return Group().cumulative || Code() == ShareIncentives;
}

ResultCode TKRV_YKYJ_TaxItem::Verify(QString &propName, const QString &params)
{
    return Guarded("TKRV_YKYJ_TaxItem.Verify", GetErrorInfo(), -1, [&] {
        Findings found(*this, propName, params);
        const bool ofYear = Code() == ShareIncentives;
        found.Error(!GetNsr(), "XM", QStringLiteral("纳税人信息不全，系统不能保存，请检查。"));
        found.Error(m_ZZRQ < m_QSRQ, "QSRQ", QStringLiteral("所得起始日期不能大于所得终止日期。"));
        found.TooLarge(m_SRE, "SRE", "收入");
        found.Alone(m_SRE < 0, "SRE", QStringLiteral("收入不能小于零，请检查。以前月份多发的，请更正该月的申报表。"));
        found.Error(m_SRE.IsZero() && !MayBeZero(), "SRE", QStringLiteral("收入不能小于等于零，请检查。"));

        // For share incentives, MSSD and QT are sums of the year and are measured against LJSRE
        // plus SRE: with 50000 and 10000, up to 60000 passes.
        const Money income = ofYear ? m_LJSRE + m_SRE : m_SRE;
        const char *const exempt = ofYear ? "本年累计免税收入" : "免税收入";
        found.Error(m_MSSD > income, "MSSD", QString::fromUtf8(exempt) + QStringLiteral("不能大于收入，请检查。"))
            || found.TooLarge(m_MSSD, "MSSD", exempt);
        // With SRE 5000 and FY 1000, an MSSD of 4500 passes the check above but fails here, as
        // only 4000 is left.
        found.Error(m_MSSD > m_SRE - m_FY && !m_FY.IsZero(), "MSSD",
                    QStringLiteral("免税收入不能大于（收入-费用），请检查。"));
        found.NotNegative(m_MSSD, "MSSD", exempt);

        const char *const other = ofYear ? "本年累计其他" : "其他", *const otherPath = "BQQTKC.QT";
        if (!found.TooLarge(m_QT, otherPath, other)
            && !found.Error(m_QT > income, otherPath, QString::fromUtf8(other) + QStringLiteral("不能大于收入")))
            found.Error(m_QT > 0 && m_BZ.trimmed().isEmpty(), "BZ",
                        QStringLiteral("根据政策要求，填写【%1】项，需在备注中写明具体扣除项目名称。")
                            .arg(QString::fromUtf8(other)));
        found.NotNegative(m_QT, otherPath, other);

        // The first three have their own checks above; the other four go to VerifyForeignPay as
        // parts of Pay().
        static constexpr std::string_view checkedApart[] = {"SRE", "MSSD", "QT", "JNTS", "JWTS", "JNZF", "JWZF"};
        for (const Column *column : EnteredColumns().own) {
            if (!column->amount || std::ranges::count(checkedApart, column->name) > 0)
                continue;
            const QByteArray caption =
                (column->use == TaxItemColumn::EnteredOfYear ? "累计" : "") + QByteArray(column->caption);
            // The column has to be cleared anyway, so its sign and size aren't reported as well.
            if (IsTooEarly(found, *column))
                continue;
            found.NotNegative(this->*column->amount, column->Path(), caption);
            found.TooLarge(this->*column->amount, column->Path(), caption);
        }

        // PensionLimit gives 0 for months without this deduction; the second condition keeps that
        // from acting as a limit of zero.
        const Money pensions = PensionLimit(m_SDYF);
        found.Error(m_GRYLJ > pensions && pensions > 0, "GRYLJ",
                    QStringLiteral("累计个人养老金超过全年可扣除上限%1元。").arg(pensions.ToText()));

        const Ref<IZHCSCodeDict> limits = GetZHCSCodeDict();
        // Exceeding these limits gives a hint, not an error. A limit of zero is taken as none, so
        // 3000 against 0 stays silent.
        const auto above = [&](Money value, Money limit, const char *property, const char *caption) {
            if (!limit.IsZero() && value > limit)
                found.Hint(true, property,
                           QStringLiteral("%1超过可扣除上限%2元。").arg(QString::fromUtf8(caption), limit.ToText()));
        };
        above(m_ZFGJJ, limits->GetZYKCGJJBySDYF(m_SDYF), "BQZXKC.ZFGJJ", "住房公积金");
        above(m_NJ, limits->GetZYKCNJBySDYF(m_SDYF), "BQQTKC.NJ", "企业(职业)年金");
        above(m_SYJKBX, TaxLaw::HealthInsurance.In(m_SDYF), "BQQTKC.SYJKBX", "商业健康保险");

        // Codes are compared as numbers: 0404 arrives as 404, and text that isn't a number becomes
        // 0 and takes the default branch.
        switch (Code()) {
        case LegalAid:
            found.Error(!TaxLaw::LegalAid.HoldsIn(m_SDYF), "SDXM",
                        QStringLiteral("当前属期不允许填写%1。").arg(GetSDXMCodeDict()->GetNameByCode(m_SDXM)));
            found.Error(m_JMSE > 0, "JMSE", QStringLiteral("法律援助补贴免税，不能填写减免税额。"));
            break;
        case OtherContinuousLabour:
            found.Error(!TaxLaw::FirstJobs.HoldsIn(m_SDYF), "SDXM",
                        QStringLiteral("当前属期不允许填写%1。").arg(GetSDXMCodeDict()->GetNameByCode(m_SDXM)));
            break;
        case InternalRetirement:
            found.Error(m_FTYFS < 1 || m_FTYFS > 999, "FTYFS", QStringLiteral("分摊月份数不能小于等于0或大于999"));
            break;
        case EarlyRetirement:
            found.Error(m_YEARNUM < 1 || m_YEARNUM > 99, "YEARNUM", QStringLiteral("分摊年度数不能小于等于0或大于99"));
            break;
        case Severance:
            found.Hint(GetZHCSCodeDict()->GetDDZGNDPJGZ().IsZero(), "MSSD",
                       QStringLiteral("未取得本地区年平均工资，免税收入请核对。"));
            break;
        case Annuities:
            // Either field is enough to pass; m_SFYCXLQ only picks the field and text of the
            // message.
            found.Error(m_LQFS.isEmpty() && m_LQYY.isEmpty(), m_SFYCXLQ != 0 ? "LQYY" : "LQFS",
                        m_SFYCXLQ != 0 ? QStringLiteral("请选择领取原因。") : QStringLiteral("请选择领取方式。"));
            break;
        default:
            break;
        }
        VerifyForeignPay(found, Pay());
        if (Code() == Wages)
            VerifyWorkDays(found, Pay());

        // The limit of wages follows from the whole year, which their manager knows.
        if (Group().Has(u"ZYKCDJZE") && !Group().cumulative)
            VerifyDonationLimit(found, "ZYKCDJZE", m_ZYKCDJZE, IncomeBeforeDonations());
        return found.Result();
    });
}

// The rates depend on the row's item and month, so both must be set before the call. The first
// rate is the default.
int TKRV_YKYJ_TaxItem::GetSLList(QString &list, int &defaultIndex)
{
    return Guarded("TKRV_YKYJ_TaxItem.GetSLList", GetErrorInfo(), -1, [&] {
        list = Group().Rates(m_SDYF).join(QStringLiteral("\r\n"));
        defaultIndex = 0;
        return 0;
    });
}
