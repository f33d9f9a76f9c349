#pragma once

// States that the tax authority verifies after a submission.
enum TVerifiedState { vsIdentity = 1, vsBankCard = 2 };

// Asks which of the states that are present are to be fetched; false when cancelled.
bool ShowClerkStatusDialog(int present, int &chosen);
