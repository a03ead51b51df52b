#include "adjustments/ImagePreview.h"

#include "style/HVStyleValues.h"

ImagePreview::ImagePreview(QWidget* parent)
    : QWidget(parent)
{
    setFixedSize(SIZE);
    setAccessibleName(tr("Preview"));
}

void ImagePreview::setImage(const QImage& image)
{
    m_image = image;
    update();
}

void ImagePreview::paintEvent(QPaintEvent*)
{
    if (m_image.isNull()) return;
    QRect place(QPoint(0, 0), m_image.deviceIndependentSize().toSize());
    place.moveCenter(rect().center());
    QPainter painter(this);
    painter.fillRect(place, QBrush(HVStyleValues::image("background")));
    painter.drawImage(place.topLeft(), m_image);
}
