#pragma once

#include <QImage>
#include <QWidget>

/// A thumbnail of the document with a frame around the part that the canvas shows; dragging the
/// frame scrolls the canvas. All coordinates are pixels of the thumbnail.
class NavigatorWidget : public QWidget
{
    Q_OBJECT

public:
    /// The longest side of every thumbnail.
    static constexpr int DEFAULT_SIZE = 70;

    explicit NavigatorWidget(QWidget* parent = nullptr);

    QRectF navigationRect() const { return m_navigationRect; }
    bool isVisibleNavigationRect() const { return m_rectVisible; }

public slots:
    void setNavigationRect(QRectF rect);
    void resize(QSize size);
    void setImage(QImage img);
    void setVisibleNavigationRect(bool visible);

signals:
    /// Only when the user moves the frame.
    void navigationRectUpdated(QRectF newRect);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    /// The frame as it is seen and taken: at large zooms the exact one is a mere dot.
    QRectF frame() const;
    void moveNavigationRect(const QPointF& delta);

    QRectF m_navigationRect{0, 0, 2, 2};
    QImage m_thumbnail;
    bool m_dragging = false;
    QPointF m_lastPos;
    QRectF m_bounds{0, 0, DEFAULT_SIZE, DEFAULT_SIZE};
    bool m_rectVisible = false;
};
