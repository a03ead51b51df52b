#pragma once

#include "hv_utils/Unit.h"

#include <QColor>
#include <QImage>
#include <QLinearGradient>
#include <QTransform>
#include <QWidget>

#include <functional>

/// A ruler along the document view, in any measurement unit. Marks lie in a ruler space where a
/// long one falls on every 100; five transforms carry them to the widget: unit, divisor (which
/// keeps long marks readably far apart at every zoom), zoom, scrolling and the user's origin. It
/// takes no mouse input itself.
class RulerBar : public QWidget
{
    Q_OBJECT

public:
    static constexpr int SIZE = 16;
    static constexpr int DEFAULT_HIGH_LENGTH = 16;
    static constexpr int DEFAULT_MIDDLE_LENGTH = 5;
    static constexpr int DEFAULT_LOW_LENGTH = 3;
    static constexpr int STEP_FOR_HIGH_DIV = 100;
    static constexpr int STEP_FOR_MIDDLE_DIV = 50;
    static constexpr int STEP_FOR_LOW_DIV = 10;
    static constexpr int MAX_SCALE_FACTOR = 16;
    static constexpr QColor INDICATOR_COLOR{236, 236, 236};

    RulerBar(Qt::Orientation orientation, QWidget* parent);

    bool isHorizontal() const { return m_orientation == Qt::Horizontal; }
    bool isVertical() const { return !isHorizontal(); }
    double scaleFactor() const { return along(m_zoom); }
    /// The unit value between two long marks.
    double valueStep() const { return m_highStep / m_divisor; }
    QTransform transform() const { return m_transform; }
    double transformValue(double value) const;
    int currentPos() const;
    /// The document pixel from which it counts.
    int origin() const;

    /// The state as bytes, which serialized() announces too.
    QByteArray serialize();
    void updateRuler();

public slots:
    void setPos0(qreal pos0);
    void resetPos0();
    void setCurrentPos(qreal pos);
    void translate(int delta);
    /// In percent.
    void scale(double scaleFactor);
    void setTransform(QTransform transform);
    void setUnits(QString unit);
    void setDPI(int dpi);
    /// Takes effect with the next setUnits().
    void setDocumentSize(QSize size);
    void deserialize(QByteArray state);

signals:
    void serialized(QByteArray state);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    double along(const QTransform& scale) const;
    QTransform scaling(double factor) const;
    QTransform translation(double distance) const;
    double originOffset() const;
    int length() const { return isHorizontal() ? width() : height(); }
    int thickness() const { return isHorizontal() ? height() : width(); }

    void buildPath();
    void updateFullTransform();
    void updateShowingAfterScale();
    double distanceHighStepInPixels() const;
    double upperDivisor(double divisor) const;
    double lowerDivisor(double divisor) const;

    void renewCache();
    void drawMarks(QPainter* painter);
    /// Calls `draw` with the place and the number of each mark that lies on the widget, for marks
    /// on every multiple of `step`.
    void forVisibleMarks(int step, const std::function<void(double, int)>& draw) const;
    void drawCaptions(QPainter* painter);
    void drawCaption(QPainter* painter, double pos, const QString& text);
    QString captionAt(int index) const;
    int captionInterval(QPainter* painter) const;
    QRectF rectForText(double pos, const QString& text, QPainter* painter) const;
    void drawIndicatorCurrentPos(QPainter* painter);

    double m_currentPos = 0;
    int m_orientation;
    /// The stored form of all marks.
    QByteArray m_marksState;
    Unit m_unit = Units::Pixels;
    QTransform m_scrollTranslation;
    QTransform m_originTranslation;
    QTransform m_zoom;
    QTransform m_unitScale;
    QTransform m_transform;
    QTransform m_divisorScale;
    double m_highStep = 100;
    double m_divisor = 1;
    QLinearGradient m_background;
    int m_dpi = 96;
    QSize m_documentSize;
    QByteArray m_state;
    QImage m_cache;
    bool m_dirty = true;
};
