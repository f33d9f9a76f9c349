#include "frame/ColumnInfo.h"
#include "frame/ColumnInfos.h"
#include "frame/ErrorInfo.h"
#include "frame/ExchangeInfos.h"
#include "frame/Module.h"
#include "frame/PageInfo.h"
#include "frame/QueryCondition.h"
#include "interfaces/frame/Export.h"

// The value objects that every module may ask the root for.
static const ServiceRegistration<IErrorInfo, TErrorInfo> errorInfo;
static const ServiceRegistration<IColumnInfo, TColumnInfo> columnInfo;
static const ServiceRegistration<IColumnInfos, TColumnInfos> columnInfos;
static const ServiceRegistration<IPageInfo, TPageInfo> pageInfo;
static const ServiceRegistration<IImportInfo, TImportInfo> importInfo;
static const ServiceRegistration<IExportInfo, TExportInfo> exportInfo;

extern "C" {

TELQUIN_API void NewErrorInfo(Ref<IErrorInfo> &result)
{
    result = new TErrorInfo;
}

TELQUIN_API void NewQueryCondition(Ref<IQueryCondition> &result)
{
    result = new TQueryCondition;
}

TELQUIN_API void NewPrintInfo(Ref<IPrintInfo> &result)
{
    result = new TPrintInfo;
}
}
