#pragma once

#include <QFile>
#include <QTemporaryDir>

#include <optional>

/// A file in memory that has a path all the same, for libraries that know nothing else.
class MemoryFile
{
public:
    /// Some libraries choose what they write by the suffix. Without one no folder is needed, which
    /// would stay if a damaged file ended the process.
    explicit MemoryFile(const QString& suffix = {});

    /// Empty when there is no such file.
    QString path() const { return m_path; }
    QByteArray contents();
    bool store(const QByteArray& data);

private:
    QFile m_file;
    std::optional<QTemporaryDir> m_folder;
    QString m_path;
};
