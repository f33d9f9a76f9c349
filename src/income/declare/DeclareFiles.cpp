/*
 * Makes the files with which a declaration is sent and later looked up. PackReport has the report
 * written, packs it for sending, leaves a log copy and an encrypted query file, and keeps the sums
 * on the record. GenerateQueryFile builds the query file again from the main report alone and adds
 * a copy named by SBLSH. WorkFolder gives such work a temporary folder that goes away with the
 * object.
 */
#include "DeclareManager.h"
#include "QueryFile.h"
#include "WorkFolder.h"
#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QDateTime>
#include <QDir>

// The path ends in a slash, so file names can be appended directly. Two objects alive under one
// name would share a folder, and the second would empty it under the first.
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

namespace {

// What was declared, for whoever has to look into a dispute with the tax authority.
QString LogOf(const QString &wysbh)
{
    constexpr int months = 6;
    // Asking for the path also tidies up: files last modified more than six months ago are
    // removed. The folder is made first, so that the log can be written on a new installation.
    QDir folder(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Logs/Reports"));
    folder.mkpath(QStringLiteral("."));
    const QDateTime oldest = QDateTime::currentDateTime().addMonths(-months);
    for (const QFileInfo &old : folder.entryInfoList(QDir::Files)) {
        if (old.lastModified() < oldest)
            folder.remove(old.fileName());
    }
    return folder.filePath(wysbh + QStringLiteral(".zip"));
}

// Packs the files for sending, and the first of them, the main report, for the two copies that stay here.
bool Pack(const QStringList &files, const QString &archive, const QString &log, const QString &queryFile)
{
    if (!GetBaseFuncs()->ZipFileList(files.join(QStringLiteral("\r\n")), archive))
        return false;
    // A single file is already packed alone in the archive, so that serves for the copies too.
    // With three files, the first is packed once more by itself.
    const QString report = files.size() == 1 ? archive : files.first() + QStringLiteral(".zip");
    // Without its copies a declaration can still be sent.
    if (files.size() > 1 && !GetBaseFuncs()->ZipFileList(files.first(), report))
        return true;
    GetBaseFuncs()->BuildDeclareFile(report, log);
    // Only logged, since the result tells whether the archive for sending was made.
    if (QString reason; EncryptToQueryFile(queryFile, report, reason, false) != 0)
        LogMessage(reason);
    return true;
}

} // namespace

QString TDeclareManager::PackReport(IKRV_DeclareInfo &record, const QString &folder)
{
    const DeclareReport report = WriteReport(record, folder);
    const QString archive =
        folder + GetBaseFuncs()->NowStamp() + QLatin1Char('_') + m_kind.reportKind + QStringLiteral(".zip");
    // A record keeps its WYSBH once it has one, so packing it again leads to the same log file.
    const QString wysbh = record.WYSBH().isEmpty() ? GetBaseFuncs()->NewGUIDStr() : record.WYSBH();
    bool isPacked = false;
    // LogOf and GetQueryFileName run while the lambda is being made, before the packing starts.
    PaintDuring([&, log = LogOf(wysbh), queryFile = GetQueryFileName(record)] {
        isPacked = Pack(report.files, archive, log, queryFile);
    });
    if (!isPacked)
        throw Refusal(ecException, QStringLiteral("组织申报文件失败。原因：压缩业务报文时失败。"));

    // Reached only after packing has worked, so a failure leaves the sums and WYSBH as they were.
    const Ref<IKRV_DeclareInfo> copy = Copy(record);
    copy->SetSRE(report.SRE);
    copy->SetYNSE(report.YNSE);
    copy->SetYINGKJSE(report.YINGKJSE);
    copy->SetYBTSE(report.YBTSE);
    copy->SetWYSBH(wysbh);
    Keep(record, *copy);
    // The archive lies in the caller's folder, which must not be removed before it has been sent.
    return archive;
}

bool TDeclareManager::GenerateQueryFile(IKRV_DeclareInfo *record, QString &path, int)
{
    return Run("GenerateQueryFile", false, [&] {
        m_error->Clear();
        RequireOwn(record, QStringLiteral("申报对象错误！"));
        const WorkFolder folder;
        const QString report = WriteMainReport(*record, folder.Path()).files.first();
        const QString archive = folder.Path() + GetBaseFuncs()->NewGUIDStr() + QStringLiteral(".dat");
        bool isPacked = false;
        PaintDuring([&] { isPacked = GetBaseFuncs()->ZipFileList(report, archive); });
        if (!isPacked)
            throw Refusal(ecMessage, QStringLiteral("系统异常，压缩报文失败。"));
        GetBaseFuncs()->BuildDeclareFile(archive, LogOf(record->WYSBH()));
        // Unlike in Pack, a failure here ends the work, because the query file is what was asked
        // for.
        if (QString reason; EncryptToQueryFile(record, archive, reason, false) != 0)
            throw Refusal(ecMessage, reason);
        // The name comes from the tax authority.
        const QString target = GlobalDKDJSubAppInfo()->QueryDataPath() + record->SBLSH() + QStringLiteral(".dat");
        QDir().mkpath(GlobalDKDJSubAppInfo()->QueryDataPath());
        // The name is tested first, and a bad one stops the condition before anything is written
        // to the target.
        if (!GetBaseFuncs()->IsValidFileName(record->SBLSH())
            || !GetBaseFuncs()->CommonEncryptFile(archive, target, GetGlobalVars()->GetFileCryptKey(), true))
            throw Refusal(ecMessage, QStringLiteral("系统异常，加密报文失败。"));
        // Set only on success; after a refusal the caller's path is unchanged.
        path = target;
        return true;
    });
}
