#pragma once

#include "interfaces/frame/Interface.h"

#include <QString>

struct IKRV_DeclareManager;
struct IKRV_YKYJ_DeclareManager;

// The declaration manager of comprehensive income; null while the category manager can't be had.
IKRV_DeclareManager *YKYJDeclareManager();
// Made once, by the category manager.
Ref<IKRV_YKYJ_DeclareManager> NewYKYJDeclareManager();

// "您本月[%s]数据已经申报，不能修改明细数据！"; raises when the month is declared.
void RequireOpenYKYJMonth();
// An amendment while a later month of the year is declared may not bring new persons.
bool IsAmendmentBeforeDeclared();
