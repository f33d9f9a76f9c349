#include "DeclareManager.h"
#include "Requests.h"
#include "frame/Ask.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "income/Statements.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

// A month can be declared, amended or voided on another computer, or here by data that was restored since. Then the
// tax authority's record counts, and what is here follows it.

static const QString RowsStay =
    QStringLiteral("本机的申报明细保持不变，可能与税务局已申报的数据不一致，请核对后再操作。");

TDeclareManager::Standing TDeclareManager::AskStanding(const QString &sblsh) const
{
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    const QJsonObject reply = Post("ND004", {{"djxh", company->DJXH()}, {"bmbh", company->BMBH()}, {"sblsh", sblsh}});
    const QString state = reply[QStringLiteral("data")][QStringLiteral("sbjlzt")].toVariant().toString().trimmed();
    return state == u"3" ? Standing::Withdrawn : state == u"0" ? Standing::Replaced : Standing::Valid;
}

// An amendment goes on and corrects what holds there. Every other record becomes that of the declaration there.
void TDeclareManager::TakeHolding(IKRV_DeclareInfo &record, const TDeclaredMonth &holding)
{
    const bool isAmending = record.SBLX() == dtAmendment && record.SBBZ() != dsSent;
    Ref<IKRV_DeclareInfo> declared = Copy(record);
    if (isAmending) {
        const Ref<IDBQuery> below =
            Select(QStringLiteral(
                       "SELECT * FROM %1 WHERE KJYWRID=? AND SDYF=? AND SBCS>0 AND SBCS<? ORDER BY SBCS DESC LIMIT 1")
                       .arg(m_kind.table),
                   {record.KJYWRID(), record.SDYF(), record.SBCS()});
        declared = below->Eof() ? nullptr : ReadRecord(below.Get());
    }
    if (declared) {
        if (declared->SBLX() != dtAmendment || declared->SBBZ() != dsSent) {
            declared->SetSBLX(dtNormal);
            declared->SetYSBLSH({});
        }
        declared->SetSBBZ(dsSent);
        declared->SetSBFKBZ(fsAccepted);
        declared->SetSBFKXX(QStringLiteral("申报成功。"));
        declared->SetZFBZ(vsNone);
        declared->SetKKFKBZ(psUnknown); // until it is asked for
        declared->SetKKFKXX({});
        declared->SetYBLSH({});
        if (declared->SBLSH() != holding.SBLSH)
            declared->SetMD5BM(DeclaredElsewhere);
        declared->SetSBLSH(holding.SBLSH);
        declared->SetSBXH(holding.SBXH);
        declared->SetSBSJ(holding.SBSJ);
        declared->SetFKSJ(QDateTime::currentDateTime());
        declared->SetSYBZ(1);
    }
    if (!isAmending)
        return Keep(record, *declared);
    const Ref<IKRV_DeclareInfo> amendment = Copy(record);
    if (amendment->YSBLSH() != holding.SBLSH)
        amendment->SetMD5BM(DeclaredElsewhere);
    amendment->SetYSBLSH(holding.SBLSH);
    Keep(record, *amendment, [&] {
        if (declared)
            Store(*declared);
    });
}

ResultCode TDeclareManager::TakeOver(IKRV_DeclareInfo *record, IProgressView *view)
{
    return Run("TakeOver", -1, [&] {
        m_error->Clear();
        RequireOwn(record, QStringLiteral("参数异常。"));
        const Ref<IKRV_DeclareInfo> held = record;
        RequireMonth(*record);
        if (record->SBBZ() == dsSent && record->SBFKBZ() != fsAccepted)
            throw Refusal(ecMessage, QStringLiteral("当前申报记录尚未反馈，请先获取反馈。"));
        const Progress progress(view, QStringLiteral("正在查询税务局的申报记录，请稍候..."));
        const std::optional<TDeclaredMonth> holding = AskHolding(record->SDYF());
        if (!holding)
            throw Refusal(ecMessage, QStringLiteral("税务局没有本月有效的申报记录。"));
        const bool isKnown = record->SBBZ() == dsSent && record->SBLSH() == holding->SBLSH;
        TakeHolding(*record, *holding);
        m_isReplaced = false;
        if (record->SBBZ() == dsSent) {
            // Without an answer the state stays open and can be asked for later.
            Guarded((m_kind.manager + ".AskPayment").constData(), nullptr, false,
                    [&] { return AskPayment(*record, PaymentQuestion::OfFeedback), true; });
        }
        WriteLog(*record, "获取税务局申报记录");
        m_error->SetError(ecMessage,
                          isKnown ? QStringLiteral("税务局的申报记录与本机相同。")
                                  : QStringLiteral("已获取税务局的申报记录，可以进行更正或作废。") + RowsStay);
        return 0;
    });
}

QString TDeclareManager::FindOut(IKRV_DeclareInfo &record)
{
    return Guarded((m_kind.manager + ".FindOut").constData(), nullptr, QString(), [&] {
        const bool isSent = record.SBBZ() == dsSent;
        const QString number = isSent ? record.SBLSH() : record.SBLX() == dtAmendment ? record.YSBLSH() : QString();
        const Standing standing = number.isEmpty() ? Standing::Replaced : AskStanding(number);
        if (standing == Standing::Valid)
            return QString();
        const std::optional<TDeclaredMonth> holding = AskHolding(record.SDYF());
        if (!holding && !isSent && record.SBLX() == dtAmendment) {
            const Ref<IKRV_DeclareInfo> normal = Copy(record);
            normal->SetSBLX(dtNormal);
            normal->SetYSBLSH({});
            Keep(record, *normal);
            return QStringLiteral("需要更正的申报记录已在其他地方作废，本次更正已转为正常申报，已填写的数据保持不变，"
                                  "请重新发送申报。");
        }
        if (!holding && standing == Standing::Withdrawn) {
            TakeVoid(record);
            return QStringLiteral("该申报记录已在其他地方作废，可以重新申报。");
        }
        if (!holding)
            return QString();
        TakeHolding(record, *holding);
        if (record.SBBZ() != dsSent) {
            return QStringLiteral("税务局的申报记录已在其他地方更正，重新发送后，本次更正将替换税务局最新的申报数据，"
                                  "请核对后重新发送申报。");
        }
        Guarded((m_kind.manager + ".AskPayment").constData(), nullptr, false,
                [&] { return AskPayment(record, PaymentQuestion::OfFeedback), true; });
        return QStringLiteral("本月已在其他地方申报，现已获取税务局的申报记录，可以进行更正或作废。") + RowsStay;
    });
}
