#pragma once

#include "tools/PaintTarget.h"

/// The small picture on which a filter shows itself in the filters browser.
class FiltersPackPreviewTarget : public PaintTarget
{
public:
    void setImage(const QImage& image) { m_image = image; }

    QImage input() override { return m_image; }
    QRect inputRect() const override { return m_image.rect(); }
    /// Replaces colour and transparency of the rectangle.
    void chain(const QImage& image, const QRect& rect) override;

private:
    QImage m_image;
};
