#include "Authority.h"
#include "Beginning.h"
#include "Clock.h"
#include "Payments.h"
#include "Services.h"
#include "platform/system/Paths.h"
#include "platform/system/StandardInput.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <QJsonDocument>
#include <QTextStream>

// Orders of whoever started the server, one JSON object a line, each answered with a line.
static QJsonObject Obey(Authority &authority, Store &store, const QJsonObject &order)
{
    const QString name = order["do"].toString();
    const QString kind = order["kind"].toString();
    const QString id = order["id"].toString();
    if (name == u"fail") {
        authority.Fail(order["code"].toString(),
                       {static_cast<Failure::Kind>(order["failure"].toInt()), order["times"].toInt(1),
                        order["milliseconds"].toInt(), order["text"].toString(), order["errorCode"].toString(),
                        order["errorMessage"].toString(), order["after"].toInt()});
    } else if (name == u"get") {
        return store.Get(kind, id);
    } else if (name == u"count") {
        return {{"count", store.Count(kind, order["owner"].toString())}};
    } else if (name == u"put") {
        store.Put(kind, id, order["owner"].toString(), order["document"].toObject());
    } else if (name == u"pay") {
        PayTax(store, id);
    } else if (name == u"counter") {
        try {
            return {{"text", PayAtCounter(store, id, order["amount"].toString())}};
        } catch (const Refusal &refusal) {
            return {{"text", refusal.Message()}};
        }
    } else if (name == u"day") {
        Clock::GoTo(QDate::fromString(order["day"].toString(), Qt::ISODate));
    } else if (name == u"later") {
        Clock::ahead += order["minutes"].toInt() * 60;
    }
    return {};
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen"); // pictures need fonts, but nothing is shown
    QGuiApplication application(argc, argv);
    QCommandLineParser options;
    options.setApplicationDescription("A tax authority to practise with.");
    options.addHelpOption();
    const QCommandLineOption port("port", "Port on this computer; 0 takes a free one.", "number", "18620");
    const QCommandLineOption file("store", "File that keeps everything; :memory: keeps it until the end.", "file",
                                  Paths::User() + "/practice.db");
    const QCommandLineOption persons("persons", "Persons that an empty store begins with.", "number", "50");
    const QCommandLineOption day("day", "Day that it begins with in place of today, such as 2026-02-01.", "date");
    const QCommandLineOption attached("attached", "Take orders from the standard input and end with it.");
    options.addOptions({port, file, persons, day, attached});
    options.process(application);

    if (const QDate first = QDate::fromString(options.value(day), Qt::ISODate); first.isValid())
        Clock::GoTo(first);

    QTextStream output(stdout);
    try {
        Store store(options.value(file));
        const QString data = Paths::Data();
        store.InTransaction([&] { Begin(store, data + "/practice/authority.json", options.value(persons).toInt()); });
        Authority authority(store, data);
        HttpServer server([&](const HttpRequest &request) { return authority.Serve(request); });
        if (!server.listen(QHostAddress::LocalHost, options.value(port).toUShort()))
            throw Error(server.errorString());
        output << server.serverPort() << Qt::endl;

        if (options.isSet(attached)) {
            FollowStandardInput([&](const QByteArray &line) {
                const QJsonObject order = QJsonDocument::fromJson(line).object();
                output << QJsonDocument(Obey(authority, store, order)).toJson(QJsonDocument::Compact) << Qt::endl;
            });
        }
        return QCoreApplication::exec();
    } catch (const std::exception &exception) {
        QTextStream(stderr) << exception.what() << Qt::endl;
        return 1;
    }
}
