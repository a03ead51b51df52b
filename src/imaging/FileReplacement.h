#pragma once

#include <QString>

namespace imaging {

/// A new file beside an old one, whose place it takes only once it is complete. Gone again when
/// commit() is never reached.
class FileReplacement
{
public:
    explicit FileReplacement(const QString& path);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    /// The file to write; empty when the folder takes none. Its suffix is the old file's.
    QString path() const { return m_path; }
    /// False when the written file cannot take the old one's place.
    bool commit();

private:
    QString m_target;
    QString m_path;
};

} // namespace imaging
