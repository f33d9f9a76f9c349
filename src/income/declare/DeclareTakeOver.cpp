#include "DeclareManager.h"
#include "Requests.h"
#include "frame/Ask.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "income/IncomeMonth.h"
#include "income/Statements.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QJsonArray>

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

QJsonObject TDeclareManager::AskHolding(const QString &month) const
{
    const QDate first = GetBaseFuncs()->PeriodFirstDay(month);
    const QJsonObject period{{"skssqq", first.startOfDay().toMSecsSinceEpoch()},
                             {"skssqz", GetBaseFuncs()->PeriodLastDay(month).endOfDay().toMSecsSinceEpoch()}};
    const QString department = GetGlobalVars()->GetKjywrInfo()->BMBH();
    try {
        for (const QJsonValue &declared : ListOf(Ask("NQ006", period))) {
            if (declared[u"skssqq"].toString().left(7) != first.toString(u"yyyy-MM"))
                continue;
            for (const QJsonValue &record : declared[u"qySbjlList"].toArray()) {
                if (record[u"ywlxDm"].toString() == m_kind.businessKind && record[u"bmbh"].toString() == department
                    && !record[u"sblsh"].toString().isEmpty())
                    return record.toObject();
            }
        }
    } catch (const AskError &error) {
        throw Refusal(ecMessage, error.Message());
    }
    return {};
}

// An amendment goes on and corrects what holds there. Every other record becomes that of the declaration there.
void TDeclareManager::TakeHolding(IKRV_DeclareInfo &record, const QJsonObject &holding)
{
    const auto text = [&](const char *member) { return holding[QLatin1String(member)].toString(); };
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
        if (declared->SBLSH() != text("sblsh"))
            declared->SetMD5BM(DeclaredElsewhere);
        declared->SetSBLSH(text("sblsh"));
        declared->SetSBXH(text("sbxh"));
        declared->SetSBSJ(QDateTime::fromString(text("sbsj"), QStringLiteral("yyyy-MM-dd hh:mm:ss")));
        declared->SetFKSJ(QDateTime::currentDateTime());
        declared->SetSYBZ(1);
    }
    if (!isAmending)
        return Keep(record, *declared);
    const Ref<IKRV_DeclareInfo> amendment = Copy(record);
    amendment->SetYSBLSH(text("sblsh"));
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
        const QJsonObject holding = AskHolding(record->SDYF());
        if (holding.isEmpty())
            throw Refusal(ecMessage, QStringLiteral("税务局没有本月有效的申报记录。"));
        TakeHolding(*record, holding);
        m_isReplaced = false;
        if (record->SBBZ() == dsSent) {
            // Without an answer the state stays open and can be asked for later.
            Guarded((m_kind.manager + ".AskPayment").constData(), nullptr, false,
                    [&] { return AskPayment(*record, PaymentQuestion::OfFeedback), true; });
        }
        WriteLog(*record, "获取税务局申报记录");
        m_error->SetError(ecMessage, QStringLiteral("已获取税务局的申报记录，可以进行更正或作废。") + RowsStay);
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
        if (standing == Standing::Withdrawn && !isSent) {
            const Ref<IKRV_DeclareInfo> normal = Copy(record);
            normal->SetSBLX(dtNormal);
            normal->SetYSBLSH({});
            Keep(record, *normal);
            return QStringLiteral("需要更正的申报记录已在其他地方作废，本次更正已转为正常申报，已填写的数据保持不变，"
                                  "请重新发送申报。");
        }
        const QJsonObject holding = AskHolding(record.SDYF());
        if (holding.isEmpty() && standing == Standing::Withdrawn) {
            TakeVoid(record);
            return QStringLiteral("该申报记录已在其他地方作废，可以重新申报。");
        }
        if (holding.isEmpty())
            return QString();
        TakeHolding(record, holding);
        if (record.SBBZ() != dsSent) {
            return QStringLiteral("税务局的申报记录已在其他地方更正，本次更正将以税务局最新的申报记录为准，已填写的"
                                  "数据保持不变，请核对后重新发送申报。");
        }
        Guarded((m_kind.manager + ".AskPayment").constData(), nullptr, false,
                [&] { return AskPayment(record, PaymentQuestion::OfFeedback), true; });
        return QStringLiteral("本月已在其他地方申报，现已获取税务局的申报记录，可以进行更正或作废。") + RowsStay;
    });
}
