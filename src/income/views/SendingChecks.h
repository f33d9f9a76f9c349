#pragma once

#include "DeclareSummary.h"
#include "platform/system/ViewMessages.h"

#include <QStringList>

#include <functional>
#include <span>

struct IIncomeItemManager;

// What the checks before a declaration is sent know and find out.
struct TSending {
    const std::vector<Ref<TReportItem>> &Nodes; // the report first
    std::function<void(const QString &text)> Append; // to the results of the page
    ViewId Declaration;
    QStringList Persons; // once they are loaded
};

// Each tells the user why it refuses; the first that does ends the sending.
using TSendingCheck = bool (*)(TSending &sending);

void SaveResults(const QString &text); // in a file that the user names

// Before all others. Departments are told apart by their numbers: a missing or wrong one declares persons again.
bool IsRightDepartment();
bool IsDeclareTime(TSending &sending);
bool IsWithheldOneWay(); // asked before the calculation as well
bool AreWorkDaysRight(const IIncomeItemManager &wages); // asked where they were copied or imported
bool LoadPersons(TSending &sending);
bool ArePersonsSubmitted(TSending &sending);

// Of a declaration that names no others.
std::span<const TSendingCheck> UsualChecks();
