#include "tools/text/TextFinder.h"

#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/TEDocument.h"

static QImage pixel(const QColor& color)
{
    QImage image(1, 1, QImage::Format_ARGB32_Premultiplied);
    image.fill(color);
    return image;
}

int TextFinder::find(const QPoint& pos, int reach, int first) const
{
    if (!m_document->rect().contains(pos)) return -1;
    QList<int> texts = textsAt(pos);
    if (texts.removeOne(first)) texts.prepend(first);

    const QRect point(pos, QSize(1, 1));
    const QRect around = point.adjusted(-reach, -reach, reach, reach) & m_document->rect();
    for (const int text : std::as_const(texts)) {
        const QImage letters = m_document->item(text)->toLayer()->dataForRect(around);
        if (tellsApart(text, around, letters, QImage())) return text;
    }
    for (const int text : std::as_const(texts))
        if (tellsApart(text, point, pixel(Qt::black), pixel(Qt::white))) return text;
    return -1;
}

/// Those whose boxes hold the point, topmost first.
QList<int> TextFinder::textsAt(const QPoint& pos) const
{
    QList<int> texts;
    for (int i = 0; i < m_document->layersCount(); ++i) {
        const LayerGroup* layer = m_document->item(i);
        const Text text = layer->text();
        if (layer->showsTopLayer() && !text.text().isEmpty() && text.rect().contains(pos))
            texts.prepend(i);
    }
    return texts;
}

/// Whether the picture looks another way there with one or the other in the layer's place: nothing
/// hides the layer.
bool TextFinder::tellsApart(int layer, const QRect& area, const QImage& one,
                            const QImage& other) const
{
    const LayerGroup* item = m_document->item(layer);
    return m_document->mergeWith(item, one, area) != m_document->mergeWith(item, other, area);
}
