#pragma once

#include "Filing.h"

struct IProgressView;

// What became of a folder with workbooks that are filings of one kind, each stored by itself.
struct FolderImport {
    std::vector<Ref<TFiling>> stored;
    QString report; // for the user, in any case
};
FolderImport ImportFolder(const FilingKind &kind, const QString &folder, IProgressView *view);
