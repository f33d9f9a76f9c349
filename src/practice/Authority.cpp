#include "Authority.h"

#include "Payments.h"
#include "WebPages.h"

#include <QFile>
#include <QJsonDocument>

static QJsonObject Refused(const QString &code, const QString &message)
{
    return {{"type", "ERROR"}, {"errorCode", code}, {"errorMessage", message}, {"reason", message}};
}

static QJsonObject Reply(const Answer &answer)
{
    if (answer.refused)
        return Refused(answer.errorCode, answer.errorMessage);
    const auto text = [](const QString &value) { return value.isEmpty() ? QJsonValue() : QJsonValue(value); };
    return {{"type", "SUCCESS"},
            {"errorCode", text(answer.errorCode)},
            {"errorMessage", text(answer.errorMessage)},
            {"reason", QJsonValue()},
            {"data", answer.data}};
}

static QJsonValue ReadBody(const QByteArray &text)
{
    const QJsonDocument document = QJsonDocument::fromJson(text);
    return document.isArray() ? QJsonValue(document.array()) : QJsonValue(document.object());
}

Authority::Authority(Store &store, const QString &dataFolder) : m_store(store), m_dataFolder(dataFolder)
{
    QFile actions(dataFolder + QStringLiteral("/Actions.ini"));
    if (!actions.open(QIODevice::ReadOnly))
        throw Error(QStringLiteral("%1: %2").arg(actions.fileName(), actions.errorString()));
    m_actions = IniText(actions.readAll());
}

std::optional<Failure> Authority::NextFailure(const QString &code)
{
    const auto failure = m_failures.find(code);
    if (failure == m_failures.end() || failure->times == 0)
        return {};
    if (failure->after > 0) {
        --failure->after;
        return {};
    }
    if (failure->times > 0)
        --failure->times;
    return *failure;
}

HttpReply Authority::Serve(const HttpRequest &request)
{
    if (const std::optional<HttpReply> page = WebPage(m_store, request))
        return *page;
    // The last part of a service path is the business code; polls have a path of their own.
    const QString code = request.path.section(QLatin1Char('?'), 0, 0).section(QLatin1Char('/'), -1).toUpper();
    const std::optional<Failure> failure = NextFailure(code);
    if (failure && failure->kind == Failure::Refused)
        return {QJsonDocument(Refused(failure->errorCode, failure->errorMessage)).toJson(QJsonDocument::Compact)};
    if (failure && failure->kind == Failure::OtherReply)
        return {failure->text.toUtf8()};

    HttpReply reply{QJsonDocument(Answered(code, request)).toJson(QJsonDocument::Compact)};
    if (failure) {
        reply.delay = failure->milliseconds;
        if (failure->kind == Failure::LostReply)
            reply.delivery = HttpReply::Nothing;
        else if (failure->kind == Failure::HalfReply)
            reply.delivery = HttpReply::Half;
        else if (failure->kind == Failure::NoReply)
            reply.delivery = HttpReply::Never;
    }
    return reply;
}

QJsonObject Authority::Answered(const QString &code, const HttpRequest &request)
{
    QJsonObject answer;
    try {
        m_store.InTransaction([&] {
            const QJsonValue body = ReadBody(request.body);
            if (code == u"SYNFK") {
                answer = Poll(body);
                return;
            }
            const Service *service = FindService(code);
            if (!service)
                throw Refusal(QStringLiteral("没有该业务：%1").arg(code));
            answer = Reply(Ask(*service, body, request));
            if (m_actions.Value(code, QStringLiteral("YBFK")) == u"1") {
                m_store.Put(QStringLiteral("answer"), body["yblsh"].toString(), {}, answer);
                answer = Reply({});
            }
        });
    } catch (const Refusal &refusal) {
        answer = Refused(refusal.code, refusal.Message());
    } catch (const std::exception &exception) {
        answer = Refused(QStringLiteral("99999"), QString::fromUtf8(exception.what()));
    }
    return answer;
}

// A request whose answer was fetched is forgotten.
QJsonObject Authority::Poll(const QJsonValue &body)
{
    const QString number = body["yblsh"].toString();
    const QJsonObject answer = m_store.Get(QStringLiteral("answer"), number);
    if (answer.isEmpty())
        return Reply({QStringLiteral("10043"), QStringLiteral("未查询到异步请求：%1").arg(number)});
    m_store.Remove(QStringLiteral("answer"), number);
    return answer;
}

Answer Authority::Ask(const Service &service, const QJsonValue &body, const HttpRequest &request)
{
    const QString token = request.headers.value(QStringLiteral("token"));
    const QString company = request.headers.value(QStringLiteral("djxh"));
    QJsonObject login;
    if (service.audience == Service::ForLoggedIn) {
        login = m_store.Get(QStringLiteral("token"), token);
        if (login.isEmpty())
            throw Refusal(QStringLiteral("登录已失效，请重新登录。"), QStringLiteral("19008"));
        const bool isForPerson = request.headers.value(QStringLiteral("dlfs")).isEmpty();
        if (!isForPerson && !login.value("djxhList").toArray().contains(company))
            throw Refusal(QStringLiteral("您没有该单位的办税权限。"), QStringLiteral("19007"));
    }
    FinishDeductions(m_store, company);
    return service.answer({m_store, QString::fromLatin1(service.code), body, company, token, login, m_dataFolder});
}
