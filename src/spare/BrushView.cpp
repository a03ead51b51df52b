#include "spare/BrushView.h"

#include "style/HVStyleValues.h"

#include <QBitmap>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>

namespace {

/// White, and transparent where the file's mask is set.
QImage createShapeFromAlphaMask(const QString& fileName)
{
    const QBitmap mask(fileName);
    if (mask.isNull()) return {};
    QPixmap shape(mask.size());
    shape.fill(Qt::red);
    shape.setMask(mask);
    QImage image(mask.size(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
    painter.drawPixmap(0, 0, shape);
    return image;
}

} // namespace

BrushView::BrushView(const QString& fileName, Type type, QWidget* parent)
    : QWidget(parent)
    , m_image(type == Image ? QImage(fileName) : createShapeFromAlphaMask(fileName))
    , m_type(type)
{
    createUi(QPixmap(fileName), QFileInfo(fileName).baseName());
}

BrushView::BrushView(const QImage& image, const QString& name, const QString& uuid, QWidget* parent)
    : QWidget(parent)
    , m_image(image)
    , m_type(Image)
    , m_uuid(uuid)
    , m_name(name)
{
    createUi(QPixmap::fromImage(image), name);
}

void BrushView::createUi(const QPixmap& picture, const QString& text)
{
    constexpr QSize pictureSize(32, 32);
    resize(313, 50);
    setMaximumHeight(50);
    setAccessibleName(text);
    auto* layout = new QHBoxLayout(this);
    auto* label = new QLabel;
    label->setFixedSize(pictureSize);
    label->setFrameShape(QFrame::Panel);
    if (!picture.isNull()) label->setPixmap(picture.scaled(pictureSize, Qt::KeepAspectRatio));
    layout->addWidget(label);
    layout->addWidget(new QLabel(text), 1);
}

void BrushView::setActivate(bool active)
{
    m_active = active;
    update();
}

void BrushView::paintEvent(QPaintEvent* event)
{
    if (m_active) QPainter(this).fillRect(rect(), HVStyleValues::color("LayerView.hightlight"));
    QWidget::paintEvent(event);
}

void BrushView::mouseReleaseEvent(QMouseEvent*)
{
    emit brushActivate(brush());
}
