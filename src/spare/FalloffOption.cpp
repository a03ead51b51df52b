#include "spare/FalloffOption.h"

void FalloffOption::storeImages(const QList<QImage>& images)
{
    for (const QImage& image : images) {
        GradientBuilder builder;
        builder.buildFactors(image);
        m_builders.append(builder);
    }
    ImagesOption::storeImages(QList<QImage>(m_builders.size()));
}
