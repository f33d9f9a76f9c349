#include "Answers.h"
#include "frame/ErrorInfo.h"
#include "frame/Module.h"
#include "interfaces/payment/ITaxPayThirdManager.h"
#include "interfaces/payment/ITaxPayYLManager.h"

// Paying on a page in the browser, on that of a payment platform or of UnionPay.

namespace {

using PayStore::Payables;

class TTaxPayThirdManager final : public TInterfacedObject, public ITaxPayThirdManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }

    ResultCode LoadQsxx(IItems *payables, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取待缴税款，请稍候..."));
        return Run("TTaxPayThirdManager.LoadQsxx", m_error.Get(),
                   [&] { return Fill(payables, PayStore::Load({}, {})), 0; });
    }

    ResultCode CreatePayOrder(IItems *payables, TPayPage &page, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在创建支付订单，请稍候..."));
        return Run("TTaxPayThirdManager.CreatePayOrder", m_error.Get(), [&] {
            const QJsonObject answer = PageIn(PayStore::Start(PayStore::ByPlatform, PayablesIn(payables)), "action");
            const auto text = [&](const char *member) { return answer[QLatin1String(member)].toString(); };
            page = {text("appId"), text("dataId"), text("sign"), PageAddress(text("action")).toString()};
            return 0;
        });
    }

    ResultCode CompletePayOrder(IItems *payables, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取支付结果，请稍候..."));
        return Run("TTaxPayThirdManager.CompletePayOrder", m_error.Get(), [&] {
            const Payables paid = PayablesIn(payables);
            PayStore::Settle();
            for (const Ref<IPayable> &payable : paid) {
                const int state = PayStore::StateOf(*payable);
                if (state != psPaid && state != psInProgress)
                    throw Refusal(ecMessage,
                                  QStringLiteral("订单尚未支付，请通过【支付订单管理】作废订单，或30分钟后再操作。"));
            }
            return 0;
        });
    }

private:
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

class TTaxPayYLManager final : public TInterfacedObject, public ITaxPayYLManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }

    ResultCode LoadArrears(IItems *payables, const QString &month, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取待缴税款，请稍候..."));
        return Run("TTaxPayYLManager.LoadArrears", m_error.Get(),
                   [&] { return Fill(payables, PayStore::Load(month, month)), 0; });
    }

    ResultCode LoadPayRecords(IItems *payables, const QString &month) override
    {
        return Run("TTaxPayYLManager.LoadPayRecords", m_error.Get(),
                   [&] { return Fill(payables, PayStore::Begun(PayStore::ByUnionPay, month)), 0; });
    }

    ResultCode RequestPayment(IPayable *payable, QString &page, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在发送缴款请求，请稍候..."));
        return Run("TTaxPayYLManager.RequestPayment", m_error.Get(), [&] {
            const QJsonObject answer = PageIn(PayStore::Start(PayStore::ByUnionPay, {payable}), "content");
            page = PageToPay(answer["content"].toString());
            payable->SetJKZT(psInProgress);
            return 0;
        });
    }

    ResultCode QueryPayState(IPayable *payable, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取缴款结果，请稍候..."));
        return Run("TTaxPayYLManager.QueryPayState", m_error.Get(), [&] {
            PayStore::Settle({payable->SBXH()});
            payable->SetJKZT(PayStore::StateOf(*payable));
            return 0;
        });
    }

private:
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

const ServiceRegistration<ITaxPayThirdManager, TTaxPayThirdManager> platform;
const ServiceRegistration<ITaxPayYLManager, TTaxPayYLManager> unionPay;

} // namespace
