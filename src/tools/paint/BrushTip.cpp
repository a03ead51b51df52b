#include "tools/paint/BrushTip.h"

#include "options/editors/GradientOption.h"
#include "options/editors/ImagesOption.h"

#include <QPainter>

QImage BrushTip::mask(const ImagesOption* shapes, const GradientOption* curve, int side,
                      int falloff)
{
    const int index = shapes->currentIndex();
    const QImage shape = shapes->getImage(index);
    if (shape.isNull()) return {};
    if (!m_measured.contains(index)) m_measured[index].buildFactors(shape);
    return m_measured[index]
        .buildGradient(double(side) / shape.width(), falloff / 100.0, *curve)
        .convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

void BrushTip::cut(QImage* tip, const QImage& shape)
{
    if (shape.isNull()) return;
    // Reduced first, since drawing alone would skip pixels.
    const QImage fitting =
        shape.scaled(tip->size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    QPainter painter(tip);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, fitting);
}

QImage BrushTip::turned(const QImage& tip, int angle)
{
    if (angle == 0) return tip;
    return tip.transformed(QTransform().rotate(angle), Qt::SmoothTransformation)
        .scaled(tip.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .convertToFormat(tip.format());
}
