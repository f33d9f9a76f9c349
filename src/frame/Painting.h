#pragma once

#include <functional>

// Lets the windows paint in the middle of long work; clicks wait.
void PaintWindows();

// Does the work on a thread of its own while the windows paint, and raises here what it raises. Nobody else may touch
// what the work uses.
void PaintDuring(const std::function<void()> &work);
