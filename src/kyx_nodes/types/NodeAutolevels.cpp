#include "kyx_nodes/types/PictureCurvesNode.h"

#include <numeric>

namespace HVKYXNodes {

/// The first value at which the sum of the counts reaches the limit; -1 if it never does.
static int upperValue(const int* counts, int count, int limit, bool fromTop)
{
    int sum = 0;
    for (int i = 0; i < count; ++i) {
        const int value = fromTop ? count - 1 - i : i;
        sum += counts[value];
        if (sum >= limit) return value;
    }
    return -1;
}

/// Stretches each channel after cutting off a share of its darkest and its brightest pixels. What
/// has a single value then passes unchanged.
class NodeAutolevels : public PictureCurvesNode
{
public:
    static inline const NodeType m_descriptor{53, "operator.autolevels",
                                              "677625e0-5099-4905-9d22-ae4b48db9c4a", "Autolevels",
                                              make<NodeAutolevels>};
    /// In percent of the pixels.
    static constexpr float DEFAULT_THRESHOLD = 0.05f;

    explicit NodeAutolevels(int uid)
        : PictureCurvesNode(m_descriptor, uid, "in", "rgb")
    {
        addGroupBox();
        addList("mode", "Mode:", &m_mode, {{0, "Default"}, {1, "Custom"}});
        m_thresholdEditor =
            addFloat("Threshold Factor", "Threshold:", &m_threshold, {0.01f, 5, DEFAULT_THRESHOLD});
        setHelp("The node enhances midtones by means of adjusting image dynamic range. Node "
                "operation is similar to that of <b>AutoContrast</b>, however <b>AutoLevels</b> "
                "discards certain shadow and highlight levels according to <b>Threshold</b> "
                "specified.");
        paramChanged(nullptr);
    }

    void paramChanged(HVUtils::Parameter*) override
    {
        if (m_mode == 0) m_threshold = DEFAULT_THRESHOLD;
        enableEditor(m_thresholdEditor, m_mode != 0);
    }

protected:
    Curve curveFor(const Counts& counts) const override
    {
        const QSize size = imageSize();
        const int limit = int(size.height() * (double(m_threshold) / 100 * size.width()));
        const auto low = static_cast<unsigned char>(upperValue(counts.data(), 256, limit, false));
        const auto high = static_cast<unsigned char>(upperValue(counts.data(), 256, limit, true));
        Curve curve;
        std::iota(curve.begin(), curve.end(), static_cast<unsigned char>(0));
        // White paper with red letters would turn cyan.
        if (low == high) return curve;
        for (unsigned char& value : curve) value = linearCorrectionOneChannel(value, high, low);
        return curve;
    }

private:
    int m_mode = 0;
    float m_threshold = 0;
    HVUtils::Parameter* m_thresholdEditor = nullptr;
};

} // namespace HVKYXNodes
