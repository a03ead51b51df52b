#include "style/ConnectingLine.h"

#include "style/HVStyleConfig.h"

#include <QPainter>

const QString ConnectingLine::ID_TAG_ANTIALIASING = "ConnectingLineAntialiasingFlag";
bool ConnectingLine::m_Antialiasing = true;

ConnectingLine::ConnectingLine(const QPointF& begin, const QPointF& end, bool bumpHorizontalLine,
                               bool straight)
    : m_begin(begin)
    , m_end(end)
    , m_bumpHorizontalLine(bumpHorizontalLine)
    , m_straight(straight)
{
    m_Antialiasing = HVStyleConfig::instance()->value<bool>(ID_TAG_ANTIALIASING);
}

void ConnectingLine::setBegin(const QPointF& point)
{
    m_begin = point;
    update();
}

void ConnectingLine::setEnd(const QPointF& point)
{
    m_end = point;
    update();
}

void ConnectingLine::setLinePosition(const QPointF& begin, const QPointF& end)
{
    m_begin = begin;
    m_end = end;
    update();
}

void ConnectingLine::setTopBottom(bool topBottom)
{
    m_topBottom = topBottom;
    update();
}

void ConnectingLine::setBumpHorizontalLine(bool above)
{
    m_bumpHorizontalLine = above;
    update();
}

void ConnectingLine::setArcRadius(double radius)
{
    m_arcRadius = radius;
    update();
}

void ConnectingLine::setArrowLength(double length)
{
    m_arrowLength = length;
    update();
}

void ConnectingLine::setPenLine(const QPen& pen)
{
    m_penLine = pen;
    update();
}

void ConnectingLine::setPenArrow(const QPen& pen)
{
    m_penArrow = pen;
    update();
}

void ConnectingLine::update()
{
    m_pathLine = {};
    m_pathArrow = {};
    createLine(m_begin, m_end);
    createArrow(m_begin, m_end);
}

QPainterPath ConnectingLine::path() const
{
    QPainterPath path = m_pathLine;
    if (!m_straight) path.addPath(m_pathArrow);
    return path;
}

void ConnectingLine::draw(QPainter& painter) const
{
    const bool antialiasing = painter.testRenderHint(QPainter::Antialiasing);
    const QPen pen = painter.pen();
    painter.setRenderHint(QPainter::Antialiasing, m_Antialiasing);
    painter.strokePath(m_pathLine, m_penLine);
    if (!m_straight) painter.strokePath(m_pathArrow, m_penArrow);
    painter.setPen(pen);
    painter.setRenderHint(QPainter::Antialiasing, antialiasing);
}

double ConnectingLine::cornerRadius() const
{
    return std::min({m_arcRadius, std::abs(m_begin.x() - m_end.x()) / 2,
                     std::abs(m_begin.y() - m_end.y()) / 2});
}

bool ConnectingLine::isNearlyLevel() const
{
    return std::abs(m_begin.y() - m_end.y()) < m_arcRadius &&
           m_arcRadius <= std::abs(m_begin.x() - m_end.x()) / 2;
}

void ConnectingLine::createLine(const QPointF& begin, const QPointF& end)
{
    if (m_straight) {
        m_pathLine.moveTo(begin);
        m_pathLine.lineTo(end);
    } else if (m_topBottom && isNearlyLevel()) {
        createTopBottomHorisontalLine(begin, end);
    } else if (m_topBottom) {
        createTopBottomLine(begin, end, cornerRadius());
    } else if (begin.x() > end.x()) {
        createLeftRightLine(end, begin, cornerRadius());
    } else {
        createLeftRightLine(begin, end, cornerRadius());
    }
}

void ConnectingLine::createLeftRightLine(const QPointF& left, const QPointF& right, double radius)
{
    const double size = 2 * radius;
    const double turn = right.x() - radius; // x of the vertical run
    m_pathLine.moveTo(left);
    m_pathLine.lineTo(turn - radius, left.y());
    if (right.y() > left.y()) {
        m_pathLine.moveTo(turn, left.y() + radius);
        m_pathLine.arcTo(turn - size, left.y(), size, size, 0, 90);
        m_pathLine.moveTo(turn, left.y() + radius);
        m_pathLine.lineTo(turn, right.y() - radius);
        m_pathLine.arcTo(turn, right.y() - size, size, size, 180, 90);
    } else {
        m_pathLine.arcTo(turn - size, left.y() - size, size, size, 270, 90);
        m_pathLine.moveTo(turn, left.y() - radius);
        m_pathLine.lineTo(turn, right.y() + radius);
        m_pathLine.moveTo(right);
        m_pathLine.arcTo(turn, right.y(), size, size, 90, 90);
    }
}

void ConnectingLine::createTopBottomLine(QPointF upper, QPointF lower, double radius)
{
    if (upper.y() > lower.y()) std::swap(upper, lower);
    const double size = 2 * radius;
    const double middle = upper.y() + (lower.y() - upper.y()) / 2;
    m_pathLine.moveTo(upper);
    m_pathLine.lineTo(upper.x(), middle - radius);
    if (lower.x() > upper.x()) {
        m_pathLine.arcTo(upper.x(), middle - size, size, size, 180, 90);
        m_pathLine.lineTo(lower.x() - radius, middle);
        m_pathLine.moveTo(lower.x(), middle + radius);
        m_pathLine.arcTo(lower.x() - size, middle, size, size, 0, 90);
        m_pathLine.moveTo(lower.x(), middle + radius);
    } else {
        m_pathLine.moveTo(upper.x() - radius, middle);
        m_pathLine.arcTo(upper.x() - size, middle - size, size, size, 270, 90);
        m_pathLine.moveTo(upper.x() - radius, middle);
        m_pathLine.lineTo(lower.x() + radius, middle);
        m_pathLine.arcTo(lower.x(), middle, size, size, 90, 90);
    }
    m_pathLine.lineTo(lower);
}

void ConnectingLine::createTopBottomHorisontalLine(QPointF left, QPointF right)
{
    if (left.x() > right.x()) std::swap(left, right);
    const double rest = m_arcRadius - std::abs(left.y() - right.y());
    if (m_bumpHorizontalLine) {
        const double first = left.y() > right.y() ? m_arcRadius : rest;
        const double last = left.y() > right.y() ? rest : m_arcRadius;
        const QPointF start(left.x() + first, left.y() - first);
        m_pathLine.moveTo(start);
        m_pathLine.arcTo(left.x(), start.y(), 2 * first, 2 * first, 90, 90);
        m_pathLine.moveTo(start);
        m_pathLine.lineTo(right.x() - last, right.y() - last);
        m_pathLine.moveTo(right);
        m_pathLine.arcTo(right.x() - 2 * last, right.y() - last, 2 * last, 2 * last, 0, 90);
    } else {
        const double first = right.y() > left.y() ? m_arcRadius : rest;
        const double last = right.y() > left.y() ? rest : m_arcRadius;
        m_pathLine.moveTo(left);
        m_pathLine.arcTo(left.x(), left.y() - first, 2 * first, 2 * first, 180, 90);
        m_pathLine.lineTo(right.x() - last, right.y() + last);
        m_pathLine.arcTo(right.x() - 2 * last, right.y() - last, 2 * last, 2 * last, 270, 90);
    }
}

void ConnectingLine::createArrow(const QPointF& begin, const QPointF& end)
{
    const double dx = std::abs(begin.x() - end.x());
    const double dy = std::abs(begin.y() - end.y());
    const double radius = cornerRadius();
    QPointF center = begin + (end - begin) / 2;
    if (!m_topBottom && (dy >= dx || 4 * radius > dx)) {
        center.setX(std::max(begin.x(), end.x()) - radius);
    } else if (!m_topBottom) {
        center.setY(begin.x() < end.x() ? begin.y() : end.y());
    } else if (isNearlyLevel()) {
        center.setY(m_bumpHorizontalLine ? std::max(begin.y(), end.y()) - m_arcRadius
                                         : std::min(begin.y(), end.y()) + m_arcRadius);
    }

    const bool isHorizontal = dy <= m_arrowLength || (m_topBottom && dx > m_arrowLength) ||
                              (!m_topBottom && dy < dx && dx > 4 * radius);
    const double half = m_arrowLength / 2;
    const double depth = std::sin(M_PI / 6) * m_arrowLength * 0.5;
    const auto chevron = [&](const QPointF& forward, const QPointF& aside) {
        m_pathArrow.moveTo(center + forward);
        m_pathArrow.lineTo(center - forward + aside);
        m_pathArrow.moveTo(center + forward);
        m_pathArrow.lineTo(center - forward - aside);
    };
    if (isHorizontal) {
        chevron({end.x() > begin.x() ? depth : -depth, 0}, {0, half});
    } else {
        chevron({0, end.y() > begin.y() ? depth : -depth}, {-half, 0});
    }
}
