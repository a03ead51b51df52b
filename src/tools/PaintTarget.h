#pragma once

#include <QImage>
#include <QList>
#include <QRect>

class PaintChain;

/// One station of a paint chain. Pixels come in from above through chain() and go down through
/// affectedArea() and output(); input() is what the station works on. The default bodies pass
/// everything on.
class PaintTarget
{
public:
    virtual ~PaintTarget() = default;

    virtual QImage input();
    virtual QRect inputRect() const;
    virtual void chain(const QImage& image, const QRect& rect);
    /// Called exactly once for each rectangle that affectedArea() reported.
    virtual QImage output(const QRect& rect);
    virtual QList<QRect> affectedArea();
    /// The pixels that a commit would replace there, also outside inputRect(); null from stations
    /// that hold none.
    virtual QImage pixels(const QRect&) { return {}; }
    /// Opaque where pixels that come in pass on, as large as inputRect(); null when they all do.
    virtual QImage stencil() { return {}; }

    PaintChain* paintChain() const { return m_paintChain; }

protected:
    QList<QRect> m_queuedRects;
    QList<QImage> m_queuedImages;

private:
    friend class PaintChain;
    PaintChain* m_paintChain = nullptr;
};
