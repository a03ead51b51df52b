#include "kyx_nodes/types/PictureCurvesNode.h"

namespace HVKYXNodes {

/// Makes shadows darker and highlights brighter, all channels alike.
class NodeAutocontrast : public PictureCurvesNode
{
public:
    static inline const NodeType m_descriptor{51, "operator.autocontrast",
                                              "cb747dc6-1914-4b2e-8d12-55a28e2d7681",
                                              "Autocontrast", make<NodeAutocontrast>};

    explicit NodeAutocontrast(int uid)
        : PictureCurvesNode(m_descriptor, uid, "in", "rgb")
    {
        setHelp("The node analyzes image dynamic range and adjusts image contrast making shadows "
                "darker and highlights brighter if necessary.");
    }

protected:
    void computeCurves(const Histogram& histogram) override
    {
        Counts counts;
        for (int i = 0; i < 256; ++i)
            counts[i] = std::max({histogram.red[i], histogram.green[i], histogram.blue[i]});
        m_red = m_green = m_blue = curveFor(counts);
    }
    /// The darkest twentieth of the whole range and the brightest of the used one are cut off.
    Curve curveFor(const Counts& counts) const override
    {
        int darkest = 0;
        int brightest = 255;
        while (darkest < 242 && counts[darkest] == 0) ++darkest;
        while (brightest > 0 && counts[brightest] == 0) --brightest;
        const int low = int(darkest + 12.75);
        const int high = int(brightest * 0.95);
        Curve curve;
        for (int i = 0; i < 256; ++i) {
            const int value = std::max(std::min(i, high), low);
            curve[i] =
                static_cast<unsigned char>(high > low ? (value - low) * 255 / (high - low) : value);
        }
        return curve;
    }
};

} // namespace HVKYXNodes
