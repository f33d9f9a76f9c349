/*
 * Sends JSON requests to the tax authority, turns failures into AskError, and shows progress for
 * the length of a scope. Ask and AskList both go through Exchange, which posts the request and
 * gives the "data" of the reply. When the post fails, MayHaveArrived judges from the exchange
 * whether the request could have been served. ListOf and ListIn then insist that the answer is an
 * array.
 */
#include "Ask.h"

#include "LostConnection.h"
#include "Painting.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/INetManager.h"
#include "services/BaseFuncs.h"
#include "services/GlobalVars.h"

#include <QJsonDocument>

bool MayHaveArrived(const INetInfo &exchange)
{
    const auto is = [](const QString &text, const char *value) {
        return text.compare(QLatin1String(value), Qt::CaseInsensitive) == 0;
    };
    // An exchange without the mark was refused before it began, as while working offline.
    const QString mark = QStringLiteral("NETERROR");
    const QString parameters = exchange.Params(), value = GetBaseFuncs()->GetValue(parameters, mark);
    if (is(value, "POLL")) // the submission before it was taken, whatever has become of the answer
        return true;
    // A marked exchange counts as open unless the mark is BUSINESS or the reply says ERROR. A
    // missing or unreadable reply has an empty type, which is not ERROR, so the outcome stays
    // open.
    const bool isSent = GetBaseFuncs()->HasValue(parameters, mark) && !is(value, "BUSINESS");
    const QJsonObject reply = exchange.ResponseJson().object();
    return isSent && !is(reply[QStringLiteral("type")].toString(), "ERROR");
}

static QJsonValue Exchange(const char *code, const QJsonDocument &request, const QString &parameters)
{
    INetManager *manager = GlobalNetManagerCloud();
    const Ref<INetInfo> exchange = manager->NewNetInfo(QString::fromLatin1(code));
    exchange->SetParams(parameters);
    exchange->SetRequestJson(request);
    if (manager->HttpPost(exchange.Get()) != 0) {
        const QString message = manager->GetErrorInfo()->GetMessage();
        throw AskError(exchange->ErrorCode(), message.isEmpty() ? LostConnection : message, MayHaveArrived(*exchange));
    }
    const QJsonObject reply = exchange->ResponseJson().object();
    const QJsonValue data = reply.value(QStringLiteral("data"));
    const QString refusal = reply[QStringLiteral("errorMessage")].toString();
    // An error message beside real data is ignored, and missing data without a message is returned
    // as it is. This error leaves mayHaveArrived false, because the authority did answer and
    // refused.
    if ((data.isNull() || data.isUndefined()) && !refusal.isEmpty()) // a success in name only
        throw AskError(reply[QStringLiteral("errorCode")].toString(), refusal);
    return data;
}

QJsonValue Ask(const char *code, const QJsonObject &request, const QString &parameters)
{
    return Exchange(code, QJsonDocument(request), parameters);
}

QJsonValue AskList(const char *code, const QJsonArray &request)
{
    return Exchange(code, QJsonDocument(request), {});
}

QJsonArray ListOf(const QJsonValue &answer)
{
    if (!answer.isArray()) // whatever was asked has been served
        throw AskError({}, UnreadableAnswer, true);
    return answer.toArray();
}

QJsonArray ListIn(const QJsonValue &answer, const char *member)
{
    return ListOf(answer[QLatin1String(member)]);
}

// A null m_view means that this scope owns no display: none was given, or an outer scope shows it
// already. So a nested Progress neither restarts the bar nor hides it on leaving.
Progress::Progress(IProgressView *view, const QString &prompt) : m_view(view && !view->IsShowing() ? view : nullptr)
{
    if (m_view)
        m_view->ShowProgress(prompt, 100, QStringLiteral("进度"));
}

Progress::~Progress()
{
    if (m_view)
        m_view->Hide();
}

void Progress::Breathe()
{
    // Setting the position it already has leaves the percentage unchanged.
    if (m_view)
        m_view->SetPosition(m_view->GetPosition());
    else // it shows what this is a part of
        PaintNowAndThen();
}

void Progress::MoveTo(int percent)
{
    if (m_view)
        m_view->SetPosition(percent);
    else
        PaintNowAndThen();
}
