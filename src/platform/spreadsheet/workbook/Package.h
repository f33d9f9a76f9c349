#pragma once

#include "XmlReader.h"

#include <QByteArray>
#include <QString>

#include <memory>

struct zip;
struct zip_source;

namespace Book {

// The zip archive of parts that an .xlsx file is.
class Package {
public:
    explicit Package(const QString &fileName); // raises Error when it can't be read

    bool Has(const std::string &part) const;
    XmlReader Open(const std::string &part); // raises Error for a part that is missing, encrypted or too large

private:
    std::shared_ptr<zip> m_archive;
};

// Writes a new one beside the target and puts it in its place at the end.
class PackageWriter {
public:
    using Producer = std::function<bool(QByteArray &bytes)>; // appends the next piece; false when there is none

    explicit PackageWriter(const QString &fileName);
    ~PackageWriter();

    void Add(const char *part, QByteArray bytes);
    void Add(const std::string &part, std::function<Producer()> begin); // made while the archive is written
    void Close(); // raises Error when the file can't be written

private:
    struct Part;

    void AddSource(const char *part, zip_source *source);

    zip *m_archive = nullptr;
    std::vector<std::unique_ptr<Part>> m_parts;
};

} // namespace Book
