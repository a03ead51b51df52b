#pragma once

#include <QByteArray>
#include <QDataStream>
#include <QIODevice>
#include <QList>
#include <QPainterPath>

#include <optional>

namespace HVUtils {

/// Everything that is stored (files, settings, undo steps, clipboard) has this one stream version.
inline void useStoredVersion(QDataStream& stream)
{
    stream.setVersion(QDataStream::Qt_4_8);
}

/// Writes stored data.
class OutStream : public QDataStream
{
public:
    explicit OutStream(QByteArray* data)
        : QDataStream(data, QIODevice::WriteOnly)
    {
        useStoredVersion(*this);
    }
    explicit OutStream(QIODevice* device)
        : QDataStream(device)
    {
        useStoredVersion(*this);
    }
};

/// Reads stored data. Test status() in every loop: a damaged stream yields any count.
class InStream : public QDataStream
{
public:
    explicit InStream(const QByteArray& data)
        : QDataStream(data)
    {
        useStoredVersion(*this);
    }
    explicit InStream(QIODevice* device)
        : QDataStream(device)
    {
        useStoredVersion(*this);
    }
};

/// Reads a quint32 count and that many items into `items`, as QList's own operator writes them.
/// Stops at the first failure and keeps what was read; memory grows with the data, never by the
/// count.
template <class T>
bool readList(QDataStream& stream, QList<T>* items)
{
    items->clear();
    quint32 count = 0;
    stream >> count;
    for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
        T item;
        stream >> item;
        if (stream.status() == QDataStream::Ok) items->append(std::move(item));
    }
    return stream.status() == QDataStream::Ok;
}

/// Reads a path as its own operator writes it, which would believe the count in front: with damaged
/// data it would fill the memory.
QPainterPath readPath(QDataStream& stream);

/// Packs as qCompress does, so that qUncompress reads it, in half the time of its quickest level.
QByteArray compressed(const QByteArray& data);

/// Packs `data` behind what `target` holds, as zlib does; at level 0 it stays as it is. False when
/// there is no memory for that.
bool appendCompressed(const QByteArray& data, int level, QByteArray* target);

/// As QByteArray::fromBase64(), at several times the speed where there are no blanks in the text.
QByteArray bytesFromBase64(const QByteArray& text);

/// Unpacks the result of qCompress. Nothing when the claimed size exceeds `limit` or what the input
/// can hold at all (1,032 times its length), or when the data is damaged.
std::optional<QByteArray> uncompressed(const QByteArray& data, qint64 limit);

} // namespace HVUtils
