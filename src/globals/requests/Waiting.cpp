#include "Waiting.h"

#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QThread>
#include <QTimer>

bool IsMainThread()
{
    return !qApp || QThread::currentThread() == qApp->thread();
}

void WaitWithProgress(int milliseconds, bool advance)
{
    if (milliseconds <= 0)
        return;
    QEventLoop loop;
    QTimer everySecond;
    if (advance && IsMainThread()) {
        IProgressView *progress = GlobalUIService()->GetProgressView();
        const int step = (progress->GetMax() - progress->GetPosition()) / qMax(1, milliseconds / 1000);
        QObject::connect(&everySecond, &QTimer::timeout, &loop, [=] {
            if (progress->IsShowing() && progress->GetPosition() < progress->GetMax())
                progress->SetPosition(progress->GetPosition() + step);
        });
        everySecond.start(1000);
    }
    QTimer interruption; // a thread that is asked to end doesn't wait for its next poll
    if (!IsMainThread()) {
        QObject::connect(&interruption, &QTimer::timeout, &loop, [&loop] {
            if (QThread::currentThread()->isInterruptionRequested())
                loop.quit();
        });
        interruption.start(50);
    }
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec(QEventLoop::ExcludeUserInputEvents);
}
