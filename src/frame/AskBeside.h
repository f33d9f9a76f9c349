#pragma once

#include "Ask.h"
#include "ForThread.h"
#include "Painting.h"

// Requests on a thread of their own, beside what their owner does meanwhile. Nobody else may touch what they use.
class AskBeside {
public:
    explicit AskBeside(std::function<void()> ask) : m_ask(std::move(ask)), m_work(ForThread(m_ask)) { }

    void Finish() // raises what the requests raised
    {
        try {
            m_work.Finish();
        } catch (const AskError &error) {
            if (!IsLoginExpired(error.code))
                throw;
            m_ask(); // here the user can log in again
        }
    }

private:
    const std::function<void()> m_ask;
    WorkBeside m_work;
};
