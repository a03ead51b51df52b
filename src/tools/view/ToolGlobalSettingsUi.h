#pragma once

#include <QColor>
#include <QRect>
#include <QWidget>

/// Two overlapping swatches and an arrow: a click on a swatch edits its colour, one on the arrow
/// swaps the two.
class ToolGlobalSettingsUi : public QWidget
{
    Q_OBJECT

public:
    explicit ToolGlobalSettingsUi(QWidget* parent = nullptr);

    QColor foregroundColor() const { return m_foreground; }
    QColor backgroundColor() const { return m_background; }
    void setForegroundColor(const QColor& color);
    void setBackgroundColor(const QColor& color);

public slots:
    void resetColors();
    void switchColors();

protected:
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void editColor(QColor* color);
    void setSwitchHovered(bool hovered);
    void changeTip(const QString& text);
    void drawSwatch(QPainter* painter, const QRect& rect, const QColor& color);

    QColor m_foreground = Qt::black;
    QColor m_background = Qt::white;
    QRect m_backgroundRect{6, 3, 22, 22};
    QRect m_foregroundRect{20, 10, 22, 22};
    QRect m_switchRect{48, 6, 22, 22};
    bool m_switchHovered = false;
};
