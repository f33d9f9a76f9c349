#pragma once

#include "deductions/common/Kinds.h"
#include "frame/BusinessObject.h"
#include "frame/ErrorInfo.h"
#include "interfaces/deductions/IKRV_ZXFJKC_SBZB.h"

class TDeductionRow final : public TBusinessObject, public IKRV_ZXFJKC_SBMXB {
public:
    explicit TDeductionRow(TDeductionKind kind) : m_kind(kind) { }

    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    TDeductionKind Kind() const override { return m_kind; }
#define ROW(Type, Name, ...)                                                                                           \
    Type Name() const override                                                                                         \
    {                                                                                                                  \
        return m_##Name;                                                                                               \
    }                                                                                                                  \
    void Set##Name(Argument<Type> value) override                                                                      \
    {                                                                                                                  \
        m_##Name = value;                                                                                              \
    }
#include "interfaces/deductions/DeductionColumns.def"

    IErrorInfo *ErrorInfo() override
    {
        return m_error.Get();
    }
    QString StateText() const override;
    void SetWindow() override;
    ResultCode Verify(const QString &parameters) override;
    QStringList MissingColumns() const override;

    bool IsOfTaxpayer() const
    {
        return m_CJLY == QLatin1String("0");
    }
    bool IsAsTold() const // to the tax authority
    {
        return !m_JLID.isEmpty() && m_CZBZ == dmNone;
    }
    QString Value(const char *column) const
    {
        return GetPropValueByName(QLatin1String(column));
    }
    // The values that make it the same thing as another row.
    QString Key() const;
    QString PersonName() const;
    QString Title() const; // 子女教育（小林）
    // What changes by itself when somebody edits or imports a row that is stored already.
    void Follow(const TDeductionRow &stored);
    void SetPersonState(int state)
    {
        m_personState = state;
    }

private:
    const TDeductionKind m_kind;
#define ROW(Type, Name, ...) Type m_##Name{__VA_ARGS__};
#include "interfaces/deductions/DeductionColumns.def"
    int m_personState = dsToReport;
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};
