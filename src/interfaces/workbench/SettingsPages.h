#pragma once

#include "interfaces/frame/EntryPoints.h"
#include "interfaces/frame/Export.h"

#include <vector>

// A page of the system settings, as the file that holds it describes it.
struct SettingsPageInfo {
    const char *code; // by which callers of the settings name it
    const char *title;
    int place; // among the others
    ViewEntry open;
    bool (*isShown)() = nullptr; // always, without one
};

// The host asks the workbench module for them.
extern "C" TELQUIN_API void ListSettingsPages(std::vector<SettingsPageInfo> &pages);
