#include "Gbk.h"

#include "Error.h"

#include <QStringConverter>

namespace {

constexpr char Name[] = "GB18030";

template <class Converter>
Converter &PerThread()
{
    thread_local Converter converter(Name, QStringConverter::Flag::Stateless);
    if (!converter.isValid())
        throw Error(QStringLiteral("The text converter GB18030 is missing."));
    return converter;
}

} // namespace

QByteArray ToGbk(const QString &text)
{
    const bool ascii = std::all_of(text.begin(), text.end(), [](QChar c) { return c.unicode() < 0x80; });
    return ascii ? text.toLatin1() : QByteArray(PerThread<QStringEncoder>().encode(text));
}

QString FromGbk(const QByteArray &bytes)
{
    const bool ascii = std::all_of(bytes.begin(), bytes.end(), [](char c) { return static_cast<uchar>(c) < 0x80; });
    return ascii ? QString::fromLatin1(bytes) : QString(PerThread<QStringDecoder>().decode(bytes));
}
