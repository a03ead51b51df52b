#pragma once

class QSaveFile;

namespace HVUtils {

/// Puts a written file in the place of the old one, or leaves the old one and returns false. Use it
/// instead of QSaveFile::commit(), which reports success when the last buffered bytes found no room
/// on the disk.
bool commit(QSaveFile* file);

} // namespace HVUtils
