// Turns a readable data file into what the installation holds:
//   TELQUIN_INSTALL=<folder with the keys> shipdata [gbk] [enciphered] <source> <target>

#include "basefuncs/core/Des.h"
#include "basefuncs/core/FileIO.h"

#include "frame/Error.h"
#include "frame/Gbk.h"
#include "platform/system/InstallationSettings.h"

#include <QStringList>

#include <cstdio>

// Reads a whole file, turns its UTF-8 text into GBK if asked, then enciphers it if asked, and
// writes the result. Ship takes the two paths off the end of the arguments and looks for the
// switches in what remains, so main has to make sure that there are at least two. Failures travel
// as exceptions, which main prints before it returns 1.
static void Ship(QStringList arguments)
{
    const QString target = arguments.takeLast();
    const QString source = arguments.takeLast();
    std::optional<QByteArray> bytes = Base::ReadFile(source);
    if (!bytes)
        throw Error(QStringLiteral("Can't read ") + source);
    // GBK comes before the cipher, since enciphered bytes can no longer be read as UTF-8.
    if (arguments.contains(QLatin1String("gbk")))
        bytes = ToGbk(QString::fromUtf8(*bytes));
    if (arguments.contains(QLatin1String("enciphered")))
        bytes = Base::TDes(InstallationSetting(QStringLiteral("Keys/FileCipher"))).Encipher(*bytes);
    if (!Base::WriteFile(target, *bytes))
        throw Error(QStringLiteral("Can't write ") + target);
}

int main(int count, char **arguments)
{
    try {
        QStringList texts;
        for (int i = 1; i < count; ++i)
            texts += QString::fromLocal8Bit(arguments[i]);
        if (texts.size() < 2)
            throw Error(QStringLiteral("shipdata [gbk] [enciphered] <source> <target>"));
        Ship(texts);
        return 0;
    } catch (const std::exception &exception) {
        std::fprintf(stderr, "%s\n", exception.what());
        return 1;
    }
}
