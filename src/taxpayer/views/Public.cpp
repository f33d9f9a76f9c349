/*
 * Loads the column definitions, marks captions, judges whether a person has left and submits
 * persons, asking the user when the submission reports differences.
 */
#include "Public.h"

#include "frame/Dates.h"
#include "frame/Error.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISubAppInfo.h"

IColumnInfos *PersonColumns(bool foreign)
{
    IColumnInfos *const columns = GetTaxNsrManager()->GetColumnInfos();
    const QString layout = foreign ? QStringLiteral("NSRJCXXB_WJR.dat") : QStringLiteral("NSRJCXXB_ZGJ.dat");
    columns->Clear();
    // A layout that can't be loaded ends in an exception, so callers needn't test the result for a
    // failed load.
    if (!columns->Init(GlobalDKDJSubAppInfo()->ColumnInfoPath() + layout))
        throw Error(QStringLiteral("人员信息的列定义文件【%1】不存在或已损坏。").arg(layout));
    return columns;
}

QString CaptionText(const QString &caption, bool isMust)
{
    return (isMust ? QStringLiteral("* ") : QString()) + caption + QStringLiteral("：");
}

bool HasLeft(const INsrItem &person)
{
    // Without a leaving date nobody has left, whatever the status. With one, a status other than 0
    // is enough; with status 0, yesterday counts and today doesn't yet.
    return HasDate(person.LZRQ()) && (person.NSRZT() != 0 || person.LZRQ() < QDate::currentDate());
}

int ReportPersons(INsrItems *persons, const QString &parameters)
{
    ITaxNsrManager *const manager = GetTaxNsrManager();
    IProgressView *const progress = GlobalUIService()->GetProgressView();
    const int result = manager->SubmitNsrItems(persons, parameters, progress);
    constexpr int isOwn = 1, isTheirs = 2;
    if (result != ITaxNsrManager::HasToAsk)
        return result;
    const int choice =
        GlobalUIService()->ShowButtons(QStringLiteral("人员信息报送"), manager->GetErrorInfo()->GetMessage(),
                                       QStringLiteral("以本机为准;以税务局为准;取消"));
    if (choice == isOwn || choice == isTheirs)
        return manager->SubmitNsrItems(
            persons,
            parameters + (choice == isOwn ? QStringLiteral("Differences=Own;") : QStringLiteral("Differences=Theirs;")),
            progress);
    // Cancelling gives -1 like a failure, but leaves no message behind for the caller to show.
    manager->GetErrorInfo()->Clear();
    return -1;
}
