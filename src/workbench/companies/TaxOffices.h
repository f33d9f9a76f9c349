#pragma once

#include <QString>

struct IKjywrInfos;
struct IProgressView;

// Asks the tax authority for the names of offices that the companies lack.
void FillTaxOfficeNames(IKjywrInfos *companies, IProgressView *progress);
// What it calls the company with this tax number and registration; empty when it has none.
QString AskCompanyName(const QString &number, const QString &djxh);
