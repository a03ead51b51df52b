#pragma once

#include <QImage>

/// A part of a layer in the size in which a dialog shows it. Filtering it takes milliseconds, and
/// result() then shows what the filter's run would write.
class FilterPreview
{
public:
    /// The source is a part of the layer, at any size. Only `shown` of it is to be seen; `stencil`
    /// is opaque where the layer may change, and as large as the source, or null. A doubled screen
    /// has two pixels in the place of one.
    FilterPreview(const QImage& source, const QImage& stencil, const QRect& shown,
                  double pixelRatio = 1);

    /// What the filter has to work on.
    const QImage& source() const { return m_source; }
    /// The filtered source as the layer will have it, over the pattern that stands for
    /// transparency. The same part may also have been filtered at its own size.
    QImage result(const QImage& filtered) const;
    /// A part of a layer in the size of the preview's source, as smooth as the canvas shows it.
    static QImage reduced(const QImage& layer, const QRect& part, const QSize& size);

private:
    QImage m_source;
    QImage m_stencil;
    QRect m_shown;
    double m_pixelRatio;
};
