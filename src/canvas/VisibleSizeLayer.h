#pragma once

#include "tools/PaintTarget.h"

#include <QObject>
#include <QRegion>

/// Previews that tools draw as large as the canvas shows the document. The canvas puts them in the
/// place of the document's own pixels while the zoom is below 100 %. They last until the document
/// or the zoom changes.
class VisibleSizeLayer : public QObject, public PaintTarget
{
    Q_OBJECT

public:
    explicit VisibleSizeLayer(QObject* parent);

    void setCurrentVisibleSize(const QSize& size);
    /// Without a preview this is a null image.
    const QImage& image() const { return m_image; }
    /// The part of image() that previews cover.
    const QRegion& covered() const { return m_covered; }

    QImage input() override;
    QRect inputRect() const override;
    void chain(const QImage& image, const QRect& rect) override;
    QImage output(const QRect& rect) override;
    QList<QRect> affectedArea() override;

signals:
    void realSizeDataUpdated(QRect rect);

private:
    QImage m_image;
    QRegion m_covered;
    QSize m_visibleSize;
};
