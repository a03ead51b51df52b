#include "tools/view/FullPicker.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScreen>
#include <QTextOption>

namespace {

constexpr int FRAME = 10;
constexpr int CORNER = 15;

/// All screens in one picture, as sharp as the sharpest of them. Nothing where nobody may read
/// them: on a Wayland desktop, programs for X11 find only black.
QImage grabDesktop(const QRect& area)
{
    if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY")) return {};
    QImage image(area.size() * qApp->devicePixelRatio(), QImage::Format_RGB32);
    image.setDevicePixelRatio(qApp->devicePixelRatio());
    image.fill(Qt::black);
    QPainter painter(&image);
    for (QScreen* screen : QGuiApplication::screens()) {
        const QPixmap picture = screen->grabWindow(0);
        if (picture.isNull()) return {};
        painter.drawPixmap(screen->geometry().translated(-area.topLeft()), picture);
    }
    return image;
}

} // namespace

FullPicker::FullPicker(QWidget* parent)
    : FullPicker(grabDesktop(QGuiApplication::primaryScreen()->virtualGeometry()),
                 QGuiApplication::primaryScreen()->virtualGeometry(), parent)
{
    QWidget* const window = QApplication::activeWindow();
    if (m_desktop.isNull() && window) cover(window);
}

FullPicker::FullPicker(const QImage& desktop, const QRect& area, QWidget* parent)
    : QWidget(parent, Qt::Window | Qt::WindowStaysOnTopHint | Qt::FramelessWindowHint)
    , m_desktop(desktop)
    , m_area(area)
{
    setAttribute(Qt::WA_TranslucentBackground);
    setWindowTitle(tr("Color Picker"));
    setGeometry(area);
}

/// Within it, since nobody knows its place on the screen.
void FullPicker::cover(QWidget* window)
{
    m_desktop = window->grab().toImage();
    m_area = {window->mapToGlobal(QPoint()), window->size()};
    m_formerFocus = window->focusWidget();
    setParent(window, Qt::Widget);
    setGeometry(window->rect());
}

bool FullPicker::event(QEvent* event)
{
    if (event->type() != QEvent::ShortcutOverride) return QWidget::event(event);
    // Those of a covered window would go on, and change what this picture hides.
    event->accept();
    return true;
}

void FullPicker::hideEvent(QHideEvent* event)
{
    if (m_formerFocus) m_formerFocus->setFocus();
    QWidget::hideEvent(event);
}

void FullPicker::mousePressEvent(QMouseEvent* event)
{
    mouseMoveEvent(event);
}

void FullPicker::mouseMoveEvent(QMouseEvent* event)
{
    constexpr int sideways = 30;
    constexpr int above = 20;
    const QPoint pos = mapToGlobal(event->position().toPoint()) - m_area.topLeft();
    m_loupe.moveLeft(pos.x() + sideways);
    if (pos.x() + m_loupe.width() + sideways > m_area.width() - 1)
        m_loupe.moveLeft(pos.x() - m_loupe.width() - sideways);
    m_loupe.moveBottom(pos.y() - above);
    if (pos.y() - m_loupe.height() - above < 0) m_loupe.moveTop(pos.y() + above + 1);
    const QPoint pixel = pos * m_desktop.devicePixelRatio();
    if (m_desktop.rect().contains(pixel)) m_colour = QColor::fromRgb(m_desktop.pixel(pixel));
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
    painter.translate(m_area.topLeft() - mapToGlobal(QPoint()));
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
