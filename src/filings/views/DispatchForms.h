#pragma once

#include "law/TaxLaw.h"

struct IKRV_YHBA_PYCJBGBSBInfo;
struct IKRV_YHBA_PYCJDetailItem;

// Edits somebody of a report; the row has the outcome, nobody when the user gave up on a new one.
void ShowPYCJDetailEditor(const IKRV_YHBA_PYCJBGBSBInfo *report, IKRV_YHBA_PYCJDetailItem *row);

inline constexpr int FirstDispatchYear = TaxLaw::PresentLaw.Year();
