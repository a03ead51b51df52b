#include "canvas/RulerBar.h"

#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_stream.h"
#include "style/HVStyleValues.h"

#include <QPainter>
#include <QPainterPath>

namespace {

constexpr int CAPTION_SIZE = 9;

/// Unit value between two long marks, by Units::UnitsType.
constexpr int highStepByUnit[] = {100, 1, 2, 20, 100, 10, 10};

constexpr double divisors[] = {0.005, 0.01, 0.05, 0.1, 0.5, 1, 2, 4, 8};

struct Division
{
    int step;
    int length;
};
constexpr Division divisions[] = {
    {RulerBar::STEP_FOR_LOW_DIV, RulerBar::DEFAULT_LOW_LENGTH},
    {RulerBar::STEP_FOR_MIDDLE_DIV, RulerBar::DEFAULT_MIDDLE_LENGTH},
    {RulerBar::STEP_FOR_HIGH_DIV, RulerBar::DEFAULT_HIGH_LENGTH},
};

/// Steps over stored marks, which are drawn anew anyway; their count may be anything.
void skipMarks(QDataStream& stream)
{
    qint32 elements = 0;
    stream >> elements;
    constexpr qint64 elementSize = 4 + 8 + 8;
    constexpr int tail = 4 + 4;
    const qint64 size = elements * elementSize + tail;
    if (elements < 0 || size > stream.device()->bytesAvailable()) {
        stream.setStatus(QDataStream::ReadCorruptData);
    } else if (elements > 0) {
        stream.skipRawData(int(size));
    }
}

} // namespace

RulerBar::RulerBar(Qt::Orientation orientation, QWidget* parent)
    : QWidget(parent)
    , m_orientation(orientation)
{
    setMinimumSize(SIZE, SIZE);
    if (isHorizontal()) {
        setMaximumHeight(SIZE);
    } else {
        setMaximumWidth(SIZE);
    }
    setMouseTracking(true);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAccessibleName(isHorizontal() ? tr("Horizontal ruler") : tr("Vertical ruler"));
    serialize();
}

double RulerBar::along(const QTransform& scale) const
{
    return isHorizontal() ? scale.m11() : scale.m22();
}

QTransform RulerBar::scaling(double factor) const
{
    return isHorizontal() ? QTransform::fromScale(factor, 1) : QTransform::fromScale(1, factor);
}

QTransform RulerBar::translation(double distance) const
{
    return isHorizontal() ? QTransform::fromTranslate(distance, 0)
                          : QTransform::fromTranslate(0, distance);
}

double RulerBar::transformValue(double value) const
{
    const QPointF pos = m_transform.map(QPointF(value, value));
    return isHorizontal() ? pos.x() : pos.y();
}

double RulerBar::originOffset() const
{
    return isHorizontal() ? m_originTranslation.dx() : m_originTranslation.dy();
}

int RulerBar::origin() const
{
    return HVUtils::roundHalfUp(originOffset() / along(m_zoom));
}

// What others set

void RulerBar::setPos0(qreal pos0)
{
    m_originTranslation = translation(
        int(pos0 - (isHorizontal() ? m_scrollTranslation.dx() : m_scrollTranslation.dy())));
    updateRuler();
}

void RulerBar::resetPos0()
{
    m_originTranslation = QTransform();
    updateRuler();
}

void RulerBar::setCurrentPos(qreal pos)
{
    // Where the screen enlarges by a part, the mark may end within a pixel of it.
    update(indicator().adjusted(-1, -1, 1, 1));
    m_currentPos = pos;
    update(indicator().adjusted(-1, -1, 1, 1));
}

void RulerBar::translate(int delta)
{
    m_scrollTranslation = translation(delta);
    updateRuler();
}

void RulerBar::scale(double scaleFactor)
{
    // The origin stays at its place in the document.
    const double change = scaleFactor / 100 / along(m_zoom);
    m_originTranslation = translation(originOffset() * change);
    m_zoom = scaling(scaleFactor / 100);
    updateRuler();
}

void RulerBar::setUnits(QString name)
{
    const Units::UnitsType unit = UnitsOperation::fromStringToEnum(name);
    if (UnitsOperation::hasUnits(name)) {
        const double extent = isHorizontal() ? m_documentSize.width() : m_documentSize.height();
        m_highStep = highStepByUnit[unit];
        double factor = 1;
        if (unit == Units::Percents) {
            factor = extent / STEP_FOR_HIGH_DIV / m_highStep;
        } else if (unit != Units::Pixels && unit != Units::Points) {
            factor = UnitsOperation::ratioBetweenUnits("Pixels", name, m_dpi, m_dpi) /
                     STEP_FOR_HIGH_DIV * m_highStep;
        }
        m_unitScale = scaling(factor);
    }
    m_unit = Unit(unit);
    updateRuler();
}

void RulerBar::setDPI(int dpi)
{
    m_dpi = dpi;
    setUnits(m_unit.toString());
}

void RulerBar::setDocumentSize(QSize size)
{
    m_documentSize = size;
    setUnits(m_unit.toString());
}

// State

QByteArray RulerBar::serialize()
{
    QByteArray state;
    HVUtils::OutStream stream(&state);
    const QPainterPath marks;
    stream << m_currentPos << qint32(m_orientation) << marks << m_unit.toString()
           << m_scrollTranslation << m_originTranslation << m_zoom << m_unitScale << m_transform
           << m_divisorScale << m_documentSize;
    emit serialized(state);
    return state;
}

void RulerBar::deserialize(QByteArray state)
{
    HVUtils::InStream stream(state);
    double currentPos = 0;
    qint32 orientation = 0;
    QString unit;
    QTransform scroll, origin, zoom, unitScale, transform, divisorScale;
    QSize documentSize;
    stream >> currentPos >> orientation;
    skipMarks(stream);
    stream >> unit >> scroll >> origin >> zoom >> unitScale >> transform >> divisorScale >>
        documentSize;
    if (stream.status() != QDataStream::Ok) return;

    m_currentPos = currentPos;
    m_scrollTranslation = scroll;
    m_originTranslation = origin;
    m_zoom = zoom;
    m_unitScale = unitScale;
    m_divisorScale = divisorScale;
    if (along(divisorScale) > 0) m_divisor = 1 / along(divisorScale);
    m_documentSize = documentSize;
    setUnits(unit);
}

void RulerBar::updateRuler()
{
    updateShowingAfterScale();
    m_transform = m_unitScale * m_divisorScale * m_zoom * m_scrollTranslation * m_originTranslation;
    m_dirty = true;
    update();
    serialize();
}

// Divisor

double RulerBar::distanceHighStepInPixels() const
{
    return STEP_FOR_HIGH_DIV * along(m_unitScale) * along(m_divisorScale) * along(m_zoom);
}

double RulerBar::upperDivisor(double divisor) const
{
    const auto upper = std::upper_bound(std::begin(divisors), std::end(divisors), divisor);
    return upper == std::end(divisors) ? divisor : *upper;
}

/// Keeps long marks 50 to 200 pixels apart, as far as the divisors reach.
void RulerBar::updateShowingAfterScale()
{
    const auto setDivisor = [this](double divisor) {
        m_divisor = divisor;
        m_divisorScale = scaling(1 / divisor);
    };
    if (distanceHighStepInPixels() / 10 <= 5) setDivisor(divisors[0]);
    while (distanceHighStepInPixels() / 10 >= 20) {
        double next = upperDivisor(m_divisor);
        const double captionStep = m_highStep / next;
        // Captions of a pixel ruler count whole pixels.
        if (m_unit == Units::Pixels && captionStep != std::floor(captionStep))
            next = m_highStep / int(captionStep);
        if (next == m_divisor) break;
        setDivisor(next);
    }
}

// Painting

void RulerBar::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    m_dirty = true;
}

void RulerBar::paintEvent(QPaintEvent*)
{
    // The window may have come to a finer screen.
    if (m_dirty || m_cache.devicePixelRatio() != devicePixelRatioF()) renewCache();
    QPainter painter(this);
    painter.drawImage(0, 0, m_cache);
    painter.fillRect(indicator(), INDICATOR_COLOR);
}

void RulerBar::renewCache()
{
    m_dirty = false;
    m_cache = QImage(size() * devicePixelRatioF(), QImage::Format_ARGB32_Premultiplied);
    m_cache.setDevicePixelRatio(devicePixelRatioF());
    m_cache.fill(Qt::transparent);
    const int edge = thickness() - 1;
    QPainter painter(&m_cache);
    painter.fillRect(rect(),
                     HVStyleValues::gradient("gradientForRulers", QPointF(0, 0),
                                             isHorizontal() ? QPointF(0, edge) : QPointF(edge, 0)));
    painter.setPen(HVStyleValues::color("Palette.rulerMark"));
    QFont font = this->font();
    font.setPixelSize(CAPTION_SIZE);
    font.setLetterSpacing(QFont::PercentageSpacing, 100);
    painter.setFont(font);
    drawMarks(&painter);
    drawCaptions(&painter);
}

void RulerBar::drawMarks(QPainter* painter)
{
    const int edge = thickness() - 1;
    for (const auto& [step, markLength] : divisions) {
        forVisibleMarks(step, [&](double pos, int) {
            const int at = int(std::floor(pos));
            if (isHorizontal()) {
                painter->drawLine(at, edge, at, edge - markLength);
            } else {
                painter->drawLine(edge, at, edge - markLength, at);
            }
        });
    }
}

void RulerBar::drawCaptions(QPainter* painter)
{
    const int interval = captionInterval(painter);
    forVisibleMarks(STEP_FOR_HIGH_DIV, [&](double pos, int index) {
        if (index % interval == 0) drawCaption(painter, pos, captionAt(index));
    });
}

/// The text at a long mark; on the vertical ruler one character a line.
QString RulerBar::captionAt(int index) const
{
    const QString text = QString::number(index * valueStep(), 'g', 6);
    return isVertical() ? text.split(QString(), Qt::SkipEmptyParts).join('\n') : text;
}

/// Every how many long marks there is room for a caption.
int RulerBar::captionInterval(QPainter* painter) const
{
    constexpr int GAP = 4;
    double longest = 0;
    forVisibleMarks(STEP_FOR_HIGH_DIV, [&](double, int index) {
        const QSizeF size = rectForText(0, captionAt(index), painter).size();
        longest = std::max(longest, GAP + (isHorizontal() ? size.width() : size.height()));
    });
    const double distance = transformValue(STEP_FOR_HIGH_DIV) - transformValue(0);
    int interval = 1;
    // Without a mark on the ruler the distance may be anything.
    for (int i = 0; longest > 0 && longest > distance * interval; ++i)
        interval = i % 3 == 1 ? interval / 2 * 5 : interval * 2;
    return interval;
}

void RulerBar::forVisibleMarks(int step, const std::function<void(double, int)>& draw) const
{
    const double begin = transformValue(0);
    const double distance = transformValue(step) - begin;
    // Nearer marks would only blacken the ruler; this also refuses scales that are no numbers.
    if (!(distance >= 2)) return;
    const int first = int(std::ceil(-begin / distance));
    const int last = int(std::floor((length() - begin) / distance));
    for (int i = first; i <= last; ++i) draw(begin + i * distance, i);
}

void RulerBar::drawCaption(QPainter* painter, double pos, const QString& text)
{
    painter->drawText(rectForText(pos, text, painter), Qt::TextWrapAnywhere, text);
}

QRectF RulerBar::rectForText(double pos, const QString& text, QPainter* painter) const
{
    const QSize size = painter->fontMetrics().size(Qt::TextShowMnemonic, text);
    const int edge = thickness() - 1;
    if (isHorizontal()) return {QPointF(pos + 2, edge - 1 - size.height()), size};
    return {QPointF(edge - 5 - size.width(), pos), size};
}

QRect RulerBar::indicator() const
{
    const int pos = int(m_currentPos);
    return isHorizontal() ? QRect(pos, 0, 1, height()) : QRect(0, pos, width(), 1);
}
