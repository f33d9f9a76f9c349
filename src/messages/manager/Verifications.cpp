/*
 * Fetches the details of a verification and sends back the user's feedback. QueryQysdshcInfo notes
 * which message is open, asks for the data and fills one TQysdshcInfo with its values and lists.
 * The two save methods build their request from such an object, and mark the current message as
 * read once the request has been accepted. They depend on the rwxh and nsrdah that the query has
 * filled in.
 */
#include "NoticeManager.h"
#include "Replies.h"
#include "Verification.h"
#include "frame/services/BaseFuncs.h"

#include <QJsonDocument>

namespace {

// Works for items whose property names equal the member names of the answer. The old rows go
// first, since the caller may pass in a list that was filled before.
template <class Item>
void ReadList(IItems *items, const QJsonValue &list)
{
    items->Clear();
    for (const QJsonValue &element : ElementsOf(list)) {
        const Ref<Item> item = MakeRef<Item>();
        ReadMembers(*item, element.toObject());
        items->Add(item.Get());
    }
}

// ReadMembers can't be used here: the answer says je and sbrq where the properties are JE and
// SBRQ, and names must match in case.
void ReadCorrections(const IQysdshcInfo &info, const QJsonValue &list)
{
    info.cgqkList()->Clear();
    for (const QJsonValue &element : ElementsOf(list)) {
        const Ref<TQysdsZgqkItem> correction = MakeRef<TQysdsZgqkItem>();
        // The amount is Money while TextOf gives text, so it is set by name and not through a
        // typed setter.
        correction->SetPropValueByName(QStringLiteral("JE"), TextOf(element["je"]));
        correction->SetQTQKSM(TextOf(element["qtqksm"]));
        correction->SetSBRQ(TextOf(element["sbrq"]));
        correction->SetSKSSQQ(TextOf(element["skssqq"]));
        correction->SetSKSSQZ(TextOf(element["skssqz"]));
        info.cgqkList()->Add(correction.Get());
    }
}

// yyyyMM of "yyyy-MM", also with a day behind it.
QString PeriodOf(const QString &month)
{
    // 2024-03-15 becomes 20240315 and then 202403; 2024-03 gives the same.
    return QString(month).remove(u'-').left(6);
}

} // namespace

Ref<IQysdshcInfo> TNoticeManager::NewQysdshcInfo()
{
    return MakeRef<TQysdshcInfo>();
}

Ref<IQysdsZgqkItem> TNoticeManager::NewQysdsZgqkItem()
{
    return MakeRef<TQysdsZgqkItem>();
}

Ref<IZmclItem> TNoticeManager::NewZmclItem()
{
    return MakeRef<TZmclItem>();
}

ResultCode TNoticeManager::QueryQysdshcInfo(const QString &xxlx, const QString &params, qint64 xxid,
                                            Ref<IQysdshcInfo> &info, IProgressView *progress)
{
    return AskAttempt("TNoticeManager.QueryQysdshcInfo", [&] {
        Progress shown(progress,
                       xxlx == u"QYSDSHC" ? QStringLiteral("正在获取企业所得税核查详情")
                                          : QStringLiteral("正在获取线上询证详情"));
        shown.MoveTo(20);
        // Comes before the request, so the message counts as the one opened last even if the
        // answer fails.
        Opened(xxid);
        const QJsonObject asked = QJsonDocument::fromJson(params.toUtf8()).object();
        const QJsonObject data = AskDetails("NO019", {{"rwxh", asked["rwxh"]}, {"nsrdah", asked["nsrdah"]}});
        // An object that the caller passes in is filled again; a new one is made only for an empty
        // Ref. As AskDetails raises when there is no data, the old content survives a failed
        // request.
        if (!info)
            info = NewQysdshcInfo();
        // The cast raises std::bad_cast for another implementation of the interface. Only plain
        // values are read here; the lists follow one by one.
        ReadMembers(dynamic_cast<TQysdshcInfo &>(*info), data);
        ReadList<TZmclItem>(info->ysczmcl(), data["ysczmcl"]);
        ReadCorrections(*info, data["cgqkList"]);
        ReadList<TYyssRyxxItem>(info->ydxxList(), data["ydxxList"]);
        shown.MoveTo(100);
    });
}

ResultCode TNoticeManager::SaveQysdshcInfo(IQysdshcInfo *info, IProgressView *progress)
{
    return AskAttempt("TNoticeManager.SaveQysdshcInfo", [&] {
        Progress shown(progress, QStringLiteral("正在提交反馈"));
        shown.MoveTo(20);
        QJsonArray corrections;
        for (int index = 0; index < info->cgqkList()->GetCount(); ++index) {
            const IQysdsZgqkItem *const correction = info->cgqkList()->GetItem(index);
            // The texts are cut to their months first, so a day in them has no effect on the dates
            // sent.
            const QDate first = GetBaseFuncs()->PeriodFirstDay(PeriodOf(correction->SKSSQQ()));
            const QDate last = GetBaseFuncs()->PeriodLastDay(PeriodOf(correction->SKSSQZ()));
            corrections << QJsonObject{{"je", correction->JE().ToDouble()},
                                       {"qtqksm", correction->QTQKSM()},
                                       {"sbrq", correction->SBRQ()},
                                       {"skssqq", first.toString(Qt::ISODate)},
                                       {"skssqz", last.toString(Qt::ISODate)}};
        }
        (void)AskOffice("NO020", {{"rwxh", info->rwxh()}, {"nsrdah", info->nsrdah()}, {"cgqkList", corrections}},
                        QStringLiteral("提交反馈失败，原因："));
        (void)MarkCurrentNoticeRead(); // it has arrived, whatever becomes of the mark
        // Reached only when AskOffice hasn't raised, so a refused feedback leaves the message
        // unmarked.
        shown.MoveTo(100);
    });
}

ResultCode TNoticeManager::SaveQysdshcXsxzInfo(IQysdshcInfo *info, IProgressView *progress)
{
    return AskAttempt("TNoticeManager.SaveQysdshcXsxzInfo", [&] {
        Progress shown(progress, QStringLiteral("正在提交线上询证反馈"));
        shown.MoveTo(20);
        QJsonArray proofs;
        for (int index = 0; index < info->ysczmcl()->GetCount(); ++index) {
            const IZmclItem *const proof = info->ysczmcl()->GetItem(index);
            // Only the name and the content of each proof are sent, not archiveId or IsNew. An
            // empty list is sent as an empty array.
            proofs << QJsonObject{{"fileName", proof->fileName()}, {"fileBytes", proof->fileBytes()}};
        }
        (void)AskOffice("NO021",
                        {{"rwxh", info->rwxh()}, {"nsrdah", info->nsrdah()}, {"bz", info->bz()}, {"zmclList", proofs}},
                        QStringLiteral("提交线上询证反馈失败，原因："));
        (void)MarkCurrentNoticeRead();
        shown.MoveTo(100);
    });
}
