#include "codecs/MemoryFile.h"

#include <sys/mman.h>

MemoryFile::MemoryFile(const QString& suffix)
{
    const int handle = memfd_create("picture", MFD_CLOEXEC);
    if (handle < 0 || !m_file.open(handle, QIODevice::ReadOnly, QFile::AutoCloseHandle)) return;
    m_path = "/proc/self/fd/" + QString::number(handle);
    if (suffix.isEmpty()) return;
    m_folder.emplace();
    const QString link = m_folder->filePath("picture." + suffix);
    m_path = QFile::link(m_path, link) ? link : QString();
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
