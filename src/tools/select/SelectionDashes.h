#pragma once

#include "tools/select/TESelection.h"

#include <QImage>

/// A selection's outline as it lies on the screen: black dashes, which can move, along a white
/// line.
class SelectionDashes
{
public:
    /// The length of a dash and the gap behind it, in pixels.
    static constexpr int PERIOD = 10;

    /// Draws what lies in `area`, a part of the screen.
    SelectionDashes(const TESelection& selection, const QTransform& toScreen, const QRect& area);

    const QTransform& toScreen() const { return m_toScreen; }
    const QRect& area() const { return m_area; }
    /// Where the line runs, in tiles.
    const QList<QRect>& tiles() const { return m_tiles; }
    /// A part of the area, its dashes moved by some pixels.
    QImage picture(const QRect& part, int offset) const;

private:
    QTransform m_toScreen;
    QRect m_area;
    /// Each pixel of the line has a number from 1 on, its place along the line; all others are 0.
    /// Only the colours of the numbers change while the dashes move.
    QImage m_places;
    QList<QRect> m_tiles;
};
