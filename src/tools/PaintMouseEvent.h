#pragma once

#include <QMouseEvent>
#include <QRect>

/// A mouse event of the canvas. It tells where the pointer is in the document in two ways, since
/// strokes count from the middles of pixels, and shapes, guides and frames from their corners:
/// - posF() is 20.0 in the middle of pixel 20; pos() is the pixel,
/// - overlayPos() is 20.0 where pixel 20 begins.
/// On a line that attracts the pointer both are the line's place, but strokes stay within the
/// picture.
///
/// realPos() is the position on the canvas widget, pressure() that of the pen (1.0 for a mouse).
/// Overlay scenes read it as a plain mouse event, so its base carries posF().
class PaintMouseEvent : public QMouseEvent
{
public:
    explicit PaintMouseEvent(const QMouseEvent& event);
    PaintMouseEvent(const PaintMouseEvent& other) = default;
    PaintMouseEvent& operator=(const PaintMouseEvent& other) = default;
    PaintMouseEvent* clone() const override { return new PaintMouseEvent(*this); }

    QPoint pos() const { return m_pos; }
    void setPos(const QPoint& pos) { setPosF(pos); }
    QPointF posF() const { return position(); }
    /// Moves the event; the whole position is rounded with halves upwards.
    void setPosF(const QPointF& pos);

    /// Goes along with posF(). What attracts the pointer may set it alone.
    QPointF overlayPos() const { return posF() + m_toOverlay; }
    void setOverlayPos(const QPointF& pos) { m_toOverlay = pos - posF(); }
    /// Moves it onto lines through `place`: across onto upright ones, up or down onto level ones.
    /// Where the picture ends, at `end`, posF() is that of the last pixel.
    void moveOnto(Qt::Orientations lines, const QPointF& place, const QPointF& end);
    /// Where an outline goes: to the first corner of pos(), or to one that attracts the pointer.
    QPoint corner() const;
    /// The pixel under the pointer. On a line that attracts it there is none: it has no width, or
    /// no height, and lies between two pixels.
    QRect spot() const { return {m_pos, QSize(m_toOverlay.x() != 0, m_toOverlay.y() != 0)}; }

    QPointF realPos() const { return m_realPos; }
    void setRealPos(const QPointF& pos) { m_realPos = pos; }
    double pressure() const { return m_pressure; }
    void setPressure(double pressure) { m_pressure = pressure; }

private:
    QPoint m_pos;
    QPointF m_toOverlay{0.5, 0.5};
    QPointF m_realPos;
    double m_pressure = 1.0;
};
