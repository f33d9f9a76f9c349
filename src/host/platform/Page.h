#pragma once

#include "platform/system/ViewMessages.h"

#include <QWidget>

// The place of one module's view in a window of the host. It goes when its view closes; a view that only
// hides stays with its module.
class Page final : public QWidget {
public:
    Page(ViewId view, const QString &code);

    const ViewId view;
    const QString code; // the full code of its function; empty for the home page

    // False when the view refuses.
    bool Close();

protected:
    bool event(QEvent *event) override;
};
