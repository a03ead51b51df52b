#pragma once

#include "options/editors/Interpolant.h"

#include <QImage>
#include <QWidget>

/// A curve from 0 to 255 in both directions that the user bends by its points, in front of a
/// picture. A click adds a point, Ctrl and a click removes one. The Tab key stops at each point,
/// the arrow keys move it, Insert adds one behind it and Delete removes it.
class CurvesFilterWidget : public QWidget
{
    Q_OBJECT

public:
    explicit CurvesFilterWidget(QWidget* parent = nullptr);

    /// Begins with the straight line that changes nothing, without a signal.
    void initialize(const QImage& image);
    /// What the curve runs through, from left to right: one point for each x.
    QList<QPointF> points() const;
    const Interpolant& curve() const { return m_curve; }

    QSize sizeHint() const override { return {256, 256}; }

signals:
    void changed();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QPoint toCurve(const QPoint& pos) const;
    QPointF toWidget(const QPointF& point) const;
    /// The first point within a box around this place, or -1.
    int findNearestPoint(const QPoint& place, const QSize& box) const;
    void insertPoint();
    /// Gives the keys another point, or with -1 none.
    void choosePoint(int point);
    /// The current point's place in numbers.
    QString placeText() const;
    void rebuild();

    QImage m_image;
    /// From left to right, but for one that is being dragged.
    QList<QPointF> m_points;
    Interpolant m_curve;
    /// The point under the pointer or that the keys move, or -1.
    int m_current = -1;
    bool m_isPressed = false;
};
