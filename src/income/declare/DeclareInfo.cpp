#include "DeclareInfo.h"

#include "PaymentStates.h"

const PropertyTable &TKRV_DeclareInfo::Table()
{
    using T = TKRV_DeclareInfo;
    static const auto table = PropertyTable(TBusinessObject::BaseProperties())
                                  .Field<&T::m_WYSBH>("WYSBH")
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Field<&T::m_SDYF>("SDYF")
                                  .Field<&T::m_KJYF>("KJYF")
                                  .Field<&T::m_SBRS>("SBRS")
                                  .Field<&T::m_SBRC>("SBRC")
                                  .Field<&T::m_SBCS>("SBCS")
                                  .Field<&T::m_SRE>("SRE")
                                  .Field<&T::m_YNSE>("YNSE")
                                  .Field<&T::m_YINGKJSE>("YINGKJSE")
                                  .Field<&T::m_YKJSE>("YKJSE")
                                  .Field<&T::m_YBTSE>("YBTSE")
                                  .Field<&T::m_SBSJ>("SBSJ")
                                  .Field<&T::m_FKSJ>("FKSJ")
                                  .Field<&T::m_SBLX>("SBLX")
                                  .Field<&T::m_SBBZ>("SBBZ")
                                  .Field<&T::m_ZFBZ>("ZFBZ")
                                  .Field<&T::m_ZFPCH>("ZFPCH")
                                  .Field<&T::m_SBFKBZ>("SBFKBZ")
                                  .Field<&T::m_SBFKXX>("SBFKXX")
                                  .Field<&T::m_KKFKBZ>("KKFKBZ")
                                  .Field<&T::m_KKFKXX>("KKFKXX")
                                  .Field<&T::m_YZPZXH>("YZPZXH")
                                  .Field<&T::m_YHDZSPHM>("YHDZSPHM")
                                  .Field<&T::m_MD5BM>("MD5BM")
                                  .Field<&T::m_SBLSH>("SBLSH")
                                  .Field<&T::m_YBLSH>("YBLSH")
                                  .Field<&T::m_SBXH>("SBXH")
                                  .Field<&T::m_YSBLSH>("YSBLSH")
                                  .Field<&T::m_SYBZ>("SYBZ")
                                  .Property<&T::QDSY, &T::SetQDSY>("QDSY");
    return table;
}

TDeclareActions TKRV_DeclareInfo::GetDeclareActions() const
{
    TDeclareActions actions;
    if (m_SBBZ != dsSent) {
        actions |= daDeclare;
        actions.setFlag(daRevokeAmend, m_SBLX == dtAmendment);
        return actions;
    }
    const bool isVoiding = m_ZFBZ == vsInProgress;
    actions.setFlag(daFeedback, isVoiding || m_KKFKBZ != psPaid);
    if (m_SBFKBZ == fsAccepted && !isVoiding) {
        actions |= daStartAmend;
        actions.setFlag(daCancel, m_KKFKBZ == psDue || m_KKFKBZ == psFailed || m_KKFKBZ == psNothingDue);
        actions.setFlag(daPay, m_KKFKBZ == psDue);
    }
    return actions;
}

QString TKRV_DeclareInfo::GetStateCaption() const
{
    if (m_SBFKBZ == fsFailed)
        return QStringLiteral("申报失败");
    if (m_SBBZ == dsNew || m_SBBZ == dsOpen)
        return QStringLiteral("待申报");
    if (m_SBFKBZ == fsInProgress)
        return QStringLiteral("申报处理中");
    if (m_SBFKBZ == fsNone && m_SBBZ == dsSent)
        return QStringLiteral("申报待反馈");
    if (m_SBFKBZ != fsAccepted)
        return {};
    switch (m_ZFBZ) {
    case vsVoided:
        return QStringLiteral("申报成功,作废成功");
    case vsRefused:
        return QStringLiteral("申报成功,作废失败");
    case vsStarted:
    case vsInProgress:
        return QStringLiteral("作废处理中");
    default:
        const QString payment = DescribePayment(m_KKFKBZ).declared;
        return payment.isEmpty() ? payment : QStringLiteral("申报成功,") + payment;
    }
}

void TakePayment(IKRV_DeclareInfo &record, int state)
{
    if (state != record.KKFKBZ() && record.ZFBZ() == vsRefused) {
        record.SetZFBZ(vsNone);
        record.SetSBFKXX(QStringLiteral("申报成功。"));
    }
    record.SetKKFKBZ(state);
}

int DeclareStateCode(const IKRV_DeclareInfo &record)
{
    switch (record.SBBZ()) {
    case dsNew:
        return 0;
    case dsOpen:
        return 3;
    case dsSent:
        break;
    case 3:
        return 99;
    default:
        return -1;
    }
    if (record.SBFKBZ() != fsAccepted)
        return 4;
    switch (record.KKFKBZ()) {
    case psDue:
    case psFailed:
        return 5;
    case psPaid:
        return 7;
    case psNothingDue:
        return 8;
    case psFrozen:
        return 9;
    default:
        return -1;
    }
}

QString ActionNames(TDeclareActions actions)
{
    static constexpr std::pair<TDeclareAction, const char *> names[] = {
        {daDeclare, "daDeclare"}, {daFeedback, "daFeedback"},     {daCancel, "daCancel"},
        {daPay, "daPay"},         {daStartAmend, "daStartAmend"}, {daRevokeAmend, "daRevokeAmend"},
    };
    QStringList list;
    for (const auto &[action, name] : names) {
        if (actions.testFlag(action))
            list.append(QLatin1String(name));
    }
    return list.join(QLatin1Char(','));
}
