#pragma once

#include "imaging/RowPlacer.h"

#include <QList>
#include <QRgb>

#include <vector>

/// How the samples of a decoded pixel become its colour.
struct Samples
{
    int channels = 0;
    int colors = 3;
    int alpha = -1;
    /// The colours are multiplied by alpha.
    bool multiplied = false;
    /// For 16 bits: linear light, not sRGB.
    bool linear = false;
    /// Inks as they are printed, 0 for none; otherwise four colours are the light that inks let
    /// through.
    bool inks = false;
    /// When there is one, the first sample is an index of it.
    QList<QRgb> palette;
};

/// Some decoded rows of a picture, one after the other.
struct Band
{
    int width;
    int firstRow;
    int endRow;
};

/// Puts the bands of a file's picture into an ARGB bitmap that shows it upright.
class BandPlacer
{
public:
    /// `width` and `height` are those in the file, `orientation` is as isTurned() explains.
    BandPlacer(const Samples& samples, int orientation, int width, int height, GFL_BITMAP* target);

    /// Samples have 8 or 16 bits. May take the rows and go on after it returns.
    template <class T>
    void place(std::vector<T>* rows, const Band& band);

private:
    template <class T>
    void placePlain(std::vector<T>&& rgb, const Band& band);

    Samples m_samples;
    imaging::Placement m_place;
    quint8* m_target;
    bool m_isPlain;
    HVUtils::SideWork m_work;
};
