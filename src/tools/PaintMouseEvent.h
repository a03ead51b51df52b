#pragma once

#include <QMouseEvent>

/// A mouse event of the canvas. pos() is the document position in whole pixels, posF() the exact
/// one, realPos() the position on the canvas widget, pressure() that of the pen (1.0 for a mouse).
/// Overlay scenes read it as a plain mouse event, so its base carries the document position too.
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

    /// The place among shapes, guides and gridlines: they count from the corners of pixels, posF()
    /// from their middles. Where one moves, the other goes along.
    QPointF overlayPos() const { return m_overlayPos; }
    void setOverlayPos(const QPointF& pos) { m_overlayPos = pos; }

    QPointF realPos() const { return m_realPos; }
    void setRealPos(const QPointF& pos) { m_realPos = pos; }
    double pressure() const { return m_pressure; }
    void setPressure(double pressure) { m_pressure = pressure; }

private:
    QPoint m_pos;
    QPointF m_overlayPos;
    QPointF m_realPos;
    double m_pressure = 1.0;
};
