/*
 * Builds a curve that stretches the span between the darkest and brightest counted values of a
 * channel to 0 to 255. The base class is given the grid on which pixels are counted and the rule
 * that turns counts into a curve.
 */
#include "kyx_nodes/types/PictureCurvesNode.h"

namespace HVKYXNodes {

/// Stretches each channel from its darkest and brightest value to the whole range. Large pictures
/// are judged by a grid of their pixels.
class NodeNormalize : public PictureCurvesNode
{
public:
    static inline const NodeType m_descriptor{54, "operator.normalize",
                                              "d806d9e3-e4f0-433e-a3a4-133351a103c4", "Normalize",
                                              make<NodeNormalize>};

    explicit NodeNormalize(int uid)
        : PictureCurvesNode(m_descriptor, uid, "rgbIn", "rgbOut")
    {
        setHelp("The node normalizes every color channel by means of increasing its dynamic range. "
                "This usually results in more contrast image.");
        m_red = m_green = m_blue = curveFor({});
    }

protected:
    QSize gridOf(const QSize& size) const override
    {
        // A side below 512 is read at every pixel, one of 1024 at every fourth and one from 2048
        // up at every eighth.
        const auto step = [](int extent) { return std::clamp(extent / 256, 1, 8); };
        return {step(size.width()), step(size.height())};
    }
    /// Channels of one value pass unchanged.
    Curve curveFor(const Counts& counts) const override
    {
        int darkest = 0;
        int brightest = 255;
        while (darkest < 255 && counts[darkest] == 0) ++darkest;
        while (brightest > 0 && counts[brightest] == 0) --brightest;
        // Without any counts darkest ends at 255 and brightest at 0, so the curve leaves values
        // unchanged.
        const bool stretches = brightest > darkest;
        const float factor = stretches ? 255.0f / float(brightest - darkest) : 0.0f;
        Curve curve;
        for (int i = 0; i < 256; ++i) {
            // For a span of 50 to 200 the factor is 1.7 and 100 becomes 85. Pixels that the grid
            // skipped may lie outside the span: 40 gives a negative number, which is clamped to 0.
            const int value = stretches ? int(float(i - darkest) * factor + 0.5f) : i;
            curve[i] = static_cast<unsigned char>(clampByte(value));
        }
        return curve;
    }
};

} // namespace HVKYXNodes
