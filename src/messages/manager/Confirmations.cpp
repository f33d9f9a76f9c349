/*
 * Collects the persons who objected to a declaration, works out whether each has agreed, and sends
 * invitations to agree. The loading functions first make items from the local register, then lay
 * the tax authority's answers for the month over them, matched by ZRRDAH. An item starts as not
 * sent, and that state remains when no usable answer exists. Invite works in batches, so one
 * failed request doesn't stop the rest, and it ends by putting one summary into the error info.
 */
#include "Confirmations.h"

#include "Confirmation.h"
#include "frame/Ask.h"
#include "frame/Dates.h"
#include "frame/Gbk.h"
#include "frame/SaveFile.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QJsonArray>
#include <QSet>

namespace {

// Both the step and the upper bound of a batch in Invite: 120 persons go as 50, 50 and 20.
constexpr int PersonsAtOnce = 50;

// What has to be there: without it nobody knows who must agree.
QJsonValue Checked(const QJsonValue &answer)
{
    // Only a missing answer raises. An empty object or list passes, so a caller that can't work
    // with one has to test for it, as Invite does.
    if (answer.isNull() || answer.isUndefined())
        throw AskError({}, QStringLiteral("网络异常，未收到税务局反馈信息，请稍后重试"));
    return answer;
}

// How the persons answered, as the tax authority has it.
struct Answers {
    // Asks the tax authority while constructing, so it can raise an AskError.
    explicit Answers(const QString &month);

    // Keyed by zrrdah, the same key under which the items are looked up.
    QHash<QString, QJsonObject> byPerson;
    QSet<QString> trusted; // count as agreed before they have answered
    // The tax authority's time, so that a wrong local clock doesn't shift the waiting days in
    // SetStateAtRisk.
    QDateTime now;
};

Answers::Answers(const QString &month)
{
    // Stays empty without a month, which asks for the answers of any time.
    QJsonObject request;
    if (!month.isEmpty())
        request = {{"skssqq", GetBaseFuncs()->PeriodFirstDay(month).toString(Qt::ISODate)},
                   {"skssqz", GetBaseFuncs()->PeriodLastDay(month).toString(Qt::ISODate)}};
    const QJsonObject data = Checked(Ask("NO012", request)).toObject();
    // If a person occurs twice in the list, the later entry replaces the earlier one.
    for (const QJsonValue &answer : data["qrjgList"].toArray())
        byPerson.insert(answer["zrrdah"].toString(), answer.toObject());
    // Entries without a zrrdah all landed under the empty key and can't be matched to a person.
    byPerson.remove({});
    for (const QJsonValue &person : data["zrrbmdList"].toArray())
        trusted << person.toString();
    // The local clock steps in only when sysDate can't be read.
    now = StrToDateTimeDefEx(data["sysDate"].toString(), QDateTime::currentDateTime());
}

Ref<IDeclareConfirmationItem> FromRegister(const INsrItem &person)
{
    Ref<IDeclareConfirmationItem> item = MakeRef<TDeclareConfirmationItem>();
    item->SetZRRDAH(person.ZRRDZDAH());
    item->SetGH(person.GH());
    item->SetXM(person.XM());
    item->SetZZLX(person.ZZLX());
    item->SetZZHM(person.ZZHM());
    item->SetGJDQ(person.GJ());
    item->SetNSRID(person.NSRID());
    // The starting state. SetState and SetStateAtRisk change it only for the answers they know, so
    // it also stands for persons who have no answer at all.
    item->SetQRZT(GetYQQRZTCodeDict()->GetNotSentCode());
    return item;
}

// Who objected; of these only the persons with the given keys, or all without any.
void LoadAppeals(IDeclareConfirmationItems &persons, const QStringList &nsrids)
{
    // An empty set switches the filter off. A caller with an empty list of persons therefore gets
    // everybody who objected, not nobody.
    const QSet<QString> wanted(nsrids.begin(), nsrids.end());
    const INsrItems *known = GetTaxNsrManager()->GetNormalNsrItems();
    // Checked keeps a missing answer from being read as "nobody objected".
    for (const QJsonValue &appeal : ListOf(Checked(Ask("NO011", {})))) {
        const QString archive = appeal["zrrdah"].toString();
        // An objection without a number, or from a person who isn't in this register, is skipped.
        const INsrItem *person = archive.isEmpty() ? nullptr : known->FindByArchiveNo(archive);
        if (!person || (!wanted.isEmpty() && !wanted.contains(person->NSRID())))
            continue;
        const Ref<IDeclareConfirmationItem> item = FromRegister(*person);
        item->SetSSSJ(appeal["sssj"].toString());
        item->SetSSHFSJ(appeal["sshfrq"].toString());
        persons.AddItem(item.Get());
    }
}

// An agreement from before the reply to the objection doesn't count.
void SetState(IDeclareConfirmationItem &person, const QJsonObject &answer, bool trusted)
{
    const Ref<IYQQRZTCodeDict> states = GetYQQRZTCodeDict();
    // Going through a variant accepts the state both as the number 1 and as the text "1".
    const QString state = answer["qrzt"].toVariant().toString();
    person.SetQRSJ(answer["qrsj"].toString());
    // Invited but not answered yet: pending, unless the caller counts the person as trusted.
    if (state == u"1")
        person.SetQRZT(trusted ? states->GetAgreedCode() : states->GetPendingCode());
    else if (state == u"2")
        person.SetQRZT(states->GetAgreedCode());
    else if (state == u"3")
        person.SetQRZT(states->GetDisagreedCode());
    // Runs after the state is set, since it takes an agreement back. The times are compared as
    // text: agreed on "2024-03-01" with a reply on "2024-03-05" goes back to not sent, so the
    // person can be asked again. An equal time still counts.
    if (person.QRZT() == states->GetAgreedCode() && !person.QRSJ().isEmpty() && person.QRSJ() < person.SSHFSJ())
        person.SetQRZT(states->GetNotSentCode());
}

// On the list of high risks an agreement counts only after some days.
void SetStateAtRisk(IDeclareConfirmationItem &person, const Answers &answers)
{
    // Used when SFQRPL holds no number.
    constexpr int usualDays = 30;
    const Ref<IYQQRZTCodeDict> states = GetYQQRZTCodeDict();
    const QJsonObject answer = answers.byPerson.value(person.ZRRDAH());
    const QString state = answer["qrzt"].toVariant().toString();
    person.SetQRSJ(answer["qrsj"].toString());
    // Unlike in SetState, the trusted persons are looked up here, because the whole Answers object
    // is at hand.
    if (state == u"1")
        person.SetQRZT(answers.trusted.contains(person.ZRRDAH()) ? states->GetAgreedCode() : states->GetPendingCode());
    if (state == u"3")
        person.SetQRZT(states->GetDisagreedCode());
    // Only an agreement has to go through the waiting days below. Other states are settled by now
    // or stay as they were.
    if (state != u"2")
        return;
    bool isNumber = false;
    const int days = GlobalKjywrInfo()->SFQRPL().toInt(&isNumber);
    const QDateTime agreed = StrToDateTimeDefEx(person.QRSJ(), QDateTime(QDate(1899, 12, 30), QTime(0, 0)));
    // An equal time is refused here too, and so are two empty ones. The person then keeps the
    // state not sent.
    if (person.SSHFSJ() >= person.QRSJ()) // given before the reply to an objection
        return;
    // Agreed on 1 March at 10:00 with 30 days gives 31 March at 10:00. Asked on 20 March, the
    // person stays not sent and SXRQ becomes 1 April, the first full day after the wait.
    const QDateTime counts = agreed.addDays(isNumber ? days : usualDays);
    if (counts < answers.now)
        person.SetQRZT(states->GetAgreedCode());
    else
        person.SetSXRQ(counts.date().addDays(1));
}

// Whoever wasn't accepted counts as failed, including persons whose request never got an answer.
QString Outcome(int asked, int accepted)
{
    return QStringLiteral("本次共对%1位纳税人发起确认邀请，其中成功%2位，失败%3位。")
        .arg(asked)
        .arg(accepted)
        .arg(asked - accepted);
}

QString WriteReport(const QString &outcome, const QStringList &refused)
{
    // The file is left in place, as its name goes to the caller as the result.
    const QString file = GetBaseFuncs()->NewTempFileName(QStringLiteral(".~tmp"));
    const QString rule(51, QLatin1Char('='));
    // The three texts are put in by one call, so a "%2" inside a name isn't taken for a place
    // marker. The rule of signs is used twice, above and below the heading.
    const QString text = QStringLiteral("%1\r\n%2失败记录如下：\r\n%1\r\n\r\n%3\r\n")
                             .arg(rule, outcome, refused.join(QStringLiteral("\r\n")));
    SaveFile report(file);
    // Opening, writing and committing are all tested, so a name is returned only for a report that
    // was written completely.
    if (!report.open(QIODevice::WriteOnly) || report.write(ToGbk(text)) < 0 || !report.commit())
        throw Error(report.errorString());
    return file;
}

} // namespace

void Confirmations::Load(IDeclareConfirmationItems &persons, const QString &month)
{
    persons.Clear();
    LoadAppeals(persons, {});
    // Without objections there is nobody to set a state for, which saves the second request.
    if (persons.GetCount() == 0)
        return;
    const Answers answers(month);
    for (auto answer = answers.byPerson.begin(); answer != answers.byPerson.end(); ++answer) {
        // Answers of persons who didn't object are passed over. The trusted list isn't used here,
        // so an open invitation shows as pending even for a trusted person.
        if (IDeclareConfirmationItem *person = persons.GetItemByZRRDAH(answer.key()))
            SetState(*person, *answer, false);
    }
}

void Confirmations::LoadForDeclaration(IDeclareConfirmationItems &persons, const QString &month,
                                       const QStringList &declared, const QDateTime &time)
{
    persons.Clear();
    const IKjywrInfo *company = GlobalKjywrInfo();
    // An end date that can't be read becomes the declaration time itself, and since that isn't
    // later than itself, the company then isn't at risk.
    const bool atRisk = company->SFMYBMDBZ() == u"2" && StrToDateTimeDefEx(company->MDSZRQ(), time) > time;
    if (!atRisk) {
        LoadAppeals(persons, declared);
        if (persons.GetCount() == 0)
            return;
        const Answers answers(month);
        for (auto answer = answers.byPerson.begin(); answer != answers.byPerson.end(); ++answer) {
            if (IDeclareConfirmationItem *person = persons.GetItemByZRRDAH(answer.key()))
                SetState(*person, *answer, answers.trusted.contains(answer.key()));
        }
        return;
    }
    // Kept apart from the result, which has to hold everybody declared. The objections only lend
    // their two times.
    const Ref<IDeclareConfirmationItems> appeals = MakeRef<TDeclareConfirmationItems>();
    LoadAppeals(*appeals, {});
    const Answers answers(month);
    const INsrItems *known = GetTaxNsrManager()->GetAllNsrItems();
    for (const QString &nsrid : declared) {
        // A key that the register doesn't know is left out of the result.
        const INsrItem *person = known->FindByNSRID(nsrid);
        if (!person)
            continue;
        const Ref<IDeclareConfirmationItem> item = FromRegister(*person);
        // The reply time must be on the item before SetStateAtRisk compares the agreement with it.
        if (const IDeclareConfirmationItem *appeal = appeals->GetItemByZRRDAH(item->ZRRDAH())) {
            item->SetSSSJ(appeal->SSSJ());
            item->SetSSHFSJ(appeal->SSHFSJ());
        }
        SetStateAtRisk(*item, answers);
        persons.AddItem(item.Get());
    }
}

void Confirmations::Invite(IDeclareConfirmationItems &persons, const std::optional<QJsonObject> &details,
                           IErrorInfo &outcome, IProgressView *progress)
{
    Progress shown(progress, QStringLiteral("正在处理，请稍候"));
    // Set only on persons whose invitation is known to have gone out.
    const QString pending = GetYQQRZTCodeDict()->GetPendingCode();
    const int count = persons.GetCount();
    int accepted = 0;
    QStringList refused;
    for (int first = 0; first < count; first += PersonsAtOnce) {
        // With 120 persons the progress goes 0, 41, 83. The division by count is reached only when
        // there is at least one person.
        shown.MoveTo(first * 100 / count);
        // Starts as the whole batch and shrinks with every refusal. Who is left at the end was
        // invited.
        QHash<QString, IDeclareConfirmationItem *> asked;
        QJsonArray archives;
        for (int index = first; index < std::min(first + PersonsAtOnce, count); ++index) {
            IDeclareConfirmationItem *person = persons.GetItem(index);
            asked.insert(person->ZRRDAH(), person);
            archives << person->ZRRDAH();
        }
        try {
            // A fresh copy for each batch: the details stay the same and only the list of persons
            // changes.
            QJsonObject request = details.value_or(QJsonObject());
            request["zrrdahList"] = archives;
            const QJsonObject answer = Checked(details ? Ask("NO013", request) : AskList("NO013", archives)).toObject();
            // An answer that isn't an object also ends up empty here and is treated as a failed
            // batch.
            if (answer.isEmpty())
                throw AskError({}, UnreadableAnswer);
            accepted += answer["cgrs"].toVariant().toInt();
            // Counts the refusals without an entry in the list: 3 failures with 2 listed leave 1.
            qint64 unnamed = answer["sbrs"].toVariant().toInt();
            for (const QJsonValue &refusal : answer["sbqdlb"].toArray()) {
                --unnamed;
                // Taking the person out keeps the refused one from being set to pending below.
                if (const IDeclareConfirmationItem *person = asked.take(refusal["zrrdah"].toString()))
                    refused << QStringLiteral("姓名[%1]证件号码[%2]%3")
                                   .arg(person->XM(), person->ZZHM(), refusal["sbyy"].toString());
            }
            // At least one of the remaining persons was refused without a name, so none of this
            // batch gets the pending state.
            if (unnamed > 0) // nobody knows who of the others was asked
                asked.clear();
            for (IDeclareConfirmationItem *person : std::as_const(asked))
                person->SetQRZT(pending);
        } catch (const AskError &error) { // the others are asked all the same
            // The persons of this batch keep their state, and the loop goes on with the next
            // batch.
            outcome.SetError(ecMessage, error.Message());
        }
    }
    // The order matters. Named refusals go into a report, whose path becomes the message.
    // Otherwise the message of a failed request stays, and only without one does the bare count go
    // out. This relies on the outcome holding no message when Invite is called.
    if (accepted == count)
        outcome.SetError(ecNone, QStringLiteral("发送成功，请及时通知纳税人进行确认。"));
    else if (!refused.isEmpty())
        outcome.SetError(ecResultFile, WriteReport(Outcome(count, accepted), refused));
    else if (outcome.GetMessage().isEmpty()) // no request has failed, but not all were asked
        outcome.SetError(ecMessage, Outcome(count, accepted));
}
