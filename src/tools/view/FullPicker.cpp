#include "tools/view/FullPicker.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScreen>
#include <QTextOption>

namespace {

constexpr int FRAME = 10;
constexpr int CORNER = 15;

/// All screens in one picture, as sharp as the sharpest of them. Where the system lets nobody read
/// the screen, our own windows are all there is.
QImage grabDesktop(const QRect& area)
{
    QImage image(area.size() * qApp->devicePixelRatio(), QImage::Format_RGB32);
    image.setDevicePixelRatio(qApp->devicePixelRatio());
    image.fill(Qt::black);
    QPainter painter(&image);
    bool grabbed = false;
    for (QScreen* screen : QGuiApplication::screens()) {
        const QPixmap picture = screen->grabWindow(0);
        if (picture.isNull()) continue;
        grabbed = true;
        painter.drawPixmap(screen->geometry().translated(-area.topLeft()), picture);
    }
    if (grabbed) return image;
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (!window->isVisible()) continue;
        // Nobody says where they are: Qt takes the place of their frame for that of their content.
        const QPoint place = window->geometry().topLeft();
        const QPoint frame = place - window->pos();
        painter.drawPixmap(place + frame - area.topLeft(), window->grab());
    }
    return image;
}

} // namespace

FullPicker::FullPicker(QWidget* parent)
    : FullPicker(grabDesktop(QGuiApplication::primaryScreen()->virtualGeometry()),
                 QGuiApplication::primaryScreen()->virtualGeometry(), parent)
{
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

void FullPicker::mousePressEvent(QMouseEvent* event)
{
    mouseMoveEvent(event);
}

void FullPicker::mouseMoveEvent(QMouseEvent* event)
{
    constexpr int sideways = 30;
    constexpr int above = 20;
    const QPoint pos = event->globalPosition().toPoint() - m_area.topLeft();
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
    painter.drawImage(m_area.topLeft() - geometry().topLeft(), m_desktop);
    if (!m_colour.isValid()) return;

    painter.translate(m_area.topLeft() - geometry().topLeft());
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
