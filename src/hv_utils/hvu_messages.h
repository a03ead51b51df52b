#pragma once

#include <QByteArray>
#include <QDataStream>
#include <QIODevice>

#include <optional>
#include <sys/socket.h>
#include <sys/stat.h>

// How the program and its helpers (HelperProcess) talk to each other over a socket.

namespace HVUtils {

/// Messages arrive whole or not at all, whichever thread sends them. False when nobody listens.
template <class... Parts>
bool sendMessage(int socket, const Parts&... parts)
{
    QByteArray message;
    QDataStream stream(&message, QIODevice::WriteOnly);
    (stream << ... << parts);
    return send(socket, message.constData(), message.size(), MSG_NOSIGNAL) == message.size();
}

/// Waits for the next message. Nothing when the other side has ended.
inline std::optional<QByteArray> receiveMessage(int socket)
{
    constexpr int LARGEST = 1 << 18; // more than the system sends at once
    QByteArray message(LARGEST, Qt::Uninitialized);
    const ssize_t length = recv(socket, message.data(), message.size(), 0);
    if (length <= 0) return std::nullopt;
    message.truncate(length);
    return message;
}

/// The size of the memory that both see. What lies beyond it must not be touched.
inline qint64 sharedBytes(int memory)
{
    struct stat file = {};
    return fstat(memory, &file) == 0 ? file.st_size : 0;
}

} // namespace HVUtils
