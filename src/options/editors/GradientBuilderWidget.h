#pragma once

#include "options/editors/ColorPoint.h"
#include "options/editors/GradientPoint.h"
#include "options/editors/Interpolant.h"

class QGradient;

/// Edits the stops of a gradient as knobs on a strip, with a smooth curve through them over a
/// preview; alpha stops have a grid instead. A double click adds a stop, a knob's menu removes it.
/// It holds no stop or at least two.
class GradientBuilderWidget : public QWidget
{
    Q_OBJECT

public:
    static constexpr int DEFAULT_FIXED_SIZE = 80;

    explicit GradientBuilderWidget(GradientPoint::TypeValue type, QWidget* parent = nullptr);

    QList<ColorPoint> points() const;
    QList<QPointF> positionPoints() const;
    /// Replaces all stops; the first and the last become end stops.
    void setPoints(const QList<ColorPoint>& points);
    GradientPoint* addPoint(const QPointF& position);
    GradientPoint* addPoint(const ColorPoint& point);
    void reset();

    /// How opaque the curve is at x.
    double alphaAt(double x) const { return 1 - m_curve.valuePointAt(x); }
    QPointF pointAt(double x) const { return {x, alphaAt(x)}; }
    void updateGradient(QGradient* gradient) const;

signals:
    void onResize(QSize size);
    void itemAdded();
    void itemRemoved();
    void itemMoved(QPointF position);
    void itemColorChanged();

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    void paintGrid(QPainter* painter) const;
    void paintPreview(QPainter* painter) const;
    void removePoint(GradientPoint* point);
    void rebuildCurve();
    void keepOffNeighbours(QPointF* newPosition, const QPointF& oldPosition) const;
    const GradientPoint* neighbourAt(const QPointF& newPosition, const QPointF& oldPosition) const;
    void sortPoints();

    QList<GradientPoint*> m_points;
    Interpolant m_curve;
    GradientPoint::TypeValue m_type;
};
