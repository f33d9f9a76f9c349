#pragma once

#include "frame/BusinessObject.h"

#include <QJsonArray>
#include <QJsonObject>

// How the message centre talks to the tax authority. What goes wrong is raised as a Refusal with a text for the user.

// Gives the "data" of the answer. The text stands in front of the reason when no answer came.
QJsonValue AskOffice(const char *code, const QJsonObject &request, const QString &failure = {});
// For what hangs on its data: raises, too, when there is none.
QJsonObject AskDetails(const char *code, const QJsonObject &request);

// A member as text, lists and objects as JSON. What an answer doesn't have it gives as null, or as the text "null".
QString TextOf(const QJsonValue &value);
// Gives a record what the members with the names of its properties say; other properties stay.
void ReadMembers(TBusinessObject &record, const QJsonObject &data);

// The elements of a list, which may also come as a text. An empty or a null one has none.
QJsonArray ElementsOf(const QJsonValue &value);
