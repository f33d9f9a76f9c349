#include "Answers.h"
#include "PaySheets.h"
#include "frame/ErrorInfo.h"
#include "frame/Items.h"
#include "frame/Module.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/payment/IHdTfSxfManager.h"

namespace {

// Rows take the members of the answer that they have properties for.

class TRefundTicket final : public TBusinessObject {
public:
    const PropertyTable &Properties() const override
    {
        using T = TRefundTicket;
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&T::m_tax>("zsxmmc")
                                      .Field<&T::m_item>("zspmmc")
                                      .Field<&T::m_number>("dzsphm")
                                      .Field<&T::m_amount>("sjtje")
                                      .Field<&T::m_paid>("rtkrq")
                                      .Field<&T::m_authority>("skssswjgmc")
                                      .Field<&T::m_office>("zgswskfjmc")
                                      .Field<&T::m_year>("zsNd")
                                      .Field<&T::m_isRefunded>("tf");
        return table;
    }

private:
    QString m_tax, m_item, m_number, m_authority, m_office, m_year;
    Money m_amount;
    QDate m_paid;
    bool m_isRefunded = false;
};

class TRefundStatementRow final : public TBusinessObject {
public:
    const PropertyTable &Properties() const override
    {
        using T = TRefundStatementRow;
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&T::m_document>("pzzlmc")
                                      .Field<&T::m_series>("pzzgmc")
                                      .Field<&T::m_numbers>("pzhm")
                                      .Field<&T::m_tax>("zsxmmc")
                                      .Field<&T::m_item>("zspmmc")
                                      .Field<&T::m_amount>("se")
                                      .Field<&T::m_before>("qcjcsl")
                                      .Field<&T::m_received>("bqlqsl")
                                      .Field<&T::m_used>("bqtysl")
                                      .Field<&T::m_void>("bqzfsl")
                                      .Field<&T::m_lost>("bqsssl")
                                      .Field<&T::m_returned>("bqtysjsl")
                                      .Field<&T::m_left>("qmjcssl");
        return table;
    }

private:
    QString m_document, m_series, m_numbers, m_tax, m_item;
    Money m_amount;
    int m_before = 0, m_received = 0, m_used = 0, m_void = 0, m_lost = 0, m_returned = 0, m_left = 0;
};

template <class Row>
void FillRows(IItems &rows, const QJsonValue &answer)
{
    rows.Clear();
    for (const QJsonValue &data : answer.toArray()) {
        const QVariantMap members = data.toObject().toVariantMap();
        const Ref<Row> row = MakeRef<Row>();
        for (auto member = members.begin(); member != members.end(); ++member)
            row->SetPropValueByName(member.key(), member->toString());
        rows.Add(row.Get());
    }
}

Money AmountOf(const QJsonValue &text)
{
    return Money::FromDouble(text.toString().toDouble()).Rounded();
}

class THdTfSxfManager final : public TInterfacedObject, public IHdTfSxfManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    const TRefund &Refund() const override { return m_refund; }
    const IItems *CheckList() const override { return m_checkList.Get(); }
    const IItems *Statement() const override { return m_statement.Get(); }

    ResultCode QueryRefundInfo(IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取结报单信息，请稍候..."));
        return Run("THdTfSxfManager.QueryRefundInfo", m_error.Get(), [&] {
            if (m_company != GlobalKjywrInfo()->DJXH())
                Take({});
            return AskFor(Query), 0;
        });
    }

    ResultCode ConfirmCheckList(IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在确认单户核对清册，请稍候..."));
        return Run("THdTfSxfManager.ConfirmCheckList", m_error.Get(), [&] { return AskFor(Confirm), 0; });
    }

    ResultCode LoadAccounts(IItems *accounts, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在获取银行账号信息，请稍候..."));
        return Run("THdTfSxfManager.LoadAccounts", m_error.Get(), [&] { return FillAccounts(accounts, true), 0; });
    }

    ResultCode ApplyRefund(IPayAccount *account, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在提交退付手续费申请，请稍候..."));
        return Run("THdTfSxfManager.ApplyRefund", m_error.Get(), [&] {
            if (!account || !account->IsCompany())
                throw Refusal(ecMessage, QStringLiteral("请选择收款人为本单位的退库银行账号。"));
            m_account = account;
            AskFor(Apply, {{"zh", account->FKRZH()}, {"wddm", account->WDDM()}});
            m_error->SetError(ecMessage, QStringLiteral("退付手续费申请已提交。"));
            return 0;
        });
    }

    ResultCode CancelApplication(IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在撤销退付手续费申请，请稍候..."));
        return Run("THdTfSxfManager.CancelApplication", m_error.Get(), [&] { return AskFor(Cancel), 0; });
    }

    ResultCode ExportRefundFile(IExportInfo *info, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在导出到Excel文件，请稍候"));
        return Run("THdTfSxfManager.ExportRefundFile", m_error.Get(), [&] {
            if (info->ExportKind() == 0)
                WriteRefundStatement(info->FileName(), *this);
            else
                WriteRefundApplication(info->FileName(), *this, FindAccount().Get());
            m_error->SetError(ecMessage, QStringLiteral("导出成功。"));
            return 0;
        });
    }

private:
    enum Step { Query = 1, Confirm, Apply, Cancel };

    // That gets the refund. The answer names its number only; who applied here has chosen the branch as well.
    Ref<IPayAccount> FindAccount() const
    {
        const auto gets = [this](const IPayAccount &account) {
            return account.FKRZH() == m_refund.account && account.IsCompany();
        };
        if (m_refund.account.isEmpty() || m_company != GlobalKjywrInfo()->DJXH()) // of the one before
            return {};
        if (m_account && gets(*m_account))
            return m_account;
        const Ref<IItems> accounts = MakeRef<TItems>();
        FillAccounts(accounts.Get(), true);
        for (int index = 0; index < accounts->GetCount(); ++index) {
            if (auto *const account = accounts->At<IPayAccount>(index); gets(*account))
                return account;
        }
        return {};
    }

    // Every step is answered with the whole refund as it is then.
    void AskFor(Step step, const QJsonObject &more = {})
    {
        QJsonArray tickets;
        for (int index = 0; step != Query && index < m_checkList->GetCount(); ++index)
            tickets << m_checkList->At<IBusinessObject>(index)->GetPropValueByName(QStringLiteral("dzsphm"));
        QJsonObject request = CompanyRequest();
        request["cz"] = QString::number(step);
        request["dzsphmList"] = tickets;
        for (auto member = more.begin(); member != more.end(); ++member)
            request[member.key()] = member.value();
        const QJsonObject answer = Ask("NM010", request).toObject();
        (void)ListIn(answer, "qcList"); // an answer without it would look like a year without a refund
        Take(answer);
    }

    void Take(const QJsonObject &answer)
    {
        m_company = GlobalKjywrInfo()->DJXH();
        const auto date = [&](const char *member) {
            return QDate::fromString(answer[QLatin1String(member)].toString(), Qt::ISODate);
        };
        m_refund = {.state = answer["sqztDm"].toString(),
                    .numbers = answer["jbdbh"].toString().split(u',', Qt::SkipEmptyParts),
                    .from = date("qq"),
                    .to = date("qz"),
                    .paid = {},
                    .tax = {},
                    .tickets = 0,
                    .fee = {},
                    .account = answer["zh"].toString(),
                    .applied = date("sqrq")};
        if (const QString fee = answer["sxf"].toString(); !fee.isEmpty())
            m_refund.fee = AmountOf(fee);
        for (const QJsonValue &ticket : answer["qcList"].toArray())
            m_refund.paid += AmountOf(ticket["sjtje"]);
        for (const QJsonValue &row : answer["jbdList"].toArray()) {
            m_refund.tax += AmountOf(row["se"]);
            m_refund.tickets += row["bqtysl"].toVariant().toInt();
        }
        FillRows<TRefundTicket>(*m_checkList, answer["qcList"]);
        FillRows<TRefundStatementRow>(*m_statement, answer["jbdList"]);
    }

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
    const Ref<IItems> m_checkList = MakeRef<TItems>();
    const Ref<IItems> m_statement = MakeRef<TItems>();
    TRefund m_refund;
    QString m_company; // that it is of
    Ref<IPayAccount> m_account; // the last one that was to get a refund
};

const ServiceRegistration<IHdTfSxfManager, THdTfSxfManager> refunds;

} // namespace
