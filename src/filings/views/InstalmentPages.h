#pragma once

class TFilingDetail;
struct IFiling;

// The persons of one instalment filing; null makes a new one.
TFilingDetail *NewInstalmentPage(const IFiling *filing, bool isReadOnly);
