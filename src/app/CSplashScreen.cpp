#include "app/CSplashScreen.h"

#include <QGuiApplication>
#include <QPainter>
#include <QScreen>

CSplashScreen::CSplashScreen(const QPixmap& pixmap)
    // Windows of other types ask to be activated. This one may be gone before GNOME does it, which
    // then looks busy for 15 seconds.
    : QFrame(nullptr, Qt::SplashScreen | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint)
    , m_pixmap(pixmap)
{
    setAttribute(Qt::WA_TranslucentBackground);
    setFixedSize(pixmap.deviceIndependentSize().toSize());
    setWindowTitle("Tessaro");
    const QRect screen = QGuiApplication::primaryScreen()->geometry();
    move(screen.center() - rect().center());
}

void CSplashScreen::showMessage(const QString& text, int alignment, const QColor& colour)
{
    m_message = text;
    m_alignment = alignment;
    m_colour = colour;
    repaint();
}

void CSplashScreen::clearMessage()
{
    m_message.clear();
    repaint();
}

void CSplashScreen::paintEvent(QPaintEvent*)
{
    constexpr int MARGIN = 5;
    QPainter painter(this);
    painter.drawPixmap(rect(), m_pixmap);
    painter.setPen(m_colour);
    painter.drawText(rect().adjusted(MARGIN, MARGIN, -MARGIN, -MARGIN), m_alignment, m_message);
}
