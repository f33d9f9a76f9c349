#pragma once

#include "DeductionRow.h"
#include "frame/Items.h"
#include "interfaces/taxpayer/INsrItem.h"

class TDeductionHeader final : public TBusinessObject, public IKRV_ZXFJKC_SBZB {
public:
    explicit TDeductionHeader(DeductionGroup group) : m_group(group) { }

    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();
    void AssignFrom(IBusinessObject *source) override; // with copies of the rows

    DeductionGroup Group() const { return m_group; }
    const DeductionGroupInfo &Info() const { return InfoOf(m_group); }

    int KJYWRID() const { return m_KJYWRID; }
    QString NSRID() const override { return m_NSRID; }
    QString BSND() const override { return m_BSND; }
    void SetBSND(const QString &value) override { m_BSND = value; }
    INsrItem *GetNsr() const override;
    void SetNsr(INsrItem *person) override;
    int SBBZ() const override { return m_SBBZ; }
    QString GXSJ() const override { return m_GXSJ; }
    QString FKXX() const override { return m_FKXX; }
    bool IsCollectedByTaxpayer() const override { return m_CJLY == QLatin1String("0"); }
    bool HASPO() const override { return m_HASPO; }
    QString POXM() const override { return m_POXM; }
    QString POZZLX() const override { return m_POZZLX; }
    QString POZZHM() const override { return m_POZZHM; }
    void SetSpouse(bool has, const QString &name, const QString &zzlx, const QString &zzhm) override;
    QString NSRSF() const override { return m_NSRSF; }
    QString FTFS() const override { return m_FTFS; }
    Money YKCJE() const override { return m_YKCJE; }
    void SetNSRSF(const QString &value) override { m_NSRSF = value; }
    void SetFTFS(const QString &value) override { m_FTFS = value; }
    void SetYKCJE(Money value) override { m_YKCJE = value; }
    IItems *GetDetails() override { return m_details.Get(); }
    IItems *GetOtherDetails() override { return m_otherDetails.Get(); }
    IErrorInfo *ErrorInfo() override { return m_error.Get(); }
    bool CanEdit() override;
    ResultCode VerifyRecord() override;
    bool SaveHeader() override;

    bool IsOnlyChild() const { return m_NSRSF == QLatin1String("10"); }
    bool IsSharedLike(const TDeductionHeader &other) const
    {
        return m_NSRSF == other.m_NSRSF && m_FTFS == other.m_FTFS && m_YKCJE == other.m_YKCJE;
    }
    // Both lists, in their order; those that stay when the deleted ones are gone.
    std::vector<TDeductionRow *> Rows() const;
    std::vector<TDeductionRow *> RowsThatStay() const;
    // Whether the taxpayer has entered something of the kind himself: the tax authority takes nothing beside it.
    bool IsHis(TDeductionKind kind) const;
    // What was told before he entered something of the group himself is left to him as well.
    bool CanChange(const TDeductionRow &row) const
    {
        return !row.IsOfTaxpayer() && (row.JLID().isEmpty() || !IsCollectedByTaxpayer());
    }
    // Whether it has an entry that does for the row. Each child, and each patient, is deducted for itself.
    bool Tells(const TDeductionRow &row) const;
    Ref<TDeductionRow> NewRow(TDeductionKind kind) const;
    void Add(TDeductionRow &row);
    void SetStored(int state, const QString &time);
    void SetPerson(int kjywrid, const QString &year, const QString &nsrid);
    void SetCollector(bool isTaxpayer) { m_CJLY = isTaxpayer ? QStringLiteral("0") : QStringLiteral("1"); }
    QString DJYF() const { return m_DJYF; } // the month from which another employer withholds
    void SetAnswer(const QString &reason, const QString &frozenFrom); // of the tax authority
    // What only the tax authority decides on.
    void Follow(const TDeductionHeader &stored)
    {
        m_CJLY = stored.m_CJLY;
        m_DJYF = stored.m_DJYF;
    }

private:
    const DeductionGroup m_group;
    int m_KJYWRID = 0;
    QString m_BSND, m_NSRID;
    int m_SBBZ = dsToReport;
    bool m_HASPO = false;
    QString m_POXM, m_POZZLX, m_POZZHM;
    QString m_GXSJ;
    QString m_CJLY = QStringLiteral("1");
    QString m_FKXX, m_DJYF;
    QString m_NSRSF, m_FTFS;
    Money m_YKCJE;
    const Ref<TItems> m_details = MakeRef<TItems>();
    const Ref<TItems> m_otherDetails = MakeRef<TItems>();
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};
