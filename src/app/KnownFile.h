#pragma once

#include <QDateTime>
#include <QFileInfo>

/// A file as it was when the program read or wrote it last.
class KnownFile
{
public:
    KnownFile() = default;
    explicit KnownFile(const QString& path)
        : m_path(path)
        , m_place(QFileInfo(path).canonicalFilePath())
        , m_time(QFileInfo(path).lastModified())
        , m_size(QFileInfo(path).size())
    {
    }

    QString path() const { return m_path; }
    /// Also by another way through the folders. Files that are missing are the same by name only.
    /// Asks no disk: one of them may hang by now, and with it whoever asks.
    bool isSame(const KnownFile& other) const
    {
        return m_path == other.m_path || (!m_place.isEmpty() && m_place == other.m_place);
    }
    /// Another program, or another window of this one, has written it since.
    bool isReplaced() const
    {
        const KnownFile now(m_path);
        return QFileInfo::exists(m_path) && (now.m_time != m_time || now.m_size != m_size);
    }

private:
    QString m_path;
    /// Without links.
    QString m_place;
    QDateTime m_time;
    qint64 m_size = 0;
};
