/*
 * Turns a grey into a colour by handing it, with the channel picked in the list, to
 * colourOfChannel. Samples and rows use the same call, so both give the same colours, and without
 * an input a sample is black.
 */
#include "kyx_nodes/types/ColourChannels.h"

namespace HVKYXNodes {

/// A grey as one channel of a colour that is empty otherwise.
class NodeConvert1Dto3D : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{26, "operator.convert1dto3d",
                                              "0ff6a076-ea8e-4c74-a51c-2e3a5ec43f8b",
                                              "Convert 1D to 3D", make<NodeConvert1Dto3D>};

    explicit NodeConvert1Dto3D(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("rgb", Colour);
        addGroupBox();
        addList("input", "Input value:", &m_channel, colourChannels());
        setHelp("The node converts 1D input, which is interpreted as one channel of RGB, HSV or "
                "CMYK color model, to 3D output (RGB color).");
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        // The test comes first because a grey of 0 is still converted, and its colour depends on
        // the channel.
        return m_in ? colourOfChannel(m_channel, m_in.at(point)) : 0;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        // Without an input there is nothing to map, so the base class fills the row.
        if (!m_in) return Base3DGenerator::getRow3(start, count, row);
        const auto convert = [this](unsigned char value) {
            return colourOfChannel(m_channel, value);
        };
        mapRow(start, count, row, convert, m_in);
    }

private:
    Input1D m_in{this, "in"};
    int m_channel = 0;
};

} // namespace HVKYXNodes
