#include "hv_utils/hvu_limits.h"

#include "hv_utils/hvu_file.h"

#include <QFile>
#include <QImage>
#include <QImageReader>

#include <limits>
#include <new>

#ifdef Q_OS_UNIX
#include <sys/mman.h>
#include <unistd.h>
#endif
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace HVUtils {

namespace {

constexpr qint64 BYTES_PER_PIXEL = 4;

qint64 memoryOfMachine()
{
#ifdef Q_OS_UNIX
    const qint64 pages = sysconf(_SC_PHYS_PAGES);
    const qint64 pageSize = sysconf(_SC_PAGE_SIZE);
    if (pages > 0 && pageSize > 0) return pages * pageSize;
#endif
    return qint64(4) << 30;
}

} // namespace

qint64 largestImageMemory()
{
    static const qint64 limit = std::min(memoryOfMachine(), memoryOfGroups()) / 4;
    return limit;
}

qint64 memoryOfGroups(const QString& root)
{
    const auto read = [&](const QString& path) { return contentOf(root + path, MOST_TEXT); };
    qint64 least = std::numeric_limits<qint64>::max();
    for (const QString& line : QString(read("/proc/self/cgroup")).split('\n')) {
        // "0::/group", or "4:memory:/group" on older systems, which limit each resource apart.
        const QString resource = line.section(':', 1, 1);
        if (!resource.isEmpty() && resource != "memory") continue;
        const QString limit = resource.isEmpty() ? "/sys/fs/cgroup%1/memory.max"
                                                 : "/sys/fs/cgroup/memory%1/memory.limit_in_bytes";
        // A container may see its own group as the outermost, whatever its name is.
        for (QStringList group = line.section(':', 2).split('/'); !group.isEmpty();
             group.removeLast()) {
            const qint64 bytes = read(limit.arg(group.join('/'))).trimmed().toLongLong();
            if (bytes > 0) least = std::min(least, bytes); // 0 for "max"
        }
    }
    return least;
}

qint64 residentMemory()
{
#ifdef Q_OS_LINUX
    QFile file("/proc/self/statm");
    if (!file.open(QFile::ReadOnly | QFile::Unbuffered)) return 0;
    const QList<QByteArray> pages = file.read(100).split(' ');
    return pages.size() > 1 ? pages[1].toLongLong() * sysconf(_SC_PAGE_SIZE) : 0;
#else
    return 0;
#endif
}

void returnFreedMemory()
{
#ifdef __GLIBC__
    // Larger blocks are the system's own, and what is free at the end of a thread's memory beyond
    // the second value goes back. Left alone, the allocator raises both with each block freed.
    mallopt(M_MMAP_THRESHOLD, 4 << 20);
    mallopt(M_TRIM_THRESHOLD, 8 << 20);
#endif
}

bool isUsableImageSize(const QSize& size)
{
    if (size.width() < 1 || size.height() < 1) return false;
    if (size.width() > MAXIMUM_IMAGE_SIDE || size.height() > MAXIMUM_IMAGE_SIDE) return false;
    return qint64(size.width()) * size.height() * BYTES_PER_PIXEL <= largestImageMemory();
}

bool lacksMemory(qint64 bytes)
{
    // Costs nothing: the system hands out memory when it is filled. An allocator could answer with
    // what is left of the last picture, and without MAP_NORESERVE Linux would at any time refuse
    // more than the whole machine has.
    void* const memory = mmap(nullptr, size_t(bytes), PROT_READ | PROT_WRITE,
                              MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) return true;
    munmap(memory, size_t(bytes));
    return false;
}

void checkRoomToShow(const QSize& size)
{
    // Costs nothing: the system hands out memory when it is filled.
    const QImage canvas(size, QImage::Format_ARGB32_Premultiplied);
    const QImage layers(size, QImage::Format_ARGB32_Premultiplied);
    if (canvas.isNull() || layers.isNull()) throw std::bad_alloc();
}

void limitImageReaders()
{
    QImageReader::setAllocationLimit(int(largestImageMemory() >> 20));
}

} // namespace HVUtils
