#pragma once

#include "income/Export.h"

#include <QString>

struct IKRV_DeclareInfo;

// The enciphered copy of a declaration's main report, by which queries show it.
INCOME_API QString GetQueryFileName(const IKRV_DeclareInfo &record);
// Makes it; -1 with the reason in message.
INCOME_API int EncryptToQueryFile(const IKRV_DeclareInfo *record, const QString &source, QString &message,
                                  bool deleteSource);
