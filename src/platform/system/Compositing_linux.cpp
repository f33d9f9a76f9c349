#include "Compositing.h"

#include <QLibrary>

// Only X servers may lack it; there the compositor owns a selection of this name.
bool DesktopBlendsWindows()
{
    static const bool blends = [] {
        if (qEnvironmentVariableIsEmpty("DISPLAY"))
            return true;
        QLibrary x11(QStringLiteral("X11"), 6);
        const auto open = reinterpret_cast<void *(*)(const char *)>(x11.resolve("XOpenDisplay"));
        const auto close = reinterpret_cast<int (*)(void *)>(x11.resolve("XCloseDisplay"));
        const auto atom = reinterpret_cast<unsigned long (*)(void *, const char *, int)>(x11.resolve("XInternAtom"));
        const auto owner =
            reinterpret_cast<unsigned long (*)(void *, unsigned long)>(x11.resolve("XGetSelectionOwner"));
        void *display = open && close && atom && owner ? open(nullptr) : nullptr;
        if (!display)
            return true;
        const bool found = owner(display, atom(display, "_NET_WM_CM_S0", 0)) != 0;
        close(display);
        return found;
    }();
    return blends;
}
