/*
 * Declares the report of an incentive with shares and the row for a person in it. Both join the
 * shared filing base to an interface from outside, so the same members are reached through plain
 * getters and through the table from Fields().
 */
#pragma once

#include "Filing.h"
#include "frame/Value.h"
#include "interfaces/filings/IKRV_YHBA_GQJLQKBGBManager.h"

extern const FilingKind Incentives;

// The report of an incentive with shares.
class TIncentive final : public TFiling, public IKRV_YHBA_GQJLQKBGBSBInfo {
public:
    TIncentive() : TFiling(Incentives, {}) { }

    const PropertyTable &Fields() const override;
    QString CellText(const PropertyInfo &field) const override;
    ResultCode Verify(QString &message) const override;

    // The count is wider than the interface's int, hence the cast; 0 stands for no choice.
    int SSQYBDQYGX() const override { return static_cast<int>(m_SSQYBDQYGX.value); }
    void SetSSQYBDQYGX(int value) override { m_SSQYBDQYGX.value = value; }
    int GQJLXS() const override { return static_cast<int>(m_GQJLXS.value); }
    void SetGQJLXS(int value) override { m_GQJLXS.value = value; }

    // The macros have to yield members called m_ and the name, since the field table in the source
    // file points to them.
    TELQUIN_VALUE(QString, SSQYMC)
    TELQUIN_VALUE(QString, SSQYNSRSBH)
    TELQUIN_VALUE(QString, SSQYGJ)
    TELQUIN_VALUE(QString, SSQYDZ)
    TELQUIN_VALUE(QString, SSQYLXR)
    TELQUIN_VALUE(QString, SSQYDH)
    TELQUIN_VALUE(QString, BDQYMC)
    TELQUIN_VALUE(QString, BDQYNSRSBH)
    TELQUIN_VALUE(QString, BDQYGJ)
    TELQUIN_VALUE(QString, BDQYDZ)
    TELQUIN_VALUE(QString, BDQYLXR)
    TELQUIN_VALUE(QString, BDQYDH)
    TELQUIN_VALUE(QString, BDQYSHENG)
    TELQUIN_VALUE(QString, SSQYBDQYGXBZ)
    TELQUIN_VALUE(QString, GQJLXSBZ)
    FILING_DAY(JDSSGQJLJHRQ)

private:
    FilingCount m_SSQYBDQYGX, m_GQJLXS;
};

// For ZW, SetCellText turns a name into the code that is kept, and CellText turns it back.
class TGrantedPerson final : public TFilingRow, public IKRV_YHBA_BJLDXJBQKItem {
public:
    using TFilingRow::TFilingRow;

    const PropertyTable &Fields() const override;
    const PropertyTable &Properties() const override;
    QString CellText(const PropertyInfo &field) const override;
    void SetCellText(const PropertyInfo &field, const QString &caption, const QString &text) override;
    ResultCode Verify(QString &message) const override;

    // The interface has text here, while the row keeps a decimal.
    QString SYJG() const override { return m_SYJG.value.ToText(); }
    void SetSYJG(const QString &value) override { m_SYJG = PropertyKind<FilingDecimal>::Parse(value); }

    TELQUIN_VALUE(QString, ZW)
    TELQUIN_VALUE(Money, SYGS)
    FILING_DAY(SYRQ)
    FILING_DAY(KXQRQ)

private:
    FilingDecimal m_SYJG;
};
