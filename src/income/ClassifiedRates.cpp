#include "ClassifiedRates.h"

#include "frame/services/CodeDictService.h"
#include "income/Refusal.h"

const ClassifiedItem *FindClassifiedItem(const QString &sdxm)
{
    const auto item = std::ranges::find_if(
        ClassifiedItems, [&](const ClassifiedItem &known) { return sdxm == QLatin1StringView(known.code); });
    return item == std::end(ClassifiedItems) ? nullptr : item;
}

bool IsClosed(const QString &sdxm)
{
    const ClassifiedItem *const item = FindClassifiedItem(sdxm);
    return item && item->use == ClassifiedItem::Closed;
}

QStringList ClassifiedCodes(ClassifiedItem::Group group, std::initializer_list<ClassifiedItem::Use> uses)
{
    QStringList codes;
    for (const ClassifiedItem &item : ClassifiedItems) {
        if (item.group == group && std::ranges::find(uses, item.use) != uses.end())
            codes += QLatin1StringView(item.code);
    }
    return codes;
}

static const ClassifiedItem &RequiredItem(const QString &sdxm)
{
    if (const ClassifiedItem *const item = FindClassifiedItem(sdxm))
        return *item;
    throw Refusal(ecMessage, QStringLiteral("没找到对应公式"));
}

ClassifiedRates::ClassifiedRates(const QString &sdxm, const QString &month)
    : m_item(RequiredItem(sdxm)), m_isTooEarly(month.toInt() < m_item.from), m_usual(m_item.rate->In(month))
{
    for (const ClassifiedItem::Percent *const rate : m_item.reduced) {
        if (rate)
            m_reduced += rate->In(month);
    }
    if (m_item.exemptPart)
        m_exemptPart = m_item.exemptPart->In(month);
}

// The last item of a group takes whatever has none of its own.
QString ClassifiedRates::WhyTooEarly() const
{
    if (!m_isTooEarly)
        return {};
    return QStringLiteral("该所得项目于%1年%2月属期正式生效，若之前属期取得了该项所得，请填写到“%3”项目中。")
        .arg(m_item.from / 100)
        .arg(m_item.from % 100)
        .arg(GetSDXMCodeDict()->GetNameByCode(ClassifiedCodes(m_item.group, {ClassifiedItem::Open}).last()));
}

Money ClassifiedRates::ByVoucher(bool hasVoucher, Money chosen) const
{
    return hasVoucher || m_reduced.isEmpty() ? m_usual : m_reduced.contains(chosen) ? chosen : m_reduced.first();
}

QString ClassifiedRates::Choices(const QList<Money> &rates)
{
    QStringList texts;
    for (const Money rate : rates)
        texts += rate.ToText();
    return texts.join(QStringLiteral("\r\n"));
}

QString ClassifiedRates::Names(QList<Money> rates, const QString &between)
{
    std::ranges::sort(rates);
    QStringList names;
    for (const Money rate : std::as_const(rates))
        names += QString::number(rate.ToDouble()) + u'%';
    return names.join(between);
}
