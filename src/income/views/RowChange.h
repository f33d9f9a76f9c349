#pragma once

#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IIncomeRow.h"

class TKRVEdit;

// What the edit form and the cells of a list have in common when they change an income row.

// Takes amounts of one digit more than a row can have, and a sign where the row is checked, so that the check can say
// what is wrong.
void SetAmountInput(TKRVEdit &edit, bool withSign = false);
// Takes whole numbers.
void SetCountInput(TKRVEdit &edit, int digits);

// Takes over what else changes with a value that the user entered, and marks it as his for the computation that
// follows.
void FollowUserChange(IIncomeRow &row, const QString &property);

// Asks what the last check of the row left to the user, but for what he was asked before. False when he wants to change
// something.
bool ConfirmHints(const IIncomeRow &row, const QString &before = {});

// Asks what the manager wants to know before it takes the row.
bool ConfirmSave(IIncomeItemManager &manager, IIncomeRow &row);

// Below a question that deletes incomes: whose and how much, or what the month has of an item.
QString DescribeIncomes(const std::vector<const IIncomeRow *> &rows);
QString DescribeMonth(IIncomeItemManager &manager);

// Saves one row by INSERT or UPDATE. On failure the manager's error info is for the user.
bool SaveRow(IIncomeItemManager &manager, IIncomeRow &row, const QString &saveType);
