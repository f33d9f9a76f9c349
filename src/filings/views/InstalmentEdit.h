#pragma once

#include "interfaces/filings/IKRV_YHBA_FQBAManager.h"

#include <functional>

enum class RowMode { Add = 0, Change = 1, View = 4 };

// Adds, changes or shows the persons of an instalment filing, one after the other.
struct InstalmentEditing {
    Ref<IKRV_YHBA_FQBAItem> row;
    RowMode mode = RowMode::Add;
    QString month; // of the filing
    Money basis; // see InstalmentRowForm
    // Stores the row, and puts a new one in its place after it was added. False when it wasn't stored.
    std::function<bool(Ref<IKRV_YHBA_FQBAItem> &row)> save;
    // The row before or behind, and whether there is another one in that direction; null when adding.
    std::function<Ref<IKRV_YHBA_FQBAItem>(bool isForward, bool &hasMore)> move;
};
void ShowFQBAEdit(const InstalmentEditing &editing);
