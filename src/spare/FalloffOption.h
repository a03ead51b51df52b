#pragma once

#include "options/editors/GradientBuilder.h"
#include "options/editors/ImagesOption.h"

/// A choice from shapes whose contours are measured as they come in; only these are kept.
/// Brushes, which show the shapes, measure them in BrushTip.
class FalloffOption : public ImagesOption
{
    Q_OBJECT

public:
    using ImagesOption::ImagesOption;

    const QList<GradientBuilder>& builders() const { return m_builders; }

protected:
    void storeImages(const QList<QImage>& images) override;

private:
    QList<GradientBuilder> m_builders;
};
