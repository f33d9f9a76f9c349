#include "basefuncs/core/Archive.h"
#include "basefuncs/core/CipherFiles.h"
#include "basefuncs/core/FileIO.h"
#include "fixtures/Bench.h"

#include <QProcess>
#include <QTemporaryDir>

namespace {

constexpr double Megabyte = 1e6;

// Megabytes a second that the cipher itself does in memory, as openssl measures it.
double OpenSslSpeed(const char *cipher)
{
    QProcess openssl;
    openssl.start("openssl",
                  {"speed", "-mr", "-seconds", "1", "-bytes", "16384", "-provider", "legacy", "-provider", "default",
                   "-evp", cipher});
    openssl.waitForFinished(-1);
    return openssl.readAllStandardOutput().trimmed().split(':').last().toDouble() / Megabyte;
}

// Rows as declarations hold them.
QByteArray Rows(qsizetype size)
{
    QByteArray text;
    for (int i = 0; text.size() < size; ++i)
        text += QStringLiteral("<row><xm>张三%1</xm><zzhm>%2</zzhm><sre>%3</sre></row>\n")
                    .arg(i)
                    .arg(110105194912310020 + i * 7919LL)
                    .arg(i * 37 % 100000 / 100.0, 0, 'f', 2)
                    .toUtf8();
    return text;
}

} // namespace

int main()
{
    const QTemporaryDir folder;
    const QString plain = folder.filePath("plain.xml");
    const QString packed = folder.filePath("packed");
    const QByteArray content = Rows(20'000'000);
    const double size = content.size() / Megabyte;
    if (!Base::WriteFile(plain, content))
        return 1;

    const QString key = "quilmarest804593bnowpk";
    const struct {
        const char *name, *cipher;
        bool (*encipher)(const QString &, const QString &, const QString &, bool);
    } ciphers[] = {{"DES file, against openssl speed", "des-ecb", Base::CommonEncryptFile},
                   {"AES file, against openssl speed", "aes-128-cbc", Base::AESEncryptFile}};
    for (const auto &c : ciphers) {
        double best = 1e300;
        double reference = 0;
        for (int round = 0; round < 3; ++round) {
            best = std::min(best, Bench::Milliseconds([&] { c.encipher(plain, packed, key, false); }));
            reference = std::max(reference, OpenSslSpeed(c.cipher));
        }
        const double speed = size / best * 1000;
        Bench::Line(c.name, speed, "MB/s", speed / reference);
    }

    const QString theirs = folder.filePath("theirs.zip");
    const auto times = Bench::Compare([&] { Base::Zip(plain, packed); },
                                      [&] {
                                          QFile::remove(theirs);
                                          QProcess::execute("zip", {"-q", "-j", theirs, plain});
                                      },
                                      3);
    Bench::Line("zip archive, against zip", times.first, "ms", times.first / times.second);
    return 0;
}
