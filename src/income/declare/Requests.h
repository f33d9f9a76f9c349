#pragma once

#include "income/Refusal.h"

#include <QJsonObject>

#include <initializer_list>
#include <utility>

// Members in a fixed order, all of them texts.
using JsonMembers = std::initializer_list<std::pair<const char *, QString>>;
QString JsonText(JsonMembers members);

// A request without an answer, or with a refusal. What may have arrived isn't sent again before that is known.
class RequestFailure : public Refusal {
public:
    RequestFailure(int code, const QString &message, bool mayHaveArrived, bool isLoginExpired = false)
        : Refusal(code, message), mayHaveArrived(mayHaveArrived), isLoginExpired(isLoginExpired)
    { }

    const bool mayHaveArrived;
    const bool isLoginExpired; // and the user doesn't want to log in again
};

// Asks the tax authority and gives its whole answer. Raises a RequestFailure with the reason.
QJsonObject Post(const char *code, JsonMembers request);
