#pragma once

#include "income/Export.h"

#include <QString>

struct IKRV_DeclareInfo;

// The enciphered copy of a declaration's main report, by which queries show it.
INCOME_API QString GetQueryFileName(const IKRV_DeclareInfo &record);
INCOME_API QString GetQueryFileName(const QString &reportKind, const QString &month, int count);
// Makes it from the report, or from an archive that holds the report alone; -1 with the reason in message.
INCOME_API int EncryptToQueryFile(const IKRV_DeclareInfo *record, const QString &source, QString &message,
                                  bool deleteSource);
INCOME_API int EncryptToQueryFile(const QString &target, const QString &source, QString &message, bool deleteSource);
// Writes the report as plain text into a file. Query files weren't packed at first.
INCOME_API bool DecryptQueryFile(const QString &queryFile, const QString &report);
// Puts a copy of one, if there is such a file, in the place of another, which stays when that fails.
INCOME_API void CopyQueryFile(const QString &queryFile, const QString &target);

// The copy of a declaration that was sent from elsewhere has the count 0, so a month has but one. A note beside it
// tells which declaration it is; a copy without one is taken, since there were none at first.
INCOME_API bool HasDownloadedQueryFile(const QString &reportKind, const QString &month, const QString &sblsh);
INCOME_API bool NoteDownloadedQueryFile(const QString &reportKind, const QString &month, const QString &sblsh);
