/*
 * Bends each channel of a colour around mid-grey and then scales the HSV value of the result. Both
 * amounts come from the sliders unless an image is connected for them, which is then read at the
 * same point. Samples and rows share the function adjusted, so they follow the same rules.
 */
#include "hv_utils/hvu_colormath.h"
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// The factor enters squared. Some values come out one lower even at factor 1.
static int contrastChannel(int channel, double factor)
{
    // With factor 2, channel 100 gives 4 * (100 - 127.5) + 127.5 = 17.5, cut to 17, and 200 gives
    // 417.5, limited to 255. Factor 0 turns every channel into 127.
    const double value = (factor * factor * (channel / 255.0 - 0.5) + 0.5) * 255;
    return value > 0 ? int(std::min(255.0, value)) : 0;
}

/// Multiplies the HSV value.
static unsigned int brightness(unsigned int colour, double factor)
{
    HVUtils::Hsv hsv = HVUtils::toHsv(HVUtils::fromQRgb(colour));
    // Without the limit a factor above 1 could push the value out of the range of HSV.
    hsv.value = std::clamp(hsv.value * factor, 0.0, 1.0);
    return HVUtils::toQRgb(HVUtils::toRgb(hsv)) & 0xFFFFFF;
}

/// Changes the contrast around mid-grey, then the brightness, by fixed amounts or by those of
/// further images.
class NodeBrightnessContrast : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        56, "operator.brightness_contrast", "5a4a7be6-7a00-4364-8786-26e2bb3b1102",
        "Brightness / Contrast", make<NodeBrightnessContrast>};

    explicit NodeBrightnessContrast(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("rgb", Colour);
        addGroupBox();
        m_inContrast.setEditor(addInt("Contrast Factor", "Contrast:", &m_contrast, {-100, 100, 0}));
        m_inBrightness.setEditor(
            addInt("Brightness Factor", "Brightness:", &m_brightness, {-100, 100, 0}));
        setHelp("Adjusts brightness and contrast of the image.");
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        if (!m_in) return 0x808080;
        return adjusted(m_in.at(point), m_inContrast.at(point), m_inBrightness.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_in) return Base3DGenerator::getRow3(start, count, row);
        const auto adjust = [this](unsigned int colour, unsigned int contrast,
                                   unsigned int brightness) {
            return adjusted(colour, contrast, brightness);
        };
        mapRow(start, count, row, adjust, m_in, m_inContrast, m_inBrightness);
    }

private:
    unsigned int adjusted(unsigned int colour, unsigned int contrasts, unsigned int light) const
    {
        // The sliders run from -100 to 100, which makes factors from 0 to 2, with 1 in the middle.
        const double contrast = (m_contrast + 100) / 100.0;
        const auto bend = [&](int channel, int amount) {
            // A contrast image acts on each channel by itself. Its bytes give factors from 0.5 to
            // 1.5, so after squaring the slope lies between 0.25 and 2.25.
            return contrastChannel(channel, m_inContrast ? amount / 255.0 + 0.5 : contrast);
        };
        const double factor =
            m_inBrightness ? valueOf(light) / 255.0 : (m_brightness + 100) / 100.0;
        return brightness(mapChannels(bend, colour, contrasts), factor);
    }

    Input3D m_in{this, "in"};
    Input3D m_inContrast{this, "contrast"};
    Input3D m_inBrightness{this, "brightness"};
    int m_contrast = 0;
    int m_brightness = 0;
};

} // namespace HVKYXNodes
