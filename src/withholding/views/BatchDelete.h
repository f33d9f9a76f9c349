#pragma once

struct IKRV_YKYJ_TaxItemManager;

// "批量导入删除": the user imports a list of persons, ticks some of them and deletes their rows of the month. True when
// something was deleted.
bool ShowImportForBatchDeleteFrm(IKRV_YKYJ_TaxItemManager *manager);
