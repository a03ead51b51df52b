#pragma once

#include <QFile>
#include <QTemporaryDir>

/// A file in memory that has a path all the same, for libraries that write to nothing else.
class MemoryFile
{
public:
    /// Some libraries choose what they write by the suffix.
    explicit MemoryFile(const QString& suffix);

    /// Empty when there is no such file.
    QString path() const { return m_path; }
    QByteArray contents();

private:
    QFile m_file;
    QTemporaryDir m_folder;
    QString m_path;
};
