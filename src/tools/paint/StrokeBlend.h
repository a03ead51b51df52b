#pragma once

#include <QImage>

#include <array>

/// What a stroke leaves where it covers the layer: a colour, or a copy from beside, or nothing,
/// when it takes away what was there.
struct StrokePaint
{
    enum Kind { Color, Copy, Nothing };
    Kind kind = Color;
    QRgb color = 0;
    /// Where a pixel's copy comes from: the pixel `shift` away in the source.
    QImage source{};
    QPoint shift{};
};

/// Lays a stroke on a layer. Of the stroke it takes only how much it covers, so that no rounded
/// colours pile up, and it mixes with 16 more bits than pixels have. When the stroke is faint, a
/// pattern that changes with every stroke decides how they are rounded: many strokes together then
/// reach the colour that was meant.
class StrokeBlend
{
public:
    /// For the next stroke, with its opacity from 0 to 1.
    void start(double opacity);
    /// Changes the part of the layer that `rect` names, whose picture begins at `origin`. So does
    /// the stroke's at `coverageOrigin`; only its alpha counts.
    void lay(QImage* layer, const QPoint& origin, const QRect& rect, const QImage& coverage,
             const QPoint& coverageOrigin, const StrokePaint& paint) const;

private:
    void layRow(QRgb* row, const QRgb* coverage, const QPoint& place, int width,
                const StrokePaint& paint) const;
    quint32 threshold(const QPoint& place) const;

    /// For each alpha of the stroke its part of the result, of 65536.
    std::array<quint32, 256> m_shares{};
    bool m_isFaint = false;
    quint32 m_pattern = 0;
};
