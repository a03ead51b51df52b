#pragma once

#include "webapi/ShippedCatalogue.h"

#include <QJsonDocument>
#include <QMap>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrlQuery>

/// Both servers of the filter catalogue in one, on the loopback address. It keeps what it is sent,
/// byte for byte, and answers from the filters in tests/catalogue unless a test says otherwise.
class ApiServer
{
public:
    struct Request
    {
        QString call;
        QByteArray head;
        QByteArray body;

        /// A header as it was sent. Some versions of Qt write all names in small letters.
        QByteArray header(const QByteArray& name) const
        {
            const QByteArray line = "\r\n" + name.toLower() + ": ";
            const qsizetype start = head.toLower().indexOf(line) + line.size();
            return start < line.size() ? QByteArray()
                                       : head.mid(start, head.indexOf("\r\n", start) - start);
        }
    };
    struct Answer
    {
        QByteArray body;
        int status = 200;
        /// Whole lines, each with its end.
        QByteArray headers = {};
        /// Sends the body again and again.
        bool isEndless = false;
    };

    ApiServer()
        : m_catalogue(qEnvironmentVariable("TEST_DATA") + "/../catalogue")
    {
        m_server.listen(QHostAddress::LocalHost);
        QObject::connect(&m_server, &QTcpServer::newConnection, &m_server, [this] { accept(); });
    }

    QString address() const
    {
        return QString("http://127.0.0.1:%1/api/").arg(m_server.serverPort());
    }
    /// Every client that is made after this talks to this server.
    void serveTheProgram() const
    {
        for (const char* variable : {"TESSARO_CONTENT_SERVER", "TESSARO_TEXT_TO_3D_SERVER"})
            qputenv(variable, address().toUtf8());
    }
    /// Refuses connections from now on.
    void stop() { m_server.close(); }
    /// Answers what has waited while `isHolding` was set.
    void release()
    {
        isHolding = false;
        for (const auto& answer : std::exchange(m_held, {})) answer();
    }

    QList<Request> requests;
    /// By the call's path, in place of the catalogue's.
    QMap<QString, Answer> answers;
    bool isHolding = false;

private:
    void accept()
    {
        QTcpSocket* socket = m_server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, socket,
                         [this, socket, data = QByteArray()]() mutable {
                             data += socket->readAll();
                             const qsizetype end = data.indexOf("\r\n\r\n") + 4;
                             if (end < 4) return;
                             Request request{{}, data.first(end), {}};
                             const qsizetype size = request.header("Content-Length").toLongLong();
                             if (data.size() < end + size) return;
                             request.call = request.head.split(' ').value(1).mid(qstrlen("/api/"));
                             request.body = data.mid(end, size);
                             data.remove(0, end + size);
                             requests.append(request);
                             m_held.append([this, request, socket = QPointer(socket)] {
                                 if (socket) send(socket, answerTo(request));
                             });
                             if (!isHolding) release();
                         });
    }

    Answer answerTo(const Request& request) const
    {
        if (answers.contains(request.call)) return answers.value(request.call);
        const QString uuid = QUrlQuery(request.body).queryItemValue("uuid");
        const QVariant answer = m_catalogue.answer(request.call, uuid);
        if (!answer.isValid()) return {{}, 404};
        return {QJsonDocument::fromVariant(answer).toJson()};
    }

    static void send(QTcpSocket* socket, const Answer& answer)
    {
        if (answer.isEndless) {
            socket->write("HTTP/1.1 200 Answer\r\n\r\n");
            QObject::connect(socket, &QTcpSocket::bytesWritten, socket, [socket, answer] {
                if (socket->bytesToWrite() == 0) socket->write(answer.body);
            });
            return;
        }
        socket->write("HTTP/1.1 " + QByteArray::number(answer.status) +
                      " Answer\r\nContent-Length: " + QByteArray::number(answer.body.size()) +
                      "\r\n" + answer.headers + "\r\n" + answer.body);
    }

    QTcpServer m_server;
    const ShippedCatalogue m_catalogue;
    QList<std::function<void()>> m_held;
};
