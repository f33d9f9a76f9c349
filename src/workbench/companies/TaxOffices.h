#pragma once

struct IKjywrInfos;
struct IProgressView;

// Asks the tax authority for the names of offices that the companies lack.
void FillTaxOfficeNames(IKjywrInfos *companies, IProgressView *progress);
