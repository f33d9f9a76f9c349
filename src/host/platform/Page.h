#pragma once

#include "platform/system/ViewMessages.h"

#include <QElapsedTimer>
#include <QWidget>

#include <functional>

// The place of one module's view in a window of the host. It goes when its view closes; a view that only
// hides stays with its module.
class Page final : public QWidget {
public:
    Page(ViewId view, const QString &code);

    const ViewId view;
    const QString code; // the full code of its function; empty for the home page
    QString month; // whose rows it shows

    bool Shows(ViewId id) const; // also inside a view that wraps it

    // False when the view refuses, or still asks its user.
    bool Close();
    bool IsClosed() const { return m_isClosed; } // it goes with the next event

    // A handler of the view is running, and lets events through. Closing waits until it has come to its end.
    bool IsAtWork() const;
    void CloseAfterWork();
    std::function<void()> OnWorkEnded;

    void TakeFocus(); // for its first control

    // It came with the click before: a double click means one page.
    bool IsNew() const;

protected:
    bool event(QEvent *event) override;

private:
    void ScrollView();

    QElapsedTimer m_age;
    bool m_closes = false; // after its work
    bool m_asks = false;
    bool m_isClosed = false;
    bool m_goes = false; // as soon as the work of its closed view has ended
};
