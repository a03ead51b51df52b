#pragma once

#include "canvas/InnerPaintCanvas.h"
#include "tools/CursorReceiver.h"

#include <QPointer>
#include <QWidget>

#include <functional>

class CanvasVisualisationLayer;
class HorizontalRulerBar;
class PaintableScrollArea;
class QGridLayout;
class VerticalRulerBar;

/// The canvas in its scroll area, with a ruler above and at the left and the origin handle in the
/// corner. It moves the rulers' origin, drags guides out of the rulers and reports which part of
/// the canvas is visible.
class ScrollCanvas : public QWidget, public CursorReceiver
{
    Q_OBJECT

public:
    explicit ScrollCanvas(QWidget* parent = nullptr);
    ~ScrollCanvas() override;

    InnerPaintCanvas* canvas() { return &m_canvas; }
    /// The layer for overlays that reach beyond the document.
    VectorPaintTarget* scrollCanvasVisualisation() const;
    void setCanvasSize(const QSize& size);
    /// The visible part of the canvas, in pixels of the canvas widget.
    QRect visibleViewportArea() const;
    /// The room there is for the canvas, whether it fills it or not; empty until it is shown.
    QSize viewportSize() const;
    /// The pointer's last place, in coordinates of the scroll area.
    QPoint mousePos() const;

    void setCursorBuilder(CursorBuilder* builder) override;
    void setRulers(HorizontalRulerBar* horizontal, VerticalRulerBar* vertical,
                   QWidget* pos0Changer);

public slots:
    /// In percent.
    void setScale(int scale);
    /// Scrolls to the rectangle's top left corner.
    void setVisibleRect(QRect visibleRect);
    void moveVisibleArea(QPoint offset);
    void documentChanged();
    void drawCursor();

signals:
    /// Both in pixels of the canvas widget.
    void visibleRectChanged(QRect fullRect, QRect visibleRectCanvas);
    /// While a guide is dragged out of a ruler; in document pixels.
    void addingGuide(QPoint pos, Qt::Orientation orientation);
    void endAddingGuide(QPoint pos);
    /// In global coordinates.
    void showRulersMenu(QPoint pos);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    /// Runs a change that moves several things; the visible part is announced once, afterwards.
    void changeView(const std::function<void()>& change);
    void announceVisibleRect();
    void onCanvasMoved();
    bool isPos0ChangerContains(const QPoint& pos) const;
    bool isHRulerContains(const QPoint& pos) const;
    bool isVRulerContains(const QPoint& pos) const;
    QPoint documentPos(const QPoint& pos) const;

    InnerPaintCanvas m_canvas;
    PaintableScrollArea* m_scrollArea;
    QPointer<HorizontalRulerBar> m_hRuler;
    QPointer<VerticalRulerBar> m_vRuler;
    QPointer<QWidget> m_pos0Changer;
    bool m_movingOrigin = false;
    bool m_addingHGuide = false;
    bool m_addingVGuide = false;
    QGridLayout* m_layout;
    CanvasVisualisationLayer* m_visualisation;
    QPoint m_mousePos;
    QPointer<CursorBuilder> m_cursorBuilder;
    /// That of the screen for which the cursors are drawn.
    double m_cursorRatio = 0;
    bool m_changingView = false;
};
