#pragma once

#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// The channels that conversions between greys and colours offer.
enum ColourChannel {
    RedChannel,
    GreenChannel,
    BlueChannel,
    HueChannel,
    SaturationChannel,
    ValueChannel,
    CyanChannel,
    MagentaChannel,
    YellowChannel,
    BlackChannel
};

inline QList<HVUtils::ListItem> colourChannels()
{
    return {{RedChannel, "Red"},    {GreenChannel, "Green"},           {BlueChannel, "Blue"},
            {HueChannel, "Hue"},    {SaturationChannel, "Saturation"}, {ValueChannel, "Value"},
            {CyanChannel, "Cyan"},  {MagentaChannel, "Magenta"},       {YellowChannel, "Yellow"},
            {BlackChannel, "Black"}};
}

/// A colour whose other channels are empty. Hue and saturation alone are black.
inline unsigned int colourOfChannel(int channel, unsigned char value)
{
    switch (channel) {
    case RedChannel:
        return value << 16u;
    case GreenChannel:
        return value << 8u;
    case BlueChannel:
        return value;
    case ValueChannel:
        return greySample(value);
    case CyanChannel:
        return fromCmyk({value, 0, 0, 0});
    case MagentaChannel:
        return fromCmyk({0, value, 0, 0});
    case YellowChannel:
        return fromCmyk({0, 0, value, 0});
    case BlackChannel:
        return fromCmyk({0, 0, 0, value});
    default:
        return 0;
    }
}

inline unsigned char channelOfColour(int channel, unsigned int colour)
{
    const auto value = [=]() -> int {
        switch (channel) {
        case RedChannel:
            return qRed(colour);
        case GreenChannel:
            return qGreen(colour);
        case BlueChannel:
            return qBlue(colour);
        case HueChannel:
            return hueToSample(hueOf(colour));
        case SaturationChannel:
            return saturationOf(colour);
        case ValueChannel:
            return valueOf(colour);
        case CyanChannel:
            return toCmyk(colour).cyan;
        case MagentaChannel:
            return toCmyk(colour).magenta;
        case YellowChannel:
            return toCmyk(colour).yellow;
        case BlackChannel:
            return toCmyk(colour).black;
        default:
            return 0;
        }
    };
    return static_cast<unsigned char>(value());
}

} // namespace HVKYXNodes
