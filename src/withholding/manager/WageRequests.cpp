#include "WageRequests.h"

#include "frame/Ask.h"
#include "frame/services/GlobalVars.h"
#include "income/Refusal.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QEventLoop>
#include <QTimer>

namespace {

constexpr int PageSize = 5000;

void WaitASecond()
{
    QEventLoop loop;
    QTimer::singleShot(1000, &loop, &QEventLoop::quit);
    loop.exec(QEventLoop::ExcludeUserInputEvents);
}

QString Joined(const QJsonValue &serials)
{
    QStringList texts;
    for (const QJsonValue &serial : serials.toArray())
        texts += serial.toString();
    return texts.join(u',');
}

QJsonObject IncomesRequest(const QString &lastMonth, bool withRows, int page)
{
    return {{"sdyf", lastMonth},
            {"mxbz", withRows ? "Y" : "N"},
            {"pageNum", QString::number(page)},
            {"pageSize", QString::number(PageSize)}};
}

} // namespace

QJsonObject AskAboutWages(const char *code, QJsonObject request)
{
    request[QStringLiteral("bmbh")] = GetGlobalVars()->GetKjywrInfo()->BMBH();
    for (int tries = 5;; --tries) {
        try {
            return Ask(code, request).toObject();
        } catch (const AskError &error) {
            if (error.code != QLatin1String("10042") || tries == 1)
                throw Refusal(ecMessage, error.Message());
        }
        WaitASecond();
    }
}

QJsonObject AskForIncomes(const QString &lastMonth, IProgressView *progress)
{
    const Progress shown(progress, QStringLiteral("正在下载往月累计数据，请稍候..."));
    QJsonArray rows;
    for (int page = 1;; ++page) {
        QJsonObject answer = AskAboutWages("NJ001", IncomesRequest(lastMonth, true, page));
        const QJsonArray more = answer[QStringLiteral("mxList")].toArray();
        for (const QJsonValue &row : more)
            rows.append(row);
        if (more.size() < PageSize) {
            answer[QStringLiteral("sblshList")] = Joined(answer[QStringLiteral("sblshList")]);
            answer[QStringLiteral("mxList")] = rows;
            return answer;
        }
    }
}

QString AskForSerials(const QString &lastMonth)
{
    return Joined(AskAboutWages("NJ001", IncomesRequest(lastMonth, false, 1))[QStringLiteral("sblshList")]);
}
