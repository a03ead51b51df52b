#include "imaging/FileReplacement.h"

#include <QFile>
#include <QFileInfo>
#include <QRandomGenerator>

#include <filesystem>

#ifdef Q_OS_UNIX
#include <unistd.h>
#endif

namespace imaging {

namespace {

/// The name must not outlive the content: both reach the disk, in this order.
bool storeOnDisk(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadWrite) || file.size() == 0) return false;
#ifdef Q_OS_UNIX
    return fsync(file.handle()) == 0;
#else
    return true;
#endif
}

std::filesystem::path systemPath(const QString& path)
{
    return std::filesystem::path(path.toStdU16String());
}

} // namespace

FileReplacement::FileReplacement(const QString& path)
{
    // A link stays a link: the file that it names is replaced.
    const QFileInfo info(path);
    m_target = info.exists() ? info.canonicalFilePath() : info.absoluteFilePath();
    const QFileInfo target(m_target);
    const QString suffix = target.suffix().isEmpty() ? QString() : "." + target.suffix();
    for (int attempt = 0; attempt < 100 && m_path.isEmpty(); ++attempt) {
        const quint32 number = QRandomGenerator::global()->generate();
        const QString name =
            target.absolutePath() + "/.new-" + QString::number(number, 36) + suffix;
        QFile file(name);
        if (file.open(QIODevice::WriteOnly | QIODevice::NewOnly)) m_path = name;
    }
}

FileReplacement::~FileReplacement()
{
    if (!m_path.isEmpty()) QFile::remove(m_path);
}

bool FileReplacement::commit()
{
    if (m_path.isEmpty() || !storeOnDisk(m_path)) return false;
    if (QFile::exists(m_target)) {
        // A file that nobody may change is not replaced either.
        if (!QFileInfo(m_target).isWritable()) return false;
        QFile::setPermissions(m_path, QFile::permissions(m_target));
    }
    std::error_code error;
    std::filesystem::rename(systemPath(m_path), systemPath(m_target), error);
    if (error) return false;
    m_path.clear();
    return true;
}

} // namespace imaging
