/*
 * Answers HTTP requests over connections that stay open from one request to the next. Read gathers
 * the bytes of each socket in m_received, cuts whole requests from them, hands them to m_handler
 * and lets Send write the reply at once or after its delay. A socket's entry in m_received goes
 * when it disconnects, which is how Read notices that the connection ended under it.
 */
#include "HttpServer.h"

#include <QPointer>
#include <QTcpSocket>
#include <QTimer>
#include <QUrl>

HttpServer::HttpServer(Handler handler) : m_handler(std::move(handler))
{
    connect(this, &QTcpServer::newConnection, this, [this] {
        while (QTcpSocket *socket = nextPendingConnection()) {
            socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
            connect(socket, &QTcpSocket::readyRead, this, [this, socket] { Read(socket); });
            connect(socket, &QTcpSocket::disconnected, this, [this, socket] {
                m_received.remove(socket);
                socket->deleteLater();
            });
        }
    });
}

void HttpServer::Read(QTcpSocket *socket)
{
    QByteArray &received = m_received[socket];
    received += socket->readAll();
    for (;;) {
        const qsizetype end = received.indexOf("\r\n\r\n");
        if (end < 0)
            return;
        HttpRequest request;
        qsizetype start = received.indexOf('\n') + 1;
        request.path = QString::fromUtf8(received.first(start).split(' ').value(1));
        while (start < end) {
            const qsizetype next = received.indexOf('\n', start) + 1;
            const QByteArrayView line = QByteArrayView(received).sliced(start, next - start);
            const qsizetype colon = qMax<qsizetype>(line.indexOf(':'), 0);
            const QByteArrayView value = line.sliced(colon).sliced(1).trimmed();
            request.headers.insert(QString::fromLatin1(line.first(colon)).toLower(),
                                   value.contains('%') ? QUrl::fromPercentEncoding(value.toByteArray())
                                                       : QString::fromLatin1(value));
            start = next;
        }
        // A missing or unreadable length counts as 0. Until the whole body has come nothing leaves
        // the buffer, so the headers are parsed again with the next bytes.
        const qsizetype length = request.headers.value(QStringLiteral("content-length")).toUInt();
        if (received.size() < end + 4 + length)
            return;
        request.body = received.mid(end + 4, length);
        received.remove(0, end + 4 + length);
        const HttpReply reply = m_handler(request);
        // With the socket as context the timer is dropped if the socket is deleted first.
        if (reply.delay > 0)
            QTimer::singleShot(reply.delay, socket, [socket, reply] { Send(socket, reply); });
        else
            Send(socket, reply);
        // The reference received points to a removed entry then, so this test must come before the
        // loop uses it again.
        if (!m_received.contains(socket)) // an answer that is to get lost ended the connection
            return;
    }
}

void HttpServer::Send(QTcpSocket *socket, const HttpReply &reply)
{
    if (reply.delivery == HttpReply::Never)
        return;
    if (reply.delivery != HttpReply::Nothing) {
        const QByteArray body =
            reply.delivery == HttpReply::Half ? reply.body.first(reply.body.size() / 2) : reply.body;
        // The length is that of the full body even for Half: of 101 bytes only 50 go out before
        // the close.
        socket->write("HTTP/1.1 200 OK\r\nContent-Type: " + reply.type + "\r\nContent-Length: "
                      + QByteArray::number(reply.body.size()) + "\r\n" + reply.headers + "\r\n" + body);
    }
    if (reply.delivery != HttpReply::Whole)
        socket->disconnectFromHost();
}
