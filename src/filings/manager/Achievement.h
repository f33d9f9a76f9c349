/*
 * Declares a filing on technology turned into shares, with one row class for the persons who got
 * them and one for the technology itself. The classes publish their values through property
 * tables, and each row class can report its own fault as text.
 */
#pragma once

#include "Filing.h"
#include "frame/Value.h"
#include "interfaces/filings/IKRV_YHBA_KJCGBAManager.h"

extern const FilingKind Achievements;

// Technology that was turned into shares: who got them, and what it is.
class TAchievement final : public TFiling, public IKRV_YHBA_KJCGBASBInfo {
public:
    TAchievement() : TFiling(Achievements, {}) { }

    const PropertyTable &Fields() const override;
    IItems *List(const QString &rows) const override;

    TELQUIN_VALUE(QString, DZ)
    TELQUIN_VALUE(QString, LXR)
    TELQUIN_VALUE(QString, LXDH)

private:
    // The const fixes which list the filing holds for its whole life; rows may still be added to
    // it or taken out.
    const Ref<IItems> m_achievements = MakeRef<TItems>();
};

class TAwardedPerson final : public TFilingRow, public IKRV_YHBA_KJCGBAHJRYItem {
public:
    using TFilingRow::TFilingRow;

    const PropertyTable &Fields() const override;
    const PropertyTable &Properties() const override;
    QString CellText(const PropertyInfo &field) const override;
    void SetCellText(const PropertyInfo &field, const QString &caption, const QString &text) override;
    QString Fault() const;

    Money GFSL() const override { return m_GFSL; }
    void SetGFSL(Money value) override { m_GFSL = value.Rounded(); } // hundredths of a share, as they are shown
    QString CZBL() const override { return m_CZBL.value.ToText(); }
    // The text is parsed on the way in and formatted again by CZBL(), so what is read back may be
    // written differently from what was set.
    void SetCZBL(const QString &value) override { m_CZBL = PropertyKind<FilingDecimal>::Parse(value); }

    TELQUIN_VALUE(QString, ZW)
    FILING_DAY(HJSJ)
    TELQUIN_VALUE(QString, SJDWMC)
    TELQUIN_VALUE(Money, HJJE)

private:
    Money m_GFSL;
    FilingDecimal m_CZBL;
};

class TAchievementItem final : public TFilingRow, public IKRV_YHBA_KJCGBAJBQKItem {
public:
    using TFilingRow::TFilingRow;

    const PropertyTable &Fields() const override;
    QString Fault() const;

    TELQUIN_VALUE(QString, KJCGMC)
    TELQUIN_VALUE(QString, JBQKSM)
};
