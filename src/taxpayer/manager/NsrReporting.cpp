/*
 * Exchanges persons with the tax authority in portions: submits them, fetches open answers,
 * compares them with what other computers have reported, and downloads the whole staff. The
 * register m_all is the reference: callers' lists are matched to it by NSRID and brought up to
 * date by Refresh. SBZT carries the progress, from nssToSubmit over nssAwaitingFeedback to an
 * outcome, and is stored before a request starts so that a lost answer can be fetched later. A
 * submission therefore takes feedback first, then compares, then sends. Changes collects what is
 * to be written to the register.
 */
#include "NsrChanges.h"
#include "NsrExchange.h"
#include "NsrMerge.h"
#include "NsrReport.h"
#include "NsrRules.h"
#include "NsrStore.h"
#include "frame/Dates.h"
#include "frame/Guarded.h"
#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"

#include <QSet>

// Submission, feedback and download.

namespace {

// What became of the persons of a submission.
class Submission {
public:
    // Reads the state at the time of the call, so it must come after the outcome has been stored.
    // A state that is neither failed nor submitted counts as awaiting.
    void Count(const INsrItem &person)
    {
        ++m_all;
        if (person.SBZT() == nssFailed)
            m_report.Refuse(person, person.FKXX());
        else
            ++(person.SBZT() == nssSubmitted ? m_succeeded : m_awaiting);
    }
    void Lost() { ++m_lost; }
    void Took(int persons) { m_taken = persons; }

    int Finish(IErrorInfo &error) const
    {
        QString summary;
        // A single person who succeeded gets no summary, so that NsrReport writes its usual
        // sentence; a single one who failed is told by his reason alone.
        if (m_all > 1)
            summary = QStringLiteral("共报送%1人，成功%2人，失败%3人，待反馈%4人。")
                          .arg(m_all)
                          .arg(m_succeeded)
                          .arg(m_report.Refused())
                          .arg(m_awaiting);
        else if (m_awaiting > 0)
            summary = QStringLiteral("人员信息已报送，请稍后再次点击【报送】取回结果。");
        else if (m_all == 0 && m_lost == 0)
            summary = QStringLiteral("系统未检测到有待报送的人员需要提交。");
        if (m_lost > 0)
            summary += QStringLiteral("有%1人的信息此前未送达税务局，请重新报送。").arg(m_lost);
        // A summary replaces the usual sentence, so success has to be said here before the part
        // about other computers is added.
        if (m_taken > 0 && summary.isEmpty())
            summary = QStringLiteral("报送成功。");
        if (m_taken > 0)
            summary += QStringLiteral("其中%1人的信息在其他电脑上修改过，已同时更新到本机。").arg(m_taken);
        // Persons awaiting feedback count as having got through; otherwise one refusal beside them
        // would turn the result into -1.
        return m_report.Finish(error, m_succeeded + m_awaiting, summary);
    }

private:
    NsrReport m_report{QStringLiteral("报送")};
    int m_all = 0;
    int m_succeeded = 0;
    int m_awaiting = 0;
    int m_lost = 0;
    int m_taken = 0;
};

template <class Work>
void InPortions(const TNsrItems::Persons &persons, Progress &progress, Work &&work)
{
    const size_t portion = NsrExchange::PortionOf(persons.size());
    // With 250 persons and portions of 100, the work gets 100, 100 and 50, at a progress of 0, 40
    // and 80. Without persons the loop isn't entered, so nothing is divided by zero.
    for (size_t first = 0; first < persons.size(); first += portion) {
        progress.MoveTo(static_cast<int>(first * 100 / persons.size()));
        const size_t end = std::min(first + portion, persons.size());
        // The portion is a vector of its own with shared persons, so the work may keep it beyond
        // the call.
        work(TNsrItems::Persons(persons.begin() + static_cast<std::ptrdiff_t>(first),
                                persons.begin() + static_cast<std::ptrdiff_t>(end)));
    }
}

} // namespace

void TTaxNsrManager::SetStates(const TNsrItems::Persons &persons, TNsrSubmitState state, Progress &progress)
{
    // The state is set on what Changes.Of gives, not on the person directly, so that it reaches
    // the register by way of Write.
    Changes changes(*this);
    for (const Ref<TNsrItem> &person : persons) {
        changes.Of(person.Get()).SetSBZT(state);
        changes.WriteSome(progress);
    }
    changes.Write();
}

// What the tax authority said about persons of the register.
void TTaxNsrManager::TakeOutcomes(const std::vector<NsrExchange::Outcome> &outcomes, Progress &progress)
{
    Changes changes(*this);
    for (const NsrExchange::Outcome &outcome : outcomes) {
        // An answer about somebody the register doesn't have is skipped: the index is -1 and At
        // gives null.
        if (TNsrItem *const known = m_all->At(m_all->IndexOfNSRID(outcome.nsrid)))
            NsrExchange::Apply(outcome.values, changes.Of(known));
        changes.WriteSome(progress);
    }
    changes.Write();
}

// The answers that were still open. A person that the authority doesn't know never arrived there.
TNsrItems::Persons TTaxNsrManager::TakeFeedback(Progress &progress)
{
    // Gathered before asking, because the answers change the very state that is selected by. The
    // persons are those of the register, so the caller can read from them what has become of each.
    TNsrItems::Persons waiting;
    std::ranges::copy_if(m_all->All(), std::back_inserter(waiting),
                         [](const Ref<TNsrItem> &person) { return person->SBZT() == nssAwaitingFeedback; });
    InPortions(waiting, progress, [&](const TNsrItems::Persons &portion) {
        const NsrExchange::Outcomes outcomes = NsrExchange::States(portion);
        TakeOutcomes(outcomes, progress);
        QSet<QString> known;
        // An answer with any content proves that the person arrived; what it says has been stored
        // just before.
        for (const NsrExchange::Outcome &outcome : outcomes)
            known.insert(outcome.nsrid);
        TNsrItems::Persons lost;
        std::ranges::copy_if(portion, std::back_inserter(lost),
                             [&](const Ref<TNsrItem> &person) { return !known.contains(person->NSRID()); });
        // Makes them ready to be sent again. Otherwise they would wait for an answer that can't
        // come.
        SetStates(lost, nssToSubmit, progress);
    });
    return waiting;
}

// An answer may be lost: from the request on, a person awaits feedback until the authority has said something. While
// it looks at a portion, the answers about the one before are stored and the next one is prepared.
void TTaxNsrManager::Submit(const TNsrItems::Persons &persons, Progress &progress)
{
    std::unique_ptr<NsrExchange::Sending> sent;
    // Waits for the request under way and gives its answers; before the first portion there is
    // none, and the result is empty.
    const auto receive = [&] {
        try {
            return sent ? sent->Finish() : NsrExchange::Outcomes();
        } catch (const AskError &error) {
            // Just a request that surely didn't arrive puts its persons back. If it may have
            // arrived they go on awaiting feedback, and TakeFeedback settles it next time. The
            // error is passed on in both cases.
            if (!error.mayHaveArrived)
                SetStates(sent->persons, nssToSubmit, progress);
            throw;
        }
    };
    // With two portions: the first is prepared, marked and started; the second is prepared while
    // the first is under way, then the first answer is fetched, the second is marked and started,
    // and the first answer is stored.
    InPortions(persons, progress, [&](const TNsrItems::Persons &portion) {
        auto next = std::make_unique<NsrExchange::Sending>(NsrExchange::Sending::ToSubmit, portion, progress);
        // Comes before the new portion is marked: if the previous request failed, this one hasn't
        // been sent and its persons keep their state.
        const NsrExchange::Outcomes outcomes = receive();
        // Has to be stored before Start. Should the program end in between, the persons would be
        // asked about later, whereas the other way round they would look unsent though the request
        // had gone out.
        SetStates(portion, nssAwaitingFeedback, progress);
        sent = std::move(next);
        sent->Start();
        TakeOutcomes(outcomes, progress);
    });
    // The loop always leaves the last request open. Without persons this takes an empty answer.
    TakeOutcomes(receive(), progress);
}

// Before persons are reported: what another computer of the company has told the authority since must not be undone.
void TTaxNsrManager::Compare(const TNsrItems::Persons &persons, NsrMerge &merge, Progress &progress)
{
    const QHash<QString, QJsonObject> agreed = NsrStore::Agreed(GlobalDKDJMechanism(), m_company);
    // Spans all portions, since it is known only at the end whether the user must be asked.
    Changes changes(*this);
    InPortions(persons, progress, [&](const TNsrItems::Persons &portion) {
        const QHash<QString, QJsonObject> records = NsrExchange::ChangedElsewhere(portion, agreed);
        for (const Ref<TNsrItem> &person : portion) {
            const auto record = records.constFind(person->NSRID());
            // No record means that nothing was reported elsewhere, so the person goes out as he
            // stands here.
            if (record == records.constEnd())
                continue;
            // Who was entered anew under his new document is two persons here until one is removed as repeated.
            const int owner = m_all->IndexOfCertificate((*record)["ZZLX"].toString(), (*record)["ZZHM"].toString());
            // The document in the record belongs to somebody else in the register, and taking it
            // over would give two persons the same one. Comparing pointers works because the
            // persons passed in are the register's own.
            if (owner >= 0 && m_all->At(owner) != person)
                continue;
            TNsrItem &values = changes.Of(person.Get());
            // The merge works on the pending values, while the person himself is handed over along
            // with the new common ground.
            changes.Agree(*person, merge.Merge(values, agreed.value(person->NSRID()), *record));
        }
    });
    // With a question open nothing is written, not even for persons without a dispute; the caller
    // asks and submits again with the answer.
    if (merge.Question().isEmpty())
        changes.Write();
}

// Who has left before the month, as the authority has it.
static QStringList LeftBefore(const QString &month, const TNsrItems::Persons &persons,
                              const NsrExchange::Outcomes &outcomes)
{
    QHash<QString, QJsonObject> records;
    for (const NsrExchange::Outcome &outcome : outcomes)
        records.insert(outcome.nsrid, outcome.values);
    // Who isn't found as he stands here may have got another document since; no more than a few have.
    constexpr qsizetype few = 50;
    // Settled before the loop adds records. Of 1000 persons with 960 records the 40 missing are
    // looked up one by one; with 900 records none of the 100 is, as that would take a request for
    // each.
    const bool areFew = std::ssize(persons) - records.size() <= few;
    QStringList left;
    for (const Ref<TNsrItem> &person : persons) {
        PaintNowAndThen();
        // The result is kept even if it is empty; the person then counts as not having left.
        if (areFew && !records.contains(person->NSRID()))
            records.insert(person->NSRID(), NsrExchange::Find({{"ZZLX", person->ZZLX()}, {"ZZHM", person->ZZHM()}}));
        const QJsonObject record = records.value(person->NSRID());
        // Spares building a person for those without a leaving date, going by the raw value in the
        // record.
        if (record["LZRQ"].toVariant().toString().isEmpty())
            continue;
        const Ref<TNsrItem> there = MakeRef<TNsrItem>();
        NsrExchange::Apply(record, *there);
        // Leaving within the month itself isn't reported, just before it.
        if (HasDate(there->LZRQ()) && GetBaseFuncs()->PeriodOfDate(there->LZRQ()) < month)
            left +=
                QStringLiteral("%1【%2】%3离职").arg(person->XM(), person->ZZHM(), there->LZRQ().toString(Qt::ISODate));
    }
    return left;
}

ResultCode TTaxNsrManager::FindLeftElsewhere(const QStringList &nsrids, const QString &month, QStringList &left,
                                             IProgressView *view)
{
    // The caller's list is emptied first, so names from an earlier call don't mix with the new
    // ones.
    left.clear();
    return Run("FindLeftElsewhere", [&] {
        Progress progress(view, QStringLiteral("正在核对人员状态，请稍候..."));
        const TNsrItems &all = Register();
        TNsrItems::Persons staff; // whose return has been told, if there was one
        for (const QString &nsrid : nsrids) {
            TNsrItem *const person = all.At(all.IndexOfNSRID(nsrid));
            // Who already has a leaving date here needs no check, and neither does one whose data
            // is still to be told or awaiting an answer.
            if (person && !HasDate(person->LZRQ()) && person->SBZT() == nssSubmitted)
                staff.emplace_back(person);
        }
        std::unique_ptr<NsrExchange::Sending> asked; // while the answer about those before is looked at
        // Finishes the running request, starts the next and only then looks at the finished
        // answers, so that the authority works meanwhile.
        const auto look = [&](std::unique_ptr<NsrExchange::Sending> next) {
            const NsrExchange::Outcomes outcomes = asked ? asked->Finish() : NsrExchange::Outcomes();
            // After the swap asked is the new request and next the finished one, whose persons
            // belong to the outcomes just fetched. On the first call next is null and there is
            // nothing to look at.
            std::swap(asked, next);
            if (asked)
                asked->Start();
            if (next)
                left += LeftBefore(month, next->persons, outcomes);
        };
        InPortions(staff, progress, [&](const TNsrItems::Persons &portion) {
            look(std::make_unique<NsrExchange::Sending>(NsrExchange::Sending::ToAskForStates, portion, progress));
        });
        // Finishes the last request without starting another.
        look({});
        return 0;
    });
}

// A corrected identity. The register has to keep the old one until the save that follows.
int TTaxNsrManager::SubmitSingle(TNsrItem &person, NsrMerge &merge)
{
    QHash<QString, QJsonObject> agreed = NsrStore::Agreed(GlobalDKDJMechanism(), m_company, person.NSRID());
    const TNsrItem *const known = m_all->At(m_all->IndexOfNSRID(person.NSRID()));
    // If the register's version has been submitted, what it tells is what the authority had from
    // here, so it serves as the common ground. The corrected values in person then show up as
    // changes made here.
    if (known && known->SBZT() == nssSubmitted)
        agreed[person.NSRID()] = NsrExchange::Told(*known);
    // Merges into the caller's person; the register isn't touched here.
    for (const QJsonObject &record : NsrExchange::ChangedElsewhere({&person}, agreed))
        merge.Merge(person, agreed.value(person.NSRID()), record);
    if (const QString question = merge.Question(); !question.isEmpty()) {
        m_error->SetError(ecMessage, question);
        return ITaxNsrManager::HasToAsk;
    }
    for (const NsrExchange::Outcome &outcome : NsrExchange::Submit({&person})) {
        // An outcome without values says nothing about the person and is passed over, which leads
        // to the error below.
        if (outcome.nsrid == person.NSRID() && !outcome.values.isEmpty()) {
            NsrExchange::Apply(outcome.values, person);
            Submission submission;
            submission.Took(merge.Taken());
            submission.Count(person);
            return submission.Finish(*m_error);
        }
    }
    throw AskError({}, QStringLiteral("税务局未返回该人员的报送结果，请稍后重试。"), true);
}

ResultCode TTaxNsrManager::SubmitNsrItems(INsrItems *list, const QString &parameters, IProgressView *view)
{
    m_error->Clear();
    Progress progress(view, QStringLiteral("正在报送人员信息，请稍候..."));
    return Run("SubmitNsrItems", [&] {
        Follow();
        // A copy of the vector: the steps below may change lists while it is still needed, at the
        // latest for Refresh.
        const TNsrItems::Persons asked = OwnList(list).All();
        const QString winner = GetParamValue(parameters, QStringLiteral("Differences"));
        // A missing or unknown value means that the user is asked; that is the normal first call.
        NsrMerge merge(winner == QLatin1String("Own")          ? NsrMerge::Winner::Own
                           : winner == QLatin1String("Theirs") ? NsrMerge::Winner::Theirs
                                                               : NsrMerge::Winner::Asked);
        // The parameter alone isn't enough: with several persons the ordinary way is taken.
        if (GetParamValue(parameters, QStringLiteral("IsSingleNsr")) == QLatin1String("1") && asked.size() == 1)
            return SubmitSingle(*asked.front(), merge);

        Submission submission;
        TNsrItems::Persons lost;
        // Open answers come first, also for persons who weren't asked for. Those who never arrived
        // are set aside, as it isn't known yet whether they will be sent again now.
        for (const Ref<TNsrItem> &person : TakeFeedback(progress)) {
            if (person->SBZT() == nssToSubmit)
                lost.push_back(person);
            else
                submission.Count(*person);
        }
        TNsrItems::Persons persons;
        for (const Ref<TNsrItem> &person : asked) {
            TNsrItem *const known = m_all->At(m_all->IndexOfNSRID(person->NSRID()));
            // Both must be ready: the register may have moved on since the caller's copy was made,
            // and a copy still showing another state wasn't chosen for sending. The register's
            // object is taken, so that its new state can be read after Submit.
            if (known && known->SBZT() == nssToSubmit && person->SBZT() == nssToSubmit)
                persons.emplace_back(known);
        }
        Compare(persons, merge, progress);
        // Nothing has been sent yet, but the feedback taken above stays stored.
        if (const QString question = merge.Question(); !question.isEmpty()) {
            m_error->SetError(ecMessage, question);
            return ITaxNsrManager::HasToAsk;
        }
        submission.Took(merge.Taken());
        Submit(persons, progress);
        // Nobody is counted twice: who was counted with the feedback wasn't to be submitted and so
        // isn't in this list.
        for (const Ref<TNsrItem> &person : persons)
            submission.Count(*person);
        for (const Ref<TNsrItem> &person : lost) {
            if (person->SBZT() == nssToSubmit) // it isn't among those who were sent again
                submission.Lost();
        }
        Refresh(asked);
        return submission.Finish(*m_error);
    });
}

// Copies that a caller holds show what the register knows now.
void TTaxNsrManager::Refresh(const TNsrItems::Persons &persons)
{
    for (const Ref<TNsrItem> &person : persons) {
        // The list may hold the register's own persons, which need no copying. Persons the
        // register doesn't know stay as they are.
        if (TNsrItem *const known = m_all->At(m_all->IndexOfNSRID(person->NSRID())); known && person != known)
            person->AssignFrom(known);
    }
}

ResultCode TTaxNsrManager::UpdateVerifyStates(INsrItems *list, int kinds, IProgressView *view)
{
    m_error->Clear();
    Progress progress(view, QStringLiteral("正在更新人员状态，请稍候..."));
    return Run("UpdateVerifyStates", [&] {
        Follow();
        // Settles open submissions first, with their full answers, since the answers below are cut
        // down to the states asked for.
        TakeFeedback(progress);
        const TNsrItems::Persons persons = OwnList(list).All();
        int updated = 0;
        InPortions(persons, progress, [&](const TNsrItems::Persons &portion) {
            NsrExchange::Outcomes outcomes = NsrExchange::States(portion);
            for (NsrExchange::Outcome &outcome : outcomes) {
                QJsonObject states;
                // The bits combine: 1 takes RZZT, 2 takes YHZH_YZZT, 3 takes both.
                if (kinds & 1)
                    states["RZZT"] = outcome.values["RZZT"];
                if (kinds & 2)
                    states["YHZH_YZZT"] = outcome.values["YHZH_YZZT"];
                // Drops the other values, so that asking for a state doesn't overwrite personal
                // data changed here.
                outcome.values = states;
            }
            TakeOutcomes(outcomes, progress);
            // Counts the answers received, whether or not a state differs from before.
            updated += static_cast<int>(outcomes.size());
        });
        Refresh(persons);
        // Nobody is refused here, so the result is 0 and the message gives just the number.
        return NsrReport(QStringLiteral("更新")).Finish(*m_error, updated);
    });
}

ResultCode TTaxNsrManager::DownloadNsrItems(const QString &smsCode, IProgressView *view)
{
    m_error->Clear();
    Progress progress(view, QStringLiteral("正在下载人员信息，请稍候..."));
    return Run("DownloadNsrItems", [&] {
        Follow();
        if (m_company == 0)
            throw Error(QStringLiteral("No company is open"));
        Changes changes(*this);
        const Ref<TNsrItems> added = MakeRef<TNsrItems>();
        // Former archive numbers of the persons here. A record under such a number has been merged
        // into another one, and taking it would bring the person in twice.
        QSet<QString> merged;
        for (const Ref<TNsrItem> &person : m_all->All()) {
            for (const QString &archive : person->BDDAH().split(u',', Qt::SkipEmptyParts))
                merged.insert(archive);
        }
        const std::vector<QJsonObject> records = NsrExchange::Download(smsCode, progress);
        for (const QJsonObject &record : records) {
            PaintNowAndThen();
            // One human being has one record.
            if (!merged.contains(record["ZRRDZDAH"].toString()))
                TakeDownloaded(record, changes, *added);
        }
        const int all = static_cast<int>(records.size());
        // Changes counts new and updated persons together. With 100 records, 20 new and 25
        // changes, 5 are updated and 75 unchanged; records that were skipped are among the
        // unchanged.
        const int fresh = added->GetCount(), updated = changes.Count() - fresh;
        changes.Write();
        m_error->SetError(ecMessage,
                          QStringLiteral("下载完成：新增%1人，更新%2人，未变动%3人。")
                              .arg(fresh)
                              .arg(updated)
                              .arg(all - fresh - updated));
        return 0;
    });
}

// The record is taken by value because columns are removed from it. The person is sought by
// archive number, then by the record's former numbers, and last by his document; the first hit
// counts.
void TTaxNsrManager::TakeDownloaded(QJsonObject record, Changes &changes, TNsrItems &added)
{
    const QString archive = record["ZRRDZDAH"].toString();
    const QString type = record["ZZLX"].toString(), number = record["ZZHM"].toString();
    TNsrItem *const owner = m_all->At(m_all->IndexOfCertificate(type, number));
    TNsrItem *known = As<TNsrItem>(m_all->FindByArchiveNo(archive));
    for (const QString &former : record["BDDAH"].toString().split(u',', Qt::SkipEmptyParts))
        known = known ? known : As<TNsrItem>(m_all->FindByArchiveNo(former));
    if (!known)
        known = owner;
    // What has been changed here and not been told yet stays.
    if (archive.isEmpty() || (known && known->SBZT() != nssSubmitted) || (owner && owner != known)
        || added.IndexOfCertificate(type, number) >= 0)
        return;

    // These columns are kept by this computer, and values from the record must not replace them.
    for (const char *own : {"KJYWRID", "NSRID", "SBZT", "SFBMD", "SJLY", "GXSJ", "SBFS"})
        record.remove(QLatin1String(own));
    // A GH given here stays; an empty one may be filled from the record.
    if (known && !known->GH().isEmpty())
        record.remove(QStringLiteral("GH"));
    // Works on a copy, so that it can be compared with the person in the register, who stays
    // unchanged until the changes are written.
    const Ref<TNsrItem> values = known ? CopyOf(*known) : MakeRef<TNsrItem>();
    NsrExchange::Apply(record, *values);
    // Without LZRQ in the record the copy would keep its old leaving date beside the state of
    // somebody employed.
    if (record.contains("NSRZT") && values->NSRZT() == 0 && !record.contains("LZRQ")) // he has come back
        values->SetLZRQ({});
    if (known) {
        // A person who is the same in every column makes no change and is counted as unchanged.
        if (!values->IsLike(*known))
            changes.Add(known, values);
        return;
    }
    values->SetKJYWRID(m_company);
    values->SetNSRID(GetBaseFuncs()->NewGUIDStr());
    // The values come from the authority, so there is nothing to submit; a later download may also
    // update him, as it passes over persons in other states.
    values->SetSBZT(nssSubmitted);
    values->SetSJLY(QStringLiteral("下载"));
    // Lets the check above find his document if a later record repeats it; the register gets him
    // through changes, with null standing for no earlier person.
    added.AddNsrItem(values.Get());
    changes.Add(nullptr, values);
}
