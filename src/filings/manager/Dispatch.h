/*
 * Declares a yearly filing whose only head value is its year, and its rows, each a person's stay
 * in one country. The rows verify themselves against the filing and can tell whether two stays
 * overlap.
 */
#pragma once

#include "Filing.h"
#include "frame/Value.h"
#include "interfaces/filings/IKRV_YHBA_PYCJBGBManager.h"

extern const FilingKind Dispatches;

// Whom a company had abroad in a year.
class TDispatch final : public TFiling, public IKRV_YHBA_PYCJBGBSBInfo {
public:
    explicit TDispatch(const QString &year) : TFiling(Dispatches, year) { }

    // The year lives in record.table, so no head field has to be stored beside it.
    const PropertyTable &Fields() const override { return BaseProperties(); }
    const PropertyTable &Properties() const override;

    QString PCSSND() const override { return record.table; }
};

class TDispatchedPerson final : public TFilingRow, public IKRV_YHBA_PYCJDetailItem {
public:
    using TFilingRow::TFilingRow;

    const PropertyTable &Fields() const override;
    const PropertyTable &Properties() const override;
    QString CellText(const PropertyInfo &field) const override;
    void SetCellText(const PropertyInfo &field, const QString &caption, const QString &text) override;
    ResultCode Verify(const IKRV_YHBA_PYCJBGBSBInfo *report, QString &message) const override;
    bool IsAtTheSamePlace(const TDispatchedPerson &other) const; // on some day

    // A value declared below is stored, copied and compared only if Fields() in Dispatch.cpp lists
    // it too.
    TELQUIN_VALUE(QString, ZW)
    TELQUIN_VALUE(QString, PWJGHDQ)
    TELQUIN_VALUE(QString, JWGZDWMC)
    TELQUIN_VALUE(QString, JWGZDWDZ)
    FILING_DAY(PQQXQ)
    FILING_DAY(PQQXZ)
    TELQUIN_VALUE(Money, JNWSR)
    TELQUIN_VALUE(QString, JSQK)
    TELQUIN_VALUE(QString, BZ)
};
