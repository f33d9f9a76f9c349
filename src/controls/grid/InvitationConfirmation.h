#pragma once

#include "controls/Export.h"

#include <QDateTime>

struct IDeclareConfirmationItem;
struct IDeclareConfirmationItems;

// The state of an invitation, as it is shown.
CONTROLS_API QString GetConfirmationState(const IDeclareConfirmationItem &person);

// Lists the persons who have to agree before they can be declared, and sends them invitations.
CONTROLS_API void ShowInvitationConfirmation(const QString &businessCode, IDeclareConfirmationItems *persons,
                                             const QDateTime &declared);
