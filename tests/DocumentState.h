#pragma once

#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/TEDocument.h"
#include "hv_utils/Text.h"
#include "vector/VectorLayer.h"

#include <QTextStream>

/// Of 12 megapixels in a few milliseconds.
inline quint32 hashOf(const QImage& image)
{
    constexpr int LANES = 16;
    quint32 lanes[LANES] = {};
    quint32 rest = 0;
    const int width = image.width();
    for (int y = 0; y < image.height(); ++y) {
        const auto* row = reinterpret_cast<const quint32*>(image.constScanLine(y));
        int x = 0;
        for (; x + LANES <= width; x += LANES)
            for (int i = 0; i < LANES; ++i) lanes[i] = lanes[i] * 31 + row[x + i];
        for (; x < width; ++x) rest = rest * 31 + row[x];
    }
    for (quint32 lane : lanes) rest = rest * 0x9e3779b1 + lane;
    return rest;
}

/// All that undo has to bring back, as a text that can be compared and read: not composition modes
/// and which layers are chosen.
inline QByteArray stateOf(const TEDocument* document)
{
    QByteArray text;
    QTextStream out(&text);
    out << document->size().width() << 'x' << document->size().height();
    for (int i = 0; i < document->layersCount(); ++i) {
        const LayerGroup* item = document->item(i);
        out << "\n" << item->name() << ' ' << item->opacity() << ' ' << item->isVisible();
        for (const NormalLayer* layer : item->layers()) {
            const QRect real = layer->holdsPixels() ? layer->realLayerRect() : QRect();
            out << "\n  " << real.x() << ',' << real.y() << ' ' << real.width() << 'x'
                << real.height() << ' ' << layer->name() << ' ' << layer->opacity() << ' '
                << layer->isVisible() << (layer->isLocked() ? " locked" : "") << " pixels "
                << (real.isEmpty() ? 0 : hashOf(layer->realLayerData())) << " text "
                << layer->isTextLayer() << ' ' << layer->text().text() << " overlay "
                << qHash(layer->vectorLayer()->serealize());
        }
    }
    out.flush();
    return text;
}
