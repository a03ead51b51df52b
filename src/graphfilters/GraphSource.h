#pragma once

#include <QImage>

#include <mutex>

/// A picture as graph filters read it: its clear pixels have the colour of what lies nearest. They
/// hold black, which filters that look around a pixel would draw as a rim around everything that is
/// cut out. All of it is worked out once, when a graph first asks for it.
class GraphSource
{
public:
    GraphSource(const QImage& picture)
        : m_picture(picture)
    {
    }

    /// In Format_ARGB32. Any thread may ask. Throws std::bad_alloc.
    const QImage& pixels() const;

private:
    mutable std::once_flag m_isFilled;
    mutable QImage m_picture;
};
