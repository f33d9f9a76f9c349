#include "Dispute.h"
#include "NoticeManager.h"
#include "Replies.h"
#include "frame/services/AuthorityDate.h"
#include "income/Statements.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QJsonDocument>

namespace {

const QString Closed = QStringLiteral("60"), Withdrawn = QStringLiteral("80");

bool HasDetails(const QString &details)
{
    return !QJsonDocument::fromJson(details.toUtf8()).array().isEmpty();
}

// What the company says to each income; none when the text can't be read.
std::optional<QJsonArray> AnswersIn(const QString &details)
{
    const QJsonDocument document = QJsonDocument::fromJson(details.toUtf8());
    if (!details.isEmpty() && !document.isArray())
        return std::nullopt;
    QJsonArray answers;
    for (const QJsonValue &detail : document.array()) {
        QJsonObject answer{{"ssmxxh", detail["ssmxxh"]}};
        if (const QString exists = detail["czbz"].toString(); exists == u"Y" || exists == u"N")
            answer["czbz"] = exists == u"Y";
        answers << answer;
    }
    return answers;
}

// Refusals that say that there is nothing left to answer.
QString SettledBy(const QString &code)
{
    static const QHash<QString, QString> texts = {
        {QStringLiteral("CFFK_DTDJ1108"), QStringLiteral("该笔申诉您已提交反馈，请勿重复操作。")},
        {QStringLiteral("ZYSS_QUERY_IS_NULL"), QStringLiteral("当前企业信息已发生了变更，请联系税务局进行处理。")},
        {QStringLiteral("ZYSS_SSZT_1095"), QStringLiteral("该异议申诉税务机关已处理并已反馈给纳税人，无需再反馈。")},
    };
    const QString prefix = QStringLiteral("SC_BUSINESS_VALID_ERROR_");
    return code.startsWith(prefix) ? texts.value(code.mid(prefix.size())) : QString();
}

// Sends the company's answer. Raises when that fails; the appeal may count as answered all the same.
void Submit(TDispute &appeal)
{
    const QString unavailable = QStringLiteral("SC_BUSINESS_VALID_ERROR_INVOKE_THIRDPRATY_SERVER_ERROR_1133");
    appeal.SetSffk(false);
    const auto answers = AnswersIn(appeal.ssmxlb());
    if (!answers)
        throw Refusal(ecMessage, QString());
    try {
        const QJsonValue reply = Ask("NO004",
                                     {{"kjdswjgDm", appeal.Swjgdm()},
                                      {"ssxh", appeal.zyssxh()},
                                      {"fksm", appeal.fksm()},
                                      {"fkrxm", appeal.fkrxm()},
                                      {"fkrlxdh", appeal.fkrlxdh()},
                                      {"ssmxlb", *answers}});
        appeal.Setfkrq(TextOf(reply["fksj"]));
        appeal.SetSffk(true);
    } catch (const AskError &error) {
        const QString code = error.code.toUpper();
        if (error.mayHaveArrived)
            throw Refusal(ecException,
                          QStringLiteral("提交申诉争议失败，原因：网络异常，未收到税务局反馈信息，请稍后重试。"));
        if (code == unavailable)
            throw Refusal(ecException, QStringLiteral("系统服务异常，请稍后再试！"));
        const QString settled = SettledBy(code);
        appeal.SetSffk(!settled.isEmpty());
        throw Refusal(ecException, settled.isEmpty() ? error.Message() : settled);
    }
}

} // namespace

Ref<IDispute> TNoticeManager::NewDispute()
{
    return MakeRef<TDispute>();
}

ResultCode TNoticeManager::OpenDispute(const QString &params, Ref<IDispute> &dispute, qint64 xxid)
{
    return LoadDispute(params, dispute, xxid);
}

// Only what the user asked for is done inside a transaction that may fail: the rest is put right at the next opening.
bool TNoticeManager::TryToStore(const char *what, const std::function<void()> &work)
{
    try {
        AsOne(work);
        return true;
    } catch (const Refusal &) {
        const QString message = QStringLiteral("提交反馈失败，失败原因：%1失败。").arg(QString::fromUtf8(what));
        LogMessage(message);
        m_error->SetError(ecException, message);
        return false;
    }
}

// An appeal that was answered here, or that the company tried to answer, is shown from the database.
ResultCode TNoticeManager::LoadDispute(const QString &params, Ref<IDispute> &dispute, qint64 xxid)
{
    return Attempt("TNoticeManager.LoadDispute", -1, [&] {
        const auto refuse = [](const QString &message) {
            GlobalUIService()->ShowInfo(message);
            return -1;
        };
        Opened(xxid);
        const QJsonObject asked = QJsonDocument::fromJson(params.toUtf8()).object();
        const QString number = TextOf(asked["zyssxh"]);
        QString office = TextOf(asked["kjdswjgDm"]);
        if (office.isEmpty())
            office = GlobalKjywrInfo()->ZGSWJG();
        if (number.isEmpty())
            return refuse(QStringLiteral("异议申诉编号为空，不能继续打开，请联系主管税务机关。"));
        if (!dispute)
            dispute = NewDispute();
        auto &appeal = dynamic_cast<TDispute &>(*dispute);
        const NoticeStore store = Store();
        const bool isKnown = store.LoadAppeal(number, appeal);
        if (!isKnown) {
            try {
                ReadMembers(
                    appeal,
                    AskDetails("NO002",
                               {{"zyssxh", number}, {"kjdswjgDm", office}, {"qtSwjgDm", TextOf(asked["qtSwjgDm"])}}));
            } catch (const Refusal &refusal) {
                return refuse(refusal.Message());
            }
            appeal.SetKJYWRID(GlobalKjywrInfo()->KJYWRID());
            appeal.Setssrq(appeal.ssrq().left(10));
            appeal.SetExistMX(HasDetails(appeal.ssmxlb()));
            const bool isAnswered = !appeal.fkrxm().isEmpty() || appeal.ssztDm() == Closed;
            appeal.SetSffk((isAnswered && !IsPastDeadline(appeal.xqfkrq())) || appeal.ssztDm() == Withdrawn);
        }
        appeal.SetDataOrigin(isKnown ? 0 : 1);
        appeal.SetSwjgdm(office);
        AsOne([&] {
            if (isKnown && !appeal.Sffk() && IsPastDeadline(appeal.xqfkrq()))
                store.RemoveAppeal(number);
            if (!isKnown && appeal.Sffk()) {
                (void)TryToStore("写入数据库", [&] { store.SaveAppeal(appeal); });
                (void)TryToStore("处理数据库更新状态", [&] { store.MarkRead(m_currentNotice); });
            }
            store.SetDeadline(m_currentNotice, appeal.xqfkrq());
        });
        return 0;
    });
}

// Stored also when it could not be sent: what was typed is there when the appeal is opened again.
ResultCode TNoticeManager::SaveDispute(Ref<IDispute> &dispute)
{
    return Attempt("TNoticeManager.SaveDispute", -1, [&] {
        auto &appeal = dynamic_cast<TDispute &>(*dispute);
        const NoticeStore store = Store();
        bool isSent = true;
        m_error->Clear();
        try {
            Submit(appeal);
        } catch (const Refusal &refusal) {
            isSent = false;
            LogMessage(QStringLiteral("提交反馈失败，失败原因：") + refusal.Message());
            m_error->SetError(refusal.code, refusal.Message());
        }
        if (!TryToStore("写入数据库", [&] { store.SaveAppeal(appeal); }))
            return -1;
        const auto markRead = [&] { store.MarkRead(m_currentNotice); };
        if (appeal.Sffk() && !TryToStore("处理数据库更新状态", markRead))
            return -1;
        return isSent ? 0 : -1;
    });
}

// Requests for feedback on an appeal that the office looks into

ResultCode TNoticeManager::OpenDispute_fx(const QString &params, Ref<IDispute> &dispute, qint64 xxid,
                                          IProgressView *progress)
{
    return AskAttempt("TNoticeManager.OpenDispute_fx", [&] {
        Progress shown(progress, QStringLiteral("正在获取异议申诉详情"));
        shown.MoveTo(20);
        Opened(xxid);
        const QJsonObject asked = QJsonDocument::fromJson(params.toUtf8()).object();
        const QJsonObject data = AskDetails("NO014", {{"fxmxxh", asked["fxmxxh"]}, {"pcxh", asked["pcxh"]}});
        if (!dispute)
            dispute = NewDispute();
        auto &appeal = dynamic_cast<TDispute &>(*dispute);
        ReadMembers(appeal, data);
        appeal.SetKJYWRID(GlobalKjywrInfo()->KJYWRID());
        appeal.SetDataOrigin(1);
        appeal.SetFxmxXh(TextOf(asked["fxmxxh"]));
        appeal.SetPcXh(TextOf(asked["pcxh"]));
        appeal.Setssrq(appeal.ssrq().left(10));
        appeal.Setssmxlb(TextOf(data["ssmxList"]));
        appeal.SetExistMX(HasDetails(appeal.ssmxlb()));
        appeal.SetZmcllb(TextOf(data["zmclList"]));
        appeal.SetSsrZrrDah(TextOf(data["zrrdah"]));
        appeal.Setfkrq(TextOf(data["fksj"]));
        appeal.SetCzclJg(TextOf(data["czcljg"]));
        shown.MoveTo(100);
    });
}

ResultCode TNoticeManager::SaveDispute_fx(Ref<IDispute> &dispute, IProgressView *progress)
{
    return AskAttempt("TNoticeManager.SaveDispute_fx", [&] {
        Progress shown(progress, QStringLiteral("正在提交异议申诉反馈"));
        shown.MoveTo(20);
        const auto answers = AnswersIn(dispute->ssmxlb());
        const QJsonDocument proofs = QJsonDocument::fromJson(dispute->Zmcllb().toUtf8());
        if (!answers || !proofs.isArray())
            throw Refusal(ecMessage, QString());
        const QJsonValue reply = AskOffice("NO015",
                                           {{"fxmxxh", dispute->FxmxXh()},
                                            {"pcxh", dispute->PcXh()},
                                            {"zrrdah", dispute->SsrZrrDah()},
                                            {"czcljg", dispute->CzclJg()},
                                            {"fksm", dispute->fksm()},
                                            {"fkrxm", dispute->fkrxm()},
                                            {"fkrlxdh", dispute->fkrlxdh()},
                                            {"yyssmxFkDTOList", *answers},
                                            {"zmclList", proofs.array()}},
                                           QStringLiteral("提交异议申诉反馈失败，原因："));
        (void)MarkCurrentNoticeRead(); // it has arrived, whatever becomes of the mark
        dispute->Setfkrq(TextOf(reply["fksj"]));
        shown.MoveTo(100);
    });
}
