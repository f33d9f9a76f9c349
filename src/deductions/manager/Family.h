#pragma once

#include "frame/BusinessObject.h"
#include "frame/ErrorInfo.h"
#include "interfaces/deductions/IKRV_ZXFJKC_JTCY.h"

class TFamily final : public TBusinessObject, public IKRV_ZXFJKC_JTCY {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    QString NSRID() const override { return m_NSRID; }
    QString BSND() const override { return m_BSND; }
    void SetPerson(const INsrItem *person, const QString &year) override;
    void SetPerson(int kjywrid, const QString &year, const QString &nsrid);
    bool HasSpouse() const override { return m_CYGX == QLatin1String("1"); }
    void SetHasSpouse(bool has) override { m_CYGX = has ? QStringLiteral("1") : QString(); }
    QString XM() const override { return m_XM; }
    QString ZZLX() const override { return m_ZZLX; }
    QString ZZHM() const override { return m_ZZHM; }
    QString GJDQ() const override { return m_GJDQ; }
    QString BZ() const override { return m_BZ; }
    int YZZT() const override { return m_RZZT; }
    bool IsOfTaxpayer() const override { return m_CJLY == QLatin1String("0"); }
    IErrorInfo *ErrorInfo() override { return m_error.Get(); }
    ResultCode Verify(const QString &parameters) override;

    int KJYWRID() const { return m_KJYWRID; }
    QString Fault(const QString &property = {}) const; // empty when all is in order
    void SetYZZT(int state) { m_RZZT = state; }
    bool IsSameSpouse(const TFamily &other) const;
    bool IsLike(const TFamily &other) const; // also in what is told about the spouse
    // The record of somebody who has no spouse any more, which the tax authority may not have heard yet.
    void SetNone();
    bool IsNone() const { return m_CYGX == QLatin1String("0"); }

private:
    int m_KJYWRID = 0;
    QString m_NSRID, m_BSND, m_CYGX;
    QString m_XM, m_ZZLX, m_ZZHM, m_GJDQ, m_BZ;
    int m_RZZT = 0;
    QString m_CJLY = QStringLiteral("1");
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};
