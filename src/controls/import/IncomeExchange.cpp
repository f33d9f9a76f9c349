#include "IncomeExchange.h"

#include "ExcelImport.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/CommonObjects.h"
#include "frame/Guarded.h"
#include "frame/TextFiles.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IIncomeRows.h"

#include <QScopeGuard>

namespace {

QString TemplateFile(const IIncomeItemManager &manager)
{
    return GlobalDKDJSubAppInfo()->HelpPath() + QStringLiteral("zy/%1.xls").arg(manager.GetItemCaption());
}

// A stored row of the same person and item is replaced, which the report counts.
ResultCode Save(IIncomeItemManager &manager, IItems *rows, IProgressView *progress)
{
    const auto restore =
        qScopeGuard([&manager, before = manager.GetDuplicateCheck()] { manager.SetDuplicateCheck(before); });
    manager.SetDuplicateCheck(true);
    return manager.SaveObjects(As<IIncomeRows>(rows), QStringLiteral("SAVETYPE=INSERT;"), progress);
}

int ExportErrors(IIncomeItemManager &manager, const QString &fileName, IItems *rows, const TExcelColumnInfoRecs &rules,
                 IProgressView *progress)
{
    const Ref<IExportInfo> info = manager.NewExportInfo();
    info->SetFileName(fileName);
    info->SetExportOption(1);
    info->SetData(rows);
    return manager.ExportErrorObjects(info.Get(), rules, progress);
}

void Import(QWidget *view, IIncomeItemManager *manager, const std::function<void()> &reload)
{
    const Ref<IColumnInfos> columns = CreateColumnInfos();
    columns->Assign(manager->GetColumnInfos());
    if (!GlobalSysConfig()->CanSyylbxUse()) {
        if (const int pension = columns->IndexOfFieldName(QStringLiteral("SYYLBX")); pension >= 0)
            columns->Delete(pension);
    }
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    const QString month = GlobalSystemBusinessInfo()->SDYF();
    ImportExcelFile(
        view,
        {.RuleKey = manager->GetSDXM(),
         .ErrorFileName =
             FileNamePart(QStringLiteral("%1错误数据_%2_%3(%4)")
                              .arg(manager->GetItemCaption(), month, company->KJYWRMC(), company->KJYWRBM())),
         .Columns = columns.Get(),
         .TemplateFile = TemplateFile(*manager),
         .NewItems = [manager] { return Ref<IItems>(manager->NewTaxItems()); },
         .Read =
             [manager](const QString &fileName, IItems *good, IItems *faulty, const TExcelColumnInfoRecs &rules,
                       QString &rowMap, IProgressView *progress) {
                 return manager->ImportExcelObjects(fileName, As<IIncomeRows>(good), As<IIncomeRows>(faulty), rules,
                                                    rowMap, progress);
             },
         .Save = [manager](IItems *rows, IProgressView *progress) { return Save(*manager, rows, progress); },
         .ExportErrors =
             [manager](const QString &fileName, IItems *rows, const TExcelColumnInfoRecs &rules,
                       IProgressView *progress) { return ExportErrors(*manager, fileName, rows, rules, progress); },
         .Error = [manager] { return manager->GetErrorInfo(); },
         .KeyOf =
             [](IInterface *row) {
                 const auto *const item = As<IIncomeRow>(row);
                 return (item->NSRID() + u'_' + item->SDXM()).toUpper();
             },
         .Saved =
             [manager, month, reload](int count) {
                 GetGlobalVars()->WriteDKDJLog(QStringLiteral("用户在所得月份[%1]导入收入[所得(%2)]信息[%3]条。")
                                                   .arg(month, manager->GetSDXM())
                                                   .arg(count));
                 reload();
             }});
}

void ExportRows(IIncomeItemManager &manager, IIncomeRows *rows)
{
    const QString caption = manager.GetItemCaption();
    QString fileName = FileNamePart(GlobalSystemBusinessInfo()->SDYF() + u'_' + caption);
    if (!AskExportWorkbook(QStringLiteral("导出") + caption, fileName))
        return;
    const Ref<IExportInfo> info = manager.NewExportInfo();
    info->SetFileName(fileName);
    info->SetExportOption(1);
    info->SetData(rows);
    (void)manager.ExportObjects(info.Get(), GlobalUIService()->GetProgressView());
    ShowErrorInfoResult(QStringLiteral("导出结果"), manager.GetErrorInfo(), QStringLiteral("关闭"));
}

} // namespace

void ExchangeIncomeRows(QWidget *view, IIncomeItemManager *manager, const QString &entry,
                        const std::function<void()> &reload)
{
    Guarded("ExchangeIncomeRows", nullptr, 0, [&] {
        if (entry == QLatin1String("N_ImportFile"))
            Import(view, manager, reload);
        else if (entry == QLatin1String("N_ModuleDownload"))
            DownloadTemplate(TemplateFile(*manager), manager->GetItemCaption(), QStringLiteral("模板下载成功！"));
        else
            ExportRows(*manager,
                       entry == QLatin1String("miExportAll") ? manager->GetQueryItems() : manager->GetPageItems());
        return 0;
    });
}
