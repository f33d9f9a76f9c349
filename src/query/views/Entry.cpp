#include "QueryReport.h"
#include "interfaces/frame/EntryPoints.h"

extern "C" TELQUIN_API int InternalViewCenter(int, const QString &code, QString &)
{
    if (code == u"11-01-00-00")
        return ShowQueryReport();
    if (code == u"11-02-00-00")
        return ShowQueryGRSBReport();
    if (code == u"11-04-00-00")
        return ShowJsjlcxView();
    if (code == u"11-03-00-00")
        ShowInfo(QStringLiteral("该功能已迁移到【查询统计】-【缴税记录查询】。"));
    return -1;
}
