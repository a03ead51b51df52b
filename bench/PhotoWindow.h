#pragma once

#include "UserInput.h"
#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "canvas/PaintCanvas.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "layers/LayerMgr.h"
#include "tools/view/Scale.h"

/// The program's window with photos of full layers, worked with as a user does. Every event ends
/// with the repainted window.
class PhotoWindow
{
public:
    static constexpr QSize PHOTO{4000, 3000};

    explicit PhotoWindow(int layers, int zoom = 25)
        : m_host(m_window.paintTool())
    {
        m_window.resize(1600, 1000);
        m_window.skipWelcomeScreen();
        m_window.show();
        open(layers);
        m_host->tool<Scale>()->setScale(zoom);
        QApplication::processEvents();
    }
    ~PhotoWindow()
    {
        m_host->setUndoStack(nullptr);
        while (m_host->hasDocuments()) m_host->removeDocument(m_host->currentDocumentId());
    }
    PaintTool* operator->() { return m_host; }
    TEDocument* document() const { return m_host->layerManager()->currentDocument(); }

    void open(int layers)
    {
        LayerList list;
        for (int i = 0; i < layers; ++i) {
            QImage image(PHOTO, QImage::Format_ARGB32_Premultiplied);
            image.fill(QColor::fromHsv(i * 30 % 360, 120, 200, i ? 60 : 255));
            list.append({image, QString()});
        }
        m_host->prepareDocument(PHOTO, m_host->layerManager()->generateDocumentId(), list);
        m_host->setUndoStack(document()->undoStack());
    }

    Tool* activate(const QString& tool)
    {
        Tool* active = m_host->toolsMap().value(tool);
        active->activate();
        repaint();
        return active;
    }

    /// Positions lie on the visible part of the picture, in pixels of the screen.
    void press(const QPoint& pos = way(0), Qt::KeyboardModifiers keys = {})
    {
        m_mouse.press(canvas(), onCanvas(pos), keys);
        repaint();
    }
    void move(const QPoint& pos)
    {
        m_mouse.move(canvas(), onCanvas(pos));
        repaint();
    }
    void release(const QPoint& pos = way(0))
    {
        m_mouse.release(canvas(), onCanvas(pos));
        repaint();
    }
    void pen(QEvent::Type type, const QPoint& pos, double pressure)
    {
        sendPen(type, canvas(), onCanvas(pos), pressure);
        repaint();
    }
    /// The way of a lively hand: it crosses the window in about 40 events.
    static QPoint way(int step)
    {
        return QPoint(450 + int(350 * std::sin(step * 0.08)),
                      330 + int(250 * std::sin(step * 0.11)));
    }

    void type(QChar character)
    {
        typeText(canvas(), character);
        repaint();
    }

    void undo()
    {
        document()->undoStack()->undo();
        repaint();
    }
    void redo()
    {
        document()->undoStack()->redo();
        repaint();
    }

    /// What is due at once, without the pause that the platform makes between frames.
    void repaint()
    {
        QApplication::sendPostedEvents();
        QEvent request(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(&m_window, &request);
    }

private:
    QWidget* canvas() const { return m_host->viewport()->canvas(); }
    QPoint onCanvas(const QPoint& pos) const
    {
        return canvas()->visibleRegion().boundingRect().topLeft() + pos;
    }

    MainWindow m_window;
    Mouse m_mouse;
    PaintTool* m_host;
};
