#pragma once

// What an income column holds, as IColumnInfo::ColumnType tells.
enum TColumnType { ctInteger = 1, ctMoney = 2, ctFloat = 3, ctDate = 6, ctPercent = 10, ctYesNo = 11, ctNumber = 12 };
