#include "Exported.h"

#include "ViewHelpers.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QDesktopServices>
#include <QDir>
#include <QFileInfo>
#include <QUrl>

void ShowExported(const QString &target, const QString &message)
{
    constexpr int openIt = 1, openFolder = 2;
    const int choice = GlobalUIService()->ShowOpenChoice(message);
    if (choice != openIt && choice != openFolder)
        return;
    const QFileInfo written(target);
    const QString path = choice == openIt || written.isDir() ? written.absoluteFilePath() : written.absolutePath();
    if (!QDesktopServices::openUrl(QUrl::fromLocalFile(path)))
        GlobalUIService()->ShowInfo(QStringLiteral("没有可以打开它的程序，请到以下位置查看：\n%1")
                                        .arg(QDir::toNativeSeparators(written.absoluteFilePath())));
}

void ShowExportResult(int result, IErrorInfo *error, const QString &target)
{
    if (result == 0 && !IsReportFile(error))
        return error->GetMessage().isEmpty() ? ShowExported(target) : ShowExported(target, error->GetMessage());
    ShowErrorInfoResult(QStringLiteral("导出结果"), error, QStringLiteral("关闭"));
}
