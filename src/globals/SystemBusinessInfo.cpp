/*
 * Keeps four period texts in step with the calendar, the tax law and the start argument. Init
 * takes the date first, because m_kjyf stands in for a missing start month, and the year last,
 * because it is cut from m_sdyf. SwitchSDYF later moves m_sdyf together with the followers and
 * takes it back if they do not succeed.
 */
#include "SystemBusinessInfo.h"

#include "Followers.h"
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IBaseFuncs.h"
#include "interfaces/globals/IUserConfig.h"
#include "law/TaxLaw.h"

#include <QCoreApplication>

namespace {

QString CurrentMonth()
{
    return QDate::currentDate().toString(QStringLiteral("yyyyMM"));
}

// The income month that the program was started with; it ends up in paths and statements.
QString StartMonth()
{
    // Six digits ending in 01 to 12: 202412 passes, 202413 and 20241 do not. A failed match gives
    // an empty string, which Init replaces with m_kjyf.
    static const QRegularExpression month(QStringLiteral("^[0-9]{4}(0[1-9]|1[0-2])$"));
    const QString text = GlobalBaseFuncs()->GetValue(QCoreApplication::arguments().value(1), QStringLiteral("SDYF"));
    return month.match(text).hasMatch() ? text : QString();
}

} // namespace

const PropertyTable &TSystemBusinessInfo::Properties() const
{
    using T = TSystemBusinessInfo;
    static const auto table = PropertyTable(BaseProperties())
                                  .Property<&T::SDYF, &T::SetSDYF>("SDYF")
                                  .Property<&T::KJYF, &T::SetKJYF>("KJYF")
                                  .Property<&T::DQYF, &T::SetDQYF>("DQYF")
                                  .Property<&T::SDNF, &T::SetSDNF>("SDNF")
                                  .ReadOnly<&T::GetServerCloudFlag>("ServerCloudFlag");
    return table;
}

ResultCode TSystemBusinessInfo::Init(const QString &, int)
{
    return Guarded("TSystemBusinessInfo.Init", GetErrorInfo(), -1, [&] {
        FollowDate();
        const QString start = StartMonth();
        SetSDYF(start.isEmpty() ? m_kjyf : start);
        FollowYear();
        return 0;
    });
}

// The program may be left open over the end of a month.
void TSystemBusinessInfo::FollowDate()
{
    // m_dqyf is empty before the first call, so that call always sets both months.
    if (m_dqyf == CurrentMonth())
        return;
    SetDQYF(CurrentMonth());
    // The comparison is one of text, which orders months correctly as long as both have six
    // digits. The month of the present law is the lower bound.
    SetKJYF(std::max(GlobalBaseFuncs()->PrevPeriod(m_dqyf), QString::number(TaxLaw::PresentLaw.Month())));
}

void TSystemBusinessInfo::FollowYear()
{
    // For 202403 this takes 2024, unless the year of the present law is later.
    SetSDNF(std::max(m_sdyf.left(4), QString::number(TaxLaw::PresentLaw.Year())));
}

bool TSystemBusinessInfo::SwitchSDYF(const QString &month, IProgressView *)
{
    // Must come before m_kjyf is read below, or an empty month could select a period left over
    // from last month.
    FollowDate();
    const QString previous = m_sdyf;
    const auto follow = [this](IErrorInfo *error) {
        return Guarded("TSystemBusinessInfo.SwitchSDYF", error, false, [&] { return UpdateFollowers(error); });
    };
    SetSDYF(month.isEmpty() ? m_kjyf : month);
    const bool switched = follow(GetErrorInfo());
    if (!switched) {
        SetSDYF(previous);
        // The second round reports into an error object of its own, so the reason for the failed
        // switch stays in GetErrorInfo().
        follow(MakeRef<TErrorInfo>().Get()); // some may have followed already
    }
    // Runs after the outcome is known, so a failed switch yields the year of the restored month.
    FollowYear();
    return switched;
}

bool TSystemBusinessInfo::IsInDeclareTime() const
{
    const QString always =
        GlobalUserConfig()->ReadValue(QStringLiteral("SysConfig"), QStringLiteral("IsInDeclareTime"), {});
    // A user setting of "1" answers true for every month. Otherwise text order decides: in 202404,
    // 202403 and 202404 pass and 202405 does not.
    return always == QLatin1String("1") || m_sdyf <= CurrentMonth();
}

int TSystemBusinessInfo::GetServerCloudFlag() const
{
    const LogScope scope(QStringLiteral("TSystemBusinessInfo.GetServerCloudFlag"));
    return 1;
}
