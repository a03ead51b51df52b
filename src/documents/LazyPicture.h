#pragma once

#include <QImage>
#include <QRegion>

#include <functional>

/// A picture that is drawn when somebody reads it, and only where it is read. Changes mark
/// rectangles stale. Its pixels are kept from the first time that the whole picture is read.
class LazyPicture
{
public:
    /// Replaces the pixels of `area` in `target`, which shows the picture from `origin` on.
    using Draw = std::function<void(QImage* target, const QRect& area, const QPoint& origin)>;

    void setSize(const QSize& size);
    /// Keeps all pixels that are read from now on.
    void keep();
    /// Forgets the pixels until they are read again.
    void drop() { setSize(m_size); }
    void invalidate(const QRect& rect);
    /// Transparent outside the picture; the kept picture itself, shared, when `rect` is all of it.
    QImage read(const QRect& rect, const Draw& draw);

private:
    QSize m_size;
    QImage m_image;
    QRegion m_stale;
};
