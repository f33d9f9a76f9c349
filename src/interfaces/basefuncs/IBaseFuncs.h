#pragma once

#include "interfaces/frame/Interface.h"

#include <QDateTime>
#include <QStringList>
#include <QVariantList>

#include <array>

class QIODevice;
class QJsonObject;
struct IShareDataInf;

// The tool box of the whole system; reach it with GetBaseFuncs() of frame/services/BaseFuncs.h.
//
// A parameter text is a list of pairs NAME=value; in any order. A period is a month as "yyyyMM".
// Operations that turn text into a date or number without a default raise ConvertError; all others
// give the failure value named with them.
struct IBaseFuncs : virtual IInterface {
    static constexpr char Guid[] = "{D5316A9B-D4F8-4416-9E58-8C82FBBF2141}";

    // Dates as people and spreadsheets write them.
    virtual QDateTime StrToDateTimeEx(const QString &text) = 0;
    virtual QDateTime StrToDateEx(const QString &text) = 0;
    virtual QDateTime StrToDateValue(const QString &text) = 0;
    virtual QDateTime StrToDateTimeDefEx(const QString &text, const QDateTime &fallback) = 0;
    virtual QDateTime StrToDateDefEx(const QString &text, const QDateTime &fallback) = 0;
    virtual QDateTime StrToDateValueDef(const QString &text, const QDateTime &fallback) = 0;

    // Parameter texts. PosEx counts from 1 in GBK bytes and gives 0 when absent.
    virtual int PosEx(const QString &part, const QString &text, int offset) = 0;
    virtual void SetValue(QString &params, const QString &name, const QString &value) = 0;
    virtual QString GetValue(const QString &params, const QString &name) = 0;
    virtual bool HasValue(const QString &params, const QString &name) = 0;
    virtual void DeleteValue(QString &params, const QString &name) = 0;

    virtual QString NewGUIDStr() = 0; // 32 digits, without braces and hyphens
    virtual QString NewTempFileName(const QString &extension) = 0; // the extension with its point

    virtual QString FormatPeriod(const QString &period, const QString &format) = 0; // "yyyy年MM月"
    virtual QString ChinesePeriodToYYYYMM(const QString &text) = 0;
    virtual QString YYYYMMDDToDate(const QString &text) = 0; // today for a text of another length
    virtual QString DateToChinese(const QString &text) = 0;
    virtual QString DatePart(const QString &text, int kind) = 0; // 0 year, 1 month, 2 day
    // Cuts after that many GBK bytes, never inside a character.
    virtual void SplitAtByte(const QString &text, int index, QString &head, QString &tail) = 0;

    // Identity numbers and character checks.
    virtual QString IDCard15To18(const QString &number) = 0;
    virtual QString IDCard18To15(const QString &number) = 0;
    virtual QString IDCardBirthDate(const QString &number) = 0; // "yyyy-mm-dd"
    virtual int IDCardSex(const QString &number) = 0; // 1 man, 2 woman, -1 unknown
    // 0 valid, 1 only the check character is wrong, -1 invalid; the message says why.
    virtual ResultCode CheckIDCard(const QString &number, QString &message) = 0;
    virtual bool IsAlnumOrChinese(const QString &text) = 0;
    virtual bool IsEmail(const QString &text) = 0; // also true for an empty text
    virtual bool IsDigitsOnlyBrackets(const QString &text) = 0;
    virtual bool IsDigitsOnly(const QString &text) = 0;
    virtual bool IsIDCharset(const QString &text) = 0;
    virtual bool IsCodeCharset(const QString &text) = 0;

    // The machine, files and folders.
    virtual int RunAndWait(const QString &commandLine, int showMode) = 0; // the exit code, -1 when it didn't start
    virtual bool IsCapsLockOn() = 0;
    virtual bool IsNumLockOn() = 0;
    virtual bool IsScrollLockOn() = 0;
    virtual void VariantToStream(const QVariant &bytes, QIODevice *stream) = 0;
    virtual QVariant StreamToVariant(QIODevice *stream) = 0;
    virtual QString NormalizeDir(const QString &folder) = 0; // empty when the folder doesn't exist
    virtual QString GetTempDir() = 0; // ends with the path delimiter
    virtual void DeleteDirFull(const QString &folder) = 0;
    virtual qint64 GetDiskFree(QChar drive) = 0; // the first character of a root of GetDriveList
    virtual qint64 GetDiskSize(QChar drive) = 0;
    virtual QStringList GetDriveList() = 0;
    virtual bool IsValidFileName(const QString &name) = 0;
    virtual QString GetLocalIP() = 0;

    // Amounts, comparisons and texts. A comparison gives a negative number, zero or a positive one.
    virtual QString FormatAmount(bool threeDecimals, double value) = 0; // 1,234.50
    virtual int CompareNumSuffix(const QString &a, const QString &b) = 0;
    virtual int CompareTextThenNum(const QString &a, const QString &b) = 0; // item2 before item10
    virtual int CompareNumThenText(const QString &a, const QString &b) = 0; // 2b before 10a
    virtual int ComparePadLeft(const QString &a, const QString &b) = 0;
    virtual int ComparePadRight(const QString &a, const QString &b) = 0;
    virtual QString ReplaceText(const QString &text, const QString &old, const QString &replacement) = 0;
    virtual QString JoinNonEmpty(const QString &head, const QString &separator, const QString &tail) = 0;

    // Ini files in GBK, and values that belong to the user.
    virtual void IniEraseSection(const QString &file, const QString &section) = 0;
    virtual bool IniSectionExists(const QString &file, const QString &section) = 0;
    virtual void IniDeleteKey(const QString &file, const QString &section, const QString &key) = 0;
    virtual QString IniReadString(const QString &file, const QString &section, const QString &key,
                                  const QString &fallback) = 0;
    // Raises Error when the file can't be written.
    virtual bool IniWriteString(const QString &file, const QString &section, const QString &key,
                                const QString &value) = 0;
    virtual QString RegReadString(const QString &keyRoot, const QString &subKey, const QString &name,
                                  const QString &fallback) = 0;
    virtual void RegWriteString(const QString &keyRoot, const QString &subKey, const QString &name,
                                const QString &value) = 0;
    virtual void DeleteDirTree(const QString &folder, bool recursive) = 0; // the folder itself stays
    virtual bool CopyDir(const QString &source, const QString &target) = 0;
    virtual void GetDirFiles(const QString &folder, QStringList &files, const QString &mask) = 0; // appends full paths

    // Periods. A text that is no period gives an invalid date from the first two.
    virtual QDate PeriodFirstDay(const QString &period) = 0;
    virtual QDate PeriodLastDay(const QString &period) = 0;
    virtual QString PrevPeriod(const QString &period) = 0;
    virtual QString NextPeriod(const QString &period) = 0;
    virtual QString DecIntStr(const QString &text) = 0;
    virtual QString IncIntStr(const QString &text) = 0;
    virtual QDateTime StartOfPeriod(const QString &period) = 0;
    virtual QDateTime EndOfPeriod(const QString &period) = 0; // 23:59:59.999 of the last day
    virtual int YearOfDate(const QDate &date) = 0;
    virtual QString PeriodOfDate(const QDate &date) = 0;

    // For a LIKE pattern: ... LIKE '%<escaped>%' ESCAPE '\'. For "=" use FormatSQL.
    virtual QString EscapeLike(const QString &text) = 0;
    virtual double RoundTo(int digits, double value) = 0; // halves away from zero
    virtual QString AmountToChinese(double value) = 0; // 壹拾元零伍角整
    virtual QString FormatFloatKind(int kind, double value) = 0; // kind 2: "0.00"
    virtual QString BoolToStr01(bool value) = 0;
    virtual bool StrIsOne(const QString &text) = 0;
    virtual int BoolToInt(bool value) = 0;
    virtual QString XmlEscape(const QString &text) = 0;
    virtual QString XmlUnescape(const QString &text) = 0;
    virtual QString TodayYYYYMMDD() = 0;
    virtual QString NowStamp() = 0; // 17 digits, milliseconds last
    virtual QString NowStamp2() = 0;

    // Ciphers. The file ciphers may write over their source when it is to be deleted.
    virtual QString EncryptString(const QString &text) = 0;
    virtual QString DecryptString(const QString &text) = 0; // empty when the text can't be read
    virtual ResultCode EncryptFileEx(const QString &source, const QString &target,
                                     const QString &key) = 0; // 0 on success
    virtual ResultCode DecryptFileEx(const QString &source, const QString &target,
                                     const QString &key) = 0; // 0 on success
    virtual bool CommonEncryptFile(const QString &source, const QString &target, const QString &key,
                                   bool deleteSource) = 0;
    virtual bool CommonDecryptFile(const QString &source, const QString &target, const QString &key,
                                   bool deleteSource) = 0;

    // Archives. A file list is a text with one path a line.
    virtual bool ZipFileList(const QString &fileList, const QString &zipName) = 0;
    virtual bool ZipFileList2(const QString &fileList, const QString &zipName) = 0;
    virtual bool UnZipAndList(const QString &zipName, const QString &folder, QString &fileList) = 0;
    virtual bool UnZipFile(const QString &zipName, const QString &folder, bool recreateFolders) = 0;
    virtual bool ZipFileListPwd(const QString &fileList, const QString &zipName, const QString &password) = 0;
    virtual bool UnZipFilePwd(const QString &zipName, const QString &folder, bool recreateFolders,
                              const QString &password) = 0;
    virtual QString TrimAll(const QString &text) = 0;
    virtual Ref<IInterface> NewMemDataSet() = 0;

    virtual std::array<int, 3> MakeIntTriple(int a, int b, int c) = 0;
    virtual bool GetClipboardText(QString &text) = 0; // false leaves the text as it was
    virtual QString PadZero(QString &text, int length, bool right) = 0; // changes the argument too
    virtual bool IsFileLocked(const QString &file) = 0;
    // Asks the user before an existing file is overwritten.
    virtual bool CanWriteExportFile(const QString &file) = 0;
    virtual int CountChar(const QString &text, QChar character) = 0;
    virtual QString GetDelimitedItem(const QString &text, int index, QChar delimiter) = 0;
    virtual int StrToIntSafe(const QString &text) = 0; // 0 when it is no integer
    virtual bool MatchLike(const QString &text, const QString &pattern) = 0; // "%part%"
    virtual bool MatchesMask(const QString &text, const QString &mask) = 0; // * ? [a-z] [^a-z]
    virtual QString QuoteStr(const QString &text) = 0;

    // JSON members: kind 0 {"a":"b"}  1 {"a":"b",  2 "a":"b",  3 "a":"b"}
    virtual QString MakeJsonItem(const QString &name, const QString &value, int kind) = 0; // as given
    virtual QString MakeJsonPair(const QString &name, const QString &value, int kind) = 0; // quoted and escaped
    virtual void InsertDateDashes(QString &text) = 0;
    virtual QString AddPleaseSelect(const QString &listText) = 0;
    virtual QString TokenizeFormula(const QString &formula) = 0;
    virtual QString MD5Str(const QString &text) = 0;
    virtual bool IsAlphaNumW(const QString &text) = 0;
    virtual QString GetShellFolder(const QString &name) = 0; // "Desktop", "Personal"; ends with the path delimiter
    virtual bool KillAllProcessByFileName(const QString &file) = 0;
    virtual bool FindProcessByFileName(const QString &file, int &processId) = 0;
    virtual bool RegisterComServer(const QString &file) = 0;
    virtual bool IsAlphaNum(const QString &text) = 0;
    virtual QString URLEncode(const QString &text) = 0;
    virtual QString URLDecode(const QString &text) = 0; // raises ConvertError
    virtual bool MakeUniqueFileName(QString &file) = 0; // name(1).xls, name(2).xls, ...
    virtual QString GetMACAddress() = 0; // one adapter a line
    virtual QString GetJsonStr(const QJsonObject &object, const QString &name) = 0; // empty for null
    virtual QString ToNumericEntities(const QString &text) = 0;
    virtual bool IsFileLockedW(const QString &file) = 0;
    virtual QByteArray GetGZCompressStr(const QByteArray &bytes) = 0;
    virtual bool DecompressGZString(const QByteArray &packed, QByteArray &bytes) = 0;
    virtual QString MakeCheckCode(const QString &data) = 0;
    virtual bool AlwaysTrue(const QString &data, const QString &code) = 0;
    virtual bool IsDigitsOnlyA(const QString &text) = 0;

    // One lock for the whole process, re-entrant; the main thread keeps its windows alive while it waits.
    virtual void Lock() = 0;
    virtual void Unlock() = 0;

    virtual QString EncryptStrDES(const QString &text) = 0;
    virtual QString DecryptStrDES(const QString &text) = 0; // empty when the text can't be read
    virtual QByteArray WideToUTF8(const QString &text) = 0;
    virtual QString EscapeLikeW(const QString &text) = 0;
    // FormatSQL("SELECT * FROM NSR WHERE XM=%q", {name}, "%q"): %q is a quoted text, %s and %d go in plain.
    virtual QString FormatSQL(const QString &format, const QVariantList &arguments, const QString &placeholder) = 0;
    // A notice in the corner of the main window. Its link sends the parameter to the target view.
    virtual void ShowCornerPopup(int targetView, int parameter, const QString &title, const QString &content,
                                 int seconds) = 0;
    virtual IShareDataInf *GetShareData() = 0;
    virtual IShareDataInf *GetNavShareData() = 0;

    // With an empty key text these use the installation's own.
    virtual bool AESEncryptFile(const QString &source, const QString &target, const QString &keyText,
                                bool deleteSource) = 0;
    virtual bool AESDecryptFile(const QString &source, const QString &target, const QString &keyText,
                                bool deleteSource) = 0;
    // Enciphers a declaration file as the configuration says; with AES the target's extension becomes ".dat".
    virtual bool BuildDeclareFile(const QString &source, const QString &target) = 0;
    virtual QString EscapeLikeW2(const QString &text) = 0; // EscapeLike without trimming
    virtual ResultCode DeleteDirFullEx(const QString &folder) = 0; // 0 on success, else the system's error code
    virtual bool IsLettersAndDigits(const QString &text) = 0; // at least one of each
    virtual void NotifyPlatform(int a, int b) = 0;
    virtual bool IsMobileNo(const QString &text) = 0;
    virtual int CountChinese(const QString &text) = 0;
};
