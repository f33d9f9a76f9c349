#include "Waiting.h"

#include "Painting.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "services/GlobalVars.h"

#include <QCoreApplication>
#include <QDeadlineTimer>

bool MayWait()
{
    QThread *const thread = QThread::currentThread();
    return qApp && thread != qApp->thread() ? !thread->isInterruptionRequested()
                                            : GlobalUIService()->GetProgressView()->MayWait();
}

void GoOnWithoutAnswer()
{
    GlobalUIService()->GetProgressView()->GoOnWithoutAnswer();
}

void Pause(int milliseconds)
{
    constexpr unsigned long paintInterval = 10; // milliseconds
    for (const QDeadlineTimer end(milliseconds); !end.hasExpired() && MayWait(); PaintWindows())
        QThread::msleep(paintInterval);
}
