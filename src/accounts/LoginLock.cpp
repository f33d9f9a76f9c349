/*
 * Keeps the count of tries and the lock's beginning in the PassWordWait section of the user
 * configuration. SecondsLeft works out the remaining wait and ends an expired lock through Reset;
 * TriesLeft asks it first, and WrongPassword builds on TriesLeft. So the functions that look like
 * plain reads may write too.
 */
#include "LoginLock.h"

#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IUserConfig.h"
#include "platform/system/Machine.h"

#include <QDateTime>

namespace LoginLock {

namespace {

constexpr int Tries = 5;
constexpr int Seconds = 300;

QString Read(const char *key)
{
    return GlobalUserConfig()->ReadValue(QStringLiteral("PassWordWait"), QString::fromLatin1(key), {});
}

void Write(const char *key, const QString &value)
{
    GlobalUserConfig()->WriteValue(QStringLiteral("PassWordWait"), QString::fromLatin1(key), value);
}

// Since the lock began, or at least since the machine's last start, when that came in between.
qint64 SecondsPassed()
{
    // Locked at second 1000 of this start and asked at 1120, 120 have passed; 50 seconds into a
    // later start, 50 have.
    const QString machine = Read("MachineStart");
    if (!machine.isEmpty())
        return Machine::SecondsSinceStart()
            - (machine == Machine::StartName() ? Read("MachineSeconds").toLongLong() : 0);
    const QDateTime began = QDateTime::fromString(Read("LastWrongTime"), Qt::ISODate);
    return began.isValid() ? began.secsTo(QDateTime::currentDateTime()) : 0;
}

} // namespace

int SecondsLeft()
{
    const int wait = qMin(Read("LoginWaitSecond").toInt(), Seconds);
    if (wait <= 0)
        return 0;
    // Negative time, as from a clock set back, counts as 0; otherwise -60 would turn a wait of 300
    // into 360.
    const qint64 left = wait - qMax(SecondsPassed(), qint64(0));
    if (left <= 0)
        Reset();
    return static_cast<int>(qMax(left, qint64(0)));
}

int TriesLeft()
{
    if (SecondsLeft() > 0)
        return 0;
    const int tries = Read("TriesLeft").toInt();
    // A missing or out-of-range count means all five tries.
    return tries >= 1 && tries <= Tries ? tries : Tries;
}

void WrongPassword()
{
    // Called while locked, this gets -1 and starts the full wait again.
    const int tries = TriesLeft() - 1;
    if (tries <= 0) {
        Write("MachineStart", Machine::StartName());
        Write("MachineSeconds", QString::number(Machine::SecondsSinceStart()));
        Write("LastWrongTime", QDateTime::currentDateTime().toString(Qt::ISODate));
        Write("LoginWaitSecond", QString::number(Seconds));
    }
    Write("TriesLeft", QString::number(tries));
}

void Reset()
{
    Write("LoginWaitSecond", QStringLiteral("0"));
    Write("TriesLeft", QString::number(Tries));
}

} // namespace LoginLock
