#pragma once

#include <QSize>
#include <QString>

namespace HVUtils {

/// The largest side of a picture: nothing is painted beyond it.
constexpr int MAXIMUM_IMAGE_SIDE = 32767;

/// Bytes that a file may have beside its pictures. Whoever reads them needs several times as many.
constexpr qint64 MOST_TEXT = 256 << 20;

/// Bytes that pictures may take at once: a quarter of the memory that the machine has, or that a
/// container may use.
qint64 largestImageMemory();

/// Bytes that the groups of processes may take to which this one belongs, in a container for
/// example. Where they take more, the system ends one of them. `root` is for tests.
qint64 memoryOfGroups(const QString& root = QString());

/// Bytes of memory that the program takes now; 0 where the system doesn't tell.
qint64 residentMemory();

/// Has the memory of pictures go back to the system once they are gone. Every thread that ever
/// computed a part of one would keep up to 64 MB of it for the next.
void returnFreedMemory();

/// True when a document or picture of this size can be made: both sides are 1 to 32,767 and its
/// pixels fit into largestImageMemory(). An allocation alone proves nothing, since
/// the system grants memory that it does not have.
bool isUsableImageSize(const QSize& size);

/// For after a failure, as libraries seldom say what it was: whether the system refuses this much
/// now. That the whole machine may have less doesn't count.
bool lacksMemory(qint64 bytes = 1 << 30);

/// Throws std::bad_alloc when there is no memory to show a document of this size. Its canvas, and
/// the picture of all layers that comes to it, would just stay empty.
void checkRoomToShow(const QSize& size);

/// Has Qt read pictures up to largestImageMemory(), also those inside streams. Its own limit
/// refuses large photos; without any, a small file could fill the memory.
void limitImageReaders();

} // namespace HVUtils
