/*
 * Reduces each pixel of a colour input to one grey value by the rule picked in the mode list. All
 * rules sit in greyOf; the grey output delivers its result directly and the colour output passes
 * it through greySample. Single samples and rows both rely on it, so a new rule needs an entry in
 * the list and a case in greyOf.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// How bright colours are, by one of several rules.
class NodeGrayscale : public Base1D3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{13, "operator.grayscale",
                                              "01c0434d-8c0d-427d-b561-d5fe5c2765d1", "Grayscale",
                                              make<NodeGrayscale>};

    explicit NodeGrayscale(int uid)
        : Base1D3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("out", Grey);
        addOutput("out3d", Colour);
        addGroupBox();
        m_modeEditor = addList("conversion", "Conversion mode:", &m_mode,
                               {{0, "RGB Average"},
                                {1, "Luminance (Rec. 709)"},
                                {2, "Red Channel"},
                                {3, "Green Channel"},
                                {4, "Blue Channel"},
                                {5, "Max Component (HSV)"},
                                {6, "B/W Negative"},
                                {CUSTOM, "Custom"}});
        // The third numbers equal the weights of the luminance mode, so custom weights start out
        // from the same picture. Weights may be negative or add up to more than 1.
        m_weightEditors = {addFloat("r", "R Weight:", &m_red, {-5, 5, 0.2126f}),
                           addFloat("g", "G Weight:", &m_green, {-5, 5, 0.7152f}),
                           addFloat("b", "B Weight:", &m_blue, {-5, 5, 0.0722f})};
        // The mode starts at 0, which is not CUSTOM, so the weights begin disabled.
        for (HVUtils::Parameter* weight : m_weightEditors) enableEditor(weight, false);
        setHelp("The node calculates luminance (brightness) of input color and also inherently "
                "converts 3D input to 1D output.",
                {articleLink("YUV color space", "YUV"),
                 articleLink("HSV color space", "HSV_color_space")});
    }

    void paramChanged(HVUtils::Parameter* parameter) override
    {
        // Which weights can be edited depends on the mode alone. Any other parameter, null
        // included, changes nothing here.
        if (parameter != m_modeEditor) return;
        for (HVUtils::Parameter* weight : m_weightEditors) enableEditor(weight, m_mode == CUSTOM);
    }

    unsigned char getSample(const QPoint& point) const override
    {
        return m_rgb ? greyOf(m_rgb.at(point)) : 128;
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        // greyOf needs a colour to work on, so without an input the row is left to the base class.
        if (!m_rgb) return Base1DGenerator::getRow(start, count, row);
        mapRow(
            start, count, row, [this](unsigned int c) { return greyOf(c); }, m_rgb);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        // Taking the grey from getSample carries its 128 for a missing input over to the colour
        // output.
        return greySample(getSample(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_rgb) return Base3DGenerator::getRow3(start, count, row);
        mapRow(
            start, count, row, [this](unsigned int c) { return greySample(greyOf(c)); }, m_rgb);
    }

private:
    // Shared by the mode list, the enabling of the weights and greyOf, so that the three agree on
    // the number.
    static constexpr int CUSTOM = 7;

    unsigned char greyOf(unsigned int colour) const
    {
        const int red = qRed(colour);
        const int green = qGreen(colour);
        const int blue = qBlue(colour);
        const auto weighted = [=](float r, float g, float b) {
            // Adding 0.5 rounds: pure red under Rec. 709 is 255 * 0.2126 = 54.2 and gives 54. The
            // clamp is there for custom weights, where a red weight of 5 would make 1275 of 255
            // and a negative weight could lead below 0.
            return clampByte(int(float(red) * r + float(green) * g + float(blue) * b + 0.5f));
        };
        // The return type is deduced, so every case has to yield int. That is why the cast to a
        // byte comes after the call and not in the cases.
        const auto grey = [&] {
            switch (m_mode) {
            case 1:
                return weighted(0.2126f, 0.7152f, 0.0722f);
            case 2:
                return red;
            case 3:
                return green;
            case 4:
                return blue;
            case 5:
                return valueOf(colour);
            case 6:
                // The rounded average taken from 255: white gives 255 - 766 / 3 = 0, and black
                // gives 255.
                return 255 - (red + green + blue + 1) / 3;
            case CUSTOM:
                return weighted(m_red, m_green, m_blue);
            default:
                // Adding 1 before the division rounds to the nearest value: a sum of 4 gives 1 and
                // a sum of 5 gives 2. Mode 0 ends here, as would any number without a case.
                return (red + green + blue + 1) / 3;
            }
        };
        return static_cast<unsigned char>(grey());
    }

    Input3D m_rgb{this, "rgb"};
    int m_mode = 0;
    float m_red = 0;
    float m_green = 0;
    float m_blue = 0;
    HVUtils::Parameter* m_modeEditor = nullptr;
    std::array<HVUtils::Parameter*, 3> m_weightEditors = {};
};

} // namespace HVKYXNodes
