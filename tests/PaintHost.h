#pragma once

#include "DialogAnswers.h"
#include "UserInput.h"
#include "app/PaintTool.h"
#include "canvas/PaintCanvas.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "layers/LayerMgr.h"
#include "tools/guides/GuidesTool.h"
#include "tools/view/Scale.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QMenu>
#include <QSpinBox>
#include <QUndoStack>

/// The real tool host with a document, at 100 % unless told otherwise, worked with by mouse and
/// keys as a user does. Positions are document pixels.
class PaintHost
{
public:
    explicit PaintHost(const QSize& size = {200, 150}) { newDocument(size); }
    ~PaintHost()
    {
        UndoStack::instance()->setStack(nullptr);
        while (m_host.hasDocuments()) m_host.removeDocument(m_host.currentDocumentId());
    }
    PaintTool* operator->() { return &m_host; }

    int newDocument(const QSize& size)
    {
        m_host.createNewDocument(size);
        setZoom(100);
        m_host.setUndoStack(steps());
        return document()->id();
    }
    void setZoom(int percent)
    {
        m_host.tool<Scale>()->setScale(percent);
        m_zoom = percent / 100.0;
    }
    void showDocument(int id)
    {
        m_host.switchDocument(id);
        m_host.setUndoStack(steps());
    }
    TEDocument* document() const { return m_host.layerManager()->currentDocument(); }
    QUndoStack* steps() const { return document()->undoStack(); }
    InnerPaintCanvas* canvas() const { return m_host.viewport()->canvas(); }

    /// From now on moves wait for one another, as when the program can't follow the pointer.
    void setBusy() { m_isBusy = true; }

    void press(const QPointF& pos, Qt::MouseButton button = Qt::LeftButton,
               Qt::KeyboardModifiers modifiers = Qt::NoModifier)
    {
        m_mouse.press(canvas(), onCanvas(pos), modifiers, button);
        deliver();
    }
    void move(const QPointF& pos, Qt::KeyboardModifiers modifiers = Qt::NoModifier)
    {
        m_mouse.move(canvas(), onCanvas(pos), modifiers);
        deliver();
    }
    void release(const QPointF& pos, Qt::MouseButton button = Qt::LeftButton,
                 Qt::KeyboardModifiers modifiers = Qt::NoModifier)
    {
        m_mouse.release(canvas(), onCanvas(pos), modifiers, button);
        deliver();
    }
    void click(const QPointF& pos, Qt::KeyboardModifiers modifiers = Qt::NoModifier)
    {
        press(pos, Qt::LeftButton, modifiers);
        release(pos, Qt::LeftButton, modifiers);
    }
    /// The second press of a quick pair; its release is still to come.
    void doubleClick(const QPointF& pos)
    {
        m_mouse.doubleClick(canvas(), onCanvas(pos));
        deliver();
    }
    void drag(const QList<QPointF>& way, Qt::KeyboardModifiers modifiers = Qt::NoModifier)
    {
        press(way.first(), Qt::LeftButton, modifiers);
        for (const QPointF& pos : way.mid(1)) move(pos, modifiers);
        release(way.last(), Qt::LeftButton, modifiers);
    }
    void key(int key, Qt::KeyboardModifiers modifiers = Qt::NoModifier, const QString& text = "")
    {
        pressKey(canvas(), key, text, modifiers);
    }
    /// Chooses the button or menu entry of a tool.
    void trigger(const QString& text)
    {
        for (Tool* tool : m_host.toolPlainList())
            for (QAction* action : tool->toolActions().actions())
                if (action->text() == text) return action->trigger();
        qFatal("no action %s", qPrintable(text));
    }
    /// From now on the picture's edges attract the pointer.
    void snapToBoundaries()
    {
        for (const QAction* action : m_host.tool<GuidesTool>()->toolActions().actions())
            if (action->text() == "Snap To") action->menu()->actions().last()->trigger();
    }

private:
    /// A mouse tells whole pixels of the screen.
    QPointF onCanvas(const QPointF& pos) const
    {
        const QPointF place = (pos + QPointF(0.5, 0.5)) * m_zoom;
        return {std::floor(place.x()), std::floor(place.y())};
    }
    void deliver()
    {
        if (!m_isBusy) canvas()->deliverMoves();
    }

    PaintTool m_host{nullptr};
    Mouse m_mouse;
    double m_zoom = 1;
    bool m_isBusy = false;
};
