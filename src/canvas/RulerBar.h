#pragma once

#include "hv_utils/Unit.h"

#include <QColor>
#include <QImage>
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
    static constexpr QColor INDICATOR_COLOR{236, 236, 236};

    bool isHorizontal() const { return m_orientation == Qt::Horizontal; }
    bool isVertical() const { return !isHorizontal(); }
    /// The unit value between two long marks.
    double valueStep() const { return m_highStep / m_divisor; }
    /// From ruler space to the widget.
    double transformValue(double value) const;
    /// The document pixel from which it counts.
    int origin() const;
    /// Where the pointer is along the ruler; less than 0 before its beginning, where the other
    /// ruler lies.
    double currentPos() const { return m_currentPos; }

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
    void setUnits(QString unit);
    void setDPI(int dpi);
    void setDocumentSize(QSize size);
    void deserialize(QByteArray state);

signals:
    void serialized(QByteArray state);

protected:
    RulerBar(Qt::Orientation orientation, QWidget* parent);

    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    double along(const QTransform& scale) const;
    QTransform scaling(double factor) const;
    QTransform translation(double distance) const;
    double originOffset() const;
    int length() const { return isHorizontal() ? width() : height(); }
    int thickness() const { return isHorizontal() ? height() : width(); }

    void updateShowingAfterScale();
    double distanceHighStepInPixels() const;
    double upperDivisor(double divisor) const;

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
    /// The mark that shows where the pointer is.
    QRect indicator() const;

    double m_currentPos = 0;
    const Qt::Orientation m_orientation;
    Unit m_unit = Units::Pixels;
    QTransform m_scrollTranslation;
    QTransform m_originTranslation;
    QTransform m_zoom;
    QTransform m_unitScale;
    QTransform m_transform;
    QTransform m_divisorScale;
    double m_highStep = 100;
    double m_divisor = 1;
    int m_dpi = Unit::DEFAULT_DPI;
    QSize m_documentSize;
    QImage m_cache;
    bool m_dirty = true;
};
