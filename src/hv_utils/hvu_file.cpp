#include "hv_utils/hvu_file.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QLocale>
#include <QSaveFile>
#include <QStorageInfo>
#include <QTemporaryFile>

#ifdef Q_OS_UNIX
#include <cerrno>
#include <unistd.h>
#endif

namespace {

/// The name must not outlive the content: both reach the disk, in this order.
bool storeOnDisk(const QSaveFile& file)
{
#ifdef Q_OS_UNIX
    // Some network disks know no such call and have the data all the same.
    return fsync(file.handle()) == 0 || errno == EINVAL || errno == ENOSYS;
#else
    Q_UNUSED(file);
    return true;
#endif
}

/// USB sticks refuse some characters, and all disks long names, but not others in the same place.
bool refusesName(const QFileInfo& file)
{
    const auto takes = [&](const QString& name) {
        // As QSaveFile names its own, though on some disks only when somebody asks for the name.
        QTemporaryFile trial(file.absolutePath() + '/' + name + ".XXXXXX");
        return trial.open() && !trial.fileName().isEmpty();
    };
    return !takes(file.fileName()) && takes("trial");
}

} // namespace

QByteArray HVUtils::contentOf(const QString& path, qint64 limit)
{
    QFile file(path);
    // Reading a pipe would wait for whoever writes into it.
    const bool isUsable = QFileInfo(file).isFile() && file.size() <= limit;
    return isUsable && file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

bool HVUtils::commit(QSaveFile* file)
{
    if (!file->flush() || file->error() != QFileDevice::NoError || !storeOnDisk(*file))
        file->cancelWriting();
    return file->commit();
}

QString HVUtils::whyUnwritten(const QString& path)
{
    const auto tr = [](const char* text) { return QCoreApplication::translate("HVUtils", text); };
    const QFileInfo file(path);
    const QFileInfo folder(file.absolutePath());
    if (!folder.isDir()) return tr("The folder doesn't exist.");
    if (file.isDir()) return tr("There is a folder of that name.");
    if (file.exists() && !file.isWritable()) return tr("You have no right to change the file.");
    if (!folder.isWritable()) return tr("You have no right to write into the folder.");
    if (refusesName(file))
        return tr("The disk refuses this name: it is too long, or has a character such as : or ?.");
    const qint64 room = QStorageInfo(folder.filePath()).bytesAvailable();
    constexpr qint64 PLENTY = qint64(1) << 30;
    return room >= 0 && room < PLENTY
               ? tr("The disk is full: it has room for %1 only.")
                     .arg(QLocale().formattedDataSize(room, 0, QLocale::DataSizeTraditionalFormat))
               : tr("The disk refuses the data.");
}

QString HVUtils::outOfMemory()
{
    return QCoreApplication::translate(
        "HVUtils", "There is not enough memory. Closing other pictures or programs helps.");
}

bool HVUtils::isPlainFileName(const QString& name)
{
    return !name.isEmpty() && name != "." && name != ".." && !name.contains('/') &&
           !name.contains('\\');
}
