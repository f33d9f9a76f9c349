/*
 * Queries reports on equity holdings and submits one, each as a single request through Ask. The
 * query turns the JSON answer into items of a list that the caller can pass in again; the
 * submission sends the fields of one item. Both run inside Run with the manager's own error info,
 * where the message of an empty query is put too.
 */
#include "Values.h"
#include "frame/ErrorInfo.h"
#include "frame/Module.h"
#include "income/Answers.h"
#include "interfaces/business/ICYQYXTZQKBGManager.h"

namespace {

class TCYQYXTZQKBGQueryCondition final : public TBusinessObject, public ICYQYXTZQKBGQueryCondition {
    TELQUIN_VALUE(QString, bgrqq)
    TELQUIN_VALUE(QString, bgrqz)
};

class TCYQYXTZQKBGItem final : public TBusinessObject, public ICYQYXTZQKBGItem {
    HOLDING_VALUES(VALUE_MEMBER, PERCENT_MEMBER)
};

class TCYQYXTZQKBGItems final : public TItems, public ICYQYXTZQKBGItems {
public:
    ICYQYXTZQKBGItem *GetItem(int index) const override { return IItems::At<ICYQYXTZQKBGItem>(index); }
};

class TCYQYXTZQKBGManager final : public TBusinessObject, public ICYQYXTZQKBGManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    Ref<ICYQYXTZQKBGQueryCondition> NewCYQYXTZQKBGQueryCondition() override
    {
        return MakeRef<TCYQYXTZQKBGQueryCondition>();
    }
    Ref<ICYQYXTZQKBGItem> NewCYQYXTZQKBGItem() override { return MakeRef<TCYQYXTZQKBGItem>(); }

    ResultCode QueryQyxtzxx(Ref<ICYQYXTZQKBGItems> &items, ICYQYXTZQKBGQueryCondition *condition,
                            IProgressView *view) override
    {
        return Run("TCYQYXTZQKBGManager.QueryQyxtzxx", m_error.Get(), [&] {
            // A list from an earlier query is reused and emptied before the request, so a failed
            // request doesn't leave old reports in it.
            if (!items)
                items = MakeRef<TCYQYXTZQKBGItems>();
            items->Clear();
            Progress progress(view, QStringLiteral("正在查询持有权益性投资情况报告"));
            progress.MoveTo(20);
            QJsonObject request;
            // Without a condition the request stays an empty object, with neither of the two
            // dates.
            if (condition)
                request = {{"bgrqq", condition->bgrqq()}, {"bgrqz", condition->bgrqz()}};
            progress.MoveTo(40);
            const QJsonArray reports = Ask("NR020", request).toArray();
            progress.MoveTo(80);
            for (const QJsonValue &report : reports) {
                const auto item = MakeRef<TCYQYXTZQKBGItem>();
// The field names serve as the JSON keys too, so renaming a field changes what is read. Going
// through QVariant turns numbers into text as well; a missing key gives an empty text.
#define TAKE(Type, Name) item->Set##Name(report[#Name].toVariant().toString());
                HOLDING_VALUES(TAKE, )
#undef TAKE
                items->Add(item.Get());
            }
            // Finding nothing is answered with 1 and a message, and the list is then empty.
            if (!reports.isEmpty())
                return 0;
            m_error->SetError(ecMessage, QStringLiteral("查询不到持有权益性投资情况报告"));
            return 1;
        });
    }
    ResultCode SaveQyxtzxx(ICYQYXTZQKBGItem *item, IProgressView *view) override
    {
        return Run("TCYQYXTZQKBGManager.SaveQyxtzxx", m_error.Get(), [&] {
            if (!item)
                throw Refusal(ecNone, {});
            Progress progress(view, QStringLiteral("正在报送持有权益性投资情况报告"));
            progress.MoveTo(80);
            Ask("NR021",
                {{"sfcyqyxtz", item->sfcyqyxtz()},
                 {"yxqq", item->yxqq()},
                 {"yxqz", item->yxqz()},
                 {"xgrq", item->xgrq()}});
            return 0;
        });
    }

private:
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

const ServiceRegistration<ICYQYXTZQKBGManager, TCYQYXTZQKBGManager> registration;

} // namespace
