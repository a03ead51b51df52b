#include "codecs/MemoryFile.h"

#ifdef Q_OS_LINUX
#include <sys/mman.h>
#endif

MemoryFile::MemoryFile(const QString& suffix)
{
    const QString path = m_folder.filePath("picture." + suffix);
#ifdef Q_OS_LINUX
    const int handle = memfd_create("picture", MFD_CLOEXEC);
    if (handle < 0) return;
    m_file.open(handle, QIODevice::ReadOnly, QFile::AutoCloseHandle);
    if (QFile::link("/proc/self/fd/" + QString::number(handle), path)) m_path = path;
#else
    m_file.setFileName(path);
    if (m_file.open(QIODevice::ReadWrite)) m_path = path;
#endif
}

QByteArray MemoryFile::contents()
{
    const QByteArray data = m_file.seek(0) ? m_file.readAll() : QByteArray();
    return data.size() == m_file.size() ? data : QByteArray();
}

bool MemoryFile::store(const QByteArray& data)
{
    QFile file(m_path);
    return !m_path.isEmpty() && file.open(QIODevice::WriteOnly) &&
           file.write(data) == data.size() && file.flush();
}
