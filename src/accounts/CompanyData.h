#pragma once

#include "interfaces/globals/IKjywrInfos.h"

#include <QJsonObject>

// What the database and the tax authority know of companies. Everything here raises on failure and then
// leaves no half-written company behind.
namespace CompanyData {

Ref<IKjywrInfos> Load();
Ref<IKjywrInfo> Copy(IKjywrInfo *company);

// Takes what the authority tells; what the user has set stays.
void Fill(IKjywrInfo *company, const QJsonObject &values);

// The handling data of a company: its record and the rule texts of its dictionaries.
QJsonObject FetchHandlingData(const QString &djxh);
QJsonObject ReadHandlingData(const QString &zipFile);
void Store(IKjywrInfo *company, const QJsonObject &handlingData);

// A company that the user removed without its data comes back with them: its record, or null. A department is told by
// its number; what was removed before it had one is taken, too.
Ref<IKjywrInfo> Revive(const QString &djxh, const QString &department = {});
void Hide(int kjywrid);
void DeleteAllRows(int kjywrid);
// The copies of what it has declared. Those from before there were departments stay as long as one of them does.
void DeleteReports(const QString &djxh, const QString &department);

} // namespace CompanyData
