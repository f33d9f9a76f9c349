#pragma once

#include <functional>

// For a company without persons: offers to fetch those that it reported earlier, and does it. The list of persons
// loads them in showPersons, before the user is told how it went.
void OfferDownloadFromBureau(const std::function<void()> &showPersons);
