#pragma once

#include <QJsonObject>

struct IKjywrInfos;
struct IProgressView;

// Asks the tax authority for the names of offices that the companies lack.
void FillTaxOfficeNames(IKjywrInfos *companies, IProgressView *progress);
// The company with this tax number and registration as it has it now; empty when it has none.
QJsonObject AskCompany(const QString &number, const QString &djxh);
