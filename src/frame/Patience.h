#pragma once

#include <QElapsedTimer>

// For questions that can do without an answer: who has waited in vain doesn't wait again at once, since each of them
// may take its whole time limit. One that failed without a wait, as before there is a network, costs nothing.
class Patience {
public:
    bool IsOver() const { return m_sinceFailure.isValid() && !m_sinceFailure.hasExpired(5 * Minute); }

    template <class Question>
    bool Ask(Question &&question) // gives whether it was answered
    {
        constexpr qint64 noticed = 1000;
        QElapsedTimer asked;
        asked.start();
        const bool isAnswered = question();
        m_sinceFailure.invalidate();
        if (!isAnswered && asked.hasExpired(noticed))
            m_sinceFailure.start();
        return isAnswered;
    }

private:
    static constexpr qint64 Minute = 60 * 1000;
    QElapsedTimer m_sinceFailure;
};
