#include "tools/view/FullPicker.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScreen>
#include <QTextOption>

#include <cmath>

namespace {

constexpr int FRAME = 10;
constexpr int CORNER = 15;

} // namespace

QList<FullPicker*> FullPicker::create()
{
    QList<FullPicker*> pickers;
    // On a Wayland desktop, programs for X11 find only black.
    if (!qEnvironmentVariableIsSet("WAYLAND_DISPLAY")) {
        for (QScreen* screen : QGuiApplication::screens()) {
            const QImage picture = screen->grabWindow(0).toImage();
            if (!picture.isNull()) pickers.append(new FullPicker(picture, screen->geometry()));
        }
    }
    if (!pickers.isEmpty()) return pickers;

    QWidget* window = QApplication::activeWindow();
    // It may be a panel of the main window.
    while (window && window->parentWidget()) window = window->parentWidget();
    if (window) pickers.append(new FullPicker(window->grab().toImage(), window->rect(), window));
    return pickers;
}

/// A window manager would not let it cover a panel, or lie on a screen of its choice.
FullPicker::FullPicker(const QImage& picture, const QRect& area, QWidget* parent)
    : QWidget(parent, parent ? Qt::Widget
                             : Qt::Window | Qt::WindowStaysOnTopHint | Qt::FramelessWindowHint |
                                   Qt::BypassWindowManagerHint)
    , m_desktop(picture)
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(tr("Color Picker"));
    setGeometry(area);
    setMouseTracking(true);
}

bool FullPicker::event(QEvent* event)
{
    if (event->type() != QEvent::ShortcutOverride) return QWidget::event(event);
    // Those of a covered window would go on, and change what this picture hides.
    event->accept();
    return true;
}

/// For another screen, which has a loupe of its own.
void FullPicker::leaveEvent(QEvent*)
{
    m_colour = QColor();
    update();
}

void FullPicker::mousePressEvent(QMouseEvent* event)
{
    mouseMoveEvent(event);
}

void FullPicker::mouseMoveEvent(QMouseEvent* event)
{
    constexpr int sideways = 30;
    constexpr int above = 20;
    const QPoint pos = event->position().toPoint();
    m_loupe.moveLeft(pos.x() + sideways);
    if (pos.x() + m_loupe.width() + sideways > width() - 1)
        m_loupe.moveLeft(pos.x() - m_loupe.width() - sideways);
    m_loupe.moveBottom(pos.y() - above);
    if (pos.y() - m_loupe.height() - above < 0) m_loupe.moveTop(pos.y() + above + 1);
    // A unit of the widget may be several pixels, and position() has whole units only. What Qt
    // makes of whole pixels may lie a hair beside them.
    constexpr double hair = 0.05;
    const QPointF place = event->scenePosition() * m_desktop.devicePixelRatio();
    const QPoint pixel(int(std::floor(place.x() + hair)), int(std::floor(place.y() + hair)));
    // While a button is held, it hears of the other screens, too.
    const bool isHere = m_desktop.rect().contains(pixel);
    m_colour = isHere ? QColor::fromRgb(m_desktop.pixel(pixel)) : QColor();
    update();
}

void FullPicker::mouseReleaseEvent(QMouseEvent* event)
{
    emit picked(m_colour, event->button() == Qt::RightButton ? BackgroundColor : ForegroundColor);
}

void FullPicker::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape) {
        event->accept();
        emit canceled();
    } else {
        event->ignore();
    }
}

void FullPicker::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.drawImage(0, 0, m_desktop);
    if (!m_colour.isValid()) return;

    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QColor(128, 128, 128, 128));
    painter.setBrush(QColor(255, 255, 255, 180));
    painter.drawRoundedRect(QRect(m_loupe.topLeft(), m_loupe.size() + QSize(2 * FRAME, 2 * FRAME)),
                            CORNER, CORNER);
    painter.setBrush(m_colour);
    const QRect colourArea = m_loupe.translated(FRAME, FRAME);
    painter.drawRoundedRect(colourArea, CORNER, CORNER);

    painter.setPen(QColor(255 - m_colour.red(), 255 - m_colour.green(), 255 - m_colour.blue()));
    painter.drawText(colourArea, Qt::AlignCenter, m_colour.name());
}
