#include "Archive.h"

#include "FileIO.h"

#include "frame/Error.h"
#include "frame/Gbk.h"
#include "frame/SaveFile.h"

#include <QDir>
#include <QStringConverter>

#include <zip.h>
#include <zlib.h>

#include <memory>

namespace Base {

namespace {

constexpr int CompressionLevel = 6; // the library's own is four times slower for a hundredth of the size

[[noreturn]] void Fail(const QString &what, const char *reason)
{
    throw Error(QStringLiteral("%1: %2").arg(what, QString::fromUtf8(reason)));
}

struct Discard {
    void operator()(zip_t *archive) const { zip_discard(archive); }
    void operator()(zip_file_t *file) const { zip_fclose(file); }
};
using Archive = std::unique_ptr<zip_t, Discard>;
using Entry = std::unique_ptr<zip_file_t, Discard>;

Archive Open(const QString &name, int flags)
{
    int code = 0;
    Archive archive(zip_open(QFile::encodeName(name).constData(), flags, &code));
    if (!archive) {
        zip_error_t error;
        zip_error_init_with_code(&error, code);
        const QByteArray reason = zip_error_strerror(&error);
        zip_error_fini(&error);
        Fail(name, reason);
    }
    return archive;
}

// In UTF-8, or in GBK when an older program wrote it. Some names are good in both; what isn't marked as UTF-8 is
// only when its characters take three bytes, as Chinese ones do.
QString EntryName(zip_t *archive, zip_uint64_t index)
{
    const QByteArray raw = zip_get_name(archive, index, ZIP_FL_ENC_RAW);
    const bool marked = raw == zip_get_name(archive, index, ZIP_FL_ENC_STRICT); // else that one is converted
    QStringDecoder utf8(QStringDecoder::Utf8);
    QString name = utf8(raw);
    const bool isForeign = std::ranges::any_of(name, [](QChar c) { return c >= u'\x80' && c < u'\x800'; });
    if (utf8.hasError() || (!marked && isForeign))
        name = FromGbk(raw);
    return name.replace(u'\\', u'/');
}

// The entry's path below the folder; empty when it would leave it.
QString SafePath(const QString &entry)
{
    const QString path = QDir::cleanPath(entry);
    const bool outside = path.startsWith(u'/') || path == QLatin1String("..") || path.startsWith(QLatin1String("../"))
        || path.indexOf(u':') == 1 || path.contains(QChar());
    return outside ? QString() : path;
}

void Extract(zip_t *archive, zip_uint64_t index, const QString &target)
{
    const Entry entry(zip_fopen_index(archive, index, 0));
    if (!entry)
        Fail(target, zip_strerror(archive));
    SaveFile file(target); // a damaged entry leaves the old file
    if (!OpenTarget(file))
        Fail(target, WriteFault(file).toUtf8());
    QByteArray buffer(1 << 18, Qt::Uninitialized);
    zip_int64_t size = 0;
    while ((size = zip_fread(entry.get(), buffer.data(), static_cast<zip_uint64_t>(buffer.size()))) > 0) {
        if (file.write(buffer.constData(), size) != size)
            Fail(target, WriteFault(file).toUtf8());
    }
    if (size < 0)
        Fail(target, zip_file_strerror(entry.get()));
    if (!file.commit())
        Fail(target, WriteFault(file).toUtf8());
}

} // namespace

void Zip(const QString &fileList, const QString &zipName, const QString &password)
{
    Archive archive = Open(zipName, ZIP_CREATE | ZIP_TRUNCATE);
    const QByteArray secret = password.toUtf8();
    QStringList paths;
    for (const QString &line : fileList.split(u'\n'))
        paths += line.trimmed();
    paths.removeDuplicates();
    for (const QString &path : std::as_const(paths)) {
        if (path.isEmpty())
            continue;
        if (!QFileInfo(path).isFile())
            Fail(path, "no such file");
        zip_source_t *source = zip_source_file(archive.get(), QFile::encodeName(path).constData(), 0, -1);
        const zip_int64_t index = source
            ? zip_file_add(archive.get(), QFileInfo(path).fileName().toUtf8().constData(), source, ZIP_FL_ENC_UTF_8)
            : -1;
        if (index < 0) {
            zip_source_free(source);
            Fail(path, zip_strerror(archive.get()));
        }
        const auto entry = static_cast<zip_uint64_t>(index);
        zip_set_file_compression(archive.get(), entry, ZIP_CM_DEFLATE, CompressionLevel);
        // The one scheme that every zip program reads.
        if (!secret.isEmpty()
            && zip_file_set_encryption(archive.get(), entry, ZIP_EM_TRAD_PKWARE, secret.constData()) != 0)
            Fail(path, zip_strerror(archive.get()));
    }
    if (zip_get_num_entries(archive.get(), 0) == 0)
        Fail(zipName, "nothing to pack");
    if (zip_close(archive.get()) != 0)
        Fail(zipName, zip_strerror(archive.get()));
    archive.release(); // closed now
}

void UnZip(const QString &zipName, const QString &folder, bool recreateFolders, const QString &password)
{
    const Archive archive = Open(zipName, ZIP_RDONLY);
    const QByteArray secret = password.toUtf8();
    if (!secret.isEmpty())
        zip_set_default_password(archive.get(), secret.constData());

    QStringList names;
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); ++i) {
        const QString name = EntryName(archive.get(), static_cast<zip_uint64_t>(i));
        const QString path = SafePath(name);
        if (path.isEmpty())
            Fail(name, "the entry lies outside the target folder");
        names += name.endsWith(u'/') ? path + u'/' : path;
    }
    const QDir target(folder);
    target.mkpath(QStringLiteral("."));
    for (qsizetype i = 0; i < names.size(); ++i) {
        const QString path = target.filePath(recreateFolders ? names[i] : QFileInfo(names[i]).fileName());
        if (!names[i].endsWith(u'/'))
            Extract(archive.get(), static_cast<zip_uint64_t>(i), path);
        else if (recreateFolders)
            QDir().mkpath(path);
    }
}

namespace {

constexpr int GzipWindow = MAX_WBITS + 16;

struct Stream : z_stream {
    explicit Stream(const QByteArray &bytes) : z_stream()
    {
        next_in = reinterpret_cast<Bytef *>(const_cast<char *>(bytes.data()));
        avail_in = static_cast<uInt>(bytes.size());
    }

    // Runs one of the library's two steps until it has no more to give.
    QByteArray Run(int (*step)(z_streamp, int))
    {
        QByteArray result;
        QByteArray buffer(1 << 16, Qt::Uninitialized);
        int state = Z_OK;
        while (state == Z_OK) {
            next_out = reinterpret_cast<Bytef *>(buffer.data());
            avail_out = static_cast<uInt>(buffer.size());
            state = step(this, Z_FINISH);
            if (state == Z_BUF_ERROR && avail_out == 0)
                state = Z_OK;
            result.append(buffer.constData(), buffer.size() - avail_out);
        }
        m_complete = state == Z_STREAM_END && avail_in == 0;
        return result;
    }
    bool IsComplete() const { return m_complete; }

private:
    bool m_complete = false;
};

} // namespace

QByteArray GetGZCompressStr(const QByteArray &bytes)
{
    Stream stream(bytes);
    gz_header header{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GzipWindow, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY);
    deflateSetHeader(&stream, &header);
    QByteArray packed = stream.Run(deflate);
    deflateEnd(&stream);
    return packed;
}

QByteArray DecompressGZString(const QByteArray &packed)
{
    Stream stream(packed);
    inflateInit2(&stream, GzipWindow);
    QByteArray bytes = stream.Run(inflate);
    const QString reason = QString::fromUtf8(stream.msg ? stream.msg : "the data ends too early or too late");
    inflateEnd(&stream);
    if (!stream.IsComplete())
        throw Error(reason);
    return bytes;
}

} // namespace Base
