#include "PrepaidTax.h"

#include "Rates.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Answers.h"
#include "interfaces/globals/INetManager.h"

Exchanges::Exchanges(const char *code, QString failure)
    : m_code(code), m_failure(std::move(failure)), m_batch(GlobalNetManagerCloud()->GetTransportStatus())
{ }

Exchanges::~Exchanges()
{
    GlobalNetManagerCloud()->CancelAsyn(m_batch);
}

void Exchanges::Fail(const QString &reason) const
{
    throw Refusal(ecMessage, m_failure.arg(reason));
}

void Exchanges::Post(const QJsonDocument &body)
{
    INetManager *const manager = GlobalNetManagerCloud();
    const Ref<INetInfo> exchange = manager->NewNetInfo(QString::fromLatin1(m_code));
    exchange->SetRequestText(QString::fromUtf8(body.toJson(QJsonDocument::Compact)));
    if (manager->AsynHttpPost(m_batch, exchange.Get()) != 0)
        Fail(manager->GetErrorInfo()->GetMessage());
    ++m_open;
}

void Exchanges::Fetch(const std::function<void(const QJsonArray &data)> &take)
{
    INetManager *const manager = GlobalNetManagerCloud();
    while (m_open > 0) {
        Ref<INetInfo> exchange;
        int pending = 0;
        if (manager->FetchData(m_batch, exchange, pending) != 0)
            Fail(manager->GetErrorInfo()->GetMessage());
        if (exchange) {
            const QJsonValue data = exchange->ResponseJson()["data"];
            if (!data.isArray())
                Fail(QStringLiteral("反馈报文异常"));
            take(data.toArray());
            --m_open;
        }
    }
}

QJsonValue ArchiveValue(const QString &number)
{
    const qint64 value = number.toLongLong();
    return QString::number(value) == number ? QJsonValue(value) : QJsonValue(number);
}

void TYJXXManager::DownLoadYJXX(const QString &skssqq, const QString &skssqz, const std::vector<IYJXXItem *> &items,
                                const char *ywlxDm, IProgressView *view)
{
    constexpr int AtOnce = 180;
    Progress progress(view, QStringLiteral("正在获取预缴信息"));
    int position = 20;
    progress.MoveTo(position);
    Exchanges exchanges("NR009", QStringLiteral("获取预缴信息失败，失败原因为[%1]。"));
    QJsonArray batch;
    const auto post = [&] {
        progress.MoveTo(position = std::min(position + 20, 100));
        exchanges.Post(batch);
        batch = {};
    };
    int count = 0;
    for (const IYJXXItem *item : items) {
        if (const INsrItem *person = GetTaxNsrManager()->FindNsrByID(item->NSRID())) {
            QJsonObject wanted = {{"skssqq", skssqq},
                                  {"skssqz", skssqz},
                                  {"zrrdah", person->ZRRDZDAH()},
                                  {"zgswjgDm", GlobalKjywrInfo()->ZGSWJG()},
                                  {"zspmDm", "101060200"},
                                  {"ywlxDm", ywlxDm}};
            batch << wanted;
        }
        if (++count % AtOnce == 0 && !batch.isEmpty())
            post();
    }
    if (!batch.isEmpty())
        post();
    if (position == 20)
        throw Refusal(ecNone, {}); // nobody is in the register

    exchanges.Fetch([&](const QJsonArray &data) {
        for (const QJsonValue &answered : data) {
            const INsrItem *const person =
                GetTaxNsrManager()->GetAllNsrItems()->FindByArchiveNo(answered["zrrdah"].toVariant().toString());
            const auto item = std::ranges::find_if(
                items, [&](const IYJXXItem *known) { return person && known->NSRID() == person->NSRID(); });
            if (item == items.end())
                continue;
            const auto amount = [&](const char *member) {
                const QString text = answered[QLatin1StringView(member)].toVariant().toString();
                bool isNumber = false;
                const double value = text.toDouble(&isNumber);
                return isNumber ? Money::FromDouble(value) : Money();
            };
            for (const char *member : {"yjseye", "zrrysyyjse", "ysyyjse", "zrrysbsyyjse", "yjse"}) {
                if (answered[QLatin1StringView(member)].isUndefined())
                    throw Refusal(ecMessage, QStringLiteral("获取预缴信息失败，失败原因为[反馈报文异常]。"));
            }
            (*item)->SetYJSEYE(amount("yjseye"));
            (*item)->SetZRRYSYYJSE(amount("zrrysyyjse"));
            (*item)->SetYSYYJSE(amount("ysyyjse"));
            (*item)->SetZRRYSBSYYJSE(amount("zrrysbsyyjse"));
            (*item)->SetYJSE(amount("yjse"));
            (*item)->SetHXZGSRE(amount("hxzgSre"));
            (*item)->SetHXZGYJSE(amount("hxzgYjse"));
            (*item)->SetUPDATESTATUS(rsChanged);
        }
    });
}

TYJXXManager::Credit TYJXXManager::CalculateYYJSE(int sblx, const IYJXXItem &prepaid, Money ynse, Money jmse,
                                                  Money fpbl)
{
    Credit credit;
    credit.sjyj = prepaid.YJSE() + prepaid.HXZGYJSE();
    const Unrounded left =
        Exact(prepaid.YJSEYE() + prepaid.YSYYJSE()) * Exact(fpbl) / 100 - Exact(prepaid.ZRRYSYYJSE());
    credit.sjyuj = sblx == 0 ? std::min(std::max(Money(), ToCents(left)), prepaid.YJSEYE())
                             : std::min(ToCents(left + Exact(prepaid.ZRRYSBSYYJSE())),
                                        ToCents(Exact(prepaid.YJSEYE() + prepaid.ZRRYSBSYYJSE())));
    const Money owed = ynse - jmse - credit.sjyj;
    credit.yyjse = std::max(Money(), credit.sjyj + (owed > 0 ? std::min(owed, credit.sjyuj) : Money()));
    return credit;
}
