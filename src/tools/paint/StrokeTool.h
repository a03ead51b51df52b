#pragma once

#include "tools/AbstractEventListener.h"
#include "tools/CanvasTool.h"
#include "tools/PreviewArea.h"
#include "tools/Visualiser.h"

class QPainterPath;

/// The base of the tools that paint while a button is held. One button makes one stroke, and the
/// others do nothing meanwhile. Every stroke comes to its end: when its release gets lost, the next
/// press ends it, or the tool's deactivation, or whatever needs the whole document, such as a save.
/// Then the preview goes.
class StrokeTool : public CanvasTool, public Visualiser, public AbstractEventListener
{
    Q_OBJECT

public:
    void onDeactivate() override;
    void finishEdit() override;

    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }
    void setVisualisationCanvas(PaintChain* canvas) override { m_visualisation = canvas; }

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mousePassedEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void keyReleaseEvent(QKeyEvent& event) override;
    void focusOutEvent(QFocusEvent& event) override;

protected:
    explicit StrokeTool(QObject* parent);

    virtual void beginStroke(const PaintMouseEvent& event) = 0;
    /// Each place on the pointer's way, for strokes that follow it. Nothing needs to be shown yet.
    virtual void passThrough(const PaintMouseEvent&) {}
    /// Shows the stroke up to the last of these places.
    virtual void continueStroke(const PaintMouseEvent& event) = 0;
    /// Where the button came up, for strokes that reach to there. finishStroke() follows.
    virtual void endStrokeAt(const QPoint&) {}
    /// Commits the stroke; returns where.
    virtual QRect finishStroke() = 0;
    /// Shift, which marked the beginning of a line, is up: the mark goes.
    virtual void dropMark() { wipePreview(); }

    bool isStroking() const { return m_button != Qt::NoButton; }
    PaintChain* canvas() const { return m_canvas; }
    PaintChain* visualisation() const { return m_visualisation; }
    void showPreview(PaintChain* canvas, const QImage& image, const QRect& rect);
    void wipePreview();
    /// The way along a shape, from the pixel that one of its points lies in to that of the next.
    static QPainterPath throughPixels(const QPainterPath& shape);

private:
    void finish();

    PaintChain* m_canvas = nullptr;
    PaintChain* m_visualisation = nullptr;
    /// The button whose stroke is in progress.
    Qt::MouseButton m_button = Qt::NoButton;
    PreviewArea m_preview;
};
