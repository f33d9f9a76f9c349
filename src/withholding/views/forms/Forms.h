#pragma once

#include <QString>

#include <memory>

class QWidget;
class TIncomeEdit;
struct IKRV_YKYJ_TaxItemManager;

// The forms of comprehensive income that lists and steps open.

// Edits one row of the manager's items. Keep the form for as long as its list: it holds every person. The function code
// is that of the list.
std::unique_ptr<TIncomeEdit> NewReportEdit(IKRV_YKYJ_TaxItemManager *manager, const QString &functionCode);
// Edits one summary row of the same items; prepare it with the summary manager.
std::unique_ptr<TIncomeEdit> NewReportHzEdit(IKRV_YKYJ_TaxItemManager *manager, const QString &functionCode);

void ShowHsztcx(QWidget *owner); // whether a person has filed the settlement of the year
