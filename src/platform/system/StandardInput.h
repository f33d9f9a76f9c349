#pragma once

#include "interfaces/frame/Export.h"

#include <QByteArray>

#include <functional>

// Gives every line of the standard input to the reader as it comes in. The application ends with the input.
TELQUIN_API void FollowStandardInput(std::function<void(const QByteArray &line)> reader);
