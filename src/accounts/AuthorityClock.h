#pragma once

#include <QDateTime>
#include <QElapsedTimer>

#include <algorithm>

// The tax authority's time, counted on from its answer by a clock that nobody sets. That one stands still while the
// computer sleeps: when the two don't agree any more, the authority has to be asked again.
class AuthorityClock {
public:
    void Set(const QDateTime &there)
    {
        m_there = there;
        m_here = QDateTime::currentDateTimeUtc();
        m_sinceThen.start();
    }
    void Forget() { m_there = {}; }

    bool IsRight() const
    {
        constexpr qint64 tolerance = 60 * 1000;
        return m_there.isValid()
            && qAbs(m_here.msecsTo(QDateTime::currentDateTimeUtc()) - m_sinceThen.elapsed()) < tolerance;
    }
    // This computer's time as long as the authority's isn't known. Until it can be asked again, what the computer has
    // slept counts, too.
    QDateTime Now() const
    {
        if (!m_there.isValid())
            return QDateTime::currentDateTime();
        const qint64 awake = m_sinceThen.elapsed();
        return m_there.addMSecs(IsRight() ? awake : std::max(awake, m_here.msecsTo(QDateTime::currentDateTimeUtc())));
    }

private:
    QDateTime m_there;
    QDateTime m_here;
    QElapsedTimer m_sinceThen;
};
