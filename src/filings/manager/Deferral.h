#pragma once

#include "Filing.h"
#include "interfaces/filings/IKRV_YHBA_DYBAManager.h"

extern const FilingKind Deferrals;

// The filings of all four tables, with the fields of all. What is made of them has the interface of its table.
class TDeferral : public TFiling, public IKRV_YHBA_DYBADeclareItem {
public:
    enum When { Changing, Adding, Sending };

    explicit TDeferral(const QString &table) : TFiling(Deferrals, table) { }

    const PropertyTable &Fields() const override;
    const PropertyTable &Properties() const override;
    QString CellText(const PropertyInfo &field) const override;

    QString UNIQUEDECLAREID() const override { return record.key; }
    int SBZT() const override { return record.state == fisNew ? 0 : 2; }
    int SBFKBZ() const override { return Outcome(); }
    void SetFKXX(const QString &value) override { record.answer = value; }
    bool Verify(QString &message, QString &property, const QString &tag) const override;
    QString ReportYear() const override;

    bool Check(When when, QString &message, QString &property) const;
    bool Has(const char *box) const;

private:
    int NSRS() const { return record.persons; }
    void IgnoreNSRS(int) { } // a control shows it, and writes what it shows
    QString BGSSFXZXHY() const { return m_BGSSFXZXHY; }
    QString BDGSSFXZXHY() const { return m_BDGSSFXZXHY; }
    void SetBGSSFXZXHY(const QString &value) { m_BGSSFXZXHY = value == u"-1" ? QString() : value; }
    void SetBDGSSFXZXHY(const QString &value) { m_BDGSSFXZXHY = value == u"-1" ? QString() : value; }

    QString m_LXR, m_LXDH, m_BGSSFXZXHY, m_BDGSMC, m_BDGSSFXZXHY, m_BDGSNSRSBH, m_GPDM, m_JSCGMC, m_FZBM, m_JSCGZSBH;
    QString m_JSCGLX = QStringLiteral("0");
    bool m_GQJLFSGPQQ = false, m_GQJLFSXZXGP = false, m_GQJLFSGQJL = false, m_GQJLFSJSRG = false;
    FilingCount m_LYPJRS;
    Money m_PGJ, m_JSCGYZ, m_HLSF;
};

// Rows of all eight data types, likewise.
class TDeferralRow : public TFilingRow, public IKRV_YHBA_DYBAItem {
public:
    explicit TDeferralRow(const QString &dataType) : TFilingRow(dataType) { }

    const PropertyTable &Fields() const override;
    const PropertyTable &Properties() const override;
    void Complete(const TFiling &) override { Recompute(); }

    QString SJLB() const override { return code; }
    int ZH() const override { return group; }
    bool Verify(QString &message) const override;
    QString DisplayText(const QString &property) const override;
    void Recompute() override;

private:
    FilingDate m_SYR, m_XQR, m_JJR, m_KCSR, m_GPDJR;
    FilingCount m_GS, m_XQGS, m_BPCJJS, m_ZGPS, m_JLGPS;
    Money m_QDCB, m_RZSGYS, m_XQRSJ, m_XQJ, m_GPDJRSJ, m_JJRSJ, m_SJCZZE, m_SYRSJ, m_SE;
    Percentage m_CGBL;
    QString m_LXDZ, m_LXDH;
    // What became of the shares of each form in a year, and of all: shares transferred and left, with their rates.
#define FORM(Name)                                                                                                     \
    FilingCount m_##Name##_ZRGS, m_##Name##_SYGS;                                                                      \
    Percentage m_##Name##_ZRCGBL, m_##Name##_SYCGBL;
    FORM(GPQQ)
    FORM(XZXGP)
    FORM(GQJL)
    FORM(JSRG)
    FORM(ZTQK)
#undef FORM
};
