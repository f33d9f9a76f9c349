#pragma once

#include "interfaces/pension/IKRV_GryljItem.h"

class TKRVDateEdit;

// A new record, or the changes to this one; true when it was saved.
bool ShowGRYLJEditView(IKRV_GryljItem *source);
// Asks for a person and downloads the records; true when that went well.
bool GryljDownloadByNsr();

// Asks for a month of the current year.
void AskForMonth(TKRVDateEdit &edit);
