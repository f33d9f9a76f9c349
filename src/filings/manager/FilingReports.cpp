/*
 * Carries filings to the authority, asks what became of them, voids them and fetches accepted
 * versions. Transmit is the core that Send and SendWhole share: it stores the record as sent under
 * a fresh number, asks, and then keeps or takes back that state. Settle turns a later answer into
 * a stored state, so Feedback can clear up a sending whose answer got lost. Before a correction is
 * sent or a filing is voided, Newer looks for a version accepted since. The public operations
 * collect lines with Say and end with Tell; the lines are never cleared, so an object serves one
 * operation.
 */
#include "FilingReports.h"

#include "RowChecks.h"
#include "frame/Ask.h"
#include "frame/LostConnection.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Answers.h"
#include "income/Statements.h"

#include <QJsonDocument>

namespace {

constexpr size_t Portion = 50; // sendings that one question asks about

// Indexed by the state itself, so the order here must follow the numbers of the states from fisNew
// to fisVoid.
constexpr const char *Captions[] = {"未申报", "申报处理中", "申报成功", "申报失败", "作废"};

QDateTime Now()
{
    // Cut to whole seconds: 10:15:30.750 becomes 10:15:30.000.
    const QDateTime now = QDateTime::currentDateTime();
    return now.addMSecs(-now.time().msec());
}

QJsonObject Body(const TFiling &filing)
{
    QJsonObject body = CompanyRequest();
    // The number of this one sending, new each time, while the key below stays the same for the
    // filing. Transmit must have set it before the body is built.
    body["fslsh"] = filing.record.sending;
    body["wysbh"] = filing.record.key;
    body["balx"] = QString::fromUtf8(filing.kind.code);
    body["balb"] = filing.record.table;
    body["sdyf"] = filing.record.month;
    body["gzbz"] = filing.record.isCorrection ? 1 : 0;
    body["nr"] = filing.Sent();
    QJsonArray rows;
    for (const TFilingRow *row : filing.Rows()) {
        // A row may have no person; it is sent with an empty archive number then.
        const INsrItem *const person = row->Person();
        rows.append(QJsonObject{{"xh", row->number},
                                {"sjlb", row->code},
                                {"zh", row->group},
                                {"zrrdah", person ? person->ZRRDZDAH() : QString()},
                                {"nr", row->Sent()}});
    }
    body["mxList"] = rows;
    return body;
}

} // namespace

QString StateCaption(int state)
{
    // A number outside the known states gives an empty text instead of reading past the captions.
    return state >= fisNew && state <= fisVoid ? QString::fromUtf8(Captions[state]) : QString();
}

int StateByCaption(const QString &caption)
{
    for (int state = fisNew; state <= fisVoid; ++state) {
        if (caption == StateCaption(state))
            return state;
    }
    return -1;
}

QString UnreportedPersons(const TFiling &filing)
{
    std::vector<const TFilingRow *> unknown;
    for (const TFilingRow *row : filing.Rows()) {
        // Rows without a person are passed over: there is nobody to be reported. Only a person
        // with an empty archive number counts.
        if (row->Person() && row->Person()->ZRRDZDAH().isEmpty())
            unknown.push_back(row);
    }
    if (unknown.empty())
        return {};
    return QStringLiteral("以下人员未报送成功，请先在【人员信息采集】中报送：%1").arg(NamesIn(unknown));
}

void FilingReports::Say(const TFiling &filing, const QString &text)
{
    m_lines.append(filing.Caption() + QStringLiteral("：") + text);
}

int FilingReports::Tell(bool isGood)
{
    // Set after success as well, so the error info has the lines in either case; the result alone
    // tells how it went.
    m_error->SetError(ecMessage, m_lines.join(QStringLiteral("\r\n")));
    return isGood ? 0 : -1;
}

// It goes out under a new number, stored as open before. What the authority refuses to take was never sent.
FilingReports::Result FilingReports::Transmit(TFiling &filing, const std::function<void()> &store,
                                              const std::function<void()> &undo)
{
    // Both ways back use this copy: when storing fails, and when the authority refuses to take the
    // filing.
    const TFiling::Record before = filing.record;
    filing.record.state = fisSent;
    filing.record.sending = GetBaseFuncs()->NewGUIDStr();
    filing.record.receipt.clear(); // that of a former sending
    filing.record.sent = Now();
    try {
        // Stored before anything goes out. If the program ends while it waits for the answer, the
        // store already has the number that Feedback needs to ask about this sending.
        AsOne(store);
    } catch (const std::exception &) {
        filing.record = before;
        throw;
    }
    try {
        const QJsonValue answer = Ask("NA001", Body(filing));
        filing.record.receipt = answer["sbjlh"].toString();
        const bool isVoid = answer["clzt"].toString() == u"4";
        // Raised for the handler just below, which treats it like a lost answer: the filing stays
        // sent, and Feedback settles it. A void filing needs no receipt, as its state is final.
        if (filing.record.receipt.isEmpty() && !isVoid) // it answered, but didn't say what it has
            throw AskError({}, {}, true);
        if (isVoid)
            filing.record.state = fisVoid;
        Say(filing, isVoid ? QStringLiteral("申报失败，原因：该备案已作废。") : QStringLiteral("税务局已接收。"));
    } catch (const AskError &error) {
        if (error.mayHaveArrived) {
            // The record isn't taken back here. Going back to the former state would allow a
            // second sending of something that the authority may already have.
            Say(filing, QStringLiteral("已发送，但未收到答复，请稍后获取反馈，请勿重复发送。"));
            return AnswerLost;
        }
        // This must come before undo: Send passes the same function for store and undo, and it
        // writes whatever the record holds at that moment.
        filing.record = before;
        Say(filing,
            (IsUnanswered(error.Message()) ? QStringLiteral("未发送，%1") : QStringLiteral("申报失败，原因：%1"))
                .arg(error.Message()));
        AsOne(undo);
        return RefusedToTake;
    }
    // Stores the receipt, or the void state. The authority has the filing by now, so a failure
    // here mustn't make the sending look failed.
    Guarded("FilingReports.Transmit", nullptr, false, [&] { // if that fails, feedback will still find it
        AsOne([&] { FilingStore::SetRecord(filing); });
        return true;
    });
    return Received;
}

// The version that was accepted after the last sending; an object without members when there is none. An authority
// that keeps no versions doesn't know the question, and has nothing that could be undone.
static QJsonValue AskAccepted(const TFiling &filing)
{
    QJsonObject request = CompanyRequest();
    request["wysbh"] = filing.record.key;
    request["fslsh"] = filing.record.sending;
    QJsonValue answer;
    try {
        answer = Ask("NA004", request);
    } catch (const AskError &error) {
        // Turned into a Refusal on purpose. Void calls this inside its own try, and an AskError
        // with mayHaveArrived would make it say there that the request to void has gone out.
        if (error.mayHaveArrived || IsUnanswered(error.Message()) || IsLoginExpired(error.code))
            throw Refusal(ecMessage, error.Message()); // it was a question only: nothing has been sent
        LogMessage(QStringLiteral("NA004: ") + error.Message());
        // The question itself was refused. With the empty object every member reads as an empty
        // string, so Newer finds nothing newer and Take says that there is no version.
        return QJsonObject();
    }
    if (!answer.isObject())
        throw Refusal(ecMessage, QStringLiteral("税务局返回的数据无法读取，请稍后重试。"));
    return answer;
}

// Why it can't be sent now, with the persons whose rows differ; empty when the authority has accepted nothing since the
// last sending.
QString FilingReports::Newer(TFiling &filing)
{
    // Works on what the authority accepted after the sending number in the record, so the record
    // must be the stored one. The finding is also left in isOutdated, which callers copy to the
    // object they were given.
    const QJsonValue accepted = AskAccepted(filing);
    // Another sending is still being processed. This returns before isOutdated is touched, as
    // nothing is known yet of the outcome.
    if (accepted["clzt"].toString() == u"1")
        return QStringLiteral("该备案的另一次申报正在处理，请稍后再发送。");
    filing.record.isOutdated = !accepted["fslsh"].toString().isEmpty();
    if (!filing.record.isOutdated)
        return {};
    // Person, code and contents make up the key; the row's number and group don't, so rows that
    // were only renumbered count as the same.
    const auto key = [](const TFilingRow &row) {
        return row.PersonID() + u'/' + row.code
            + QString::fromUtf8(QJsonDocument(row.Sent()).toJson(QJsonDocument::Compact));
    };
    // A multi-hash, because equal rows may occur more than once and must be matched one to one.
    // Accepted rows A, A, B against local rows A, C: one A cancels out, and C, A and B are named
    // as different.
    QMultiHash<QString, Ref<TFilingRow>> others;
    const QJsonArray rows = ListIn(accepted, "mxList");
    for (const QJsonValue &each : rows) {
        // The answer is read into a real row, so that both sides of the comparison are written by
        // the same Sent and don't differ merely in form.
        const Ref<TFilingRow> row = filing.kind.newRow(each["sjlb"].toString());
        row->SetPerson(GetTaxNsrManager()->FindNsrOfAnswer({}, {}, each["zrrdah"].toString()));
        TakeFields(*row, row->Fields(), each["nr"].toObject());
        others.insert(key(*row), row);
    }
    std::vector<const TFilingRow *> changed;
    for (const TFilingRow *row : filing.Rows()) {
        if (const auto same = others.find(key(*row)); same != others.end())
            others.erase(same);
        else
            changed.push_back(row);
    }
    // What is left exists only in the accepted version. The list borrows these rows from the hash,
    // which must live until the names are built.
    for (const Ref<TFilingRow> &row : std::as_const(others))
        changed.push_back(row.Get());
    // A text is given even if no row differs: the accepted version is another one all the same,
    // and its head may have changed.
    return QStringLiteral("税务局已受理该备案更新的版本，共%1条明细，与本机不同的人员：%2。请先获取该版本，再修改。")
        .arg(rows.size())
        .arg(changed.empty() ? QStringLiteral("无") : NamesIn(changed));
}

void FilingReports::Take(TFiling &filing)
{
    // The stored head replaces the given one first, since the question needs the latest stored
    // sending number.
    const Ref<TFiling> stored = FilingStore::Find(filing.kind, filing.record.key, FilingStore::Heads);
    if (stored)
        filing.record = stored->record;
    const QJsonValue accepted = AskAccepted(filing);
    if (accepted["fslsh"].toString().isEmpty())
        throw Refusal(ecMessage, QStringLiteral("税务局没有更新的版本。"));
    // Everything is read into a separate filing. If something fails on the way, the given filing
    // keeps its fields and rows, though its record may already be refreshed.
    const Ref<TFiling> taken = filing.kind.newFiling(filing.record.table);
    taken->record = filing.record;
    TakeFields(*taken, taken->Fields(), accepted["nr"].toObject());
    int strangers = 0;
    for (const QJsonValue &each : ListIn(accepted, "mxList")) {
        const Ref<TFilingRow> row = filing.kind.newRow(each["sjlb"].toString());
        row->SetFiling(taken.Get());
        row->group = each["zh"].toInt();
        if (const QString archive = each["zrrdah"].toString(); !archive.isEmpty()) {
            row->SetPerson(GetTaxNsrManager()->FindNsrOfAnswer({}, {}, archive));
            // Adds 1 when the archive number leads to nobody here. The loop goes on, so the
            // message covers the whole version. Rows without an archive number aren't counted.
            strangers += !row->Person();
        }
        TakeFields(*row, row->Fields(), each["nr"].toObject());
        taken->List(row->code)->Add(row.Get());
    }
    if (strangers > 0)
        throw Refusal(ecMessage,
                      QStringLiteral("其中%1人不在本机的【人员信息采集】中，请先添加并报送这些人员。").arg(strangers));
    TFiling::Record &record = taken->record;
    record.state = fisAccepted;
    record.isCorrection = accepted["gzbz"].toInt() != 0;
    // From now on the accepted sending is the one that later questions refer to, so this version
    // no longer counts as newer.
    record.sending = accepted["fslsh"].toString();
    record.receipt = accepted["sbjlh"].toString();
    record.number = accepted["babh"].toString();
    record.answer = accepted["message"].toString();
    record.isOutdated = false;
    // Stored first, then copied to the given filing: if storing raises, that object doesn't show a
    // version that isn't there.
    AsOne([&] { FilingStore::Put(*taken); });
    filing.AssignFrom(taken.Get());
}

int FilingReports::TakeAccepted(const std::vector<TFiling *> &filings)
{
    const Progress progress(m_view, QStringLiteral("正在获取备案，请稍候..."));
    bool isGood = true;
    for (TFiling *filing : filings) {
        try {
            Take(*filing);
            Say(*filing, QStringLiteral("已获取税务局受理的版本。"));
        } catch (const std::exception &error) {
            // A failure stays with its filing and the rest are still fetched, but one is enough
            // for -1. An empty list gives 0.
            Say(*filing, QStringLiteral("未获取，") + QString::fromUtf8(error.what()));
            isGood = false;
        }
    }
    return Tell(isGood);
}

int FilingReports::Send(const std::vector<TFiling *> &filings)
{
    Progress progress(m_view, QStringLiteral("正在发送申报，请稍候..."));
    bool isReceived = false;
    for (size_t index = 0; index < filings.size(); ++index) {
        progress.MoveTo(static_cast<int>(index * 100 / filings.size()));
        TFiling &filing = *filings[index];
        try {
            // What is sent is the stored filing, rows included, not the object given; that one
            // only gets the record back.
            const Ref<TFiling> stored = FilingStore::Find(m_kind, filing.record.key);
            QString reason;
            if (!stored)
                reason = QStringLiteral("该备案已被删除。");
            else if (stored->record.state != fisNew && stored->record.state != fisRefused)
                reason = QStringLiteral("已申报，无需重复申报");
            else if (reason = m_kind.fault(*stored); reason.isEmpty())
                reason = UnreportedPersons(*stored);
            // Asked last, because it needs the authority; the checks before it work on what is
            // stored here.
            if (reason.isEmpty() && stored->record.isCorrection)
                reason = Newer(*stored);
            if (!reason.isEmpty()) {
                filing.record.isOutdated = stored && stored->record.isOutdated;
                Say(filing, QStringLiteral("未发送，") + reason);
                continue;
            }
            const auto setRecord = [&] { FilingStore::SetRecord(*stored); };
            // Transmit stands on the left of || so that it runs for each filing; the other way
            // round, the first success would stop all further sendings. A lost answer doesn't
            // count as received here.
            isReceived = Transmit(*stored, setRecord, setRecord) == Received || isReceived;
            filing.record = stored->record;
        } catch (const std::exception &error) { // of this one; the others go on
            Say(filing, QStringLiteral("未发送，") + QString::fromUtf8(error.what()));
        }
    }
    return Tell(isReceived);
}

int FilingReports::SendWhole(TFiling &filing)
{
    const Progress progress(m_view, QStringLiteral("正在发送申报，请稍候..."));
    const TFiling::Record given = filing.record;
    const Ref<TFiling> former = FilingStore::Find(m_kind, given.key);
    if (former) {
        filing.record = former->record;
        // Once a version was accepted, each later sending is a correction, even if a sending in
        // between was refused.
        filing.record.isCorrection = former->record.isCorrection || former->record.state == fisAccepted;
    }
    // Send changes only the record, but here the whole content is overwritten. So undo puts back
    // the complete former filing, or removes the new one if nothing was stored before.
    const auto undo = [&] { former ? FilingStore::Put(*former) : FilingStore::Forget(given.key); };
    Result result = RefusedToTake;
    try {
        if (const QString newer = filing.record.isCorrection ? Newer(filing) : QString(); !newer.isEmpty())
            throw Refusal(ecMessage, newer);
        result = Transmit(
            filing, [&] { FilingStore::Put(filing); }, undo);
    } catch (const std::exception &) {
        // The record goes back to what the caller gave, except for isOutdated: it tells the caller
        // why the sending was stopped.
        const bool isOutdated = filing.record.isOutdated;
        filing.record = given;
        filing.record.isOutdated = isOutdated;
        throw;
    }
    if (result == RefusedToTake)
        filing.record = given;
    return Tell(result != RefusedToTake && filing.record.state != fisVoid);
}

int FilingReports::Feedback(const std::vector<TFiling *> &filings)
{
    Progress progress(m_view, QStringLiteral("正在获取反馈，请稍候..."));
    QHash<const TFiling *, QString> lines;
    std::vector<TFiling *> asked;
    bool isAnswered = false;
    for (TFiling *filing : filings) {
        // Heads are enough here, as only the record is needed; NewerThanStored loads the rows
        // itself.
        const Ref<TFiling> stored = FilingStore::Find(m_kind, filing->record.key, FilingStore::Heads);
        if (!stored) {
            lines[filing] = QStringLiteral("该备案已被删除。");
            continue;
        }
        filing->record = stored->record;
        if (filing->record.state == fisNew)
            lines[filing] = QStringLiteral("尚未发送，没有反馈。");
        else if (filing->record.state == fisSent || filing->record.state == fisAccepted)
            asked.push_back(filing);
        else
            lines[filing] = Outcome(*filing);
    }
    // With 120 filings there are three questions, about 50, 50 and 20 of them, and the progress
    // shows 0, 41 and 83.
    for (size_t first = 0; first < asked.size(); first += Portion) {
        progress.MoveTo(static_cast<int>(first * 100 / asked.size()));
        const std::span portion = std::span(asked).subspan(first, std::min(Portion, asked.size() - first));
        QJsonObject request = CompanyRequest();
        QJsonArray numbers;
        for (const TFiling *filing : portion)
            numbers.append(filing->record.sending);
        request["fslshList"] = numbers;
        QHash<QString, QJsonValue> answers;
        try {
            for (const QJsonValue &answer : ListIn(Ask("NA002", request), "list"))
                answers.insert(answer["fslsh"].toString(), answer);
        } catch (const AskError &error) {
            for (const TFiling *filing : portion)
                lines[filing] = QStringLiteral("未获取到反馈，原因：%1").arg(error.Message());
            // Only this portion goes without feedback; the next one is still asked about.
            continue;
        }
        AsOne([&] {
            for (TFiling *filing : portion) {
                // A sending that the answer leaves out gives a null value here. Settle then finds
                // no state in it and changes nothing.
                const QJsonValue answer = answers.value(filing->record.sending);
                isAnswered = isAnswered || answer["clzt"].isString();
                lines[filing] = Settle(*filing, answer);
            }
        });
        // Done after the portion is stored, because each of these asks the authority once more.
        for (TFiling *filing : portion)
            lines[filing] += NewerThanStored(*filing);
    }
    // The lines were collected in several passes; this brings them out in the order of the given
    // list.
    for (const TFiling *filing : filings)
        Say(*filing, lines[filing]);
    return Tell(isAnswered);
}

// The same of an accepted filing that somebody may have corrected; where that can't be asked, sending will ask again.
QString FilingReports::NewerThanStored(TFiling &filing) const
{
    if (!m_kind.hasCorrections || filing.record.state != fisAccepted)
        return {};
    return Guarded("FilingReports.NewerThanStored", nullptr, QString(), [&] {
        const Ref<TFiling> stored = FilingStore::Find(m_kind, filing.record.key);
        const QString newer = stored ? Newer(*stored) : QString();
        filing.record.isOutdated = stored && stored->record.isOutdated;
        // Newer also gives a text while another sending is being processed. That is left out here,
        // where only an accepted newer version matters.
        return filing.record.isOutdated ? newer : QString();
    });
}

// What the authority says about a sending. A missing answer changes nothing.
QString FilingReports::Settle(TFiling &filing, const QJsonValue &answer)
{
    const QString state = answer["clzt"].toString(), message = answer["message"].toString();
    // Tells an empty state from a missing one: empty means that the authority doesn't have the
    // sending, missing means that it said nothing.
    const bool isKnown = answer["clzt"].isString();
    TFiling::Record record = filing.record;
    if (isKnown && state.isEmpty()) { // the sending never arrived
        if (record.state != fisSent)
            return Outcome(filing);
        // Back to new, so that Send takes it again. A filing in any other state keeps it, even if
        // the authority doesn't know the number.
        record.state = fisNew;
    } else if (state == u"2" || state == u"3" || state == u"4") {
        // The authority's digits are the numbers of the states here, so these constants can't be
        // renumbered freely.
        record.state = state.toInt();
        record.answer = message;
        // An accepted answer without a number leaves the one already stored.
        if (const QString number = answer["babh"].toString(); record.state == fisAccepted && !number.isEmpty())
            record.number = number;
    } else {
        return Outcome(filing);
    }
    filing.record = record;
    FilingStore::SetRecord(filing);
    return record.state == fisNew ? QStringLiteral("税务局未收到该申报，请重新发送。") : Outcome(filing);
}

QString FilingReports::Outcome(const TFiling &filing)
{
    switch (filing.record.state) {
    case fisAccepted:
        return QStringLiteral("申报成功，备案编号：%1。").arg(filing.record.number) + filing.record.answer;
    case fisRefused:
        return QStringLiteral("申报失败，原因：%1").arg(filing.record.answer);
    case fisVoid:
        return QStringLiteral("已作废。");
    default:
        return QStringLiteral("申报处理中，请稍后再获取反馈。");
    }
}

int FilingReports::Void(const std::vector<TFiling *> &filings)
{
    const Progress progress(m_view, QStringLiteral("正在作废，请稍候..."));
    // An empty list gives -1, unlike in TakeAccepted.
    bool isGood = !filings.empty();
    for (TFiling *filing : filings) {
        QString reason;
        try {
            const Ref<TFiling> stored = FilingStore::Find(m_kind, filing->record.key);
            if (!stored)
                throw Refusal(ecMessage, QStringLiteral("该备案已被删除。"));
            filing->record = stored->record;
            // One that is void already counts as done, without a question.
            if (stored->record.state != fisVoid) {
                if (stored->record.state != fisAccepted)
                    throw Refusal(ecMessage, QStringLiteral("只有申报成功的备案才能作废。"));
                const QString newer = Newer(*stored); // what somebody else has corrected isn't void without his knowing
                // Copied again before the refusal, so that the caller sees the isOutdated that
                // Newer has just set.
                filing->record = stored->record;
                if (!newer.isEmpty())
                    throw Refusal(ecMessage, newer);
                QJsonObject request = CompanyRequest();
                request["wysbh"] = stored->record.key;
                const QJsonValue answer = Ask("NA003", request);
                if (!answer["clzt"].isString())
                    throw AskError({}, {}, true);
                if (answer["clzt"].toString() != u"4")
                    throw Refusal(ecMessage, answer["message"].toString());
                stored->record.state = fisVoid;
                AsOne([&] { FilingStore::SetRecord(*stored); });
                filing->record = stored->record;
            }
            Say(*filing, QStringLiteral("已作废。"));
            continue;
        } catch (const AskError &error) {
            if (error.mayHaveArrived) {
                Say(*filing, QStringLiteral("作废请求已发送，但未收到答复，请获取反馈确认结果。"));
                isGood = false;
                continue;
            }
            reason = error.Message();
        } catch (const std::exception &error) {
            reason = QString::fromUtf8(error.what());
        }
        Say(*filing, QStringLiteral("作废失败，原因：%1").arg(reason));
        isGood = false;
    }
    return Tell(isGood);
}
