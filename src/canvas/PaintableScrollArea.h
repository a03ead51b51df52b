#pragma once

#include <QPixmap>
#include <QPointer>
#include <QScrollArea>

class InnerPaintCanvas;
class QGraphicsScene;

/// The scroll area around the canvas. It takes dropped files and filters, hands pointer and keys in
/// the margin on to the canvas, so that a stroke may begin outside the picture, and draws there the
/// overlays that reach beyond the document.
class PaintableScrollArea : public QScrollArea
{
    Q_OBJECT

public:
    explicit PaintableScrollArea(QWidget* parent);

    void setScene(QGraphicsScene* scene);
    void setInnerPaintCanvas(InnerPaintCanvas* canvas);

public slots:
    /// Repaints the margin around the canvas.
    void visualize();
    /// In percent.
    void setScale(int scale);

signals:
    void dropFiles(QStringList fileNames);

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    /// True when the event is the canvas's business.
    bool forwardMouse(QMouseEvent* event);
    void drawShadow(QPainter* painter);
    void drawOverlay(QPainter* painter, const QRect& rect);

    QPointer<QGraphicsScene> m_scene;
    double m_scale = 1.0;
    QPointer<InnerPaintCanvas> m_canvas;
    /// The stroke that is going on began outside the canvas.
    bool m_pressedInMargin = false;
    QPixmap m_shadow;
};
