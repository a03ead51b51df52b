#pragma once

#include <QWidget>

class HVTimeline;

namespace HVUtils {
class IParameterContainer;
}

/// The ruler of a timeline: frames with the keys and the current frame, above a bar that chooses
/// which of them are visible. The mouse drags keys, the current frame, and the bar or its ends.
class HVTimelineWidget : public QWidget
{
    Q_OBJECT

public:
    explicit HVTimelineWidget(QWidget* parent = nullptr);

    void setTimeline(HVTimeline* timeline) { m_timeline = timeline; }
    /// Shows the first frames.
    void reset();
    void setPercentVisible(double percent);

    /// Where a frame stands, and which one is shown at a place.
    int positionOf(int frame) const;
    int frameAt(int x) const;

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    enum Drag { NoDrag, MoveBar, ResizeLeft, ResizeRight };

    HVUtils::IParameterContainer* container() const;
    int usableWidth() const { return std::max(0, width() - 4); }
    double pixelsPerFrame() const;
    int barWidth() const;
    int barTop() const;
    int firstVisible() const;
    int lastVisible() const;
    void setOffset(double offset);

    void drawBorders(QPainter* painter);
    void drawBar(QPainter* painter);
    void drawTicks(QPainter* painter);
    void drawMarker(QPainter* painter, int frame, bool isKey, bool highlighted);
    void drawFlag(QPainter* painter, int frame, bool isBefore);
    static void fillRectWithPixmap(QPainter* painter, const QRect& rect, const QPixmap* pixmap);

    Drag dragAt(const QPoint& position) const;
    void dragBar(int distance);
    void dragKey(int frame);
    int keyAt(const QPoint& position) const;
    void setHoveredKey(int frame);

    HVTimeline* m_timeline = nullptr;
    double m_percentVisible = 50;
    double m_offset = 0; ///< of the bar
    int m_hoveredKey = -1;

    Drag m_drag = NoDrag;
    int m_pressX = 0;
    double m_pressOffset = 0;
    int m_pressBarWidth = 0;
};
