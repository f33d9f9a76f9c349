#pragma once

#include <QJsonObject>

#include <initializer_list>
#include <utility>

// Members in a fixed order, all of them texts.
using JsonMembers = std::initializer_list<std::pair<const char *, QString>>;
QString JsonText(JsonMembers members);

// Asks the tax authority and gives its whole answer. Raises Refused with the reason, which also says whether
// the request may have arrived.
QJsonObject Post(const char *code, JsonMembers request);
