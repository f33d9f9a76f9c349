#pragma once

#include <QSettings>

// What the host itself remembers for the user: operator, network, security types.
QSettings &HostSettings();
