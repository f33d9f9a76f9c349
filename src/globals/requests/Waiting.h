#pragma once

#include "interfaces/transport/IHttpClient.h"

#include <memory>

// Of the requests that this thread sends; null where they wait as long as the server's settings say.
inline thread_local std::shared_ptr<TWaitLimit> WaitLimit;

// What shows windows belongs to the main thread; news are fetched on one of their own.
bool IsMainThread();

QString WhyUnanswered(); // for the user

// Between two polls. The windows stay alive; the progress window, when it is shown and is to advance,
// moves on every second.
void WaitWithProgress(int milliseconds, bool advance);
