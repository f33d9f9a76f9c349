#pragma once

#include "income/Export.h"
#include "interfaces/frame/Money.h"
#include "law/ClassifiedItems.h"

#include <QStringList>

// The item of classified income with that code; null for any other income.
INCOME_API const ClassifiedItem *FindClassifiedItem(const QString &sdxm);
INCOME_API bool IsClosed(const QString &sdxm); // no row of it can be declared any more
// Codes of a group's items, as far as they are still in one of the uses.
INCOME_API QStringList ClassifiedCodes(ClassifiedItem::Group group, std::initializer_list<ClassifiedItem::Use> uses);
inline QStringList FormItems(ClassifiedItem::Group group)
{
    return ClassifiedCodes(group, {ClassifiedItem::Open, ClassifiedItem::Closed});
}

// What holds for an item in a month. Rates are in percent.
class INCOME_API ClassifiedRates {
public:
    ClassifiedRates(const QString &sdxm, const QString &month); // raises when nobody knows the item

    const ClassifiedItem &Item() const { return m_item; }
    Money Usual() const { return m_usual; }
    const QList<Money> &Reduced() const { return m_reduced; } // to be chosen instead
    QList<Money> All() const { return m_reduced + QList<Money>{m_usual}; }
    // Of a transfer whose cost is proved or not; a reduced rate that was chosen stays.
    Money ByVoucher(bool hasVoucher, Money chosen) const;
    Money ExemptPart() const { return m_exemptPart; }
    QString WhyTooEarly() const; // for income of the month; empty when it isn't

    static QString Choices(const QList<Money> &rates); // one a line
    static QString Names(QList<Money> rates, const QString &between = {}); // 10%或20%

private:
    const ClassifiedItem &m_item;
    const bool m_isTooEarly;
    Money m_usual;
    QList<Money> m_reduced;
    Money m_exemptPart;
};
