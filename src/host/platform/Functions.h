#pragma once

#include "interfaces/frame/EntryPoints.h"
#include "platform/system/ViewMessages.h"

#include <QString>

#include <span>

// A part of the menu: the functions whose code begins like this are opened by one entry of one module.
struct FunctionArea {
    const char *prefix;
    const char *title; // empty for what has no place of its own in the menu
    const char *first; // the function behind the title
    const char *module;
    const char *entry;
    bool dialogs; // the entry shows dialogs and gives no view
    const char *icon;
    const char *group; // the heading above it, for the first of a group
    const char *condition = ""; // the entry of the workbench that says whether the current company needs it
};

// "M9300-06-01-00-00" names the function 06-01-00-00 of the withholding part; the part may be left out.
namespace Functions {

std::span<const FunctionArea> Areas();
bool IsOffered(const FunctionArea &area); // by its condition
const FunctionArea *Find(const QString &code); // null for an unknown code
QString FullCode(const QString &code);

ViewEntry FindEntry(const QString &module, const QString &name); // null when there is none

// Opens the function and gives its view, 0 for a dialog that is done. Raises when there is none.
ViewId Open(const QString &code, QString &parameters, ViewId frame);

} // namespace Functions
