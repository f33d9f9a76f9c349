#pragma once

#include "interfaces/frame/Export.h"

#include <QtGlobal>

// What the host calls in the libraries that serve its pages. Texts are in GBK and end with a zero.

// Status is always 0. The message is empty unless the request failed; the result is the reply, a JSON text. Both last
// as long as the call.
using DkdjCallback = void (*)(qintptr context, int status, const char *message, const char *result);

extern "C" {

// Runs the request at once and hands its reply to the callback, which may be null.
TELQUIN_API void DoDkdjService(qintptr context, const char *request, DkdjCallback callback, qintptr reserved);
}
