#pragma once

#include "controls/forms/Handlers.h"

#include <QString>

// The views that the host opens by function code; each source registers its own:
//
//   const FilingView view("10-01-00-00", [](const QString &) { return OpenView<Tfrm_FQBADeclare>("ShowFQBADetail"); });
class FilingView {
public:
    FilingView(const char *code, int (*show)(const QString &parameters));

    static int Show(const QString &code, const QString &parameters); // the view's id, or -1
};
