#pragma once

#include "controls/Export.h"

#include <QJsonObject>

#include <functional>

// Fetches the rows of a declaration that isn't here, once the user has typed the code that the tax authority sends to
// his phone; they then are a query file of this computer. The declaration is described as downloadSbbmxxx wants it.
// False when he may not, or doesn't want to; he has been told why not.
CONTROLS_API bool DownloadDeclaration(const QJsonObject &declaration, const QString &reportCode,
                                      const std::function<void()> &onFirstCode = {});
