/*
 * Exchanges records with the tax authority in portions. ForPortions cuts a list up, Send or
 * AskAbout puts a portion into a request and matches the answers to its records, and Store then
 * writes the changed records before the next portion starts. Records that no answer mentions are
 * found by AddOthers, and those that could not be stored are gathered in an unsaved list. Declare,
 * Update and Cancel turn these lists into a report, which they hand to GiveResultFile. A failure
 * ends the operation without a report, but what earlier portions stored stays.
 */
#include "GryljExchange.h"
#include "GryljManager.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "income/ResultFile.h"

// Sends records, takes them back and asks what became of them. What was answered is stored portion by portion.

namespace GryljExchange {

QJsonValue AskAnswer(const char *code, const QJsonArray &request)
{
    // A missing answer is an error, whereas an empty list is accepted: its records simply count as
    // unanswered later.
    const QJsonValue data = AskList(code, request);
    if (data.isNull() || data.isUndefined())
        throw AskError({}, QStringLiteral("没有反馈报文"));
    return data;
}

QString NameOf(const INsrItem &person)
{
    return QStringLiteral("%1【%2：%3】")
        .arg(person.XM(), GetZZLXCodeDict()->GetNameByCode(person.ZZLX()), person.ZZHM());
}

QStringList ArchivesOf(const INsrItem &person)
{
    // The present number comes first, then the others, which are kept in one text with commas: "A"
    // with "B,,C" gives A, B, C.
    return QStringList(person.ZRRDZDAH()) + person.BDDAH().split(u',', Qt::SkipEmptyParts);
}

} // namespace GryljExchange

using namespace GryljExchange;

namespace {

using Records = Ref<IKRV_GryljItems>;

INsrItem &PersonOf(const IKRV_GryljItem &item)
{
    // The person attached to the record goes before the look-up by number. Nobody found is refused
    // here, so callers can use the reference without a test.
    INsrItem *const person = item.NsrItem() ? item.NsrItem() : GetTaxNsrManager()->FindNsrByID(item.NSRID());
    if (!person)
        throw Refusal(ecMessage, QStringLiteral("纳税人不存在，请确认。"));
    return *person;
}

QJsonObject Submission(const IKRV_GryljItem &item)
{
    // The amount is sent as text, which spares it the rounding of a floating-point number in JSON.
    return {{"cjlsh", item.CJLSH()}, {"cjxh", item.CJXH()},
            {"dknd", item.SDNF()},   {"jcje", item.JFJE().ToText()},
            {"jcsj", item.SDYF()},   {"pzlbDm", item.PZLB()},
            {"sypzbh", item.PZBM()}, {"zrrdah", PersonOf(item).ZRRDZDAH()}};
}

// Sends a portion of the records and gives each that the answer names, with what it says.
template <class Take>
void Send(const Records &portion, Take &&take)
{
    QJsonArray request;
    for (int index = 0; index < portion->GetCount(); ++index)
        request << Submission(*portion->GetItem(index));
    // An answer is matched by archive number and voucher code, not by cjlsh, because a record gets
    // that number only from this answer. The archive number leads to the person, whose NSRID is
    // then looked up in the portion together with the code.
    const INsrItems *const persons = GetTaxNsrManager()->GetAllNsrItems();
    for (const QJsonValue &answer : ListOf(AskAnswer("NG004", request))) {
        const INsrItem *const person = persons->FindByArchiveNo(answer["zrrdah"].toString());
        // Passed over without an error; a record left without an answer this way turns up in
        // AddOthers.
        if (!person)
            continue;
        if (IKRV_GryljItem *const item =
                portion->GetItem(portion->IndexOfPZBM(person->NSRID(), answer["sypzbh"].toString())))
            take(*item, answer);
    }
}

// Asks about records that were sent, under each number that their persons have had. One answer counts for a record: the
// first that says so, else any.
template <class Counts, class Take>
void AskAbout(const char *code, const Records &portion, Counts &&counts, Take &&take)
{
    // A record whose person has two numbers goes out twice with the same cjlsh, so several answers
    // may come back for it.
    QJsonArray request;
    for (int index = 0; index < portion->GetCount(); ++index) {
        const IKRV_GryljItem &item = *portion->GetItem(index);
        for (const QString &archive : ArchivesOf(PersonOf(item)))
            request << QJsonObject{{"cjlsh", item.CJLSH()}, {"zrrdah", archive}};
    }
    QHash<QString, QJsonValue> answers;
    for (const QJsonValue &answer : ListOf(AskAnswer(code, request))) {
        // A new key gets a null value, which the first answer replaces. After that only an answer
        // that counts displaces one that doesn't: no, yes ends as yes, and yes, no stays yes.
        QJsonValue &chosen = answers[answer["cjlsh"].toString()];
        if (chosen.isNull() || (!counts(chosen) && counts(answer)))
            chosen = answer;
    }
    // Without this a record that has no cjlsh yet would be given an answer that carries none.
    answers.remove({}); // about no record
    // Goes through the records and not the answers, so take is called at most once for a record,
    // in the order of the portion.
    for (int index = 0; index < portion->GetCount(); ++index) {
        IKRV_GryljItem &item = *portion->GetItem(index);
        if (const auto answer = answers.constFind(item.CJLSH()); answer != answers.constEnd())
            take(item, *answer);
    }
}

void AddPersons(GryljReport &report, const QString &title, const IKRV_GryljItems &items)
{
    // An empty list adds neither title nor rule, so callers needn't test for it.
    if (items.GetCount() == 0)
        return;
    report.Rule();
    report.Add(title);
    for (int index = 0; index < items.GetCount(); ++index)
        report.Add(NameOf(PersonOf(*items.GetItem(index))));
}

void AddUnanswered(GryljReport &report, const IKRV_GryljItems &unanswered)
{
    AddPersons(report, QStringLiteral("以下%1条记录未收到税务局反馈，请稍后重试：").arg(unanswered.GetCount()),
               unanswered);
}

// What the tax authority has answered and this computer could not keep.
void AddUnsaved(GryljReport &report, const IKRV_GryljItems &unsaved)
{
    AddPersons(report, QStringLiteral("以下%1条记录保存失败，请下载更新后核对：").arg(unsaved.GetCount()), unsaved);
}

// Those of a portion that the answer left out.
void AddOthers(const Records &portion, std::initializer_list<Records> answered, IKRV_GryljItems &others)
{
    // A record counts as answered if one of the given lists has it, so take must have put each
    // record it handled into one of them.
    for (int index = 0; index < portion->GetCount(); ++index) {
        IKRV_GryljItem *const item = portion->GetItem(index);
        if (std::ranges::none_of(answered, [&](const Records &items) { return items->IndexOf(item) >= 0; }))
            others.AddItem(item);
    }
}

bool Succeeded(const QJsonValue &answer)
{
    // The match is exact: another code, or none at all, is a failure.
    return answer["code"].toString() == u"SUCCESS";
}

} // namespace

void TKRV_GryljManager::Store(const Records &items, const char *kind, IKRV_GryljItems *unsaved)
{
    // SaveObjects refuses an empty list, but here it is a normal case, such as a portion with
    // nothing to delete.
    if (items->GetCount() == 0)
        return;
    // A list of its own is needed, because SaveObjects empties the one it is given, while unsaved
    // has to grow from portion to portion.
    const Records failed = NewItems();
    if (SaveObjects(items.Get(), QLatin1String(kind), nullptr, failed.Get()) != 0)
        throw Refusal(m_error.Get());
    // SaveObjects returns 0 and leaves a message when some records are lost. The message is
    // dropped, as the caller reports these records itself.
    m_error->Clear();
    (void)unsaved->AddItems(failed.Get());
}

template <class Work>
static QString ForPortions(const IKRV_GryljItems &items, Progress &progress, Work &&work)
{
    if (items.GetCount() == 0)
        throw Refusal(ecMessage, QStringLiteral("没有待处理的信息！"));
    // The end is exclusive. A text that comes back from here is taken for a failure by the
    // callers; an empty one means that the portions went through.
    return InPortions(items.GetCount(), progress, [&](int first, int end) {
        const Records portion = MakeRef<TKRV_GryljItems>();
        for (int index = first; index < end; ++index)
            portion->AddItem(items.GetItem(index));
        work(portion);
    });
}

ResultCode TKRV_GryljManager::Declare(IKRV_GryljItems *items, IProgressView *view)
{
    Progress progress(view, QStringLiteral("正在发送请求"));
    return Run("Declare", [&] {
        int succeeded = 0;
        const Records failed = NewItems(), unanswered = NewItems(), unsaved = NewItems();
        const QString failure = ForPortions(*items, progress, [&](const Records &portion) {
            const Records answered = NewItems();
            // Sets and stores a state for the whole portion, asking stateAt for it by the record's
            // position.
            const auto setStates = [&](auto &&stateAt) {
                for (int index = 0; index < portion->GetCount(); ++index)
                    portion->GetItem(index)->SetBSZT(stateAt(index));
                Store(portion, "SAVETYPE=UPDATE;", NewItems().Get()); // what can't be kept is named with its answer
            };
            // Kept in the order of the portion, so that a state can be given back by its index.
            QList<int> before;
            for (int index = 0; index < portion->GetCount(); ++index)
                before += portion->GetItem(index)->BSZT();
            // Stored before sending. If the answer is lost or the program ends meanwhile, the
            // record still shows that it may have arrived, and Cancel then won't delete it.
            setStates([](int) { return gssOpen; });
            const auto take = [&](IKRV_GryljItem &item, const QJsonValue &answer) {
                if (const QString number = answer["cjlsh"].toString(); !number.isEmpty()) { // a refusal names none
                    item.SetCJLSH(number);
                    item.SetCJXH(answer["cjxh"].toString());
                }
                answered->AddItem(&item);
                item.SetBSZT(Succeeded(answer) ? gssSubmitted : gssFailed);
                // Emptied on success, so that the reason of an earlier refusal doesn't stay with
                // the record.
                item.SetFKXX(Succeeded(answer) ? QString() : answer["message"].toString());
                Succeeded(answer) ? ++succeeded : failed->AddItem(&item);
            };
            try {
                Send(portion, take);
            } catch (const AskError &error) {
                // The former states come back only if the request surely didn't arrive. Otherwise
                // the records stay at gssOpen, since the tax authority may have them.
                if (!error.mayHaveArrived)
                    setStates([&](int index) { return before[index]; });
                // Passed on, so that the steps below, which need an answer, are left out for this
                // portion.
                throw;
            }
            Store(answered, "SAVETYPE=UPDATE;", unsaved.Get());
            // What is found here keeps the gssOpen that was stored before sending.
            AddOthers(portion, {answered}, *unanswered);
        });
        if (!failure.isEmpty())
            throw Refusal(ecMessage, failure);

        GryljReport report;
        if (succeeded > 0) {
            report.Rule();
            report.Add(
                QStringLiteral("报送成功%1条，请稍后点击【状态更新】按钮获取验证状态，只有验证成功的缴费凭证才能在"
                               "扣缴申报中享受税前扣除。")
                    .arg(succeeded));
        }
        if (failed->GetCount() > 0) {
            report.Rule();
            report.Add(QStringLiteral("报送失败%1条，清单如下：").arg(failed->GetCount()));
            for (int index = 0; index < failed->GetCount(); ++index) {
                const IKRV_GryljItem &item = *failed->GetItem(index);
                report.Add(QStringLiteral("%1,失败原因【%2】").arg(NameOf(PersonOf(item)), item.FKXX()));
            }
        }
        AddUnanswered(report, *unanswered);
        AddUnsaved(report, *unsaved);
        GiveResultFile(report.Text(), m_error.Get());
        return 0;
    });
}

TKRV_GryljManager::Verification TKRV_GryljManager::AskForStates(IKRV_GryljItems &items, Progress &progress,
                                                                bool isReported)
{
    Verification result;
    const QString failure = ForPortions(items, progress, [&](const Records &portion) {
        // Both lists are made anew for each portion, whereas result collects over all of them.
        const Records known = NewItems(), gone = NewItems();
        // Under AskAbout this makes a Y win: a record known under one of its person's numbers is
        // known, even if the other numbers give no match.
        const auto isKnown = [](const QJsonValue &answer) { return answer["sfyx"].toString() == u"Y"; };
        AskAbout("NG001", portion, isKnown, [&](IKRV_GryljItem &item, const QJsonValue &answer) {
            // Set apart for deletion without touching its state. Without a report such a record
            // falls through, is marked as failed and is kept.
            if (!isKnown(answer) && isReported) {
                gone->AddItem(&item);
                return;
            }
            if (!isKnown(answer))
                item.SetYZZT(gvsFailed);
            else if (const QString state = answer["hyztDm"].toVariant().toString(); !state.isEmpty())
                item.SetYZZT(state.toInt());
            known->AddItem(&item);
            // Verified ones are counted; of the others, failed ones go to refused and the
            // remaining states to awaiting.
            if (item.YZZT() == gvsVerified)
                ++result.verified;
            else
                (item.YZZT() == gvsFailed ? result.refused : result.awaiting)->AddItem(&item);
        });
        // The lists are stored after the whole answer has been gone through. A record whose
        // deletion fails is in invalid all the same, and in unsaved too.
        Store(known, "SAVETYPE=UPDATE;", result.unsaved.Get());
        Store(gone, "SAVETYPE=DELETE;", result.unsaved.Get());
        (void)result.invalid->AddItems(gone.Get());
        AddOthers(portion, {known, gone}, *result.unanswered);
    });
    if (!failure.isEmpty())
        throw Refusal(ecMessage, failure);
    return result;
}

ResultCode TKRV_GryljManager::Update(IKRV_GryljItems *items, IProgressView *view)
{
    Progress progress(view, QStringLiteral("正在发送请求"));
    return Run("Update", [&] {
        // True because the report below names the invalid records, which are deleted here.
        const Verification states = AskForStates(*items, progress, true);
        GryljReport report;
        // The three numbers needn't add up to the records asked about: invalid and unanswered ones
        // have their own sections below.
        report.Add(
            QStringLiteral("验证成功%1条记录，验证失败%2条记录，待验证%3条记录。验证状态不为验证成功，无法享受税前"
                           "扣除，请尽快联系纳税人确认缴费凭证信息。")
                .arg(states.verified)
                .arg(states.refused->GetCount())
                .arg(states.awaiting->GetCount()));
        AddPersons(report, QStringLiteral("验证失败的记录"), *states.refused);
        AddPersons(report, QStringLiteral("待验证的记录"), *states.awaiting);
        AddPersons(report, QStringLiteral("以下记录已经失效，系统将为您删除。您可以使用下载更新功能获取最新数据。"),
                   *states.invalid);
        AddUnanswered(report, *states.unanswered);
        AddUnsaved(report, *states.unsaved);
        GiveResultFile(report.Text(), m_error.Get());
        return 0;
    });
}

ResultCode TKRV_GryljManager::Cancel(IKRV_GryljItems *items, IProgressView *view)
{
    Progress progress(view, QStringLiteral("正在发送请求"));
    return Run("Cancel", [&] {
        const Records local = NewItems(), sent = NewItems(), refused = NewItems(), kept = NewItems();
        const Records unsaved = NewItems();
        for (int index = 0; index < items->GetCount(); ++index) {
            IKRV_GryljItem &item = *items->GetItem(index);
            // The tag carries the reason that the final list shows, so one from an earlier attempt
            // has to go first.
            item.SetTAG({});
            // The order of the tests decides the way. An open record is kept, because the tax
            // authority may have it; one not submitted is deleted here alone; a submitted one
            // whose verification failed needs the tax authority's consent; the remaining submitted
            // ones are kept.
            if (item.BSZT() == gssOpen) {
                item.SetTAG(QStringLiteral("报送后未收到税务局反馈，请先重新报送"));
                kept->AddItem(&item);
            } else if (item.BSZT() != gssSubmitted) {
                local->AddItem(&item);
            } else if (item.YZZT() == gvsFailed) {
                sent->AddItem(&item);
            } else {
                item.SetTAG(item.YZZT() == gvsVerified ? QStringLiteral("验证成功，不可删除")
                                                       : QStringLiteral("报送成功待验证，不可删除"));
                kept->AddItem(&item);
            }
        }
        int deleted = 0;
        const auto remove = [&](const Records &records) {
            // Counts the records as deleted even if the store refused some. These are in unsaved
            // and are taken off after the last call.
            Store(records, "SAVETYPE=DELETE;", unsaved.Get());
            deleted += records->GetCount();
        };
        if (sent->GetCount() > 0) {
            const QString failure = ForPortions(*sent, progress, [&](const Records &portion) {
                const Records cancelled = NewItems();
                // Here a refusal wins, contrary to the enquiry about states: a success under one
                // number and a refusal under another leave the record in place.
                const auto isRefused = [](const QJsonValue &answer) { return !Succeeded(answer); };
                AskAbout("NG005", portion, isRefused, [&](IKRV_GryljItem &item, const QJsonValue &answer) {
                    item.SetTAG(Succeeded(answer) ? QString() : answer["message"].toString());
                    (Succeeded(answer) ? cancelled : refused)->AddItem(&item);
                });
                // Done within the portion, so that what the tax authority has cancelled is deleted
                // here even if a later portion fails.
                remove(cancelled);
                const Records unanswered = NewItems();
                AddOthers(portion, {cancelled, refused}, *unanswered);
                // Unanswered records count as refused, with a reason of their own, and stay
                // stored.
                for (int index = 0; index < unanswered->GetCount(); ++index)
                    unanswered->GetItem(index)->SetTAG(QStringLiteral("未收到税务局反馈，请稍后重试"));
                (void)refused->AddItems(unanswered.Get());
            });
            if (!failure.isEmpty())
                throw Refusal(ecMessage, failure);
        }
        // Comes after the exchange, so a failure there throws before a local record is deleted.
        remove(local);

        // With 4 local, 3 cancelled, 1 refused and 2 kept records, of which one local could not be
        // deleted, this gives 7 - 1 = 6 deleted and 10 - 6 = 4 failed. The list shows the 3
        // refused and kept ones, and AddUnsaved names the fourth.
        deleted -= unsaved->GetCount();
        const int count = items->GetCount();
        GryljReport report;
        report.Add(QStringLiteral("共处理%1条信息，其中删除成功%2条，删除失败%3条。失败清单如下：")
                       .arg(count)
                       .arg(deleted)
                       .arg(count - deleted));
        report.Rule();
        (void)refused->AddItems(kept.Get());
        for (int index = 0; index < refused->GetCount(); ++index) {
            const IKRV_GryljItem &item = *refused->GetItem(index);
            report.Add(QStringLiteral("【凭证编码%1】%2").arg(item.PZBM(), item.TAG()));
        }
        AddUnsaved(report, *unsaved);
        GiveResultFile(report.Text(), m_error.Get());
        // If every record was kept, nothing was attempted and the result is -1, though the report
        // with the reasons has been given.
        return sent->GetCount() + local->GetCount() > 0 ? 0 : -1;
    });
}
