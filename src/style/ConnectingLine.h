#pragma once

#include <QPainterPath>
#include <QPen>
#include <QPointF>

class QPainter;

/// A drawable connector between two points: straight, left-right (leaves sideways) or top-bottom
/// (leaves up or down), with rounded corners and an arrow head on its way that points to the end.
/// The first setter builds the paths; they follow every later change.
class ConnectingLine
{
public:
    static const QString ID_TAG_ANTIALIASING;
    static constexpr double DEFAULT_ARROW_LENGTH = 15.0;
    static constexpr double DEFAULT_ARC_RADIUS = 20.0;

    ConnectingLine() = default;

    /// Also resets the antialiasing of all connectors to what the style file says.
    ConnectingLine(const QPointF& begin, const QPointF& end, bool bumpHorizontalLine,
                   bool straight);

    void setBegin(const QPointF& point);
    void setEnd(const QPointF& point);
    void setLinePosition(const QPointF& begin, const QPointF& end);

    void setTopBottom(bool topBottom);
    /// A top-bottom line between almost level points passes above them (true) or below.
    void setBumpHorizontalLine(bool above);
    void setArcRadius(double radius);
    void setArrowLength(double length);
    void setPenLine(const QPen& pen);
    void setPenArrow(const QPen& pen);

    void update();
    QPainterPath path() const;
    void draw(QPainter& painter) const;

    static void setAntialiasing(bool on) { m_Antialiasing = on; }
    static bool getAntialiasing() { return m_Antialiasing; }

private:
    double cornerRadius() const;
    bool isNearlyLevel() const;
    void createLine(const QPointF& begin, const QPointF& end);
    void createLeftRightLine(const QPointF& left, const QPointF& right, double radius);
    void createTopBottomLine(QPointF upper, QPointF lower, double radius);
    void createTopBottomHorisontalLine(QPointF left, QPointF right);
    void createArrow(const QPointF& begin, const QPointF& end);

    static bool m_Antialiasing;

    QPen m_penLine{Qt::black, 0};
    QPen m_penArrow{Qt::black, 0};
    QPainterPath m_pathLine;
    QPainterPath m_pathArrow;
    QPointF m_begin;
    QPointF m_end;
    double m_arcRadius = DEFAULT_ARC_RADIUS;
    bool m_bumpHorizontalLine = false;
    bool m_straight = false;
    double m_arrowLength = DEFAULT_ARROW_LENGTH;
    bool m_topBottom = false;
};
