#include "OwnWorkbook.h"

#include "frame/Module.h"
#include "income/Refusal.h"

#include <QFileInfo>

Ref<IExcelService> NewExcelService()
{
    const Ref<IInterface> instance = GetServiceFactory()->CreateInstance(QString::fromLatin1(IExcelService::Guid));
    if (Ref<IExcelService> excel = As<IExcelService>(instance.Get()))
        return excel;
    throw Error(QStringLiteral("The spreadsheet service is missing"));
}

Ref<IExcelService> OpenImportFile(const QString &fileName)
{
    if (!QFileInfo::exists(fileName))
        throw Refusal(ecMessage, QStringLiteral("您选择的导入文件[%1]不存在！").arg(fileName));
    const Ref<IExcelService> excel = NewExcelService();
    if (excel->Open(fileName))
        return excel;
    const QString reason = excel->LastError();
    throw Refusal(ecMessage, reason.isEmpty() ? QStringLiteral("读取文件[%1]出错！").arg(fileName) : reason);
}
