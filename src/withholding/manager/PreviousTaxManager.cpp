#include "EarlierSums.h"
#include "frame/ErrorInfo.h"
#include "frame/Module.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "income/Statements.h"
#include "interfaces/globals/IUserConfig.h"

namespace {

class TYKYJPreviousTaxManager final : public TBusinessObject, public IYKYJPreviousTaxManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }

    int Download(IProgressView *) override
    {
        m_error->SetError(ecMessage, QStringLiteral("暂不能下载往月累计数据。"));
        return -1;
    }

    bool IsComplete() override
    {
        return Run("IsComplete", false, [&] {
            const IncomeMonth month = IncomeMonth::Current();
            const QString first = IsOnline() ? month.month : FirstMonthHere(month);
            if (first.endsWith(QLatin1String("01")))
                return true;
            return !Select(QStringLiteral("SELECT 1 FROM KRV_YKYJ_JSB WHERE KJYWRID=? AND SDYF=? AND XZSJ<>''"),
                           {month.company, GetBaseFuncs()->PrevPeriod(first)})
                        ->Eof();
        });
    }

    bool IsOnline() override
    {
        return GlobalUserConfig()->ReadValue(Section(), Key(), QStringLiteral("0")) == QLatin1String("1");
    }
    void SetOnline(bool value) override { GlobalUserConfig()->WriteValue(Section(), Key(), QString::number(value)); }

    int GetPreviousChanged(const QString &, bool &changed, IProgressView *) override
    {
        changed = false;
        return Run("GetPreviousChanged", -1, [&] {
            const IncomeMonth month = IncomeMonth::Current();
            if (month.month.endsWith(QLatin1String("01")))
                return 0;
            const Ref<IDBQuery> query =
                Select(QStringLiteral("SELECT SQSBLSH FROM KRV_YKYJ_JSB WHERE KJYWRID=? AND SDYF=? AND JSSJ<>''"),
                       {month.company, month.month});
            changed = !query->Eof() && query->Record()->Value(0)->AsText() != EarlierSerials(month);
            return 0;
        });
    }

private:
    template <class Result, class Body>
    Result Run(const char *operation, Result failure, Body &&body)
    {
        return GuardedOrRefused(QByteArrayLiteral("TYKYJPreviousTaxManager.") + operation, m_error.Get(), failure,
                                std::forward<Body>(body));
    }
    static QString Section() { return QStringLiteral("TaxBasis"); }
    static QString Key() { return QString::number(IncomeMonth::Current().company); }

    Ref<IErrorInfo> m_error = CreateErrorInfo();
};

} // namespace

static const ServiceRegistration<IYKYJPreviousTaxManager, TYKYJPreviousTaxManager> registration;
