#pragma once

#include "controls/Export.h"

#include <QString>

#include <functional>

struct IKRV_DeclareInfo;
struct IKRV_DeclareManager;

// Begins the amendment of a month's declaration, once the caller has asked the user: the question ends with the notice
// that it is given. What was declared elsewhere is fetched from the tax authority first and takes the place of what is
// here. False when the amendment hasn't begun: then nothing is changed, and the user knows why.
CONTROLS_API bool BeginAmendment(IKRV_DeclareManager &declarations, IKRV_DeclareInfo *record, const QString &reportCode,
                                 const std::function<bool(const QString &notice)> &ask);

// Whether the rows that another computer has declared can be had: a department doesn't get them from the tax authority.
CONTROLS_API bool CanFetchDeclaredRows(IKRV_DeclareManager &declarations, const IKRV_DeclareInfo *record);

// Before the rows of an earlier month are copied: where another computer has declared it, those that were declared take
// the place of what is here, if the user wants. False when nothing is to be copied.
CONTROLS_API bool OfferDeclaredRows(IKRV_DeclareManager &declarations, const QString &month, const QString &reportCode);
