/*
 * Fetches one QR code and polls for its result in a thread of its own, so that slow requests don't
 * block the interface. FetchAndPoll ends with a single Over signal; CodeFetched comes before it if
 * there was a code. The owner may pause polling or request an interruption at any moment.
 */
#include "QRCodeQueryThread.h"

#include "frame/ForThread.h"
#include "frame/services/IdentityManager.h"

#include <QElapsedTimer>

static constexpr int Lifetime = 900; // seconds

TQRCodeQueryThread::TQRCodeQueryThread(const Ref<IIdentityParam> &param)
    : m_param(param), m_work(ForThread([this] { FetchAndPoll(); }))
{ }

// run uses members of this class, so they must not go before it has ended. The interruption cuts
// short a Rest, but not a request under way.
TQRCodeQueryThread::~TQRCodeQueryThread()
{
    requestInterruption();
    wait();
}

void TQRCodeQueryThread::FetchAndPoll()
{
    const Outcome outcome = GetIdentityManager()->FetchQRCode(m_param.Get()) ? Poll() : NoCode;
    emit Over(outcome);
}

TQRCodeQueryThread::Outcome TQRCodeQueryThread::Poll()
{
    emit CodeFetched(m_param->Picture());
    QElapsedTimer age;
    age.start();
    Rest(3000); // nobody is quicker with a phone
    // The pause is the loop's last part, so "continue" passes through it too and a paused thread
    // doesn't spin. The code ages while paused: after 900 * 1000 milliseconds it is Expired either
    // way.
    for (; !isInterruptionRequested() && age.elapsed() <= Lifetime * 1000; Rest(1000)) {
        if (m_paused)
            continue;
        switch (GetIdentityManager()->PollQRLogin(m_param.Get())) {
        case IIdentityManager::Confirmed:
            return LoggedIn;
        case IIdentityManager::Refused:
            return Refused;
        case IIdentityManager::Ended:
            return Ended;
        case IIdentityManager::Cancelled:
            return Cancelled;
        case IIdentityManager::Waiting:
            break;
        }
    }
    return Expired;
}

// Sleeps in slices of 50 ms, 20 of them for a second, so an interruption is noticed within about
// one slice.
void TQRCodeQueryThread::Rest(int milliseconds) const
{
    for (int slice = 50; milliseconds > 0 && !isInterruptionRequested(); milliseconds -= slice)
        msleep(slice);
}
