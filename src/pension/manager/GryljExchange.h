#pragma once

#include "frame/Ask.h"

#include <QStringList>

struct INsrItem;
struct IKRV_GryljItem;

// What the operations with the tax authority share.
namespace GryljExchange {

constexpr int Portion = 50; // records in one request

// Asks for a portion; raises when the answer holds nothing.
QJsonValue AskAnswer(const char *code, const QJsonArray &request);

// Gives one portion after the other. When one fails, the reason comes back and the rest isn't asked for.
template <class Send>
QString InPortions(int count, Progress &progress, Send &&send)
{
    for (int first = 0; first < count; first += Portion) {
        progress.MoveTo(first * 100 / count);
        try {
            send(first, std::min(first + Portion, count));
        } catch (const AskError &error) {
            return first == 0 ? error.Message()
                              : error.Message() + QStringLiteral("\r\n此前的%1条已处理完毕，结果已保存。").arg(first);
        }
    }
    return {};
}

QString NameOf(const INsrItem &person); // 王芳【居民身份证：310...】
// The present archive number first, and those that the person had before: what was told under one stays there.
QStringList ArchivesOf(const INsrItem &person);

} // namespace GryljExchange

// The report of an operation, as the user reads it.
class GryljReport {
public:
    void Add(const QString &line) { m_text += line + QStringLiteral("\r\n"); }
    void Rule() { Add(QString(48, u'=')); }
    const QString &Text() const { return m_text; }

private:
    QString m_text;
};
