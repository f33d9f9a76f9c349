#include "MemTable.h"
#include "MultiLock.h"
#include "ShareData.h"

#include "core/Amounts.h"
#include "core/Archive.h"
#include "core/CipherFiles.h"
#include "core/Digests.h"
#include "core/Files.h"
#include "core/Identity.h"
#include "core/IniFile.h"
#include "core/Json.h"
#include "core/Params.h"
#include "core/Periods.h"
#include "core/Registry.h"
#include "core/StringCiphers.h"
#include "core/Texts.h"
#include "dialogs/CornerPopup.h"

#include "frame/BusinessObject.h"
#include "frame/Dates.h"
#include "frame/FormatSQL.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/Rounding.h"
#include "frame/TextOrder.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/UIService.h"
#include "interfaces/basefuncs/IBaseFuncs.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/host/IPlatformManager.h"
#include "platform/system/InstallationSettings.h"
#include "platform/system/Machine.h"

#include <QBuffer>
#include <QClipboard>
#include <QDir>
#include <QFileDevice>
#include <QGuiApplication>
#include <QMimeData>

namespace {

TMultiLock lock; // one for the process, whatever happens to the service

QString StringCipherKey()
{
    return InstallationSetting(QStringLiteral("Keys/StringCipher"));
}

QString QueryFileKey()
{
    return InstallationSetting(QStringLiteral("Keys/QueryFiles"));
}

} // namespace

// The core behind the interface of all modules. What takes more than one step stands below the class.
class TBaseFuncs final : public TBusinessObject, public IBaseFuncs {
public:
    // clang-format off
    QDateTime StrToDateTimeEx(const QString &text) override { return ::StrToDateTimeEx(text); }
    QDateTime StrToDateEx(const QString &text) override { return ::StrToDateTimeEx(text); }
    QDateTime StrToDateValue(const QString &text) override { return ::StrToDateTimeEx(text); }
    QDateTime StrToDateTimeDefEx(const QString &text, const QDateTime &fallback) override { return ::StrToDateTimeDefEx(text, fallback); }
    QDateTime StrToDateDefEx(const QString &text, const QDateTime &fallback) override { return ::StrToDateTimeDefEx(text, fallback); }
    QDateTime StrToDateValueDef(const QString &text, const QDateTime &fallback) override { return ::StrToDateTimeDefEx(text, fallback); }

    int PosEx(const QString &part, const QString &text, int offset) override { return Base::PosEx(part, text, offset); }
    void SetValue(QString &params, const QString &name, const QString &value) override { Base::SetValue(params, name, value); }
    QString GetValue(const QString &params, const QString &name) override { return Base::GetValue(params, name); }
    bool HasValue(const QString &params, const QString &name) override { return Base::HasValue(params, name); }
    void DeleteValue(QString &params, const QString &name) override { Base::DeleteValue(params, name); }

    QString NewGUIDStr() override { return Base::NewGUIDStr(); }
    QString NewTempFileName(const QString &extension) override { return Base::NewTempFileName(extension); }

    QString FormatPeriod(const QString &period, const QString &format) override { return Base::FormatPeriod(period, format); }
    QString ChinesePeriodToYYYYMM(const QString &text) override { return Base::ChinesePeriodToYYYYMM(text); }
    QString YYYYMMDDToDate(const QString &text) override { return Base::YYYYMMDDToDate(text); }
    QString DateToChinese(const QString &text) override { return Base::DateToChinese(text); }
    QString DatePart(const QString &text, int kind) override { return Base::DatePart(text, kind); }
    void SplitAtByte(const QString &text, int index, QString &head, QString &tail) override { Base::SplitAtByte(text, index, head, tail); }

    QString IDCard15To18(const QString &number) override { return Base::IDCard15To18(number); }
    QString IDCard18To15(const QString &number) override { return Base::IDCard18To15(number); }
    QString IDCardBirthDate(const QString &number) override { return Base::IDCardBirthDate(number); }
    int IDCardSex(const QString &number) override { return Base::IDCardSex(number); }
    ResultCode CheckIDCard(const QString &number, QString &message) override { return Base::CheckIDCard(number, message); }
    bool IsAlnumOrChinese(const QString &text) override { return Base::IsAlnumOrChinese(text); }
    bool IsEmail(const QString &text) override { return Base::IsEmail(text); }
    bool IsDigitsOnlyBrackets(const QString &text) override { return Base::IsDigitsOnly(text); }
    bool IsDigitsOnly(const QString &text) override { return Base::IsDigitsOnly(text); }
    bool IsIDCharset(const QString &text) override { return Base::IsIDCharset(text); }
    bool IsCodeCharset(const QString &text) override { return Base::IsCodeCharset(text); }

    int RunAndWait(const QString &commandLine, int) override { return Base::RunAndWait(commandLine); }
    bool IsCapsLockOn() override { return Machine::IsLockOn(Machine::Lock::Caps); }
    bool IsNumLockOn() override { return Machine::IsLockOn(Machine::Lock::Num); }
    bool IsScrollLockOn() override { return Machine::IsLockOn(Machine::Lock::Scroll); }
    void VariantToStream(const QVariant &bytes, QIODevice *stream) override;
    QVariant StreamToVariant(QIODevice *stream) override;
    QString NormalizeDir(const QString &folder) override { return Base::NormalizeDir(folder); }
    QString GetTempDir() override { return Base::GetTempDir(); }
    void DeleteDirFull(const QString &folder) override { DeleteDir("DeleteDirFull", {}, folder); }
    qint64 GetDiskFree(QChar drive) override { return Base::GetDiskFree(drive); }
    qint64 GetDiskSize(QChar drive) override { return Base::GetDiskSize(drive); }
    QStringList GetDriveList() override { return Base::GetDriveList(); }
    bool IsValidFileName(const QString &name) override { return Base::IsValidFileName(name); }
    QString GetLocalIP() override { return Base::GetLocalIP(); }

    QString FormatAmount(bool threeDecimals, double value) override { return Base::FormatAmount(threeDecimals, value); }
    int CompareNumSuffix(const QString &a, const QString &b) override { return Base::CompareNumSuffix(a, b); }
    int CompareTextThenNum(const QString &a, const QString &b) override;
    int CompareNumThenText(const QString &a, const QString &b) override { return Base::CompareNumThenText(a, b); }
    int ComparePadLeft(const QString &a, const QString &b) override { return Base::ComparePadded(a, b, false); }
    int ComparePadRight(const QString &a, const QString &b) override { return Base::ComparePadded(a, b, true); }
    QString ReplaceText(const QString &text, const QString &old, const QString &replacement) override { return Base::ReplaceText(text, old, replacement); }
    QString JoinNonEmpty(const QString &head, const QString &separator, const QString &tail) override { return Base::JoinNonEmpty(head, separator, tail); }

    void IniEraseSection(const QString &file, const QString &section) override { Base::IniEraseSection(file, section); }
    bool IniSectionExists(const QString &file, const QString &section) override { return Base::IniSectionExists(file, section); }
    void IniDeleteKey(const QString &file, const QString &section, const QString &key) override { Base::IniDeleteKey(file, section, key); }
    QString IniReadString(const QString &file, const QString &section, const QString &key, const QString &fallback) override { return Base::IniReadString(file, section, key, fallback); }
    bool IniWriteString(const QString &file, const QString &section, const QString &key, const QString &value) override { Base::IniWriteString(file, section, key, value); return true; }
    QString RegReadString(const QString &keyRoot, const QString &subKey, const QString &name, const QString &fallback) override { return Base::RegReadString(keyRoot, subKey, name, fallback); }
    void RegWriteString(const QString &keyRoot, const QString &subKey, const QString &name, const QString &value) override { Base::RegWriteString(keyRoot, subKey, name, value); }
    void DeleteDirTree(const QString &folder, bool recursive) override { Base::DeleteDirTree(folder, recursive); }
    bool CopyDir(const QString &source, const QString &target) override { return Base::CopyDir(source, target); }
    void GetDirFiles(const QString &folder, QStringList &files, const QString &mask) override { Base::GetDirFiles(folder, files, mask); }

    QDate PeriodFirstDay(const QString &period) override { return Base::PeriodFirstDay(period); }
    QDate PeriodLastDay(const QString &period) override { return Base::PeriodLastDay(period); }
    QString PrevPeriod(const QString &period) override { return Base::PrevPeriod(period); }
    QString NextPeriod(const QString &period) override { return Base::NextPeriod(period); }
    QString DecIntStr(const QString &text) override { return Base::DecIntStr(text); }
    QString IncIntStr(const QString &text) override { return Base::IncIntStr(text); }
    QDateTime StartOfPeriod(const QString &period) override { return Base::StartOfPeriod(period); }
    QDateTime EndOfPeriod(const QString &period) override { return Base::EndOfPeriod(period); }
    int YearOfDate(const QDate &date) override { return date.year(); }
    QString PeriodOfDate(const QDate &date) override { return Base::PeriodOfDate(date); }

    QString EscapeLike(const QString &text) override { return Base::EscapeLikeW2(text.trimmed()); }
    double RoundTo(int digits, double value) override { return ::RoundTo(digits, value); }
    QString AmountToChinese(double value) override { return Base::AmountToChinese(value); }
    QString FormatFloatKind(int kind, double value) override { return Base::FormatFloatKind(kind, value); }
    QString BoolToStr01(bool value) override { return QString(value ? u'1' : u'0'); }
    bool StrIsOne(const QString &text) override { return text == u"1"; }
    int BoolToInt(bool value) override { return value; }
    QString XmlEscape(const QString &text) override { return Base::XmlEscape(text); }
    QString XmlUnescape(const QString &text) override { return Base::XmlUnescape(text); }
    QString TodayYYYYMMDD() override { return Base::TodayYYYYMMDD(); }
    QString NowStamp() override { return Base::NowStamp(); }
    QString NowStamp2() override { return Base::NowStamp(); }

    QString EncryptString(const QString &text) override { return Base::EncryptString(text); }
    QString DecryptString(const QString &text) override { return Base::DecryptString(text); }
    ResultCode EncryptFileEx(const QString &source, const QString &target, const QString &key) override { return Base::EncryptFileEx(source, target, key); }
    ResultCode DecryptFileEx(const QString &source, const QString &target, const QString &key) override { return Base::DecryptFileEx(source, target, key); }
    bool CommonEncryptFile(const QString &source, const QString &target, const QString &key, bool deleteSource) override { return Base::CommonEncryptFile(source, target, key, deleteSource); }
    bool CommonDecryptFile(const QString &source, const QString &target, const QString &key, bool deleteSource) override { return Base::CommonDecryptFile(source, target, key, deleteSource); }

    bool ZipFileList(const QString &fileList, const QString &zipName) override { return ZipFileListPwd(fileList, zipName, {}); }
    bool ZipFileList2(const QString &fileList, const QString &zipName) override { return ZipFileListPwd(fileList, zipName, {}); }
    bool UnZipAndList(const QString &zipName, const QString &folder, QString &fileList) override;
    bool UnZipFile(const QString &zipName, const QString &folder, bool recreateFolders) override { return UnZipFilePwd(zipName, folder, recreateFolders, {}); }
    bool ZipFileListPwd(const QString &fileList, const QString &zipName, const QString &password) override;
    bool UnZipFilePwd(const QString &zipName, const QString &folder, bool recreateFolders, const QString &password) override;
    QString TrimAll(const QString &text) override { return Base::TrimAll(text); }
    Ref<IInterface> NewMemDataSet() override { return NewMemTable(); }

    std::array<int, 3> MakeIntTriple(int a, int b, int c) override { return {a, b, c}; }
    bool GetClipboardText(QString &text) override;
    QString PadZero(QString &text, int length, bool right) override { return Base::PadZero(text, length, right); }
    bool IsFileLocked(const QString &file) override { return QFileInfo::exists(file) && Machine::IsFileInUse(file); }
    bool CanWriteExportFile(const QString &file) override;
    int CountChar(const QString &text, QChar character) override { return static_cast<int>(text.count(character)); }
    QString GetDelimitedItem(const QString &text, int index, QChar delimiter) override { return Base::GetDelimitedItem(text, index, delimiter); }
    int StrToIntSafe(const QString &text) override { return text.toInt(); }
    bool MatchLike(const QString &text, const QString &pattern) override { return Base::MatchLike(text, pattern); }
    bool MatchesMask(const QString &text, const QString &mask) override { return Base::MatchesMask(text, mask); }
    QString QuoteStr(const QString &text) override { return u'"' + text + u'"'; }

    QString MakeJsonItem(const QString &name, const QString &value, int kind) override { return Base::MakeJsonItem(name, value, kind); }
    QString MakeJsonPair(const QString &name, const QString &value, int kind) override { return Base::MakeJsonPair(name, value, kind); }
    void InsertDateDashes(QString &text) override { Base::InsertDateDashes(text); }
    QString AddPleaseSelect(const QString &listText) override { return Base::AddPleaseSelect(listText); }
    QString TokenizeFormula(const QString &formula) override { return Base::TokenizeFormula(formula); }
    QString MD5Str(const QString &text) override { return Base::MD5Str(text); }
    bool IsAlphaNumW(const QString &text) override { return Base::IsAlphaNum(text); }
    QString GetShellFolder(const QString &name) override { return Base::GetShellFolder(name); }
    bool KillAllProcessByFileName(const QString &file) override;
    bool FindProcessByFileName(const QString &file, int &processId) override;
    bool RegisterComServer(const QString &file) override { return Base::RegisterComServer(file); }
    bool IsAlphaNum(const QString &text) override { return Base::IsAlphaNum(text); }
    QString URLEncode(const QString &text) override { return Base::URLEncode(text); }
    QString URLDecode(const QString &text) override { return Base::URLDecode(text); }
    bool MakeUniqueFileName(QString &file) override { return Base::MakeUniqueFileName(file); }
    QString GetMACAddress() override { return Base::GetMACAddress(); }
    QString GetJsonStr(const QJsonObject &object, const QString &name) override { return Base::GetJsonStr(object, name); }
    QString ToNumericEntities(const QString &text) override { return Base::ToNumericEntities(text); }
    bool IsFileLockedW(const QString &file) override { return IsFileLocked(file); }
    QByteArray GetGZCompressStr(const QByteArray &bytes) override;
    bool DecompressGZString(const QByteArray &packed, QByteArray &bytes) override;
    QString MakeCheckCode(const QString &data) override { return Base::MakeCheckCode(data); }
    bool AlwaysTrue(const QString &, const QString &) override { return true; }
    bool IsDigitsOnlyA(const QString &text) override { return Base::IsDigitsOnly(text); }

    void Lock() override { lock.Lock(); }
    void Unlock() override { lock.Unlock(); }

    QString EncryptStrDES(const QString &text) override;
    QString DecryptStrDES(const QString &text) override;
    QByteArray WideToUTF8(const QString &text) override { return text.toUtf8(); }
    QString EscapeLikeW(const QString &text) override { return EscapeLike(text); }
    QString FormatSQL(const QString &format, const QVariantList &arguments, const QString &placeholder) override { return ::FormatSQL(format, arguments, placeholder); }
    void ShowCornerPopup(int targetView, int parameter, const QString &title, const QString &content, int seconds) override;
    IShareDataInf *GetShareData() override;
    IShareDataInf *GetNavShareData() override;

    bool AESEncryptFile(const QString &source, const QString &target, const QString &keyText, bool deleteSource) override;
    bool AESDecryptFile(const QString &source, const QString &target, const QString &keyText, bool deleteSource) override;
    bool BuildDeclareFile(const QString &source, const QString &target) override;
    QString EscapeLikeW2(const QString &text) override { return Base::EscapeLikeW2(text); }
    ResultCode DeleteDirFullEx(const QString &folder) override { return DeleteDir("DeleteDirFullEx", QStringLiteral("DeleteDirFullEx "), folder); }
    bool IsLettersAndDigits(const QString &text) override { return Base::IsLettersAndDigits(text); }
    void NotifyPlatform(int a, int b) override;
    bool IsMobileNo(const QString &text) override { return Base::IsMobileNo(text); }
    int CountChinese(const QString &text) override { return Base::CountChinese(text); }
    // clang-format on

private:
    int DeleteDir(const char *operation, const QString &prefix, const QString &folder);

    Ref<IShareDataInf> m_shareData;
    Ref<IShareDataInf> m_navShareData;
};

void TBaseFuncs::VariantToStream(const QVariant &bytes, QIODevice *stream)
{
    if (auto *memory = qobject_cast<QBuffer *>(stream))
        memory->buffer().clear();
    else if (auto *file = qobject_cast<QFileDevice *>(stream))
        file->resize(0);
    stream->seek(0);
    stream->write(bytes.toByteArray());
    stream->seek(0);
}

QVariant TBaseFuncs::StreamToVariant(QIODevice *stream)
{
    stream->seek(0);
    return stream->readAll();
}

int TBaseFuncs::DeleteDir(const char *operation, const QString &prefix, const QString &folder)
{
    const LogScope scope(QStringLiteral("TBaseFuncs.") + QLatin1String(operation));
    QString reason;
    const int code = Base::DeleteDir(folder, reason);
    if (code != 0)
        LogMessage(
            prefix
            + QStringLiteral("删除文件夹[%1]失败，原因：[%2]，代码：[%3]").arg(folder, reason, QString::number(code)));
    return code;
}

int TBaseFuncs::CompareTextThenNum(const QString &a, const QString &b)
{
    const std::weak_ordering order = TextThenNumber(a) <=> TextThenNumber(b);
    return order < 0 ? -1 : order > 0;
}

bool TBaseFuncs::ZipFileListPwd(const QString &fileList, const QString &zipName, const QString &password)
{
    return Guarded("TBaseFuncs.ZipFileListPwd", nullptr, false, [&] {
        Base::Zip(fileList, zipName, password);
        return true;
    });
}

bool TBaseFuncs::UnZipFilePwd(const QString &zipName, const QString &folder, bool recreateFolders,
                              const QString &password)
{
    return Guarded("TBaseFuncs.UnZipFilePwd", nullptr, false, [&] {
        Base::UnZip(zipName, folder, recreateFolders, password);
        return true;
    });
}

bool TBaseFuncs::UnZipAndList(const QString &zipName, const QString &folder, QString &fileList)
{
    fileList.clear();
    if (!UnZipFile(zipName, folder, false))
        return false;
    for (const QFileInfo &file : QDir(folder).entryInfoList(QDir::Files | QDir::Hidden))
        fileList += QDir::toNativeSeparators(file.absoluteFilePath()) + QStringLiteral("\r\n");
    return true;
}

bool TBaseFuncs::GetClipboardText(QString &text)
{
    const QMimeData *content = QGuiApplication::clipboard()->mimeData();
    if (!content || !content->hasText())
        return false;
    text = content->text();
    return true;
}

bool TBaseFuncs::CanWriteExportFile(const QString &file)
{
    if (!QFileInfo::exists(file))
        return true;
    if (!GetUIService()->Confirm(QStringLiteral("指定目录下相同名称的文件已经存在，您是否要覆盖？")))
        return false;
    if (!Base::IsReadOnly(file))
        return true;
    GetUIService()->ShowInfo(QStringLiteral("导出指定的文件是只读文件，请检查！"));
    return false;
}

bool TBaseFuncs::FindProcessByFileName(const QString &file, int &processId)
{
    processId = Machine::FindProcess(file);
    return processId != 0;
}

bool TBaseFuncs::KillAllProcessByFileName(const QString &file)
{
    return Guarded("TBaseFuncs.KillAllProcessByFileName", nullptr, false, [&] {
        DebugLog(QStringLiteral("准备杀掉进程[%1]").arg(file));
        while (const int process = Machine::FindProcess(file)) {
            if (const int code = Machine::EndProcess(process, 5000)) {
                LogMessage(QStringLiteral("KillAllProcessbyFile [%1] GetLastErr %2 ").arg(file, QString::number(code)));
                return false;
            }
        }
        return true;
    });
}

QByteArray TBaseFuncs::GetGZCompressStr(const QByteArray &bytes)
{
    return Guarded("TBaseFuncs.GetGZCompressStr", nullptr, QByteArray(), [&] { return Base::GetGZCompressStr(bytes); });
}

bool TBaseFuncs::DecompressGZString(const QByteArray &packed, QByteArray &bytes)
{
    return Guarded("TBaseFuncs.DecompressGZString", nullptr, false, [&] {
        const QByteArray input = packed; // may be the same object as the result
        bytes.clear();
        bytes = Base::DecompressGZString(input);
        return true;
    });
}

QString TBaseFuncs::EncryptStrDES(const QString &text)
{
    return Guarded("TBaseFuncs.EncryptStrDES", nullptr, QString(),
                   [&] { return Base::EncryptStrDES(text, StringCipherKey()); });
}

QString TBaseFuncs::DecryptStrDES(const QString &text)
{
    return Guarded("TBaseFuncs.DecryptStrDES", nullptr, QString(),
                   [&] { return Base::DecryptStrDES(text, StringCipherKey()); });
}

void TBaseFuncs::ShowCornerPopup(int targetView, int parameter, const QString &title, const QString &content,
                                 int seconds)
{
    Guarded("TBaseFuncs.ShowCornerPopup", nullptr, false, [&] {
        TfrmCornerPopup *popup = TfrmCornerPopup::Current();
        if (popup)
            popup->AddItem(targetView, parameter, title, content, seconds);
        return popup != nullptr;
    });
}

IShareDataInf *TBaseFuncs::GetShareData()
{
    if (!m_shareData)
        m_shareData = NewShareData(QStringLiteral("KRVOpt_Share_Data"));
    return m_shareData.Get();
}

IShareDataInf *TBaseFuncs::GetNavShareData()
{
    if (!m_navShareData) {
        m_navShareData = NewShareData(QStringLiteral("KRVOpt_Nav_Data"));
        m_navShareData->SetCheckTestDebug(false);
    }
    return m_navShareData.Get();
}

bool TBaseFuncs::AESEncryptFile(const QString &source, const QString &target, const QString &keyText, bool deleteSource)
{
    return Guarded("TBaseFuncs.AESEncryptFile", nullptr, false, [&] {
        return Base::AESEncryptFile(source, target, keyText.isEmpty() ? QueryFileKey() : keyText, deleteSource);
    });
}

bool TBaseFuncs::AESDecryptFile(const QString &source, const QString &target, const QString &keyText, bool deleteSource)
{
    return Guarded("TBaseFuncs.AESDecryptFile", nullptr, false, [&] {
        return Base::AESDecryptFile(source, target, keyText.isEmpty() ? QueryFileKey() : keyText, deleteSource);
    });
}

bool TBaseFuncs::BuildDeclareFile(const QString &source, const QString &target)
{
    return Guarded("TBaseFuncs.BuildDeclareFile", nullptr, false, [&] {
        constexpr int aes = 1;
        const QFileInfo file(target);
        const bool written = GlobalSysConfig()->GetCommEncryptType() == aes
            ? AESEncryptFile(source, file.path() + u'/' + file.completeBaseName() + QStringLiteral(".dat"), {}, false)
            : CommonEncryptFile(source, target, GetGlobalVars()->GetFileCryptKey(), false);
        if (!written)
            DebugLog(QStringLiteral("组织申报文件失败，原因：Varn加密失败。"));
        return written;
    });
}

void TBaseFuncs::NotifyPlatform(int a, int b)
{
    Guarded("TBaseFuncs.NotifyPlatform", nullptr, 0, [&] {
        GlobalPlatformManager()->Notify(a, b);
        return 0;
    });
}

// For a caller that has the library but no root service.
extern "C" TELQUIN_API void NewBaseFuncs(Ref<IBaseFuncs> &functions)
{
    functions = MakeRef<TBaseFuncs>();
}

static const ServiceRegistration<IBaseFuncs, TBaseFuncs> registration;
