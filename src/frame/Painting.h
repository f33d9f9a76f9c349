#pragma once

#include <QThread>

#include <exception>
#include <functional>
#include <memory>

// Lets the windows paint in the middle of long work; clicks wait.
void PaintWindows();
// The same for each step of a long loop: paints every twentieth of a second, and never in a loop that is shorter.
void PaintNowAndThen();

// Work on a thread of its own, beside what its owner does meanwhile. Nobody else may touch what the work uses.
class WorkBeside {
public:
    explicit WorkBeside(std::function<void()> work);
    ~WorkBeside();
    Q_DISABLE_COPY_MOVE(WorkBeside)

    // Lets the windows paint until the work is done, and raises what it raised. As soon as it may not be waited for any
    // longer the work is asked to end.
    void Finish(bool (*mayWait)() = nullptr);

private:
    std::exception_ptr m_failure;
    std::unique_ptr<QThread> m_thread;
};

// Does the work beside the windows, which paint meanwhile.
void PaintDuring(const std::function<void()> &work);
