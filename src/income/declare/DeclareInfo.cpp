/*
 * Keeps the fields of a declaration and works out from its state codes what can be done with it
 * and how it is shown. Four codes are read together: SBBZ for sending, SBFKBZ for the answer, ZFBZ
 * for a void and KKFKBZ for the payment. The later ones count only once the earlier ones allow it,
 * so the order of the tests matters throughout. RowsHere uses the same SQL that RowsHereSQL gives
 * to other queries.
 */
#include "DeclareInfo.h"

#include "PaymentStates.h"
#include "frame/Guarded.h"
#include "income/ReportKinds.h"
#include "income/Statements.h"

// SetRowsHere uses the enum value as an index and RowsHere searches for the text, so the order
// must follow TRowsHere. The texts are stored in MD5BM; changing one would make marks already
// saved unreadable.
static const QStringList Marks{QString(), QStringLiteral("elsewhere"), QStringLiteral("changed")}; // by TRowsHere

const PropertyTable &TKRV_DeclareInfo::Table()
{
    using T = TKRV_DeclareInfo;
    // Built at the first call and reused afterwards. QDSY is the one entry here that goes through
    // a getter and a setter instead of a member.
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
                                  .Field<&T::m_GZQDS>("GZQDS")
                                  .Property<&T::QDSY, &T::SetQDSY>("QDSY");
    return table;
}

TDeclareActions TKRV_DeclareInfo::GetDeclareActions() const
{
    TDeclareActions actions;
    // Until it is sent, a record can only be declared or, while amending, have the amendment
    // revoked. What the other codes say doesn't matter yet.
    if (m_SBBZ != dsSent) {
        actions |= daDeclare;
        actions.setFlag(daRevokeAmend, IsAmending());
        return actions;
    }
    const bool isVoiding = m_ZFBZ == vsInProgress;
    // Feedback ends once the tax is paid, except that a pending void still needs its answer.
    // Feedback in the manager requires this flag.
    actions.setFlag(daFeedback, isVoiding || m_KKFKBZ != psPaid);
    if (m_SBFKBZ == fsAccepted && !isVoiding) {
        actions |= daStartAmend;
        // Example: accepted, no void pending, payment failed. That allows feedback, amending and
        // voiding, but not paying, which needs psDue.
        actions.setFlag(daCancel, m_KKFKBZ == psDue || m_KKFKBZ == psFailed || m_KKFKBZ == psNothingDue);
        actions.setFlag(daPay, m_KKFKBZ == psDue);
    }
    return actions;
}

QString TKRV_DeclareInfo::GetStateCaption() const
{
    // Must come first: a failed declaration is usually open again and would otherwise be shown as
    // waiting to be declared.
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
        // Without a text for the payment the caption stays empty, so that it doesn't end in a bare
        // comma.
        const QString payment = DescribePayment(m_KKFKBZ).declared;
        return payment.isEmpty() ? payment : QStringLiteral("申报成功,") + payment;
    }
}

// Rows that were taken over or changed are marked in what was sent. Else the number tells, which a sent declaration
// hasn't got until it is answered.
QString RowsHereSQL(const QString &reportKind)
{
    // The query around it must call its row d and give it KJYWRID, SDYF, SBBZ, SBFKBZ and MD5BM.
    // The mark for elsewhere results if KRV_SBJLB has rows whose SBLSH belongs to no declaration
    // sent from here. Failing that, a sent record gives its stored mark and an unsent one gives
    // ''. The report kind must be a known one, as the result of FindReportKind is used unchecked.
    return QStringLiteral("CASE WHEN (d.SBBZ<>%3 OR d.SBFKBZ=%4) AND EXISTS(SELECT 1 FROM KRV_SBJLB t WHERE "
                          "t.KJYWRID=d.KJYWRID AND t.BBLB='%1' AND t.SDYF=d.SDYF AND t.SBLSH NOT IN(SELECT SBLSH FROM "
                          "%2 WHERE KJYWRID=d.KJYWRID AND SDYF=d.SDYF AND SBCS>0 AND SBLSH<>'' AND "
                          "IFNULL(MD5BM,'')<>'%5')) THEN '%5' WHEN d.SBBZ=%3 THEN IFNULL(d.MD5BM,'') ELSE '' END")
        .arg(reportKind, FindReportKind(reportKind)->table)
        .arg(dsSent)
        .arg(fsAccepted)
        .arg(Marks[rhElsewhere]);
}

TRowsHere TKRV_DeclareInfo::RowsHere() const
{
    // The fields of this object are passed as a row of their own, so changes not yet saved count
    // too.
    const QString state = Guarded("TKRV_DeclareInfo.RowsHere", nullptr, m_MD5BM, [this] {
        return Select(QStringLiteral("SELECT %1 FROM (SELECT ? KJYWRID,? SDYF,? SBBZ,? SBFKBZ,? MD5BM) d")
                          .arg(RowsHereSQL(m_reportKind)),
                      {m_KJYWRID, m_SDYF, m_SBBZ, m_SBFKBZ, m_MD5BM})
            ->Record()
            ->Value(0)
            ->AsText();
    });
    // A text that isn't in Marks gives -1, which is raised to rhDeclared before the cast. An empty
    // text finds the first entry, since Qt treats null and empty strings as equal.
    return static_cast<TRowsHere>(std::max<qsizetype>(Marks.indexOf(state), rhDeclared));
}

void TKRV_DeclareInfo::SetRowsHere(TRowsHere value)
{
    m_MD5BM = Marks[value];
}

void TakePayment(IKRV_DeclareInfo &record, int state)
{
    // Compared before the new state is set. With the same state again, the text and a refused void
    // stay; going from psDue to psPaid, both are cleared.
    if (state != record.KKFKBZ()) { // what the last answer said of the payment, or of a void, is over
        record.SetSBFKXX(QStringLiteral("申报成功。"));
        if (record.ZFBZ() == vsRefused)
            record.SetZFBZ(vsNone);
    }
    record.SetKKFKBZ(state);
}

int DeclareStateCode(const IKRV_DeclareInfo &record)
{
    // A sent declaration gives 4 until it is accepted, whatever its payment says; accepted and
    // paid it gives 7. States without a code, such as psUnknown, give -1.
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
    // The order here is the order in the result: daPay with daFeedback gives "daFeedback,daPay".
    // An action missing from this table is left out without notice.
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
