#pragma once

#include "tools/AbstractMouseEventLink.h"
#include "tools/PaintMouseEvent.h"
#include "tools/Tool.h"

#include <optional>

/// The first link of the event chain that works for the tool in use. It turns moves with a button
/// held into drag events, and gives Shift its meaning: the first click marks a point, each further
/// one draws a straight segment from the last, a drag keeps to the row or column in which it began.
class CoreMouseEventFilter : public Tool, public AbstractMouseEventLink
{
    Q_OBJECT

public:
    static inline const QString UUID = "{480e82cb-abe2-47a3-bf67-b1f40ce4cbb3}";

    explicit CoreMouseEventFilter(QObject* parent);

    QString toolName() const override { return QString(); }
    QPixmap toolIcon() const override { return QPixmap(); }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return QString(); }

    /// Off for tools that give Shift a meaning of their own.
    void setShiftModeEnabled(bool enabled) { m_shiftModeEnabled = enabled; }

    /// Off for tools that drag things about: with Shift they keep to a row or column, but a press
    /// begins where it is, not where the last one ended.
    void setSegmentsEnabled(bool enabled) { m_segmentsEnabled = enabled; }

    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mousePassedEvent(PaintMouseEvent& event) override;
    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    /// For a tool without a use for double clicks it is a press like any other: quick strokes side
    /// by side arrive that way.
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void keyReleaseEvent(QKeyEvent& event) override;
    void focusOutEvent(QFocusEvent& event) override;

private:
    enum class Lock { None, Horizontal, Vertical };

    struct Place
    {
        QPointF inDocument;
        QPointF onScreen;
    };

    using Handler = void (AbstractEventListener::*)(PaintMouseEvent&);

    void forgetShift();
    /// Nothing, unless a button is held.
    void drag(PaintMouseEvent& event, Handler handler);
    void sendHeldPress();
    static Place placeOf(const PaintMouseEvent& event)
    {
        return {event.posF(), event.globalPosition()};
    }
    QPointF lockedPosition(const QPointF& pos) const;

    bool m_shiftModeEnabled = false;
    bool m_segmentsEnabled = true;
    bool m_buttonDown = false;
    bool m_shiftDown = false;
    Lock m_lock = Lock::None;
    /// Where the row or column of a locked drag runs through. Like the other points it is exact, so
    /// that what begins at a real press goes on straight.
    Place m_anchor;
    Place m_lastMove;
    /// Where the next straight segment begins.
    std::optional<QPointF> m_lastPoint;
    /// A press with Shift, held back until it is known to begin a drag.
    std::optional<PaintMouseEvent> m_heldPress;
};
