#pragma once

#include "HttpServer.h"
#include "Store.h"

#include <optional>

// The authority's pages for people with a browser: accounts and forgotten passwords. Nothing for other paths.
std::optional<HttpReply> WebPage(Store &store, const HttpRequest &request);
