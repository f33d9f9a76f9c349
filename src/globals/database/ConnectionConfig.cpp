#include "ConnectionConfig.h"

#include "frame/Error.h"
#include "frame/Log.h"
#include "frame/SaveFile.h"
#include "platform/system/InstallationSettings.h"

#include <QFileInfo>
#include <QUuid>
#include <QtEndian>

#include <openssl/evp.h>

namespace {

const QString KeyBuffer = QStringLiteral("dataBuffer.dat");

// AES-128 by blocks, behind a count of the plain bytes, as hexadecimal text.
QByteArray Encipher(const QByteArray &plain, const QByteArray &key)
{
    constexpr int BlockSize = 16;
    QByteArray blocks = plain;
    blocks.append((BlockSize - plain.size() % BlockSize) % BlockSize, '\0');
    const QByteArray paddedKey = key.leftJustified(BlockSize, '\0', true);

    QByteArray output(sizeof(quint64) + blocks.size(), '\0');
    qToLittleEndian<quint64>(plain.size(), output.data());
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  EVP_CIPHER_CTX_free);
    int written = 0;
    if (!context
        || !EVP_EncryptInit_ex(context.get(), EVP_aes_128_ecb(), nullptr,
                               reinterpret_cast<const uchar *>(paddedKey.constData()), nullptr)
        || !EVP_CIPHER_CTX_set_padding(context.get(), 0)
        || !EVP_EncryptUpdate(context.get(), reinterpret_cast<uchar *>(output.data()) + sizeof(quint64), &written,
                              reinterpret_cast<const uchar *>(blocks.constData()), static_cast<int>(blocks.size()))
        || written != blocks.size())
        throw Error(QStringLiteral("加密数据库密钥失败！"));
    return output.toHex().toUpper();
}

} // namespace

QString BuildDBConfigXml(const QString &dataFolder, const QString &password)
{
    // The details are for another engine; readers of the old form expect them.
    return QStringLiteral("<?xml version=\"1.0\" encoding=\"GBK\"?><DBCONFIG>"
                          "  <DATABASES>"
                          "    <DATABASE>"
                          "      <DISPLAY>代扣代缴数据库</DISPLAY>"
                          "      <NAME>LOMVEXMainCon</NAME>"
                          "      <ENABLE>True</ENABLE>"
                          "      <DBTYPE>SQLITE3</DBTYPE>"
                          "      <CONTYPE>SQLITE</CONTYPE>"
                          "      <LOCALDB>%1</LOCALDB>"
                          "      <CONSTR>Provider=wxsqlite3.dll;Data Source=%LOCALDB%;Username=;Password=%2;</CONSTR>"
                          "      <COMMENT>代扣代缴数据库</COMMENT>"
                          "      <!-- 类型：MSACCESS-->"
                          "      <DETAILS>"
                          "        <PROVIDER>Microsoft.Jet.OLEDB.4.0</PROVIDER>"
                          "        <DATASOURCE>%1</DATASOURCE>"
                          "        <PERSIST_SECURITY_INFO>True</PERSIST_SECURITY_INFO>"
                          "        <USERID>admin</USERID>"
                          "        <JET_OLEDB_PASSWORD>%2</JET_OLEDB_PASSWORD>"
                          "        <MODE>share deny none</MODE>"
                          "        <PASSWORD></PASSWORD>"
                          "      </DETAILS>"
                          "    </DATABASE>"
                          "  </DATABASES>"
                          "  <DATABACKUP_PATH></DATABACKUP_PATH>"
                          "  <DATABACKUP_LOG></DATABACKUP_LOG>"
                          "</DBCONFIG>")
        .arg((dataFolder + QStringLiteral("LOMVEXData.db")).toHtmlEscaped(), password.toHtmlEscaped());
}

bool WriteDBKeyBuffer(const QString &keyMaterial, const QString &databaseFile, bool force)
{
    const QString path = QFileInfo(databaseFile).path() + QLatin1Char('/') + KeyBuffer;
    if (QFile::exists(path)) {
        if (!force)
            return false;
        RenameOrDeleteFile(path);
    }
    const QByteArray keyA = InstallationSetting(QStringLiteral("Database/KeyA")).toUtf8();
    const QByteArray keyB = InstallationSetting(QStringLiteral("Database/KeyB")).toUtf8();
    const QByteArray first = Encipher(keyB, keyA);
    QByteArray length(sizeof(quint32), '\0');
    qToLittleEndian<quint32>(first.size(), length.data());

    SaveFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(length + first + Encipher(keyMaterial.toUtf8(), keyB)) < 0
        || !file.commit())
        throw Error(QStringLiteral("无法写入文件[%1]：%2").arg(path, WriteFault(file)));
    return true;
}

void ChgDBKeyBuffer(const QString &dataFolder, bool force)
{
    try {
        WriteDBKeyBuffer(InstallationSetting(QStringLiteral("Database/KeyMaterial")),
                         dataFolder + QStringLiteral("LOMVEXData.db"), force);
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("[ChgPwd异常]") + QString::fromUtf8(exception.what()));
    }
}

void RemoveDBKeyBuffer(const QString &dataFolder)
{
    RenameOrDeleteFile(dataFolder + KeyBuffer);
}

void RenameOrDeleteFile(const QString &path)
{
    QFile::remove(path);
    if (QFile::exists(path))
        QFile::rename(path, QFileInfo(path).path() + QLatin1Char('/') + QUuid::createUuid().toString());
}
