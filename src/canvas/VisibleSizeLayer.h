#pragma once

#include "tools/PaintTarget.h"

#include <QObject>

/// The document as large as the canvas shows it, so that tools can preview at that size. The canvas
/// draws it instead of the document's own pixels while the zoom is below 100 %. It exists from the
/// first preview until the document or the zoom changes.
class VisibleSizeLayer : public QObject, public PaintTarget
{
    Q_OBJECT

public:
    /// `source` is what previews are painted on.
    VisibleSizeLayer(const QImage* source, QObject* parent);

    void setCurrentVisibleSize(const QSize& size);
    /// Without a preview this is a null image.
    const QImage& image() const { return m_image; }

    QImage input() override;
    QRect inputRect() const override;
    void chain(const QImage& image, const QRect& rect) override;
    QImage output(const QRect& rect) override;
    QList<QRect> affectedArea() override;

signals:
    void realSizeDataUpdated(QRect rect);

private:
    QImage m_image;
    const QImage* m_source;
    QSize m_visibleSize;
};
