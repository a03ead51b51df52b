/*
 * Reads one channel, picked in the list, out of a colour. The grey is that channel's byte. The
 * colour is built from the same byte by colourOfChannel, so the two kinds of result cannot
 * disagree about the channel.
 */
#include "kyx_nodes/types/ColourChannels.h"

namespace HVKYXNodes {

/// One channel of a colour. As a colour it shows that channel alone.
class NodeConvert3Dto1D : public Base1D3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{27, "operator.convert3dto1d",
                                              "8f73ad54-adad-4d8d-bd5c-50e381f05796",
                                              "Convert 3D to 1D", make<NodeConvert3Dto1D>};

    explicit NodeConvert3Dto1D(int uid)
        : Base1D3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("out", Grey);
        addGroupBox();
        addList("output", "Output value:", &m_channel, colourChannels());
        setHelp("The node converts 3D input to 1D output by means of extracting of the color "
                "channel specified.");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        return m_rgb ? channelOfColour(m_channel, m_rgb.at(point)) : 0;
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        // Without an input there is nothing to map, so the base class fills the row.
        if (!m_rgb) return Base1DGenerator::getRow(start, count, row);
        const auto convert = [this](unsigned int colour) {
            return channelOfColour(m_channel, colour);
        };
        mapRow(start, count, row, convert, m_rgb);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        // The input is tested here as well, although getSample does so too: its 0 would otherwise
        // be converted like a real channel value, instead of giving black.
        return m_rgb ? colourOfChannel(m_channel, getSample(point)) : 0;
    }

private:
    Input3D m_rgb{this, "rgb"};
    int m_channel = 0;
};

} // namespace HVKYXNodes
