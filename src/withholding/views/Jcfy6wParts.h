#pragma once

#include "frame/services/Withholding.h"

#include <functional>

// What the list of the 60,000 and its reminders share.

// Where the list of a year comes from now: last year's rows here, or the tax authority.
enum class TListRoad { None, Local, Remote };
TListRoad ListRoad(const QString &year);

// The manager's message. When this channel takes no more changes, it is the text instead, with the year for %1.
QString ChannelMessage(const QString &closed);
void ShowRefused(int saved, const IKRV_YKYJ_Jcfy6wItems &refused); // who could not be saved

// Adds persons by hand, one after the other; true when somebody was added.
bool ShowAddClerk(const std::function<void(IKRV_YKYJ_Jcfy6wItem &item)> &added);
