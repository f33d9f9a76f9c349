#pragma once

#include <QHash>
#include <QTcpServer>

struct HttpRequest {
    QString path;
    QHash<QString, QString> headers; // names in small letters
    QByteArray body;
};

struct HttpReply {
    enum Delivery { Whole, Half, Nothing, Never };

    QByteArray body;
    Delivery delivery = Whole; // Nothing closes the connection, Never leaves the client waiting
    int delay = 0; // milliseconds
    QByteArray headers; // further lines, each ended by CR LF
    QByteArray type = "application/json; charset=UTF-8";
};

// Serves posts on a loopback port, many on one connection.
class HttpServer : public QTcpServer {
    Q_OBJECT

public:
    using Handler = std::function<HttpReply(const HttpRequest &request)>;

    explicit HttpServer(Handler handler);

private:
    void Read(QTcpSocket *socket);
    static void Send(QTcpSocket *socket, const HttpReply &reply);

    Handler m_handler;
    QHash<QTcpSocket *, QByteArray> m_received;
};
