#pragma once

#include <QImage>

class LayerAdapter;

/// What a layer's row shows of it: its pixels on the board of clear ones, a "T" for a text, stacked
/// cards for a group. Null when the layer is gone.
QImage layerThumbnail(const LayerAdapter& layer);
