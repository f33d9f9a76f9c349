#pragma once

#include "interfaces/filings/IFiling.h"

enum class AchievementKind { Shares, Money };

struct IAchievementFilings;
IAchievementFilings &AchievementManager(AchievementKind kind);

// Edits the filing in place. True when it is stored as it then is.
bool ShowDetailEditor(AchievementKind kind, IFiling *filing);

// How the form on paper is filled.
void ShowEditDescription(AchievementKind kind);
