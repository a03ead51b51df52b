#pragma once

#include "codecs/Resolution.h"

#include <QList>
#include <QRgb>
#include <QString>

#include <optional>

/// What a TIFF file tells beside its pixels, as far as the library gets it wrong.
struct TiffHeader
{
    struct Page
    {
        enum Colors { WhiteIsZero = 0, Grey = 1, Palette = 3, Inks = 5 };
        enum Extra { Selection = 0, MultipliedAlpha = 1, Alpha = 2 };

        /// A palette with a second sample a pixel, which the library can't read.
        bool hasClearPalette() const
        {
            return colors == Palette && samples == 2 && !palette.isEmpty();
        }
        /// One bit a sample because nothing else is said: the library takes it for 8.
        bool lacksDepth() const { return !namesDepth && samples == 1 && sparePlace > 0; }
        bool hasAlpha() const { return extra == MultipliedAlpha || extra == Alpha; }
        /// The library prefers what a text in the file says of it, and can't read that.
        Resolution resolution() const { return resolutionOf(xDensity, yDensity, unit); }

        int colors = Grey;
        /// Where the file says so.
        qint64 colorsPlace = 0;
        int samples = 1;
        bool namesDepth = false;
        /// Where an entry stands that the library doesn't need; 0 when there is none.
        qint64 sparePlace = 0;
        double xDensity = 0;
        double yDensity = 0;
        /// Inches, unless the file names another.
        int unit = 2;
        /// What the first sample beside the colours is.
        int extra = Selection;
        /// For indices that are spread over 8 bits, as the library gives them.
        QList<QRgb> palette;
    };

    /// With numbers of 64 bits.
    bool isLarge = false;
    QList<Page> pages;
    /// True when the file announces another page than these and ends before it.
    bool isCut = false;
};

/// Nothing when the file has more pages than anybody could open.
std::optional<TiffHeader> readTiffHeader(const QString& path);
