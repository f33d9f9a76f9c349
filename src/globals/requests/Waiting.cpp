#include "Waiting.h"

#include "frame/LostConnection.h"
#include "frame/Waiting.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QCoreApplication>
#include <QThread>

#include <algorithm>

bool IsMainThread()
{
    return !qApp || QThread::currentThread() == qApp->thread();
}

QString WhyUnanswered()
{
    return MayWait() ? LostConnection : GivenUp;
}

void WaitWithProgress(int milliseconds, bool advance)
{
    constexpr int second = 1000;
    IProgressView *const progress = advance && IsMainThread() ? GlobalUIService()->GetProgressView() : nullptr;
    const int step = progress ? (progress->GetMax() - progress->GetPosition()) / std::max(1, milliseconds / second) : 0;
    for (int left = milliseconds; left > 0 && MayWait(); left -= second) {
        Pause(std::min(left, second));
        if (progress && progress->IsShowing() && progress->GetPosition() < progress->GetMax())
            progress->SetPosition(progress->GetPosition() + step);
    }
}
