#pragma once

#include "hv_utils/hvu_limits.h"

#include <QByteArray>
#include <QString>

class QSaveFile;

namespace HVUtils {

/// All of a file; nothing when it can't be read or has more bytes than `limit`. One with a hole
/// takes no room on the disk and any amount of memory.
QByteArray contentOf(const QString& path, qint64 limit = largestImageMemory());

/// Puts a written file in the place of the old one, or leaves the old one and returns false. Use it
/// instead of QSaveFile::commit(), which reports success when the disk has refused the data.
bool commit(QSaveFile* file);

/// What has kept a file from being written, as far as that can be seen afterwards: a sentence for
/// the user to read.
QString whyUnwritten(const QString& path);

/// The same where memory ran out before anything reached the disk.
QString outOfMemory();

/// True for a name from outside that stays in the folder it is put into: no path, no "..".
bool isPlainFileName(const QString& name);

} // namespace HVUtils
