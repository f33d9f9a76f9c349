#include "StateFile.h"

#include "Requests.h"
#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Statements.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "platform/system/Sharing.h"

#include <QDir>

bool HasNews(const QString &table, const IKRV_DeclareInfo &record)
{
    if (!record.IsAccepted())
        return false;
    return Guarded("HasNews", nullptr, false, [&] {
        const Ref<IDBQuery> query =
            Select(QStringLiteral("SELECT SBBZ,SBFKBZ,KKFKBZ FROM %1 WHERE KJYWRID=? AND SDYF=? AND SBLX=? AND SBCS=?")
                       .arg(table),
                   {record.KJYWRID(), record.SDYF(), record.SBLX(), record.SBCS()}, ecMessage);
        if (query->Eof())
            return false;
        const auto stored = [&](int column) { return query->Record()->Value(column)->AsInteger(); };
        return stored(0) != record.SBBZ() || stored(1) != record.SBFKBZ() || stored(2) != record.KKFKBZ();
    });
}

void WriteStateFile(const IKRV_DeclareInfo &record, const QString &fileKind)
{
    Guarded("WriteStateFile", nullptr, false, [&] {
        IPlatformManager *const platform = GlobalPlatformManager();
        const ISubAppInfo *const application = GlobalDKDJSubAppInfo();
        const QString agent = GetGlobalVars()->GetKjywrInfo()->KJYWRBM();
        const bool isSpecialEdition = platform->IsSharedEdition() || platform->IsTrialEdition();
        const QString entry = JsonText({
            {"nsrsbh", agent},
            {"sdyf", record.SDYF()},
            {"kjdhdbh", application->Version()},
            {"batchNumber", record.WYSBH()},
            {"sbzt", record.GetStateCaption()},
            {"env", application->DKDJPath()},
            {"sbsj", record.SBSJ().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss"))},
            {"isxsb", isSpecialEdition ? QStringLiteral("1") : QStringLiteral("0")},
            {"rysl", QString::number(GetTaxNsrManager()->GetAllNsrItems()->GetCount())},
            {"mac", platform->MacAddresses().section(QLatin1Char('\n'), 0, 0).trimmed()},
            {"sblx", QString::number(record.SBLX())},
            {"ykyj", QStringLiteral("1")},
            {"bblb", fileKind},
        });
        const QString folder = platform->BasePath() + QStringLiteral("Common");
        QDir().mkpath(folder);
        GetBaseFuncs()->IniWriteString(folder + QStringLiteral("/dkdjinfo.ini"), agent, GetBaseFuncs()->NewGUIDStr(),
                                       GetBaseFuncs()->EncryptStrDES(entry));
        NamedEvent(QStringLiteral("DS_SB_STATUS_CHANGED_2019"), NamedEvent::Manual).Set();
        return true;
    });
}
