/*
 * Merges a person three ways: his own values, those of the other side, and what both last agreed
 * on. Columns are grouped into facts, which are taken or disputed as a whole. Merge changes the
 * person only if nothing about him is disputed; otherwise Dispute notes a line, and Question later
 * joins the lines into one text. Taken and disputed persons add up over the calls on one object.
 */
#include "NsrMerge.h"

#include "NsrExchange.h"
#include "NsrSheetColumns.h"
#include "NsrTexts.h"
#include "frame/Dates.h"

#include <map>

namespace {

// Columns that mean something only together are taken together.
QString FactOf(const QString &column)
{
    // Maps a dependent column to the one that names the fact; a column not listed here or under an
    // address prefix is a fact of its own.
    static const QHash<QString, QString> facts = {
        {"ZZHM", "ZZLX"}, {"WJR_QTZZHM", "WJR_QTZZLX"}, {"LZRQ", "NSRZT"}, {"CJZH", "SFCJ"}, {"LSZH", "SFLS"},
        {"KHYH", "YHZH"}, {"KHYH_SHENG", "YHZH"}};
    for (const QString &address : {QStringLiteral("JCJZD_"), QStringLiteral("LXDZ_"), QStringLiteral("HJSZD_")}) {
        if (column.startsWith(address))
            return address;
    }
    return facts.value(column, column);
}

// What the tax authority gives with a document.
const QStringList Numbers = {"ZRRDZDAH", "ZRRDJXH", "NSRSBH", "RZZT"};

std::map<QString, QStringList> Facts()
{
    std::map<QString, QStringList> facts;
    for (int column = 0; column < TNsrItem::ColumnCount; ++column) {
        // The table begins with the base properties, so the place of KJYWRID is added to get from
        // a column to its name.
        static const int first = TNsrItem::Table().IndexOf(u"KJYWRID");
        const QString name = TNsrItem::Table().At(first + column).name;
        // The numbers aren't compared, as they come along with a document that is taken.
        if (TNsrItem::IsTold(static_cast<TNsrItem::Column>(column)) && !Numbers.contains(name) && name != u"BDDAH")
            facts[FactOf(name)].append(name);
    }
    return facts;
}

} // namespace

QJsonObject NsrMerge::Merge(TNsrItem &person, const QJsonObject &agreed, const QJsonObject &record)
{
    static const std::map<QString, QStringList> facts = Facts();
    const Ref<TNsrItem> other = MakeRef<TNsrItem>();
    NsrExchange::Apply(record, *other);
    // The record goes through a blank person first, so both sides are in the form Told gives and
    // can be compared.
    const QJsonObject own = NsrExchange::Told(person), theirs = NsrExchange::Told(*other);
    // Without anything agreed on, as after a restore, nobody can say which side has changed.
    const bool isUncertain = agreed.isEmpty() && !person.ZRRDZDAH().isEmpty();
    QStringList taken, disputed;
    for (const auto &[fact, columns] : facts) {
        const auto differ = [&](const QJsonObject &one, const QJsonObject &two) {
            return std::ranges::any_of(columns, [&](const QString &column) { return one[column] != two[column]; });
        };
        // Agreed A, here A, there B goes on and is taken; agreed A, here B, there A stops here,
        // and the own change stays.
        if (!differ(theirs, own) || (!isUncertain && !differ(theirs, agreed)))
            continue;
        // Who was entered anew doesn't say that he has never left.
        const bool isUnsaid = fact == u"NSRZT" && agreed.isEmpty() && !isUncertain && person.NSRZT() == 0
            && !HasDate(person.LZRQ()) && person.RZSGRQ() <= other->LZRQ();
        const bool isChangedHere = !isUnsaid && (isUncertain || differ(own, agreed));
        // With Winner::Own a fact changed here enters neither list and so stays as it is.
        if (!isChangedHere || m_winner == Winner::Theirs)
            taken += columns;
        else if (m_winner == Winner::Asked)
            disputed += columns;
    }
    // One disputed fact holds back the undisputed ones too, so the person isn't left half merged.
    if (!disputed.isEmpty()) {
        Dispute(person, *other, disputed);
        return theirs;
    }
    if (taken.contains("ZZHM")) {
        QJsonObject numbers;
        for (const QString &number : Numbers)
            numbers[number] = record[number];
        NsrExchange::Apply(numbers, person);
    }
    for (const QString &column : std::as_const(taken))
        person.SetPropValueByName(column, other->GetPropValueByName(column));
    m_taken += !taken.isEmpty();
    return theirs;
}

void NsrMerge::Dispute(const TNsrItem &own, const TNsrItem &theirs, const QStringList &columns)
{
    constexpr int shown = 10;
    if (++m_disputed > shown)
        return;
    const auto text = [](const TNsrItem &person, const QString &column) {
        const QString shownText = NsrTexts::Display(person, column);
        return shownText.isEmpty() ? QStringLiteral("空") : shownText;
    };
    QStringList differences;
    for (const QString &column : columns) {
        // Columns without a caption, or that look the same as text, are left out of the line.
        const NsrSheetColumn *const known = FindNsrSheetColumn(column.toStdString());
        const QString here = text(own, column), there = text(theirs, column);
        if (known && here != there)
            differences.append(
                QStringLiteral("%1本机为%2、税务局为%3").arg(QString::fromUtf8(known->caption), here, there));
    }
    m_lines.append(QStringLiteral("%1（%2）：%3").arg(own.XM(), own.ZZHM(), differences.join(u'，')));
}

QString NsrMerge::Question() const
{
    if (m_disputed == 0)
        return {};
    QString lines = m_lines.join(QStringLiteral("；\r\n"));
    // Names the total, not the remainder: with 12 disputed persons, ten lines are followed by 12.
    if (m_disputed > m_lines.size())
        lines += QStringLiteral("；\r\n等%1人").arg(m_disputed);
    return QStringLiteral("以下人员的信息在其他电脑上也修改并报送过，请选择以哪一方为准：\r\n%1。").arg(lines);
}
