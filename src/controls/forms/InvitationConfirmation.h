#pragma once

#include "controls/Export.h"

#include <QDateTime>

struct IDeclareConfirmationItems;

// Lists the persons who have to agree before they can be declared, and sends them invitations.
CONTROLS_API void ShowInvitationConfirmation(const QString &businessCode, IDeclareConfirmationItems *persons,
                                             const QDateTime &declared);
