/*
 * Combines two greys or two colours under a weight that comes from an input or a parameter. Greys
 * go through mixed() and colours through mixed3(), for single samples and rows alike, so both ways
 * of reading agree. The two functions share weightOf() and added() but round differently when
 * multiplying.
 */
#include "kyx_nodes/types/MixNode.h"

namespace HVKYXNodes {

/// Blends two inputs by a weight, or multiplies them around mid-grey. A grey and a colour of the
/// same greys may differ by 1.
class NodeWeightedMix : public MixNode
{
public:
    static inline const NodeType m_descriptor{9, "operator.weightmix",
                                              "01657420-6661-6c6c-2075-706f6e206974",
                                              "Weighted Mix", make<NodeWeightedMix>};

    explicit NodeWeightedMix(int uid)
        : MixNode(m_descriptor, uid, "weight")
    {
        addGroupBox();
        addList("mode", "Mode:", &m_mode, {{0, "Addition"}, {MULTIPLICATION, "Multiplication"}}, 0,
                ENABLED);
        m_weightInput.setEditor(addFloat("weight", "Weight:", &m_weight, {0, 1, 0.5f}, ENABLED));
        addDefaults();
        setHelp("The node combines two 1D or 3D inputs using the <b>Mode</b> chosen, addition or "
                "multiplication, and the <b>Weight</b>. If an input terminal is not connected, the "
                "corresponding value or color of <b>Defaults</b> is taken depending on whether the "
                "node is in 1D or 3D mode.<br><b>Weight</b> is the relative weight of <b>in1</b>: "
                "in either mode 0 yields <b>in2</b> alone, and 1 yields <b>in1</b> alone.");
    }

    unsigned char getSample(const QPoint& point) const override
    {
        return mixed(m_grey1.at(point), m_grey2.at(point), m_weightInput.at(point));
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        const auto mix = [this](int a, int b, int weight) { return mixed(a, b, weight); };
        mapRow(start, count, row, mix, m_grey1, m_grey2, m_weightInput);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        return mixed3(m_rgb1.at(point), m_rgb2.at(point), m_weightInput.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        const auto mix = [this](unsigned int a, unsigned int b, int weight) {
            return mixed3(a, b, weight);
        };
        mapRow(start, count, row, mix, m_rgb1, m_rgb2, m_weightInput);
    }

private:
    static constexpr int MULTIPLICATION = 1;

    // The sample counts only while the weight input is connected; 255 then means a weight of 1.
    // Otherwise the parameter is used and the sample ignored.
    float weightOf(int sample) const { return m_weightInput ? float(sample) / 255.0f : m_weight; }
    static int added(int a, int b, float weight)
    {
        // The 0.5 rounds to the nearest: 200 and 100 at weight 0.25 give 50 + 75 = 125.
        return int(float(a) * weight + float(b) * (1 - weight) + 0.5f);
    }

    unsigned char mixed(int a, int b, int sample) const
    {
        const float weight = weightOf(sample);
        if (m_mode != MULTIPLICATION)
            return static_cast<unsigned char>(clampByte(added(a, b, weight)));
        // Each factor is drawn towards 128, the neutral value of this product, the more the less
        // it weighs. At weight 0.25, 200 becomes 200 - 54 = 146 and 100 becomes 100 + 7 = 107, and
        // 146 * 107 / 128 gives 122. At weight 1 the second becomes 128 and the first comes out
        // unchanged.
        a -= int(float(a - 128) * (1 - weight));
        b -= int(float(b - 128) * weight);
        // The product can reach 255 * 255 / 128 = 508 when the weight leaves bright values high,
        // so it has to be clamped before the cast.
        return static_cast<unsigned char>(clampByte(a * b / 128));
    }
    /// Cuts off after subtracting, not before.
    unsigned int mixed3(unsigned int colour1, unsigned int colour2, int sample) const
    {
        const float weight = weightOf(sample);
        if (m_mode != MULTIPLICATION)
            return mapChannels([=](int a, int b) { return clampByte(added(a, b, weight)); },
                               colour1, colour2);
        const auto multiply = [=](int a, int b) {
            // Here the fraction is dropped from the difference, in mixed() from the part taken
            // away. For 201 at weight 0.5 that is 164.5, cut to 164, against 201 - 36 = 165; with
            // a second value of 128 the results differ by that 1.
            a = int(float(a) - float(a - 128) * (1 - weight));
            b = int(float(b) - float(b - 128) * weight);
            return clampByte(a * b / 128);
        };
        return mapChannels(multiply, colour1, colour2);
    }

    int m_mode = 0;
    float m_weight = 0;
};

} // namespace HVKYXNodes
