/*
 * Reads the formula file into items with their brackets and computes tax, rate and quick deduction
 * from them. The Reader runs once, in the constructor, and m_items is only looked up afterwards.
 * Compute goes from the item to its selector, from the selector's value and the month to a
 * bracket, and from there to the bracket's three formulas. ItemRate and Rates compute nothing:
 * they read the text of the rate formula as a number, which is why a Formula keeps its text beside
 * the parsed expression.
 */
#include "TaxFormulas.h"

#include <QXmlStreamReader>

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

const QString AmountName = QStringLiteral("jsje");
const QString ThresholdName = QStringLiteral("qzd");

// A missing element has an empty text and so gives no value, which Bracket::Holds refuses later
// on.
std::optional<Money> ReadMoney(const QString &text)
{
    const auto number = ReadNumber(text);
    return number ? std::optional(Money::FromDouble(*number)) : std::nullopt;
}

} // namespace

// The file: below its root one individual_income_tax for each item, with the brackets in groups that share a
// validity (formulas_v2) or, in older files, hold at all times (formulas).
class TTaxFormulas::Reader {
public:
    explicit Reader(const QByteArray &xml) : m_xml(xml) { }

    QHash<QString, Item> Run()
    {
        QHash<QString, Item> items;
        // Fails for an empty document too. The root's own name is not checked.
        if (!m_xml.readNextStartElement())
            Fail();
        while (m_xml.readNextStartElement()) {
            if (m_xml.name() != QLatin1String("individual_income_tax")) {
                // Without the skip the next call would step into the children of the unknown
                // element.
                m_xml.skipCurrentElement();
                continue;
            }
            QString code;
            Item item = ReadItem(code);
            if (!items.contains(code)) // the first of equal codes counts
                items.insert(code, std::move(item));
        }
        // readNextStartElement returns false both at the end of the parent and on an error, so one
        // check after the loops covers the nested reads. Throwing here drops the items read so
        // far.
        if (m_xml.hasError())
            Fail();
        return items;
    }

private:
    struct Group {
        bool dated = false;
        QString from;
        QString until;
        std::vector<QHash<QString, QString>> formulas;
    };

    [[noreturn]] void Fail() const
    {
        throw Error(QStringLiteral("line %1: %2").arg(m_xml.lineNumber()).arg(m_xml.errorString()));
    }

    // The texts of the element's children by name.
    QHash<QString, QString> ReadTexts()
    {
        QHash<QString, QString> texts;
        while (m_xml.readNextStartElement()) {
            // The name has to be copied first, because readElementText moves the reader on. Of
            // equal names the last one counts.
            const QString name = m_xml.name().toString();
            // Text inside nested elements is joined in; by default the reader would report an
            // error there.
            texts.insert(name, m_xml.readElementText(QXmlStreamReader::IncludeChildElements));
        }
        return texts;
    }

    Group ReadGroup(bool dated)
    {
        // These limits make an undated group hold in any month, since dates are compared as text.
        Group group{dated, QStringLiteral("00000000"), QStringLiteral("99999999"), {}};
        if (dated) {
            // The attributes belong to the current start element and must be read before the loop
            // moves on. A missing end date stays empty, sorts before any month and so makes the
            // group hold in none.
            group.from = m_xml.attributes().value(QLatin1String("qsrq")).toString();
            group.until = m_xml.attributes().value(QLatin1String("zzrq")).toString();
        }
        while (m_xml.readNextStartElement()) {
            if (m_xml.name() == QLatin1String("design_formulas"))
                group.formulas.push_back(ReadTexts());
            else
                m_xml.skipCurrentElement();
        }
        return group;
    }

    Item ReadItem(QString &code)
    {
        QHash<QString, QString> texts;
        std::vector<Group> groups;
        while (m_xml.readNextStartElement()) {
            const QString name = m_xml.name().toString();
            if (name == QLatin1String("formulas_v2") || name == QLatin1String("formulas"))
                groups.push_back(ReadGroup(name == QLatin1String("formulas_v2")));
            else
                texts.insert(name, m_xml.readElementText(QXmlStreamReader::IncludeChildElements));
        }
        // Formulas are built only after the loop, because the threshold may follow the groups in
        // the file. The code is known only now as well, so it goes back through the parameter.
        code = texts.value(QStringLiteral("sdxm_bm"));
        const QString threshold = texts.value(ThresholdName);
        Item item{Formula(texts.value(QStringLiteral("case")), threshold), {}};
        // One dated group is enough to make the undated ones of the item count for nothing.
        const bool dated = std::any_of(groups.begin(), groups.end(), [](const Group &group) { return group.dated; });
        for (const Group &group : groups) {
            if (group.dated != dated)
                continue;
            for (const auto &formula : group.formulas) {
                // The word max stands for no upper limit, stored as the largest count. Any other
                // text must be a number.
                const QString high = formula.value(QStringLiteral("max"));
                const auto noLimit = Money::FromCount(std::numeric_limits<qint64>::max());
                item.brackets.push_back({group.from, group.until, ReadMoney(formula.value(QStringLiteral("low"))),
                                         high == QLatin1String("max") ? noLimit : ReadMoney(high),
                                         Formula(formula.value(QStringLiteral("jsgs")), threshold),
                                         Formula(formula.value(QStringLiteral("jsgs_sl")), threshold),
                                         Formula(formula.value(QStringLiteral("jsgs_sskcs")), threshold)});
            }
        }
        return item;
    }

    QXmlStreamReader m_xml;
};

// The threshold is put in as text before parsing: with 5000, jsje-qzd becomes jsje-5000. With an
// empty threshold jsje- remains, which can't be read and fails once it is computed.
TTaxFormulas::Formula::Formula(const QString &text, const QString &threshold)
    : m_text(QString(text).replace(ThresholdName, threshold, Qt::CaseInsensitive))
{
    try {
        m_expression.emplace(m_text, QStringList{AmountName});
    } catch (const ConvertError &) {
        // Reported by the computation that needs it.
    }
}

double TTaxFormulas::Formula::Value(Money amount, const Params &params) const
{
    const double value = amount.ToDouble();
    // The stored expression knows the amount alone. With params, or when the first parsing failed,
    // the text is parsed again, and an unreadable one raises here.
    if (params.names.isEmpty() && m_expression)
        return m_expression->Evaluate(std::span(&value, 1));
    std::vector<double> values = params.values;
    // The amount goes last in the values and in the names, so that the indexes agree. Since the
    // first of equal names counts, a param called jsje takes the place of the amount.
    values.push_back(value);
    return TCalcExpr(m_text, params.names + QStringList{AmountName}).Evaluate(values);
}

bool TTaxFormulas::Bracket::HoldsIn(const QString &month) const
{
    // Days are cut off and the months compared as text. A bracket from 20110915 thus holds for all
    // of 201109.
    return QStringView(from).left(6) <= month && month <= QStringView(until).left(6);
}

bool TTaxFormulas::Bracket::Holds(Money selector) const
{
    if (!above || !upTo)
        throw Error(QStringLiteral("a bracket's bound is not a number"));
    // The lower bound is excluded and the upper one included, so between brackets that meet at
    // 1500 the amount 1500 belongs to the lower one.
    return selector > *above && selector <= *upTo;
}

TTaxFormulas::TTaxFormulas(const QByteArray &xml) : m_items(Reader(xml).Run()) { }

TTaxFormulas::Params TTaxFormulas::ReadParams(QString text)
{
    Params params;
    if (text.isEmpty())
        return params;
    text.remove(QLatin1Char(' '));
    QStringList pairs = text.split(QLatin1Char('/'));
    // Each pair ends in a slash, so "a,1/b,2/" splits into two pairs and an empty rest. A text
    // without the last slash, or of blanks alone, is refused.
    bool valid = pairs.size() > 1 && pairs.takeLast().isEmpty();
    for (const QString &pair : pairs) {
        const qsizetype comma = pair.indexOf(QLatin1Char(','));
        const auto value = ReadNumber(QStringView(pair).sliced(comma + 1));
        // Without a comma the index is -1 and the whole pair was read as the value; comma > 0
        // refuses that and an empty name.
        valid = valid && comma > 0 && value;
        if (!valid)
            break;
        params.names.append(pair.left(comma));
        params.values.push_back(*value);
    }
    if (!valid)
        throw TTaxError(2000017, QStringLiteral("用户参数不合格式"));
    return params;
}

TTaxFormulas::Result TTaxFormulas::Compute(const QString &itemCode, Money amount, const QString &month,
                                           const QString &params) const
{
    if (IsEmpty())
        throw TTaxError(2000008, QStringLiteral("没有任何税种计算公式"));
    if (itemCode.isEmpty())
        throw TTaxError(2000009, QStringLiteral("所得项目为空"));
    const auto item = m_items.constFind(itemCode);
    if (item == m_items.constEnd())
        throw TTaxError(2000010, QStringLiteral("没找到对应公式"));
    // Kept outside the try blocks so that its code 2000017 reaches the caller instead of 2000011.
    const Params values = ReadParams(params);

    double selector = 0;
    try {
        selector = item->selector.Value(amount, values);
    } catch (const std::exception &) {
        throw TTaxError(2000011, QStringLiteral("输入算式不正确或者没有输入"));
    }
    if (selector >= 1e13)
        throw TTaxError(2000013, QStringLiteral("输入值太大！"));
    // A bracket from 0 excludes 0 itself, so a zero selector would find none. A clearly negative
    // one such as -5 stays as it is and finds no bracket that starts at 0 or above.
    if (std::abs(selector) < 0.001)
        selector = 0.001; // nothing belongs to the lowest bracket
    if (item->brackets.empty())
        throw TTaxError(2000014, QStringLiteral("该项目配置中没有公式"));
    // The first match in the order of the file counts.
    const auto bracket = std::find_if(item->brackets.begin(), item->brackets.end(), [&](const Bracket &candidate) {
        return candidate.Holds(Money::FromDouble(selector)) && candidate.HoldsIn(month);
    });
    if (bracket == item->brackets.end())
        throw TTaxError(2000015, QStringLiteral("配置文件中[%1]的公式配置上下界不对").arg(itemCode));
    try {
        // Only the tax formula gets the params; a rate or quick deduction that names one fails
        // with 2000016.
        return {Money::FromDouble(bracket->tax.Value(amount, values)), Money::FromDouble(bracket->rate.Value(amount)),
                Money::FromDouble(bracket->quickDeduction.Value(amount))};
    } catch (const std::exception &) {
        throw TTaxError(2000016, QStringLiteral("计算出现错误，检查输入合法性"));
    }
}

Money TTaxFormulas::ItemRate(const QString &itemCode, const QString &month) const
{
    const auto item = m_items.constFind(itemCode);
    if (item == m_items.constEnd())
        return 1;
    // The first day of the month is compared with full dates, unlike in HoldsIn: a bracket from
    // 20110915 doesn't count for 201109.
    const QString day = month + QLatin1String("01");
    for (const Bracket &bracket : item->brackets) {
        const QString rate = bracket.rate.Text().trimmed();
        // The first bracket in force with a rate text decides. 0.2 gives 0.2, while 20 is cut to 1
        // and an expression gives 1.
        if (bracket.from <= day && day <= bracket.until && !rate.isEmpty())
            return std::min(Money(1), ReadMoney(rate).value_or(1));
    }
    return 1;
}

QStringList TTaxFormulas::Rates(const QString &itemCode, const QString &month) const
{
    const auto item = m_items.constFind(itemCode);
    if (item == m_items.constEnd() || item->brackets.empty())
        return {};
    // An item with brackets has 00 even when none of them holds in the month. Equal rates are not
    // merged.
    QStringList rates{QStringLiteral("00")};
    for (const Bracket &bracket : item->brackets) {
        const auto rate = ReadNumber(bracket.rate.Text());
        if (rate && bracket.HoldsIn(month))
            rates.append(
                QStringLiteral("%1").arg(std::lround(*rate < 1 ? *rate * 100 : *rate), 2, 10, QLatin1Char('0')));
    }
    rates.sort();
    return rates;
}
