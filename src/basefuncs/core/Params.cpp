#include "Params.h"

#include "frame/Gbk.h"

namespace Base {

namespace {

struct Pair {
    qsizetype start = -1;
    qsizetype value = 0;
    qsizetype end = 0; // of the value, where the ";" or the end of the text is

    explicit operator bool() const { return start >= 0; }
};

Pair Find(QStringView params, QStringView name)
{
    if (name.isEmpty())
        return {};
    qsizetype start = 0;
    while ((start = params.indexOf(name, start)) >= 0) {
        const qsizetype equals = start + name.size();
        const bool begins = start == 0 || params[start - 1] == u';' || params[start - 1].isSpace();
        if (begins && equals < params.size() && params[equals] == u'=') {
            const qsizetype end = params.indexOf(u';', equals);
            return {start, equals + 1, end < 0 ? params.size() : end};
        }
        ++start;
    }
    return {};
}

} // namespace

int PosEx(const QString &part, const QString &text, int offset)
{
    const QByteArray bytes = ToGbk(text);
    if (part.isEmpty() || offset < 1 || offset > bytes.size())
        return 0;
    qsizetype found = -1;
    do {
        found = text.indexOf(part, found + 1);
        if (found < 0)
            return 0;
    } while (ToGbk(text.first(found)).size() + 1 < offset);
    return static_cast<int>(ToGbk(text.first(found)).size()) + 1;
}

void SetValue(QString &params, const QString &name, const QString &value)
{
    if (name.isEmpty())
        return;
    if (const Pair pair = Find(params, name)) {
        params.replace(pair.value, pair.end - pair.value, value);
        return;
    }
    const QStringView written = QStringView(params).trimmed();
    if (!written.isEmpty() && !written.endsWith(u';'))
        params += QLatin1Char(';');
    params += name + QLatin1Char('=') + value + QLatin1Char(';');
}

QString GetValue(const QString &params, const QString &name)
{
    const Pair pair = Find(params, name);
    return pair ? params.sliced(pair.value, pair.end - pair.value) : QString();
}

bool HasValue(const QString &params, const QString &name)
{
    return static_cast<bool>(Find(params, name));
}

void DeleteValue(QString &params, const QString &name)
{
    if (const Pair pair = Find(params, name))
        params.remove(pair.start, pair.end + 1 - pair.start);
}

} // namespace Base
