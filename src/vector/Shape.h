#pragma once

#include "vector/Curve.h"

#include <QGraphicsObject>
#include <QMap>

#include <memory>

class QGraphicsSceneMouseEvent;

namespace te_vector {

class EditMode;
class Mode;
class Shape;

enum ModeType { EditModeType = 0, SelectModeType = 1 };

/// What a shape consists of. The shape shares it with its modes, which do the editing.
struct Impl
{
    QList<Curve> m_curves;
    PointPtr m_currentPoint;
    int m_selectedCurve = -1;
    int m_controlSide = 0;
    QVector2D m_pendingStartVector;
    QList<PointPtr> m_selectedPoints;
    QRectF m_selectionRect;
    Shape* m_owner = nullptr;
    /// How far from the mouse a point is still hit, on both axes.
    double m_reach = 5;

    QRectF hitSquare(const QPointF& pos) const;
    /// The selected curve, or null when the index names none.
    Curve* selectedCurve();
};

/// The editable bezier figure of a vector overlay: curves over shared points, drawn and edited by
/// the mouse through one of two modes.
class Shape : public QGraphicsObject
{
    Q_OBJECT

public:
    Shape();
    ~Shape() override;

    void addPath(const QPainterPath& path);
    QPainterPath toPath() const;
    QByteArray serialize() const;
    void deserialize(const QByteArray& bytes);
    bool isEmpty() const;
    bool isNull() const { return !m_impl; }
    bool hasItemInside(const QRectF& sceneRect) const;

    ModeType modeType() const { return m_modeType; }
    void setModeType(ModeType type);
    void mousePress(QGraphicsSceneMouseEvent* event);
    void mouseMove(QGraphicsSceneMouseEvent* event);
    void mouseRelease(QGraphicsSceneMouseEvent* event);

    QRectF boundingRect() const override { return m_boundingRect; }
    QRectF affectedArea() const { return m_affectedArea; }
    /// Fits the item to its curves when it does not hold the rectangle already.
    void updateBoundingRect(const QRectF& rect);

    /// The next click is not joined to the last point.
    void beginNewLine();
    void removeSelectedCurve();
    void joinPoints();
    void removeSelectedPoints();
    /// Makes the selected curve straight.
    void hideCtrlPoints();
    /// Gives the selected curve handles on its chord.
    void showCtrlPoints();
    void setShowBasePoints(bool on);
    void setShowControlPoints(bool on);
    void setReach(double reach) { m_impl->m_reach = reach; }
    void setVisualisationMode(bool on) { m_visualisationMode = on; }
    bool visualisationMode() const { return m_visualisationMode; }

    QSharedPointer<Impl> impl() const { return m_impl; }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

signals:
    void changed();

private:
    struct Outline;

    using MouseStep = QRectF (Mode::*)(const QPointF&, Qt::MouseButton, Qt::KeyboardModifiers);
    void handleMouse(QGraphicsSceneMouseEvent* event, MouseStep step);
    EditMode* editMode() const;
    void uniteWithCurves();
    Outline& outline() const;

    void drawMarks(QPainter* painter, const QTransform& toDevice) const;
    void drawSelectedPoints(QPainter* painter, const QTransform& toDevice) const;
    void drawSelectedRect(QPainter* painter) const;
    void drawCurrentPoint(QPainter* painter, const QTransform& toDevice) const;

    QSharedPointer<Impl> m_impl;
    ModeType m_modeType = EditModeType;
    QMap<ModeType, Mode*> m_modes;
    QRectF m_boundingRect{0, 0, 400, 400};
    QRectF m_affectedArea;
    Qt::MouseButton m_pressedButton = Qt::NoButton;
    bool m_visualisationMode = false;
    mutable std::unique_ptr<Outline> m_outline;
};

} // namespace te_vector
