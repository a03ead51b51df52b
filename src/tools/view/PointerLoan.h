#pragma once

#include "tools/AbstractMouseEventLink.h"

#include <QObject>

/// Lends the pointer to the navigation tool for as long as Space is held, whatever tool is in use.
/// That one stays the active tool, with its frame, its floating pixels and its settings, and goes
/// on hearing the keys: it only learns nothing of the pointer, since this is the first link of the
/// event chain. A drag stays with whom it began, so a loan begins and ends between two drags.
class PointerLoan final : public QObject, public AbstractMouseEventLink
{
    Q_OBJECT

public:
    explicit PointerLoan(AbstractEventListener* borrower);

    bool isOpen() const { return m_isOpen; }
    /// The key is down: the loan begins, at once or after the drag that is under way.
    void begin();
    /// The key is up, or its release will not come.
    void end();

    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mousePassedEvent(PaintMouseEvent& event) override;
    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;
    void wheelEvent(QWheelEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void keyReleaseEvent(QKeyEvent& event) override;
    void focusOutEvent(QFocusEvent& event) override;

signals:
    void changed(bool isOpen);

private:
    AbstractEventListener* owner() const { return m_isOpen ? m_borrower : nextListener(); }
    void send(PaintMouseEvent& event, void (AbstractEventListener::*handler)(PaintMouseEvent&));
    /// `isDragging` tells whether a button is down now.
    void settle(bool isDragging);

    AbstractEventListener* const m_borrower;
    bool m_isKeyDown = false;
    bool m_isDragging = false;
    bool m_isOpen = false;
};
