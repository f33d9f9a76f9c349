#include "FileExchange.h"

#include "SharedParameters.h"
#include "frame/Error.h"
#include "frame/Log.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/INetInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/transport/IHttpClient.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QXmlStreamReader>

FileExchange::FileExchange(INetInfo &info, IErrorInfo &error)
    : m_info(info), m_error(error), m_folder(GlobalDKDJSubAppInfo()->TempPath())
{ }

int FileExchange::Refuse(int code, const QString &message)
{
    m_error.SetError(code, message);
    return -1;
}

static QString WithRequestSource(QString tag)
{
    if (!tag.isEmpty() && !tag.endsWith(QLatin1Char(';')))
        tag += QLatin1Char(';');
    const QString name = QStringLiteral("reqsource");
    if (!GetBaseFuncs()->HasValue(tag, name))
        GetBaseFuncs()->SetValue(tag, name, RequestSource());
    return tag;
}

int FileExchange::BuildRequest(Kind kind)
{
    const IHttpHead &head = *m_info.Head();
    ICustomerReqHeader &fields = *GetGlobalVars()->GetHttpClient()->CustomHeaders();
    const auto always = [&](const char *name, const QString &value) {
        fields.Append(QString::fromLatin1(name), value);
    };
    const auto filled = [&](const char *name, const QString &value) {
        if (!value.isEmpty())
            always(name, value);
    };
    const QString enciphered = kind == Kind::Feedback ? QStringLiteral("0") : head.IS_CRYPT();

    fields.Clear();
    always("HAS_BODY", head.HAS_BODY());
    always("IS_CRYPT", enciphered);
    always("SJJMFS", QStringLiteral("0004"));
    always("IS_COMPRESS", head.IS_COMPRESS());
    always("ACTION_CODE", head.ACTION_CODE());
    always("SENDER", head.SENDER());
    always("XJHZBZ", head.XJHZBZ());
    always("ZZDJXH", head.ZZDJXH());
    always("CREATE_DATE", head.CREATE_DATE());
    always("CPBM", head.CPBM());
    always("RESERVE", head.RESERVE());
    always("SBMM", head.SBMM());
    always("NEWSBMM", head.NEWSBMM());
    always("WYSBH", head.WYSBH());
    always("ZYXX", head.ZYXX());
    always("RESUME", head.RESUME());
    always("RESUME_BEGIN", head.RESUME_BEGIN());
    filled("SBPCH", head.SBPCH());
    filled("SWJGDM", head.SWJGDM());
    filled("DZBSZHH", head.DZBSZHH());
    filled("CAXLH", head.CAXLH());
    filled("ZFPCH", head.ZFPCH());
    always("TAG", WithRequestSource(head.TAG()));
    always("DJXHHZBZ", head.DJXHHZBZ());
    if (kind != Kind::Plain || !head.YBLSH().isEmpty()) {
        always("YBFK", kind == Kind::Feedback ? QStringLiteral("Y") : QStringLiteral("N"));
        always("YBLSH", head.YBLSH());
    }
    always("VERSION", head.VERSION());
    always("token", CurrentLoginToken(head.ACTION_CODE(), QStringLiteral("J177")).token);
    if (head.HAS_BODY() == u"1" && AddDataFile(enciphered == u"1") != 0)
        return -1;
    always("ZIPFILENAME", head.ZIPFILENAME());
    return 0;
}

int FileExchange::PackFiles(const QString &target)
{
    const INetFileItems &files = *m_info.Files();
    QStringList paths;
    for (int index = 0; index < files.GetCount(); ++index)
        paths << files.GetItem(index)->FilePath();
    if (m_info.Head()->IS_COMPRESS() == u"1") {
        if (GetBaseFuncs()->ZipFileList(paths.join(QLatin1Char('\n')), target))
            return 0;
        return Refuse(-1, QStringLiteral("系统异常，压缩报文失败！"));
    }
    if (paths.size() != 1)
        return Refuse(-1, QStringLiteral("系统异常，请求报文必须进行压缩！"));
    QFile::remove(target);
    if (!QFile::copy(paths.first(), target))
        return Refuse(-1, QStringLiteral("系统异常，压缩报文失败！"));
    return 0;
}

int FileExchange::AddDataFile(bool encipher)
{
    const QString name =
        QStringLiteral("%1Request_%2_%3").arg(m_folder, m_info.Head()->ACTION_CODE(), GetBaseFuncs()->NowStamp());
    QString data = name + QStringLiteral(".dat");
    if (PackFiles(data) != 0)
        return -1;
    ICustomerReqHeader &fields = *GetGlobalVars()->GetHttpClient()->CustomHeaders();
    if (encipher) {
        fields.Append(QStringLiteral("SJJMFS"), QStringLiteral("0004"));
        const QString plain = std::exchange(data, name + QStringLiteral("_Encrpt.dat"));
        if (!GetBaseFuncs()->CommonEncryptFile(plain, data, GetGlobalVars()->GetFileCryptKey(), true)) {
            LogMessage(QStringLiteral("TNetManager.BuildHttpRequest 调用BaseFuncs.CommonEncryptFile失败："));
            return Refuse(1, QStringLiteral("申报时Varn加密失败。"));
        }
    }
    fields.AppendFile(QStringLiteral("DATA"), data);
    return 0;
}

int FileExchange::ReadReply()
{
    ICustomerResHeader &fields = *GetGlobalVars()->GetHttpClient()->ReplyHeaders();
    const auto field = [&](const char *name) { return fields.Value(QString::fromLatin1(name)); };
    IHttpHead &head = *m_info.ResponseHead();
    head.SetHAS_BODY(field("HAS_BODY"));
    head.SetIS_CRYPT(field("IS_CRYPT"));
    head.SetSJJMFS(field("SJJMFS").trimmed());
    head.SetIS_COMPRESS(field("IS_COMPRESS"));
    head.SetACTION_CODE(field("ACTION_CODE"));
    head.SetSENDER(field("SENDER"));
    head.SetXJHZBZ(field("XJHZBZ"));
    head.SetZZDJXH(field("ZZDJXH"));
    head.SetCREATE_DATE(field("CREATE_DATE"));
    head.SetCPBM(field("CPBM"));
    head.SetDATA(field("DATA"));
    head.SetZIPFILENAME(field("ZIPFILENAME"));
    head.SetRESERVE(field("RESERVE"));
    head.SetSBMM(field("SBMM"));
    head.SetNEWSBMM(field("NEWSBMM"));
    head.SetWYSBH(field("WYSBH"));
    head.SetZYXX(field("ZYXX"));
    head.SetRESUME(field("RESUME"));
    head.SetRESUME_BEGIN(field("RESUME_BEGIN"));
    if (head.HAS_BODY() != u"1")
        return 0;

    // The server's ACTION_CODE stays out of file names.
    const QString name =
        QStringLiteral("%1Response_%2_%3").arg(m_folder, m_info.Head()->ACTION_CODE(), GetBaseFuncs()->NowStamp());
    QString body = name + QStringLiteral(".dat");
    fields.SaveDataFile(body);
    if (head.IS_CRYPT() == u"1") {
        const QString received = std::exchange(body, name + QStringLiteral("_Decrpt.dat"));
        if (!GetBaseFuncs()->CommonDecryptFile(received, body, GetGlobalVars()->GetFileCryptKey(), true))
            return Refuse(-1, QStringLiteral("系统异常，解密失败！"));
    }
    if (head.IS_COMPRESS() == u"1" && UnpackReply(body, m_folder + GetBaseFuncs()->NewGUIDStr()) != 0)
        return -1;
    if (m_info.Head()->ACTION_CODE() == u"6032") {
        QFile file(body);
        QCryptographicHash digest(QCryptographicHash::Md5);
        if (!file.open(QIODevice::ReadOnly) || !digest.addData(&file))
            throw Error(file.errorString());
        head.SetZYXX(QString::fromLatin1(digest.result().toHex()));
    }
    return 0;
}

int FileExchange::UnpackReply(QString body, const QString &folder)
{
    QString paths;
    if (!QDir().mkpath(folder) || !GetBaseFuncs()->UnZipAndList(body, folder, paths))
        return Refuse(-1, QStringLiteral("系统异常，解压缩失败！"));
    INetFileItems &files = *m_info.ResponseFiles();
    const QStringList lines = paths.split(QLatin1Char('\n'), Qt::SkipEmptyParts);
    for (const QString &line : lines) {
        const Ref<INetFileItem> item = files.NewItem();
        item->SetFilePath(line.trimmed());
        item->SetFileName(QFileInfo(item->FilePath()).fileName());
        files.Add(item.Get());
    }
    return 0;
}

int FileExchange::ReadOutcome()
{
    INetFileItems &files = *m_info.ResponseFiles();
    INetFileItem *item = nullptr;
    for (int index = 0; index < files.GetCount() && !item; ++index) {
        if (files.GetItem(index)->FileName() == u"SB_HEAD.xml")
            item = files.GetItem(index);
    }
    if (!item) {
        LogMessage(QStringLiteral("[局端反馈文件中没有反馈头文件！]"));
        if (m_info.Head()->ACTION_CODE() != u"6012")
            return Refuse(1, QStringLiteral("当前网络不稳定，请检查网络并稍后重试。"));
        // The declaration has arrived; its result is fetched later.
        Refuse(1, QStringLiteral("当前网络不稳定，请检查网络后，点击【获取反馈】按钮，获取申报结果。"));
        return 0;
    }

    QFile file(item->FilePath());
    QXmlStreamReader xml(file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray());
    bool failed = false;
    std::optional<QString> code;
    std::optional<QString> message;
    xml.readNextStartElement();
    while (xml.readNextStartElement()) {
        if (xml.name() != u"GGCW" || std::exchange(failed, true)) {
            xml.skipCurrentElement();
            continue;
        }
        while (xml.readNextStartElement()) {
            auto &text = xml.name() == u"GGCWDM" ? code : message;
            if (xml.name() == u"GGCWDM" || xml.name() == u"GGCWXX")
                text = xml.readElementText(QXmlStreamReader::IncludeChildElements);
            else
                xml.skipCurrentElement();
        }
    }
    if (xml.hasError())
        return Refuse(1, QStringLiteral("税务局反馈的头文件不合法，不是合法的XML文件！"));
    if (!failed)
        return 0;
    if (!code || !message)
        return Refuse(1, QStringLiteral("税务局反馈的头文件不合法， 没有错误提示信息！"));
    files.Remove(item);
    if (code->trimmed().isEmpty())
        return 0;
    Refuse(1, QStringLiteral("税务局答复：\r\n[%1]%2").arg(*code, *message));
    bool isNumber = false;
    const int result = code->trimmed().toInt(&isNumber);
    if (!isNumber)
        throw Error(QStringLiteral("'%1' is not a valid integer value").arg(*code));
    return result;
}
