#pragma once

#include <QColor>
#include <QImage>
#include <QPointer>
#include <QWidget>

enum ColorRole { BackgroundColor = 0, ForegroundColor = 1 };

/// Covers the whole desktop with a picture of itself, and shows the colour under the pointer in a
/// loupe beside it. Where nobody may read the screen it covers only the active window.
class FullPicker : public QWidget
{
    Q_OBJECT

public:
    static constexpr QSize SIZE{120, 90};

    explicit FullPicker(QWidget* parent = nullptr);
    /// With a picture of the caller's instead of the screen.
    FullPicker(const QImage& desktop, const QRect& area, QWidget* parent = nullptr);

    QRect loupe() const { return m_loupe; }
    QColor color() const { return m_colour; }

signals:
    void picked(QColor color, ColorRole role);
    void canceled();

protected:
    bool event(QEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void cover(QWidget* window);

    QColor m_colour;
    QImage m_desktop;
    QRect m_area;
    QRect m_loupe{QPoint(0, 0), SIZE};
    /// In the window that is covered.
    QPointer<QWidget> m_formerFocus;
};
