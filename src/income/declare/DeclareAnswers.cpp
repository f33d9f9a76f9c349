/*
 * Turns the replies to questions about a declaration into the state kept on its record: accepted
 * or failed, still standing or lost, paid or owed. Feedback is the way in: a record already
 * accepted goes through ReadState, one still waiting goes through ReadFeedback and TakeResult, and
 * an accepted amendment then has its payment asked. ReadFeedback, TakeLoss and AskPayment work on
 * a copy and hand it to Keep with the original, so a Refusal thrown while a reply is being checked
 * leaves the record as it was.
 */
#include "DeclareManager.h"
#include "DeclaredMonths.h"
#include "PaymentStates.h"
#include "Requests.h"
#include "frame/Ask.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/IncomeMonth.h"
#include "income/ReportKinds.h"
#include "income/ResultFile.h"
#include "income/Statements.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QJsonArray>
#include <QJsonDocument>

// Letter case is ignored, so a number that comes back in other case still matches. Two empty
// strings match as well, so a caller that needs a value has to test for it separately.
static bool IsSame(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

static QString Member(const QJsonObject &object, const char *name)
{
    return GetBaseFuncs()->GetJsonStr(object, QLatin1String(name));
}

// A state that the answer lacks is no state: nothing may change by it.
static int StateIn(const QJsonObject &data, const char *name)
{
    // The flag is needed because toInt gives 0 for text that isn't a number, and 0 is a real
    // answer to both callers: unknown in ReadState, a failed declaration in TakeResult.
    bool isNumber = false;
    const int state = Member(data, name).trimmed().toInt(&isNumber);
    if (!isNumber)
        throw Refusal(ecMessage, UnreadableAnswer);
    return state;
}

[[noreturn]] static void RefuseReply(const QJsonObject &reply, const QString &message)
{
    // The whole reply goes to the log first, since the message in the refusal doesn't tell what
    // was received.
    LogMessage(
        QStringLiteral("反馈报文：%1").arg(QString::fromUtf8(QJsonDocument(reply).toJson(QJsonDocument::Compact))));
    throw Refusal(ecMessage, message);
}

// Back to what the record was before it was sent.
static void ForgetAnswers(IKRV_DeclareInfo &record)
{
    // SBBZ, SBFKBZ and SBLX are left alone. The caller has to set them, because they depend on how
    // the declaration was lost.
    record.SetKKFKBZ(psDue);
    record.SetZFBZ(vsNone);
    record.SetSBFKXX({});
    record.SetSBXH({});
    record.SetSBLSH({});
    record.SetYBLSH({});
}

ResultCode TDeclareManager::Feedback(IKRV_DeclareInfo *record, IProgressView *view)
{
    return Run("FeedBack", -1, [&] {
        m_error->Clear();
        RequireOwn(record, QStringLiteral("参数异常。"));
        Progress progress(view, QStringLiteral("正在获取申报表反馈信息"));
        RequireMonth(*record);
        RequireAction(*record, daFeedback, QStringLiteral("当前申报记录不能执行获取反馈操作。"));
        if (view)
            view->SetPrompt(QStringLiteral("正在获取反馈信息，请稍候..."));
        progress.MoveTo(10);

        const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
        QString voiding, result;
        // ND004 asks by SBLSH whether an accepted declaration still stands. Without an acceptance
        // or a number there is only YBLSH to ask by, and ND003 tells what became of the
        // submission.
        if (record->SBFKBZ() == fsAccepted && !record->SBLSH().isEmpty()) { // also when it was voided here
            // Noted before ReadState, which may change ZFBZ.
            const bool wasVoiding = record->ZFBZ() == vsInProgress;
            ReadState(*record,
                      Post("ND004",
                           {{"djxh", company->DJXH()},
                            {"bmbh", DeclaringDepartment(m_kind.reportKind, record->SDYF())},
                            {"sblsh", record->SBLSH()}}));
            if (wasVoiding && !ReplacementOf(*record)) {
                // For an answer other than 0 or 3, ReadState sets a pending void back to vsNone
                // and leaves the record sent. The void didn't go through then, and the declaration
                // still counts.
                voiding = record->SBBZ() == dsSent && record->ZFBZ() == vsNone
                    ? QStringLiteral("该申报记录未作废，仍然有效。如需作废，请重新操作。\r\n")
                    : QStringLiteral("该申报记录已作废。\r\n");
            } else if (!record->IsAccepted()) {
                result = record->SBFKXX();
            }
        } else {
            result = ReadFeedback(*record, Post("ND003", {{"djxh", company->DJXH()}, {"yblsh", record->YBLSH()}}));
            AskWhetherAmended(*record);
        }
        // Payment is asked only for an accepted amendment. Where the feedback said N for sfxyjk,
        // TakeResult has already set psNothingDue and no question is needed.
        if (record->SBLX() == dtAmendment && record->IsAccepted() && record->KKFKBZ() != psNothingDue
            && !ReplacementOf(*record)) {
            try {
                AskPayment(*record, PaymentQuestion::OfFeedback);
            } catch (const Refusal &refusal) {
                // The acceptance has been kept by now and isn't undone. The refusal keeps its
                // code, but its text first tells that the declaration went through and that
                // feedback should be fetched again.
                throw Refusal(refusal.code,
                              QStringLiteral("申报成功，但缴款状态未获取到，请稍后再次点击【获取反馈】。\r\n")
                                  + refusal.Message());
            }
            // AskPayment has written the outcome of the payment into SBFKXX, so this replaces the
            // text gathered above.
            result = record->SBFKXX();
        }
        WriteLog(*record, "获取网络反馈");
        GiveResultFile(QStringLiteral("“获取反馈”操作完成。\r\n") + voiding + result, m_error.Get());
        progress.MoveTo(100);
        return 0;
    });
}

// Whether an accepted declaration still holds.
void TDeclareManager::ReadState(IKRV_DeclareInfo &record, const QJsonObject &reply)
{
    const QJsonObject data = reply[QStringLiteral("data")].toObject();
    // Both numbers that were sent have to come back before the state is looked at. Otherwise the
    // state of another declaration could change this record.
    if (!IsSame(Member(data, "djxh"), GetGlobalVars()->GetKjywrInfo()->DJXH()))
        throw Refusal(ecMessage, QStringLiteral("反馈结果异常：登记序号输入与输出不一致。"));
    if (!IsSame(Member(data, "sblsh"), record.SBLSH()))
        throw Refusal(ecMessage, QStringLiteral("反馈结果异常：申报流水号输入与输出不一致。"));

    constexpr int unknown = 0;
    constexpr int withdrawn = 3;
    const int state = StateIn(data, "sbjlzt");
    const bool isVoiding = record.ZFBZ() == vsInProgress;
    // A state other than 0 and 3 means that the declaration stands, so what is left of a void,
    // pending or refused, is cleared.
    if (state != unknown && state != withdrawn) {
        // Has to be read before SetVoiding changes ZFBZ. After a refused void, AskPayment also
        // writes a new SBFKXX over the old one.
        const bool wasRefused = record.ZFBZ() == vsRefused;
        if (isVoiding || wasRefused) // the void has never arrived, or is over
            SetVoiding(record, vsNone);
        if (wasRefused)
            AskPayment(record, PaymentQuestion::OfFeedback);
        return;
    }
    // State 3 during a void begun here is the outcome of that void, so it isn't treated as a loss
    // caused by somebody else.
    if (isVoiding && state == withdrawn) {
        TakeVoid(record);
        return;
    }
    // Another one may stand in its place. The list of declarations may lag behind.
    const std::optional<TDeclaredMonth> holding = AskHolding(record.SDYF());
    // If AskHolding gives nothing, the record is lost in both states: 3 counts as withdrawn, 0 as
    // replaced. If it still gives this record's own SBLSH, state 3 outweighs the list. In the
    // other cases the record stays as it is.
    if (!holding || (state == withdrawn && holding->SBLSH == record.SBLSH()))
        TakeLoss(record, state == withdrawn ? Standing::Withdrawn : Standing::Replaced);
}

// Somebody else has voided it, or what he had put in its place.
void TDeclareManager::TakeLoss(IKRV_DeclareInfo &record, Standing standing)
{
    const bool isReplaced = standing == Standing::Replaced;
    // Done first, while the record still has the numbers that ForgetAnswers removes from the copy.
    NoteVoided(record);
    const Ref<IKRV_DeclareInfo> copy = Copy(record);
    ForgetAnswers(*copy);
    // Asks the original, as the copy's ZFBZ is already vsNone. A record that was voided here keeps
    // the empty text.
    if (record.ZFBZ() != vsVoided) // what was amended elsewhere before that had other rows
        copy->SetSBFKXX(DescribeVoid(isReplaced || record.RowsHere() != rhDeclared));
    // An amendment that was replaced stays an amendment and keeps its YSBLSH, open and failed, so
    // that it can be declared again. Anything else starts over as a new normal declaration that
    // refers to no earlier one.
    if (isReplaced && record.SBLX() == dtAmendment) {
        copy->SetSBBZ(dsOpen);
        copy->SetSBFKBZ(fsFailed);
    } else {
        copy->SetSBLX(dtNormal);
        copy->SetSBBZ(dsNew);
        copy->SetSBFKBZ(fsNone);
        copy->SetYSBLSH({});
    }
    Keep(record, *copy);
}

// Whom a refusal names by his archive number isn't known there as he stands here: he has to be reported again. Gives
// who that is, which no number tells.
static QString ReportAgain(const QString &refusal)
{
    ITaxNsrManager *const manager = GetTaxNsrManager();
    const INsrItems &all = *manager->GetAllNsrItems();
    const Ref<INsrItems> told = manager->NewNsrItems();
    QStringList names;
    for (int index = 0; index < all.GetCount(); ++index) {
        INsrItem *const person = all.GetNsrItem(index);
        // The number may stand anywhere in the text. Persons without one must be skipped, because
        // contains is true for an empty string and would name them all.
        if (person->ZRRDZDAH().isEmpty() || !refusal.contains(person->ZRRDZDAH()))
            continue;
        names += QStringLiteral("%1（%2）").arg(person->XM(), person->ZZHM());
        // Only persons marked as submitted are put back to be submitted. The others are named to
        // the user, but their state isn't touched.
        if (person->SBZT() == nssSubmitted)
            told->AddNsrItem(person);
    }
    if (names.isEmpty())
        return {};
    // If the change of state fails, that is only logged. The user still gets the names and can act
    // on them.
    if (told->GetCount() > 0
        && manager->BatchModifyNsrItems(told.Get(), QStringLiteral("SBZT"), QString::number(nssToSubmit), nullptr) != 0)
        LogMessage(QStringLiteral("[ReportAgain]") + manager->GetErrorInfo()->GetMessage());
    return QStringLiteral("\r\n请先在【人员信息采集】中报送%1，再重新发送申报。").arg(names.join(u'、'));
}

// What has become of the submission; gives the text for the user.
QString TDeclareManager::ReadFeedback(IKRV_DeclareInfo &record, const QJsonObject &reply)
{
    const Ref<IKRV_DeclareInfo> copy = Copy(record);
    const QString code = Member(reply, "errorCode");
    // Only the text changes, so the record stays sent and feedback can be asked for again.
    if (code == QLatin1String("10042")) { // still worked on
        copy->SetSBFKXX(Member(reply, "errorMessage"));
    } else if (code == QLatin1String("10043")) {
        // The submission has failed. Setting dsOpen takes the record out of the sent state, which
        // makes declaring possible again.
        copy->SetSBFKXX(Member(reply, "errorMessage"));
        copy->SetFKSJ(QDateTime::currentDateTime());
        copy->SetSBBZ(dsOpen);
        copy->SetSBFKBZ(fsFailed);
    } else {
        TakeResult(*copy, reply);
    }
    // Covers both ways to fail: the error code above and an sbjg of 0 read by TakeResult.
    if (copy->SBFKBZ() == fsFailed)
        copy->SetSBFKXX(copy->SBFKXX() + ReportAgain(copy->SBFKXX()));
    // The record takes the answer over only here. If TakeResult has refused the reply, this isn't
    // reached and nothing is kept.
    Keep(record, *copy, [&] {
        if (copy->IsAccepted())
            NoteAccepted(*copy);
    });
    return QStringLiteral("申报反馈信息：%1\r\n").arg(record.SBFKXX());
}

// An answer that comes late may be about a declaration that somebody else has amended meanwhile.
void TDeclareManager::AskWhetherAmended(const IKRV_DeclareInfo &record) const
{
    if (!record.IsAccepted())
        return;
    // The value is dropped; the calls are what matters. AskHolding is reached only if AskStanding
    // says that the declaration was replaced.
    Guarded((m_kind.manager + ".AskWhetherAmended").constData(), nullptr, false, [&] {
        return AskStanding(record.SDYF(), record.SBLSH()) == Standing::Replaced && AskHolding(record.SDYF());
    });
}

// Whether a declaration of another month or kind has these numbers already.
bool TDeclareManager::IsOfOther(const IKRV_DeclareInfo &record, const QString &sblsh, const QString &sbxh) const
{
    for (const ReportKind &kind : ReportKinds()) {
        const QString &table = kind.table;
        // The tests against '' keep a missing number from matching rows that lack one too. In the
        // record's own table its month is left out, so that it doesn't find itself when the same
        // answer is read twice.
        const Ref<IDBQuery> query = Select(
            QStringLiteral("SELECT 1 FROM %1 WHERE KJYWRID=?1 AND SDYF<>?2 AND (?3<>'' AND SBLSH=?3 OR ?4<>'' AND "
                           "SBXH=?4) LIMIT 1")
                .arg(table),
            {record.KJYWRID(), table == m_kind.table ? record.SDYF() : QString(), sblsh, sbxh});
        if (!query->Eof())
            return true;
    }
    return false;
}

// Works on the copy made by ReadFeedback. That matters because a refusal can still come after FKSJ
// and SBFKXX are set, for instance when sbjg isn't a number or an accepted declaration has no
// sblsh.
void TDeclareManager::TakeResult(IKRV_DeclareInfo &record, const QJsonObject &reply) const
{
    const QJsonObject data = reply[QStringLiteral("data")].toObject();
    // Only an accepted declaration has a number.
    if (data[QStringLiteral("sblsh")].isUndefined() || Member(data, "sbjg").isEmpty())
        RefuseReply(reply, UnreadableAnswer);
    // Kind and period must be those of the record. The days are compared as ISO text, so a date in
    // another format counts as a mismatch.
    if (!IsSame(Member(data, "ywlxDm"), m_kind.businessKind)
        || Member(data, "skssqq") != GetBaseFuncs()->PeriodFirstDay(record.SDYF()).toString(Qt::ISODate)
        || Member(data, "skssqz") != GetBaseFuncs()->PeriodLastDay(record.SDYF()).toString(Qt::ISODate))
        RefuseReply(reply, QStringLiteral("反馈报文异常，数据校验不匹配。"));

    // This reply may come without djxh, and then it isn't compared. ReadState, by contrast,
    // insists on it.
    if (!Member(data, "djxh").isEmpty() && !IsSame(Member(data, "djxh"), GetGlobalVars()->GetKjywrInfo()->DJXH()))
        RefuseReply(reply, QStringLiteral("反馈报文异常，登记序号与当前企业的登记序号不一致。"));
    if (IsOfOther(record, Member(data, "sblsh"), Member(data, "sbxh")))
        RefuseReply(reply, QStringLiteral("反馈报文异常，申报流水号属于其他申报记录。"));

    record.SetFKSJ(QDateTime::currentDateTime());
    record.SetSBFKXX(Member(data, "fkxx"));
    // 0 is failed and opens the record again, 1 is accepted, 2 is still in progress. Another
    // number changes only the time and the text.
    switch (StateIn(data, "sbjg")) {
    case 0:
        record.SetSBBZ(dsOpen);
        record.SetSBFKBZ(fsFailed);
        break;
    case 1:
        if (Member(data, "sblsh").isEmpty()) // it could be neither amended nor voided
            RefuseReply(reply, UnreadableAnswer);
        record.SetSBFKBZ(fsAccepted);
        record.SetSBLSH(Member(data, "sblsh"));
        record.SetSBXH(Member(data, "sbxh"));
        // Without an N, KKFKBZ stays as it was, and the payment is left to AskPayment.
        if (IsSame(Member(data, "sfxyjk"), QStringLiteral("N")))
            record.SetKKFKBZ(psNothingDue);
        break;
    case 2:
        record.SetSBFKBZ(fsInProgress);
        break;
    default:
        break;
    }
}

namespace {

// What a payment reply comes to: the state, the sum still due, which is negative after overpaying,
// and a text for each kind of question. The texts are string literals, so the pointers stay valid
// after ReadPayment returns.
struct Payment {
    TDeclarePayment state;
    Money due;
    const char *afterFeedback; // null: the plain text of success
    const char *afterQuestion;
};

Payment ReadPayment(const QJsonObject &data)
{
    static constexpr const char *remind = "申报成功，请及时缴纳税款。";
    static constexpr const char *remindUpdated = "缴款状态更新成功，请及时缴纳税款。";
    static constexpr const char *askLater = "申报成功，请及时通过【税款缴纳】查询并缴纳税款。";

    bool isNumber = false;
    const double amount = Member(data, "ybtye").trimmed().toDouble(&isNumber);
    if (!isNumber)
        throw Refusal(ecMessage, QStringLiteral("没有返回明细状态。"));
    // Rounded before the comparisons below, so that the tail of a double isn't taken for a debt or
    // an overpayment.
    const Money due = Money::FromDouble(amount).Rounded();
    const QJsonArray entries = data[QStringLiteral("spList")].toArray();
    bool isOpen = false;
    bool isUnclear = false;
    for (const QJsonValue &entry : entries) {
        const QString state = entry[QStringLiteral("jsztDm")].toString();
        // A1 marks an open entry and A2 sets neither flag. Another code, or none, is unclear, but
        // a single A1 outweighs it.
        isOpen |= state == QLatin1String("A1");
        isUnclear |= state != QLatin1String("A1") && state != QLatin1String("A2");
    }

    // The order of the tests decides. Due -5, or 0 without entries: nothing due. Due 0 with only
    // A2: paid. Due 0 with A2 and a strange code: unknown. Due 100 with only A2, or 0 with an A1:
    // due.
    if (due < Money() || (due.IsZero() && entries.isEmpty()))
        return {psNothingDue, due, nullptr, nullptr};
    if (!isOpen && isUnclear) {
        return {psUnknown, due, askLater,
                due.IsZero()
                    ? "缴款状态未获取到，请确认账户是否扣款成功或联系税务局查询缴款情况。若缴款成功，请更新缴款结果"
                      "（建议第二天更新）。若缴款失败，请重新缴款。"
                    : "缴款状态未获取到，请稍后再试（建议缴款后的第二天）。"};
    }
    if (due.IsZero() && !isOpen)
        return {psPaid, due, nullptr, nullptr};
    return {psDue, due, remind, remindUpdated};
}

} // namespace

void TDeclareManager::AskPayment(IKRV_DeclareInfo &record, PaymentQuestion question)
{
    const QJsonObject reply = Post("NM002",
                                   {{"nsrlxDm", QStringLiteral("1")},
                                    {"btzdwdjxh", QString()},
                                    {"nsrdah", GetGlobalVars()->GetKjywrInfo()->DJXH()},
                                    {"sbxh", record.SBXH()}});
    const Payment payment = ReadPayment(reply[QStringLiteral("data")].toObject());
    const Ref<IKRV_DeclareInfo> copy = Copy(record);
    // Has to come before the texts: on a change of state it resets SBFKXX, which would wipe out
    // the text of a feedback question if it ran later.
    TakePayment(*copy, payment.state);
    copy->SetKKFKXX({});
    // A due of -12.5 is told as 12.5 paid too much, after either kind of question.
    const QString overpaid = payment.due < Money()
        ? QStringLiteral("已多缴税款%1元，请前往办税服务厅办理退税。").arg((Money() - payment.due).ToText())
        : QString();
    if (question == PaymentQuestion::OfFeedback)
        copy->SetSBFKXX(QString::fromUtf8(payment.afterFeedback ? payment.afterFeedback : "申报成功。") + overpaid);
    else
        copy->SetKKFKXX(QString::fromUtf8(payment.afterQuestion ? payment.afterQuestion : "缴款状态更新成功。")
                        + overpaid);

    // The sum owed is noted for both questions, but the row of the payment modules is updated only
    // when the user asked.
    Keep(record, *copy, [&] {
        NoteOwed(*copy, payment.due);
        if (question == PaymentQuestion::OfUser)
            UpdatePayment(*copy);
    });
}

// The payment modules keep a row for what they have paid.
void TDeclareManager::UpdatePayment(const IKRV_DeclareInfo &record) const
{
    // KKFHMC is emptied together with the new code, so that no old text stays beside it. If there
    // is no row for this WYSBH, nothing changes.
    Execute(QStringLiteral("UPDATE JKZB SET KKFHDM=?, KKFHMC='' WHERE KJYWRID=? AND WYSBH=?"),
            {DescribePayment(record.KKFKBZ()).code, IncomeMonth::Current().company, record.WYSBH()});
}

ResultCode TDeclareManager::GetTaxPaymentResult(IKRV_DeclareInfo *record, IProgressView *view)
{
    return Run("GetTaxPaymentResult", -1, [&] {
        m_error->Clear();
        RequireRecord(record, QStringLiteral("参数异常。"));
        RequireMonth(*record);
        Progress progress(view, QStringLiteral("正在获取缴款状态，请稍候..."));
        AskPayment(*record, PaymentQuestion::OfUser);
        return 0;
    });
}
