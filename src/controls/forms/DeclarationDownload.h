#pragma once

#include "controls/Export.h"

#include <QJsonObject>

#include <functional>

// Fetches the rows of a declaration that isn't here, once the user has typed the code that the tax authority sends to
// his phone; they then are a query file of this computer. The declaration is described as downloadSbbmxxx wants it.
// Otherwise he has been told why not, unless he didn't want to.
enum class TDownload { Done, GivenUp, NotAllowed };
CONTROLS_API TDownload DownloadDeclaration(const QJsonObject &declaration, const QString &reportCode,
                                           const std::function<void()> &onFirstCode = {});
