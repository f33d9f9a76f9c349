#pragma once

#include <QDateTime>
#include <QElapsedTimer>

// The tax authority's time, counted on from its answer by a clock that nobody sets. That one stands still while the
// computer sleeps: when the two don't agree any more, the authority has to be asked again.
class AuthorityClock {
public:
    void Set(const QDateTime &there)
    {
        m_there = there;
        m_here = QDateTime::currentDateTimeUtc();
        m_sinceThen.start();
        m_sinceFailure.invalidate();
    }
    void Forget()
    {
        m_there = {};
        m_sinceFailure.invalidate();
    }
    void Failed() { m_sinceFailure.start(); }
    // Not again and again while nobody answers: each question may take its whole time limit.
    bool WantsAnswer() const
    {
        constexpr qint64 patience = 5 * 60 * 1000;
        return !IsRight() && (!m_sinceFailure.isValid() || m_sinceFailure.hasExpired(patience));
    }

    bool IsRight() const
    {
        constexpr qint64 tolerance = 60 * 1000;
        return m_there.isValid()
            && qAbs(m_here.msecsTo(QDateTime::currentDateTimeUtc()) - m_sinceThen.elapsed()) < tolerance;
    }
    // This computer's time as long as the authority's isn't known.
    QDateTime Now() const
    {
        return m_there.isValid() ? m_there.addMSecs(m_sinceThen.elapsed()) : QDateTime::currentDateTime();
    }

private:
    QDateTime m_there;
    QDateTime m_here;
    QElapsedTimer m_sinceThen;
    QElapsedTimer m_sinceFailure;
};
