#pragma once

#include <QFrame>
#include <QPixmap>

/// The picture that stands on the screen while the main window is built.
class CSplashScreen : public QFrame
{
    Q_OBJECT

public:
    explicit CSplashScreen(const QPixmap& pixmap);

    /// Both repaint at once, since no events are handled during the start.
    void showMessage(const QString& text, int alignment, const QColor& colour);
    void clearMessage();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QPixmap m_pixmap;
    QString m_message;
    int m_alignment = 0;
    QColor m_colour;
};
