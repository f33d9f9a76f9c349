/*
 * Asks the tax office for the risk items of one ydlxDm and fills a list with them, one TRiskItem
 * per returned row.
 */
#include "NoticeManager.h"
#include "Replies.h"
#include "RiskItems.h"

Ref<IRiskItem> TNoticeManager::NewRiskItem()
{
    return MakeRef<TRiskItem>();
}

Ref<IRiskItems> TNoticeManager::NewRiskItems()
{
    return MakeRef<TRiskItems>();
}

ResultCode TNoticeManager::OpenRisk(const QString &ydlxDm, Ref<IRiskItems> &items, IProgressView *progress)
{
    return AskAttempt("TNoticeManager.OpenRisk", [&] {
        // A list passed in is reused and emptied before the request, so rows of an earlier call
        // never mix with new ones.
        if (!items)
            items = NewRiskItems();
        items->Clear();
        Progress shown(progress, QStringLiteral("正在查询信息..."));
        shown.MoveTo(10);
        QJsonObject request = CompanyRequest();
        request["ydlxDm"] = ydlxDm;
        const QJsonArray rows = ElementsOf(AskOffice("NO001", request));
        shown.MoveTo(60);
        if (rows.isEmpty())
            LogMessage(QStringLiteral("[TNoticeManager.OpenRisk]未获取到疑点信息"));
        for (const QJsonValue &row : rows) {
            const Ref<TRiskItem> item = MakeRef<TRiskItem>();
            ReadMembers(*item, row.toObject());
            // Set after ReadMembers, so these two values win over whatever the row brought.
            item->SetKJYWRID(GlobalKjywrInfo()->KJYWRID());
            item->SetydlxDm(ydlxDm);
            items->AddItem(item.Get());
        }
    });
}
