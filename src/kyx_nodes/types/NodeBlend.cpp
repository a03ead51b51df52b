#include "kyx_nodes/hvkn_blendmodes.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Lays one image over another in one of nineteen ways.
class NodeBlend : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        30, "operator.blend", "2111d67d-216c-4efa-9c25-481184bec8cf", "Blend", make<NodeBlend>};

    explicit NodeBlend(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("rgb", Colour);
        addGroupBox();
        m_foreground.setStandIn(addColor("Foreground", "Foreground:", {0, 0, 0, 1}));
        m_background.setStandIn(addColor("Background", "Background:", {0, 0, 0, 1}));
        m_inOpacity.setEditor(addInt("Opacity", "Opacity:", &m_opacity, {0, 100, 100}));
        addList("mode", "Mode:", &m_mode,
                {{NORMAL, "Normal"},
                 {DARKEN, "Darken"},
                 {MULTIPLY, "Multiply"},
                 {COLOR_BURN, "Color_Burn"},
                 {LINEAR_BURN, "Linear_Burn"},
                 {LIGHTEN, "Lighten"},
                 {SCREEN, "Screen"},
                 {COLOR_DODGE, "Color Dodge"},
                 {LINEAR_DODGE, "Linear Dodge"},
                 {OVERLAY, "Overlay"},
                 {SOFT_LIGHT, "Soft Light"},
                 {HARD_LIGHT, "Hard Light"},
                 {VIVID_LIGHT, "Vivid Light"},
                 {LINEAR_LIGHT, "Linear Light"},
                 {DIFFERENCE, "Difference"},
                 {HUE, "Hue"},
                 {SATURATION, "Saturation"},
                 {COLOR, "Color"},
                 {LUMINOSITY, "Luminosity"}});
        setHelp("The node blends two input images together according to the blend mode and opacity "
                "specified.Both background/foreground and opacity can be hard-coded or generated "
                "externally with other nodes.");
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        return blended(m_mode, m_foreground.at(point), m_background.at(point), opacityAt(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        const auto mix = [mode = m_mode, isFed = bool(m_inOpacity), fixed = fixedOpacity()](
                             unsigned int above, unsigned int below, int opacity) {
            return blended(mode, above, below, isFed ? opacity : fixed);
        };
        mapRow(start, count, row, mix, m_foreground, m_background, m_inOpacity);
    }

private:
    using enum Blending::Mode;

    /// 254 at most.
    int fixedOpacity() const { return int(m_opacity * 2.55); }
    int opacityAt(const QPoint& point) const
    {
        return m_inOpacity ? m_inOpacity.at(point) : fixedOpacity();
    }

    /// What the modes that exchange hue, saturation or luma make of a colour.
    static unsigned int colourOf(int mode, const HSYColor& below, const HSYColor& above)
    {
        const HSYColor& hue = mode == HUE || mode == COLOR ? above : below;
        const HSYColor& saturation = mode == SATURATION || mode == COLOR ? above : below;
        const HSYColor& luma = mode == LUMINOSITY ? above : below;
        const bool isGrey = mode == HUE && above.saturationF() == 0;
        return HSYColor::fromHSYNormalizedToOne(hue.hueF(), isGrey ? 0 : saturation.saturationF(),
                                                luma.brightnessF());
    }

    static unsigned int blended(int mode, unsigned int above, unsigned int below, int opacity)
    {
        if (mode == NORMAL) {
            const double weight = opacity / 255.0;
            const auto mix = [weight](int b, int f) { return int(b * (1 - weight) + f * weight); };
            return mapChannels(mix, below, above);
        }
        const double rest = (255 - opacity) / 255.0;
        const auto mix = [rest](int b, int value) { return int(b * rest + value * (1 - rest)); };
        if (mode >= HUE) {
            const HSYColor colourBelow(below);
            // Greys have no hue that could be saturated.
            if (mode == SATURATION && colourBelow.saturationF() == 0) return below;
            return mapChannels(mix, below, colourOf(mode, colourBelow, HSYColor(above)));
        }
        const auto mixChannel = [=](int b, int f) {
            return mix(b, Blending::channelOf(mode, b, f));
        };
        return mapChannels(mixChannel, below, above);
    }

    Input3D m_foreground{this, "foreground"};
    Input3D m_background{this, "background"};
    Input1D m_inOpacity{this, "opacity"};
    int m_opacity = 0;
    int m_mode = 0;
};

} // namespace HVKYXNodes
