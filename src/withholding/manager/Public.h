#pragma once

#include "income/declare/YearSums.h"

#include <QString>

struct IKRV_DeclareManager;
struct IKRV_ExportMgr;
struct IKRV_YKYJ_DeclareManager;
struct IKRV_YKYJ_TaxItemManagerHZXM;
struct IYKYJCalcDetail;

// The declaration manager of comprehensive income; null while the category manager can't be had.
IKRV_DeclareManager *YKYJDeclareManager();
// Made once, by the category manager.
Ref<IKRV_YKYJ_DeclareManager> NewYKYJDeclareManager();
// Share incentives whose sums of the year rest on an earlier month that was amended; they are to be calculated then.
QStringList FollowAmendedIncentives(const IKRV_DeclareInfo &record, Following month);
// What is taxed on the year's income waits for the calculation when an earlier month was declared anew since the last.
void MarkOutdatedRows();
Ref<IKRV_ExportMgr> NewYKYJExportManager();
Ref<IKRV_YKYJ_TaxItemManagerHZXM> NewSummaryManager();
Ref<IYKYJCalcDetail> NewCalcDetail();

// "您本月[%s]数据已经申报，不能修改明细数据！"; raises when the month is declared.
void RequireOpenYKYJMonth();
inline const QString ForbiddenInAmendment = QStringLiteral("由于后期已申报，本期申报表更正时，不允许新增人员和修改累计"
                                                           "专项附加扣除额，如确有需要的，请前往办税服务厅进行更正。");
// An amendment while a later month of the year is declared may not bring new persons.
bool IsAmendmentBeforeDeclared();
