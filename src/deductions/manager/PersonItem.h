#pragma once

#include "Store.h"
#include "interfaces/deductions/IKRV_ZXFJKC_ZrrXXManager.h"

#include <memory>

// There may be 50,000 of them in the list: what only the editor needs is made when it is asked for.
class TPersonItem final : public TBusinessObject, public IKRV_ZXFJKC_ZRRXXItem {
public:
    // Counts of rows by kind; in the order of the list's columns.
    enum Figure { ZNJY, JXJY, ZFDK, FWZJ, SYLR, YYZH, DBYL, Figures };

    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();
    void AssignFrom(IBusinessObject *source) override; // the headers are shared

    INsrItem *GetNsr() const override { return m_person.Get(); }
    void SetNsr(INsrItem *person) override { m_person = person; }
    QString BSND() const override { return m_BSND; }
    void SetBSND(const QString &year) override { m_BSND = year; }
    int SBBZ() const override { return m_SBBZ; }
    QString StateText() const override;
    QDate GXSJ() const override { return QDate::fromString(m_changed.left(10), Qt::ISODate); }
    QString FKXX() const override;
    bool IsCollectedByTaxpayer() const override { return m_isCollectedByTaxpayer; }
    IKRV_ZXFJKC_SBZB *GetHeader(DeductionGroup group) const override { return Header(group); }
    void SetHeader(DeductionGroup group, IKRV_ZXFJKC_SBZB *header) override;
    IKRV_ZXFJKC_JTCY *GetFamily() const override { return Family(); }
    void SetFamily(IKRV_ZXFJKC_JTCY *family) override;
    IErrorInfo *ErrorInfo() override;
    ResultCode CheckChildren(const Confirm &confirm) override;

    QString GH() const { return m_person ? m_person->GH() : QString(); }
    QString XM() const { return m_person ? m_person->XM() : QString(); }
    QString ZZLX() const { return m_person ? m_person->ZZLX() : QString(); }
    QString ZZHM() const { return m_person ? m_person->ZZHM() : QString(); }
    template <Figure figure>
    int Count() const
    {
        return m_counts[figure];
    }

    // Headers of the list's queries, and counts of their rows.
    void TakeHeader(int state, const QString &changed, bool isOfTaxpayer);
    void SetCount(DeductionGroup group, int count);
    void Take(const PersonYear &person); // all that is stored
    TDeductionHeader *Header(DeductionGroup group) const;
    TFamily *Family() const { return m_details ? m_details->family.Get() : nullptr; }

private:
    struct Details {
        std::array<Ref<TDeductionHeader>, DeductionGroups> headers;
        Ref<TFamily> family;
        Ref<IErrorInfo> error = CreateErrorInfo();
    };
    Details &Detailed();

    Ref<INsrItem> m_person;
    QString m_BSND, m_changed;
    int m_SBBZ = dsToReport;
    std::array<int, Figures> m_counts{};
    bool m_isCollectedByTaxpayer = false;
    std::unique_ptr<Details> m_details;
};
