#include "Public.h"

#include "frame/Error.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/ISubAppInfo.h"

IColumnInfos *PersonColumns(bool foreign)
{
    IColumnInfos *const columns = GetTaxNsrManager()->GetColumnInfos();
    const QString layout = foreign ? QStringLiteral("NSRJCXXB_WJR.dat") : QStringLiteral("NSRJCXXB_ZGJ.dat");
    columns->Clear();
    if (!columns->Init(GlobalDKDJSubAppInfo()->ColumnInfoPath() + layout))
        throw Error(QStringLiteral("人员信息的列定义文件【%1】不存在或已损坏。").arg(layout));
    return columns;
}

QString CaptionText(const QString &caption, bool isMust)
{
    return (isMust ? QStringLiteral("<span style='color:#d93025'>*</span> ") : QString()) + caption
        + QStringLiteral("：");
}
