#include "DeclareManager.h"
#include "QueryFile.h"
#include "WorkFolder.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QDir>

WorkFolder::WorkFolder(const QString &name) : m_path(GlobalDKDJSubAppInfo()->TempPath() + name + QLatin1Char('/'))
{
    QDir(m_path).removeRecursively(); // what a crash has left
    if (!QDir().mkpath(m_path))
        throw Error(QStringLiteral("%1 can't be made").arg(m_path));
}

WorkFolder::~WorkFolder()
{
    QDir(m_path).removeRecursively();
}

static void CopyToLogs(const IKRV_DeclareInfo &record, const QString &report)
{
    const QString folder = GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Logs/Reports/");
    QDir().mkpath(folder);
    GetBaseFuncs()->BuildDeclareFile(report, folder + record.WYSBH() + QStringLiteral(".zip"));
}

QString TDeclareManager::PackReport(IKRV_DeclareInfo &record, const QString &folder)
{
    const DeclareReport report = WriteReport(record, folder);
    CopyToLogs(record, report.files.first());
    if (QString reason; EncryptToQueryFile(&record, report.files.first(), reason, false) != 0)
        LogMessage(reason); // without its copy a declaration can still be sent

    const QString archive =
        folder + GetBaseFuncs()->NowStamp() + QLatin1Char('_') + m_kind.reportKind + QStringLiteral(".zip");
    if (!GetBaseFuncs()->ZipFileList(report.files.join(QStringLiteral("\r\n")), archive))
        throw Refusal(ecException, QStringLiteral("组织申报文件失败。原因：压缩业务报文时失败。"));

    const Ref<IKRV_DeclareInfo> copy = Copy(record);
    copy->SetSRE(report.SRE);
    copy->SetYNSE(report.YNSE);
    copy->SetYINGKJSE(report.YINGKJSE);
    copy->SetYBTSE(report.YBTSE);
    if (copy->WYSBH().isEmpty())
        copy->SetWYSBH(GetBaseFuncs()->NewGUIDStr());
    Keep(record, *copy);
    return archive;
}

bool TDeclareManager::GenerateQueryFile(IKRV_DeclareInfo *record, QString &path, int)
{
    return Run("GenerateQueryFile", false, [&] {
        m_error->Clear();
        RequireOwn(record, QStringLiteral("申报对象错误！"));
        const WorkFolder folder;
        const QString report = WriteMainReport(*record, folder.Path()).files.first();
        CopyToLogs(*record, report);
        const QString archive = folder.Path() + GetBaseFuncs()->NewGUIDStr() + QStringLiteral(".dat");
        if (!GetBaseFuncs()->ZipFileList(report, archive))
            throw Refusal(ecMessage, QStringLiteral("系统异常，压缩报文失败。"));
        // The name comes from the tax authority.
        const QString target = GlobalDKDJSubAppInfo()->QueryDataPath() + record->SBLSH() + QStringLiteral(".dat");
        QDir().mkpath(GlobalDKDJSubAppInfo()->QueryDataPath());
        if (!GetBaseFuncs()->IsValidFileName(record->SBLSH())
            || !GetBaseFuncs()->CommonEncryptFile(archive, target, GetGlobalVars()->GetFileCryptKey(), true))
            throw Refusal(ecMessage, QStringLiteral("系统异常，加密报文失败。"));
        if (QString reason; EncryptToQueryFile(record, report, reason, true) != 0)
            throw Refusal(ecMessage, reason);
        path = target;
        return true;
    });
}
