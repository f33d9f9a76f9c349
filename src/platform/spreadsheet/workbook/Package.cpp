/*
 * Reads and writes zip archives through libzip, one part at a time and without holding a whole
 * part that is read. Package weighs the stated sizes when it opens the archive, then Open hands
 * out a reader that unpacks as it is asked. PackageWriter works the other way round: Add only
 * registers a source, and Close makes libzip pull the bytes through Part::Serve. What the
 * producers refer to must therefore last until Close, and without Close nothing is written.
 */
#include "Package.h"

#include "Damaged.h"

#include <QFile>

#include <zip.h>

#include <cstring>

namespace Book {

static constexpr quint64 MostBytes = 500'000'000; // of all parts that may be read
static constexpr quint64 Suspicious = 50'000'000;
static constexpr quint64 DensestRatio = 150; // sheets get a tenth to a hundredth of their size

Package::Package(const QString &fileName)
{
    int error = 0;
    zip *archive = zip_open(QFile::encodeName(fileName).constData(), ZIP_RDONLY, &error);
    if (!archive)
        throw DamagedFile();
    // Reading changes nothing, so the last owner discards the archive instead of closing it.
    // Readers made by Open share it and can outlast the Package.
    m_archive.reset(archive, zip_discard);
    quint64 total = 0;
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); ++i) {
        zip_stat_t info;
        const bool isText = !zip_stat_index(archive, static_cast<zip_uint64_t>(i), 0, &info)
            && std::string_view(info.name).ends_with(".xml");
        // Adds up stated sizes, before anything is unpacked. Entries that aren't .xml or can't be
        // queried count as nothing.
        total += isText ? info.size : 0;
    }
    if (total > MostBytes)
        throw LargeFile();
}

bool Package::Has(const std::string &part) const
{
    return zip_name_locate(m_archive.get(), part.c_str(), ZIP_FL_NOCASE) >= 0;
}

XmlReader Package::Open(const std::string &part)
{
    const zip_int64_t index = zip_name_locate(m_archive.get(), part.c_str(), ZIP_FL_NOCASE);
    zip_stat_t info;
    if (index < 0 || zip_stat_index(m_archive.get(), static_cast<zip_uint64_t>(index), 0, &info))
        throw DamagedFile();
    if (info.valid & ZIP_STAT_ENCRYPTION_METHOD && info.encryption_method != ZIP_EM_NONE)
        throw EncryptedFile();
    // Dividing the size avoids the overflow that multiplying the packed size could bring.
    // 60,000,000 bytes are refused when they are packed into fewer than 400,000; up to 50,000,000
    // the ratio doesn't matter.
    if (info.size > Suspicious && info.size / DensestRatio > info.comp_size)
        throw LargeFile();
    const std::shared_ptr<zip_file_t> file(zip_fopen_index(m_archive.get(), static_cast<zip_uint64_t>(index), 0),
                                           [](zip_file_t *opened) {
                                               // A shared_ptr calls its deleter for a null pointer
                                               // too, so a failed opening also comes through here.
                                               if (opened)
                                                   zip_fclose(opened);
                                           });
    if (!file)
        throw DamagedFile();
    // The size that the archive states may be a lie.
    return XmlReader(
        [archive = m_archive, file, left = static_cast<qint64>(info.size)](char *bytes, qsizetype count) mutable {
            const zip_int64_t taken = zip_fread(file.get(), bytes, static_cast<zip_uint64_t>(count));
            left -= taken;
            // Of 100 stated bytes, reads of 60 and 50 leave -10 and raise the error. A negative
            // count is libzip's own failure.
            if (taken < 0 || left < 0)
                throw DamagedFile();
            return static_cast<qsizetype>(taken);
        });
}

struct PackageWriter::Part {
    std::function<Producer()> begin;
    Producer producer;
    QByteArray bytes;
    qsizetype at = 0;

    zip_int64_t Read(char *target, qsizetype count)
    {
        if (at == bytes.size()) {
            bytes.resize(0);
            at = 0;
            // Collects small pieces until there are 64 KB or the producer has no more. The next
            // Read asks the producer again after its false, so it has to go on returning false.
            while (bytes.size() < 65536 && producer(bytes)) { }
        }
        // At the end the buffer stays empty and this gives 0, by which libzip knows that the part
        // is complete.
        count = std::min(count, bytes.size() - at);
        std::memcpy(target, bytes.constData() + at, static_cast<size_t>(count));
        at += count;
        return count;
    }

    static zip_int64_t Serve(void *state, void *data, zip_uint64_t length, zip_source_cmd_t command)
    {
        auto *part = static_cast<Part *>(state);
        switch (command) {
        case ZIP_SOURCE_OPEN:
            // Each opening begins with a fresh producer, so the part can be read again from its
            // start.
            part->producer = part->begin();
            part->bytes.resize(0);
            part->at = 0;
            return 0;
        case ZIP_SOURCE_READ:
            return part->Read(static_cast<char *>(data), static_cast<qsizetype>(length));
        case ZIP_SOURCE_STAT:
            // Leaves all fields marked as unknown: the size shows only once the producer has run.
            zip_stat_init(static_cast<zip_stat_t *>(data));
            return sizeof(zip_stat_t);
        case ZIP_SOURCE_ERROR:
            std::memset(data, 0, 2 * sizeof(int));
            return 2 * sizeof(int);
        case ZIP_SOURCE_SUPPORTS:
            // Seeking isn't among the commands, so libzip reads the part forwards only. The -1
            // ends the list.
            return zip_source_make_command_bitmap(ZIP_SOURCE_OPEN, ZIP_SOURCE_READ, ZIP_SOURCE_CLOSE, ZIP_SOURCE_STAT,
                                                  ZIP_SOURCE_ERROR, ZIP_SOURCE_FREE, -1);
        // Closing and freeing need no work, since m_parts owns the Part.
        default:
            return 0;
        }
    }
};

static QString WriteFailure(const char *reason)
{
    return QStringLiteral("无法写入文件，请检查文件是否已被打开或磁盘空间是否不足。（%1）")
        .arg(QString::fromUtf8(reason));
}

PackageWriter::PackageWriter(const QString &fileName)
{
    int code = 0;
    m_archive = zip_open(QFile::encodeName(fileName).constData(), ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (m_archive)
        return;
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    // The text belongs to the error, so it is copied before zip_error_fini releases it.
    const QString reason = WriteFailure(zip_error_strerror(&error));
    zip_error_fini(&error);
    throw Error(reason);
}

PackageWriter::~PackageWriter()
{
    // Still set when Close wasn't called or failed. This runs before m_parts is destroyed, so the
    // sources go while their Parts still exist.
    if (m_archive)
        zip_discard(m_archive);
}

void PackageWriter::AddSource(const char *part, zip_source *source)
{
    const zip_int64_t index = source ? zip_file_add(m_archive, part, source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
        // libzip takes over a source only when adding it succeeds; until then it has to be freed
        // here.
        zip_source_free(source);
        throw Error(WriteFailure(zip_strerror(m_archive)));
    }
    zip_set_file_compression(m_archive, static_cast<zip_uint64_t>(index), ZIP_CM_DEFLATE, 1);
}

void PackageWriter::Add(const std::string &part, std::function<Producer()> begin)
{
    // libzip keeps the bare address of the Part, which must not move when the vector grows; hence
    // the unique_ptr.
    m_parts.push_back(std::make_unique<Part>());
    m_parts.back()->begin = std::move(begin);
    AddSource(part.c_str(), zip_source_function(m_archive, &Part::Serve, m_parts.back().get()));
}

void PackageWriter::Add(const char *part, QByteArray bytes)
{
    Add(std::string(part), [bytes = std::move(bytes)]() -> Producer {
        return [bytes, done = false](QByteArray &target) mutable {
            if (!done)
                target += bytes;
            // True on the first call, which appended the bytes, and false on every later one.
            return !std::exchange(done, true);
        };
    });
}

void PackageWriter::Close()
{
    if (zip_close(m_archive))
        throw Error(WriteFailure(zip_strerror(m_archive)));
    // A successful zip_close has freed the archive, so the destructor must not discard it again.
    m_archive = nullptr;
}

} // namespace Book
