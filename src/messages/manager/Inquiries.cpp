/*
 * Handles online inquiries for the notice manager: opening one with its details, sending the reply
 * to a detail, and fetching the proofs sent earlier. Opening comes first, because it copies into
 * each detail the keys that the later reply sends back. Lists of proofs travel through the items
 * as JSON text and are parsed again just before a request.
 */
#include "Inquiry.h"
#include "NoticeManager.h"
#include "Replies.h"
#include "frame/services/CodeDictService.h"

#include <QJsonDocument>

namespace {

// Nothing was sent yet: an empty list, or a list of one empty text.
QString ProofsIn(const QJsonValue &sent)
{
    const QJsonArray archives = ElementsOf(sent);
    const bool isNone = archives.isEmpty() || (archives.size() == 1 && archives[0].toString().isEmpty());
    return isNone ? QString() : TextOf(sent);
}

QJsonArray ReadList(const QString &text)
{
    // Empty or broken text and a JSON object are refused alike. As the list is read while the
    // request is put together, nothing is sent then.
    const QJsonDocument list = QJsonDocument::fromJson(text.toUtf8());
    if (!list.isArray())
        throw Refusal(ecMessage, QString());
    return list.array();
}

} // namespace

Ref<IXsxzItem> TNoticeManager::NewXsxzItem()
{
    return MakeRef<TXsxzItem>();
}

ResultCode TNoticeManager::OpenXsxzxq(const QString &params, Ref<IXsxzItem> &item, qint64 xxid, IProgressView *progress)
{
    return AskAttempt("TNoticeManager.OpenXsxzxq", [&] {
        Progress shown(progress, QStringLiteral("正在获取线上询证详情"));
        shown.MoveTo(20);
        // Noted before the request, so MarkCurrentNoticeRead knows the message even if the request
        // fails.
        Opened(xxid);
        const QJsonObject asked = QJsonDocument::fromJson(params.toUtf8()).object();
        const QJsonObject data = AskDetails("NO016", {{"rwxh", asked["rwxh"]}, {"nsrdah", asked["nsrdah"]}});
        if (!item)
            item = NewXsxzItem();
        // The cast raises if the caller passes an item of another class.
        ReadMembers(dynamic_cast<TXsxzItem &>(*item), data);
        const QJsonArray details = ElementsOf(data["xsxzmxList"]);
        // No details at all is an error, unlike details that were all revoked, which is handled
        // below.
        if (details.isEmpty())
            throw Refusal(ecException, QStringLiteral("没有返回明细数据。"));
        const Ref<TXsxzMxItems> open = MakeRef<TXsxzMxItems>();
        const QString revoked = GetXSXZFXXCLXCodeDict()->GetRevokedCode();
        for (const QJsonValue &value : details) {
            const Ref<TXsxzMxItem> detail = MakeRef<TXsxzMxItem>();
            ReadMembers(*detail, value.toObject());
            if (detail->fxsfxc() == revoked)
                continue;
            // Set after ReadMembers so that this value stands: a list of one empty text becomes no
            // text.
            detail->Setysczmcl(ProofsIn(value["ysczmcl"]));
            // SaveXsxzxq gets only the detail, so both keys of the inquiry are copied down.
            detail->Setnsrdah(item->nsrdah());
            detail->Setrwxh(item->rwxh());
            open->Add(detail.Get());
        }
        item->SetxsxzmxList(open.Get());
        // All details were revoked: the message is marked as read, as nothing is left to answer,
        // and the user is told.
        if (open->GetCount() == 0) {
            Store().MarkRead(xxid);
            throw Refusal(ecMessage, QStringLiteral("该笔线上询证消息已撤销，请忽略。"));
        }
        shown.MoveTo(100);
    });
}

ResultCode TNoticeManager::SaveXsxzxq(Ref<IXsxzMxItem> &item, IProgressView *progress)
{
    return AskAttempt("TNoticeManager.SaveXsxzxq", [&] {
        Progress shown(progress, QStringLiteral("正在提交线上询证反馈"));
        shown.MoveTo(20);
        (void)AskOffice("NO017",
                        {{"rwxh", item->rwxh()},
                         {"nsrdah", item->nsrdah()},
                         {"fxxxxh", item->fxmxxh()},
                         {"zrrdah", item->zrrdah()},
                         {"bz", item->bz()},
                         {"zmclList", ReadList(item->zmclList())}},
                        QStringLiteral("提交线上询证反馈失败，原因："));
        shown.MoveTo(100);
    });
}

ResultCode TNoticeManager::DownLoadZmcl(Ref<IXsxzMxItem> &item, IProgressView *progress)
{
    return AskAttempt("TNoticeManager.DownLoadZmcl", [&] {
        Progress shown(progress, QStringLiteral("正在获取证明材料"));
        shown.MoveTo(20);
        const QJsonValue files =
            AskOffice("NO018", {{"zrrdah", item->zrrdah()}, {"archiveIds", ReadList(item->ysczmcl())}});
        // Goes into zmclList, the same member that SaveXsxzxq sends.
        item->SetzmclList(TextOf(ListOf(files)));
        shown.MoveTo(100);
    });
}
