#pragma once

class TFilingDetail;
struct IFiling;

// The persons of one deferral filing; null makes a new one.
TFilingDetail *NewDeferralPage(const IFiling *filing, bool isReadOnly);
