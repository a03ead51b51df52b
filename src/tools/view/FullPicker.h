#pragma once

#include <QColor>
#include <QImage>
#include <QWidget>

enum ColorRole { BackgroundColor = 0, ForegroundColor = 1 };

/// Covers a screen with a picture of itself, and shows the colour under the pointer in a loupe
/// beside it.
class FullPicker : public QWidget
{
    Q_OBJECT

public:
    static constexpr QSize SIZE{120, 90};

    /// One for each screen or, where nobody may read them, one for the main window.
    static QList<FullPicker*> create();
    /// Covers this area of the desktop, or of the parent.
    FullPicker(const QImage& picture, const QRect& area, QWidget* parent = nullptr);

    QRect loupe() const { return m_loupe; }
    QColor color() const { return m_colour; }

signals:
    void picked(QColor color, ColorRole role);
    void canceled();

protected:
    bool event(QEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QColor m_colour;
    QImage m_desktop;
    QRect m_loupe{QPoint(0, 0), SIZE};
};
