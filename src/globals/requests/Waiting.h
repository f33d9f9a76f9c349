#pragma once

// What shows windows belongs to the main thread; news are fetched on one of their own.
bool IsMainThread();

// Between two polls. The windows stay alive; the progress window, when it is shown and is to advance,
// moves on every second.
void WaitWithProgress(int milliseconds, bool advance);
