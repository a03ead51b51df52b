#pragma once

#include "hv_utils/Text.h"

#include <QImage>
#include <QRect>

#include <optional>

class LayerGroup;
class NormalLayer;

/// What a layer holds, as undo steps and files keep it: its own pixels, hidden or not, and the text
/// above them. Writing it passes by the layer's lock.
class LayerContent
{
public:
    LayerContent() = default;
    LayerContent(const QImage& pixels, const QRect& rect, const std::optional<Text>& text = {});

    static LayerContent of(const NormalLayer* layer);
    /// The pixels of a whole item as they look while it is shown; a group's hidden layers stay out.
    /// Of layers that lie too far apart for one picture, that remains which the document shows.
    static LayerContent merged(const LayerGroup& item);

    bool isEmpty() const { return m_pixels.isNull() && !m_text; }
    QRect rect() const { return m_rect; }
    QImage pixels() const { return m_pixels; }
    /// Nothing for a layer of pixels only.
    std::optional<Text> text() const { return m_text; }

    /// The pixels inside `rect`; a text stays whole.
    LayerContent inside(const QRect& rect) const;
    /// Whether a layer may hold something there: once it is painted on, it is one picture from
    /// there to the document. Drawings with anything farther away don't open as they were.
    static bool isWithinReach(const QRect& place, const QRect& document);
    LayerContent moved(const QPoint& way) const;
    /// What is there after a transform of the document; nothing when there is no room for it. A
    /// text moves along, and is left out of any other transform.
    LayerContent transformed(const QTransform& transform) const;
    /// The same near a document, as it can be painted on. Of what gets so large that there is no
    /// room for it, that remains which the document shows.
    LayerContent transformed(const QTransform& transform, const QRect& document) const;
    /// Replaces all that the layer holds.
    void writeTo(NormalLayer* layer) const;

private:
    QImage m_pixels;
    QRect m_rect;
    std::optional<Text> m_text;
};
