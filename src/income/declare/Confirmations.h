#pragma once

#include "income/Export.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"

#include <QDateTime>

struct IKRV_DeclareInfo;
struct IKRV_DeclareManager;
struct IProgressView;

// Persons agree to a declaration as it was first sent.
INCOME_API QDateTime DeclarationTime(IKRV_DeclareManager &declarations, IKRV_DeclareInfo &record);

// Who must still agree before the current month can be declared. Raises a Refusal when the authority could not be
// asked; the list then holds whom it has named so far.
INCOME_API void CollectConfirmations(IKRV_DeclareManager &declarations, Ref<IDeclareConfirmationItems> &persons,
                                     IProgressView *progress);
