/*
 * Maps each pixel's brightness to a mix of two colours. Single pixels and rows both end in
 * posterized(), which settles threshold and softness, asks shareOfHigh() for the share of the high
 * colour and blends each channel with it. Threshold, softness and both colours can come from
 * inputs, pixel by pixel, or from the parameters.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// One colour for dark pixels and one for bright ones, with a soft border between them if wanted.
class NodeThreshold : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{28, "operator.threshold",
                                              "5b766fd3-d3e0-4fa2-87f9-5a07989c1756", "Threshold",
                                              make<NodeThreshold>};

    explicit NodeThreshold(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("out", Either);
        addGroupBox();
        m_inThreshold.setEditor(addInt("Threshold", "Threshold:", &m_threshold, {0, 100, 50}));
        m_inSmooth.setEditor(addInt("Smooth", "Smooth:", &m_smooth, {0, 100, 0}));
        // The colour parameters stand in for missing inputs, so posterized() needs no check for
        // these two as it does for threshold and softness.
        m_low.setStandIn(addColor("Low", "Low Color:", {0, 0, 0, 1}));
        m_high.setStandIn(addColor("High", "High Color:", {1, 1, 1, 1}));
        setHelp("The node generates a two-color posterized image based on brightness of pixels of "
                "the original image. Pixels with brightness below <b>Threshold</b> yield <b>Low "
                "Color</b>, and others yield <b>High Color</b>. Borders between those two can be "
                "softened with <b>Smooth</b>.");
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        if (!m_source) return 0x808080;
        return posterized(m_source.at(point), m_inThreshold.at(point), m_inSmooth.at(point),
                          m_low.at(point), m_high.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_source) return Base3DGenerator::getRow3(start, count, row);
        const auto posterize = [this](unsigned int colour, int threshold, int smooth,
                                      unsigned int low, unsigned int high) {
            return posterized(colour, threshold, smooth, low, high);
        };
        mapRow(start, count, row, posterize, m_source, m_inThreshold, m_inSmooth, m_low, m_high);
    }

private:
    /// How much of the high colour a brightness gets. The threshold lies at 0.5 of a scale that
    /// runs from black at 0 to white at 1, in the middle of a band that reaches as far to either
    /// side.
    static double shareOfHigh(double brightness, double threshold, double smooth)
    {
        // With threshold 0.5 and smooth 0.4 the reach is 0.2 and the band 0.4 on either side.
        // Brightness 0.3 then gives (0.3 + 0.4 - 0.5) * 0.5 / 0.4 = 0.25, and 0.7 gives 0.75.
        const double reach = std::min({smooth * 0.5, threshold, 1 - threshold});
        // Brightness is at least 0, so the threshold is above 0 here and can divide.
        if (brightness < threshold) {
            const double band = std::min(reach / threshold, 0.5);
            const double place = brightness * 0.5 / threshold;
            // With no smoothing the band is 0, but place stays below 0.5 then, so the division by
            // band is not reached.
            return place > 0.5 - band ? (place + band - 0.5) * 0.5 / band : 0;
        }
        // Keeps 1 - threshold from being 0 in the divisions below; just full white gets here.
        if (threshold >= 1) return 1;
        const double band = std::min(reach / (1 - threshold), 0.5);
        const double place = (brightness - threshold) * 0.5 / (1 - threshold) + 0.5;
        // A brightness equal to the threshold gives 0.5 with smoothing, but 1 without, where the
        // comparison fails and nothing is divided by a band of 0.
        return band + 0.5 > place ? (place - 0.5) * 0.5 / band + 0.5 : 1;
    }

    unsigned int posterized(unsigned int colour, int threshold, int smooth, unsigned int low,
                            unsigned int high) const
    {
        // A connected input delivers 0 to 255 and is brought to the percent scale of the
        // parameter; otherwise the sample passed in is ignored.
        const int percent =
            m_inThreshold ? transformToNewBounds(threshold, 0, 255, 0, 100) : m_threshold;
        const int softness = m_inSmooth ? transformToNewBounds(smooth, 0, 255, 0, 100) : m_smooth;
        // A plain average in whole numbers, without weights for the channels: 200, 100, 50 gives
        // 116.
        const int brightness = (qRed(colour) + qGreen(colour) + qBlue(colour)) / 3;
        const double share = shareOfHigh(brightness / 255.0, percent / 100.0, softness / 100.0);
        const auto mix = [share](int dark, int bright) {
            // Cuts off the fraction: a share of 0.25 between 0 and 255 gives 63. It also works
            // when the low colour is the brighter one, where the difference is negative.
            return int(dark + (bright - dark) * share);
        };
        return mapChannels(mix, low, high);
    }

    Input3D m_source{this, "source"};
    Input1D m_inThreshold{this, "threshold"};
    Input1D m_inSmooth{this, "smooth"};
    Input3D m_low{this, "low"};
    Input3D m_high{this, "high"};
    int m_threshold = 0;
    int m_smooth = 0;
};

} // namespace HVKYXNodes
