/*
 * Declares a filing of cash rewards, with TReward as its head and TRewardedPerson as one of its
 * rows; Rewards ties the two to their tables and checks. RewardCodes translates between the codes
 * the fields hold and the names people read.
 */
#pragma once

#include "Filing.h"
#include "frame/Value.h"
#include "interfaces/filings/IKRV_YHBA_KJCGZHXJJLBAManager.h"

extern const FilingKind Rewards;

// The codes of a filing of money for technology.
namespace RewardCodes {
// Empty for a property that isn't coded, so this also serves as the test for one.
QStringList Names(const char *property);
QString NameOf(const char *property, const QString &code);
QString CodeOf(const char *property, const QString &name);
} // namespace RewardCodes

// Money that a company gave to those who made its technology.
class TReward final : public TFiling, public IKRV_YHBA_KJCGZHXJJLBASBInfo {
public:
    TReward() : TFiling(Rewards, {}) { }

    const PropertyTable &Fields() const override;
    QJsonObject Sent() const override;
    void Tidy() override;
    QString CellText(const PropertyInfo &field) const override;
    void SetCellText(const PropertyInfo &field, const QString &caption, const QString &text) override;
    Money XJJLZE() const override;

    TELQUIN_VALUE(QString, KJYWRLX)
    TELQUIN_VALUE(QString, QT)
    TELQUIN_VALUE(QString, KJCGMC)
    TELQUIN_VALUE(QString, KJCGLX)
    TELQUIN_VALUE(QString, FZBM)
    TELQUIN_VALUE(QString, KJCGZSBH)
    TELQUIN_VALUE(QString, ZHFS)
    TELQUIN_VALUE(QString, JSHTDJJG)
    TELQUIN_VALUE(QString, JSHTBH)
    TELQUIN_VALUE(QString, JSHTXMMC)
    TELQUIN_VALUE(Money, ZHSRE)
    TELQUIN_VALUE(QString, ZHSRSJ)
    TELQUIN_VALUE(QString, GSJGWJH)
    TELQUIN_VALUE(QString, GSJGWJMC)
};

class TRewardedPerson final : public TFilingRow, public IKRV_YHBA_KJCGZHXJJLBAItem {
public:
    using TFilingRow::TFilingRow;

    const PropertyTable &Fields() const override;
    const PropertyTable &Properties() const override;
    QJsonObject Sent() const override;
    INsrItem *Person() const override; // somebody without a name as long as nobody is chosen
    // Empty when the row is in order. It needs the filing, because the day of payment is held
    // against the day of the income there.
    QString Fault(const TReward &filing) const;

    TELQUIN_VALUE(Money, XJJLJE)
    TELQUIN_VALUE(QString, XJJLQDSJ)

private:
    // Mutable because the const Person() fills it on first need. The row owns it, as Person()
    // hands out only a bare pointer.
    mutable Ref<INsrItem> m_nobody;
};
