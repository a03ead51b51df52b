#include "layers/ImageSizeIndicator.h"

ImageSizeIndicator::ImageSizeIndicator(QWidget* parent)
    : QLabel(parent)
{
    setObjectName("imageSizeIndicator");
    setAccessibleName(tr("Image size"));
}

void ImageSizeIndicator::showSize(const QSize& size)
{
    const bool known = size.width() >= 0 && size.height() >= 0;
    setText(known ? tr("Width: %1 Height: %2").arg(size.width()).arg(size.height()) : QString());
}
