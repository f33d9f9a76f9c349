/*
 * Declares one head and one row that serve the three kinds of instalment filing through several
 * interfaces at once. The table's code in the head and the code of the row decide which kind it
 * is. Figures flow from head to row: the price and the transferred amount go into Complete and
 * FitsFiling, and the month goes through SetFiling into the check of the plan.
 */
#pragma once

#include "Filing.h"
#include "interfaces/filings/IKRV_YHBA_FQBAManager.h"

extern const FilingKind Instalments;

// Filing and row of all three kinds, with the fields of all; the kind says which are used.
class TInstalment final : public TFiling,
                          public IKRV_YHBA_FQBADeclareInfo,
                          public IKRV_YHBA_FQBAGPQQDeclareInfo,
                          public IKRV_YHBA_FQBAGQJLDeclareInfo,
                          public IKRV_YHBA_FQBAZZGBDeclareInfo {
public:
    explicit TInstalment(const QString &table);

    const PropertyTable &Fields() const override;
    QString CellText(const PropertyInfo &field) const override;

    // A filing that is sent or accepted gives 2, and any other state 0.
    int SBZT() const override { return record.state == fisSent || record.state == fisAccepted ? 2 : 0; }
    int CLZT() const override { return Outcome(); }
    // The code "3" gives 3; text that is no number gives 0.
    int Kind() const override { return record.table.toInt(); }
    QString KindName() const override;
    // Judges the head alone and leaves the name of the field at fault in property; the rows are
    // judged by the kind's fault function.
    bool Verify(QString &message, QString &property) const override;

    QString FQJSLB() const override { return m_FQJSLB; }
    void SetFQJSLB(const QString &value) override { m_FQJSLB = value; }
    int GQJGQDFF() const override { return static_cast<int>(m_GQJGQDFF.value); }
    Money MGJG() const override { return m_MGJG; }
    void SetGQJGQDFF(int value) override { m_GQJGQDFF.value = value; }
    Money WFPLRZZJE() const override { return m_WFPLRZZJE; }
    Money YYGJZZJE() const override { return m_YYGJZZJE; }
    Money ZBGJZZJE() const override { return m_ZBGJZZJE; }
    // The amount that capital rows take their percentage of: 300000, 150000 and 50000 make 500000,
    // of which a row with 10% has 50000.
    Money Transferred() const { return m_WFPLRZZJE + m_YYGJZZJE + m_ZBGJZZJE; }

private:
    QString m_GXJSQYZSBH, m_DZ, m_LXR, m_DH, m_FQJSLB, m_GQJGQDFFXX;
    FilingCount m_GQJGQDFF, m_YGRS;
    Money m_GBZE, m_MGJG, m_NXSE, m_ZCZE, m_WFPLRZZJE, m_YYGJZZJE, m_ZBGJZZJE;
};

class TInstalmentRow final : public TFilingRow,
                             public IKRV_YHBA_FQBAItem,
                             public IKRV_YHBA_FQBAGPQQItem,
                             public IKRV_YHBA_FQBAGQJLItem {
public:
    // Can't be changed alone: the arrays in PlanFault, the ten plan fields below and the 5 in one
    // of the messages have to go with it.
    static constexpr int Years = 5; // lines of the plan

    explicit TInstalmentRow(const QString &kind);

    const PropertyTable &Fields() const override;
    const PropertyTable &Properties() const override;
    void SetFiling(const IFiling *filing) override;
    // The head's price or amounts must be entered before this call, as the missing figures of
    // awards and capital are worked out from them.
    void Complete(const TFiling &filing) override;

    Money YNSSDE() const override { return m_YNSSDE; }
    int Kind() const override { return code.toInt(); }
    void SetYNSSDE(Money value) override { m_YNSSDE = value; }
    bool Verify(QString &message, QString &property) const override;
    // Rows with the same text are the same person entered twice; empty when that can't be.
    QString Key() const;
    // Whether the taxed amount still follows from the filing, whose price may have been changed since.
    bool FitsFiling(const TInstalment &filing) const;

    QString YJZQZL() const override { return m_YJZQZL; }
    QString YJZQMC() const override { return m_YJZQMC; }
    QString YJZQDM() const override { return m_YJZQDM; }
    QDate XQRGSJ() const override { return m_XQRGSJ.value; }
    Money XQRGJG() const override { return m_XQRGJG; }
    qint64 XQRGSL() const override { return m_XQRGSL.value; }
    Money SCJG() const override { return m_SCJG; }
    int FQYS() const override { return static_cast<int>(m_FQYS.value); }
    void SetYJZQZL(const QString &value) override { m_YJZQZL = value; }
    void SetYJZQMC(const QString &value) override { m_YJZQMC = value; }
    void SetYJZQDM(const QString &value) override { m_YJZQDM = value; }
    void SetXQRGSJ(const QDate &value) override { m_XQRGSJ.value = value; }
    void SetXQRGJG(Money value) override { m_XQRGJG = value; }
    void SetXQRGSL(qint64 value) override { m_XQRGSL.value = value; }
    void SetSCJG(Money value) override { m_SCJG = value; }
    void SetFQYS(int value) override { m_FQYS.value = value; }

    QDate GQJLSJ() const override { return m_GQJLSJ.value; }
    qint64 CGFS() const override { return m_CGFS.value; }
    Money CGBL() const override { return m_CGBL.value; }
    Money JSJG() const override { return m_JSJG; }
    void SetGQJLSJ(const QDate &value) override { m_GQJLSJ.value = value; }
    void SetCGFS(qint64 value) override { m_CGFS.value = value; }
    void SetCGBL(Money value) override { m_CGBL.value = value; }
    void SetJSJG(Money value) override { m_JSJG = value; }

private:
    // Empty when the plan is in order; otherwise property names the line to go to.
    QString PlanFault(QString &property) const;

    // As yyyyMM; it is the system's month until SetFiling brings the filing's.
    QString m_month; // of its filing
    QString m_YJZQZL, m_YJZQMC, m_YJZQDM;
    FilingDate m_XQRGSJ, m_GQJLSJ;
    Money m_XQRGJG, m_SCJG, m_YNSSDE, m_JSJG;
    FilingCount m_XQRGSL, m_FQYS, m_CGFS;
    // Held in percent, so 12.5 stands for an eighth.
    Percentage m_CGBL;
    // Days are text such as 2024-03-31, which lets PlanFault tell an empty day from one that can't
    // be read.
    QString m_JXJNSJ_1, m_JXJNSJ_2, m_JXJNSJ_3, m_JXJNSJ_4, m_JXJNSJ_5; // the plan: days and amounts
    Money m_JXJNSE_1, m_JXJNSE_2, m_JXJNSE_3, m_JXJNSE_4, m_JXJNSE_5;
};
