#pragma once

#include "services/GlobalVars.h"

// For every thread that sends requests: the work sees the company, month and login of the moment in which it was
// handed over. The live ones change on the main thread, while others must not look.
//
//   QThread::create(ForThread([] { GetIdentityManager()->FetchCaptcha(); }));
inline std::function<void()> ForThread(std::function<void()> work)
{
    return [bind = GetGlobalVars()->BindToNow(), work = std::move(work)] { bind(work); };
}
