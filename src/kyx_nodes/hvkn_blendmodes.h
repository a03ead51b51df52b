/*
 * Computes one channel of a blended pixel from the channel below and the one above, both 0 to 255.
 * channelOf() picks the formula by mode; products, screens and powers come from tables that are
 * filled on first use, while burning and dodging stretch the lower channel between bounds set by
 * the upper one.
 */
#pragma once

#include "hv_utils/hvu_colormath.h"
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_bytetable.h"

/// The ways of laying one image over another, channel by channel.
namespace HVKYXNodes::Blending {

/// Files store these numbers.
enum Mode {
    NORMAL,
    DARKEN,
    MULTIPLY,
    COLOR_BURN,
    LINEAR_BURN,
    LIGHTEN,
    SCREEN,
    COLOR_DODGE,
    LINEAR_DODGE,
    OVERLAY,
    SOFT_LIGHT,
    HARD_LIGHT,
    VIVID_LIGHT,
    LINEAR_LIGHT,
    DIFFERENCE,
    HUE, ///< this one and those below change colours as a whole
    SATURATION,
    COLOR,
    LUMINOSITY
};

inline int multiplied(int below, int above)
{
    static const ByteTable products(
        [](int b, int f) { return HVUtils::toChannel8(b / 255.0 * (f / 255.0)); });
    return products.at(below, above);
}
inline int screened(int below, int above)
{
    static const ByteTable screens(
        [](int b, int f) { return HVUtils::toChannel8(1 - (1 - f / 255.0) * (1 - b / 255.0)); });
    return screens.at(below, above);
}
// The channel above sets the exponent, from 1.5 at 0, which darkens, to 0.5 at 255, which
// lightens. The arguments can't be swapped.
inline int softlyLit(int below, int above)
{
    static const ByteTable lights(
        [](int b, int f) { return HVUtils::toChannel8(std::pow(b / 255.0, 1.5 - f / 255.0)); });
    return lights.at(below, above);
}
inline int stretched(int value, int high, int low)
{
    return linearCorrectionOneChannel(static_cast<unsigned char>(value),
                                      static_cast<unsigned char>(high),
                                      static_cast<unsigned char>(low));
}
// 200 under 128 is stretched from 127 to 255 and gives 145. Above 0 both bounds are 255 and the
// result is 0.
inline int burnt(int below, int above)
{
    return stretched(below, 255, 255 - above);
}
// The 1 keeps the bounds apart when above is 255: then 0 stays 0 and anything brighter gives 255.
// With equal bounds all would turn 0.
inline int dodged(int below, int above)
{
    return stretched(below, std::max(1, 255 - above), 0);
}

/// What a mode makes of a channel. Light is not doubled by any of them.
inline int channelOf(int mode, int below, int above)
{
    switch (mode) {
    case DARKEN:
        return std::min(below, above);
    case MULTIPLY:
        return multiplied(below, above);
    case COLOR_BURN:
        return burnt(below, above);
    case LINEAR_BURN:
        return std::max(0, below + above - 255);
    case LIGHTEN:
        return std::max(below, above);
    case SCREEN:
        return screened(below, above);
    case COLOR_DODGE:
        return dodged(below, above);
    case LINEAR_DODGE:
        return std::min(255, below + above);
    // This is HARD_LIGHT with the two channels swapped, as both tables are symmetric.
    case OVERLAY:
        return below < 128 ? multiplied(below, above) : screened(below, above);
    case SOFT_LIGHT:
        return softlyLit(below, above);
    case HARD_LIGHT:
        return above < 128 ? multiplied(below, above) : screened(below, above);
    case VIVID_LIGHT:
        return above < 127 ? burnt(below, above) : dodged(below, above);
    case LINEAR_LIGHT:
        return above < 127 ? std::max(0, below + above - 255) : std::min(255, below + above);
    case DIFFERENCE:
        return std::abs(below - above);
    // NORMAL ends here, and so do HUE to LUMINOSITY, which need all three channels and must be
    // handled by the caller.
    default:
        return above;
    }
}

} // namespace HVKYXNodes::Blending
