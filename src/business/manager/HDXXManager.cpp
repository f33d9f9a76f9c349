#include "Values.h"
#include "frame/ErrorInfo.h"
#include "frame/Module.h"
#include "frame/services/AuthorityDate.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Answers.h"
#include "interfaces/business/IHDXXManager.h"
#include "interfaces/business/ISCJYDecFeedManager.h"
#include "law/BusinessTypes.h"

namespace {

VALUE_RECORD(THDXXQYItem, IHDXXQYItem, HDXX_QY_VALUES)
VALUE_RECORD(THDXXTZZItem, IHDXXTZZItem, HDXX_TZZ_VALUES)

class THDXXTZZItems final : public TInvestorList<IHDXXTZZItems, IHDXXTZZItem> { };

Money AmountOf(const QJsonValue &value)
{
    return PropertyText::ToMoney(value.toVariant().toString());
}

class THDXXManager final : public TBusinessObject, public IHDXXManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }

    ResultCode QueryEnterpriseHDXX(const QString &skssqq, const QString &skssqz, int, Ref<IHDXXQYItem> &record) override
    {
        return Run("THDXXManager.QueryEnterpriseHDXX", m_error.Get(), [&] {
            const QJsonObject answer = AskFor(skssqq, skssqz, brAdvance);
            const auto found = MakeRef<THDXXQYItem>();
            found->SetQYLX(Number(answer, "qylx"));
            found->SetNSQXDM(answer["nsqxDm"].toString());
            found->SetJSBS(Number(answer, "jsbs"));
            found->SetYSSDL(AmountOf(answer["yssdl"]));
            found->SetYYNSSDE(AmountOf(answer["yynssde"]));
            record = found;
            return 0;
        });
    }
    ResultCode QueryInvestorHDXX(const QString &skssqq, const QString &skssqz, int, Ref<IHDXXTZZItems> &items) override
    {
        return Run("THDXXManager.QueryInvestorHDXX", m_error.Get(),
                   [&] { return TakeInvestors(AskFor(skssqq, skssqz, brAdvance), items); });
    }
    ResultCode QueryAnnualInvestorHDXX(const QString &skssqq, const QString &skssqz, int,
                                       Ref<IHDXXTZZItems> &items) override
    {
        return Run("THDXXManager.QueryAnnualInvestorHDXX", m_error.Get(),
                   [&] { return TakeInvestors(AskFor(skssqq, skssqz, brAnnual), items); });
    }
    void GetDefaultPeriod(int, QString &from, QString &to) override
    {
        const QDate today = AuthorityDate();
        // Until the end of March the year before is settled and paid.
        const QDate last = today.month() <= 3 ? QDate(today.year() - 1, 12, 31) : today.addDays(-today.day());
        from = QDate(last.year(), 1, 1).toString(Qt::ISODate);
        to = last.toString(Qt::ISODate);
    }
    Ref<IHDXXTZZItem> NewHDXXTZZItem() override { return MakeRef<THDXXTZZItem>(); }

    int GetMatchObstacle(const QString &) override { return Number(Last(), "czyy"); }
    bool NegativeRuleOn() override { return Last()["fsgz"].toString() == u"Y"; }
    bool MayKeepNegative(const QString &skssqz) override
    {
        const QString closed = Last()["zxrq"].toString().left(7);
        return !closed.isEmpty() && closed == skssqz.left(7);
    }
    int SkipReductionCodeCheck() override { return IsIndividualBusiness(GlobalKjywrInfo()->JJLX()) ? 0 : 1; }

private:
    static int Number(const QJsonObject &answer, const char *member)
    {
        return answer[QLatin1StringView(member)].toVariant().toInt();
    }
    QJsonObject AskFor(const QString &skssqq, const QString &skssqz, int bblb)
    {
        QJsonObject request = CompanyRequest();
        request["skssqq"] = skssqq;
        request["skssqz"] = skssqz;
        request["bblb"] = QString::number(bblb);
        const QJsonObject answer = Ask("NR001", request).toObject();
        for (const char *member : {"qylx", "jsbs", "yssdl", "yynssde"}) {
            if (answer[QLatin1StringView(member)].toVariant().toString().isEmpty())
                throw Refusal(ecMessage, UnreadableAnswer);
        }
        m_company = GlobalKjywrInfo()->KJYWRID();
        m_last = answer;
        return answer;
    }
    // Of another company nothing is known.
    QJsonObject Last() const { return m_company == GlobalKjywrInfo()->KJYWRID() ? m_last : QJsonObject(); }

    static int TakeInvestors(const QJsonObject &answer, Ref<IHDXXTZZItems> &items)
    {
        const auto found = MakeRef<THDXXTZZItems>();
        for (const QJsonValue &investor : ListIn(answer, "tzzList")) {
            const auto item = MakeRef<THDXXTZZItem>();
            item->SetXM(investor["xm"].toString());
            item->SetZZLX(investor["zzlx"].toString());
            item->SetZZHM(investor["zzhm"].toString());
            item->SetFPBL(AmountOf(investor["fpbl"]));
            if (const INsrItem *person = GetTaxNsrManager()->FindNsrOfAnswer(item->ZZLX(), item->ZZHM(),
                                                                             investor["zrrdah"].toVariant().toString()))
                item->SetNSRID(person->NSRID());
            found->Add(item.Get());
        }
        items = found;
        return 0;
    }

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
    int m_company = 0;
    QJsonObject m_last;
};

const ServiceRegistration<IHDXXManager, THDXXManager> registration;

} // namespace
