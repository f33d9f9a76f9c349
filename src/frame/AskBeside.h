#pragma once

#include "Ask.h"
#include "ForThread.h"
#include "LostConnection.h"
#include "Painting.h"
#include "Waiting.h"

// Requests on a thread of their own, beside what their owner does meanwhile. Nobody else may touch what they use.
class AskBeside {
public:
    explicit AskBeside(std::function<void()> ask)
        : m_ask(std::move(ask)), m_work(MayWait() ? ForThread(m_ask) : &GiveUp)
    { }

    void Finish() // raises what the requests raised
    {
        try {
            m_work.Finish(&MayWait);
        } catch (const AskError &error) {
            if (!IsLoginExpired(error.code))
                throw;
            m_ask(); // here the user can log in again
        }
    }

private:
    static void GiveUp() { throw AskError({}, GivenUp); }

    const std::function<void()> m_ask;
    WorkBeside m_work;
};
