/*
 * Works out a shape value for each pixel from a horizontal and a vertical term, and compares it
 * with two limits to choose between the input image, the rim and the frame. The colour output and
 * both masks share these terms, so their edges agree as long as nothing is connected to "distort".
 * The terms divide by the image size, so onFilterStart has to run before samples are taken.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

#include <limits>

namespace HVKYXNodes {

/// Lays a frame around a rounded area, with a rim between them if wanted. The area is a
/// superellipse: its shape value is 0 in the middle of the image and 1 at the edge. Two more
/// outputs give the area and its surroundings as masks.
class NodeFrame : public BaseGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        57, "operator.frame", "5fbdd53a-7cd5-46fb-9214-860eabbf5c77", "Frame", make<NodeFrame>};

    explicit NodeFrame(int uid)
        : BaseGeneratorNode(m_descriptor, uid, "in")
    {
        addTerminal(new Mask(this, "inner", 255));
        addTerminal(new Mask(this, "outer", 0));
        addGroupBox();
        addFloat("hmargin", "Horizontal Border:", &m_borderX, {0, 2, 0.9f});
        addFloat("vmargin", "Vertical Border:", &m_borderY, {0, 2, 0.9f});
        addFloat("hroundness", "Horizontal Rounding-off:", &m_powerX, {0.5f, 10, 0.5f});
        addFloat("vroundness", "Vertical Rounding-off:", &m_powerY, {0.5f, 10, 0.5f});
        m_frame.setStandIn(addColor("frame_color", "Frame Color:", {0, 0, 0, 1}));
        addFloat("frame_width", "Rim Width:", &m_rimWidth, {0, 1, 0}, ENABLED);
        m_rim.setStandIn(addColor("margin_color", "Rim Color:", {0, 0, 0, 1}, ENABLED));
        addInt("transparent", "Transparent:", &m_isTransparent, {0, 1, 1}, ENABLED);
        setHelp("The node generates thoroughly configurable image frame and also provides the "
                "alpha channel of the frame mask.");
    }

    int onFilterStart(HVUtils::StatusObserver*) override
    {
        // Until this is set the size is 0 by 0, and term would divide by zero at every pixel.
        m_size = imageSize();
        return 0;
    }

    unsigned char getSample(const QPoint&) const override { return 0; }
    unsigned int getSample3(const QPoint& point) const override
    {
        return framed(point, shapeAt(termX(point.x()), termY(point.y())));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        // The vertical term is the same along a row, so its costly pow is taken once here and not
        // for every pixel.
        const double y = termY(start.y());
        for (int i = 0; i < count; ++i)
            row[i] = framed({start.x() + i, start.y()}, shapeAt(termX(start.x() + i), y));
    }

private:
    /// Hard, whatever the frame looks like.
    class Mask : public Terminal1D
    {
    public:
        Mask(NodeFrame* node, const char* name, unsigned char inside)
            : Terminal1D(node, name, 0, Grey | Many, {})
            , m_node(*node)
            , m_inside(inside)
        {
        }
        unsigned char getSample(const QPoint& point) const override
        {
            // Goes through getRow with a count of 1, so that single samples and rows cannot
            // differ.
            unsigned char value = 0;
            getRow(point, 1, &value);
            return value;
        }
        void getRow(const QPoint& start, int count, unsigned char* row) const override
        {
            const double y = m_node.termY(start.y());
            for (int i = 0; i < count; ++i) {
                const float shape = shapeAt(m_node.termX(start.x() + i), y);
                // With m_inside at 255 the area is 255 and the rest 0; with m_inside at 0 it is
                // the other way round. The rim counts as outside.
                row[i] = m_node.isInside(shape) ? m_inside : 255 - m_inside;
            }
        }

    private:
        const NodeFrame& m_node;
        unsigned char m_inside;
    };

    /// What one coordinate adds to the shape value.
    static double term(int place, int extent, float border, float power)
    {
        // Measured from the middle and scaled so that a border of 1 puts the limit at the image's
        // edge. For a width of 200 and a border of 0.9, x = 190 gives 90 / 200 * 2 / 0.9 = 1, so
        // the frame starts there on the middle row.
        const float part = float(place - extent / 2) / float(extent) * 2 / border;
        // A power of 2 gives an ellipse, larger powers come closer to a rectangle, and powers
        // below 1 curve inwards. The absolute value is needed because pow has no real result for a
        // negative base with a fractional exponent.
        return std::pow(double(std::fabs(part)), double(power));
    }
    double termX(int x) const { return term(x, m_size.width(), m_borderX, m_powerX); }
    double termY(int y) const { return term(y, m_size.height(), m_borderY, m_powerY); }
    static float shapeAt(double termX, double termY)
    {
        // Without a border the middle row or column divides 0 by 0. It is frame like all others.
        const auto shape = float(termX + termY);
        // A NaN would fail both comparisons in framed and come out as rim. Infinity is above 1 and
        // so takes the frame.
        return std::isnan(shape) ? std::numeric_limits<float>::infinity() : shape;
    }
    // For a rim width of 0.2, shapes up to 0.8 are inside, those above 0.8 and up to 1 are rim,
    // and those beyond 1 are frame. A width of 0 leaves no room for a rim.
    bool isInside(float shape) const { return shape <= 1 - m_rimWidth; }

    unsigned int framed(const QPoint& point, float shape) const
    {
        if (m_distortion) {
            const unsigned int colour = m_distortion.at(point);
            const int sum = qRed(colour) + qGreen(colour) + qBlue(colour);
            // The channel sum runs from 0 to 765, and the first factor brings it to 0 to 1. The
            // shape thus moves by -0.25 for black up to +0.25 for white, and stays nearly the same
            // for a middle grey. The masks skip this step.
            shape += (float(sum) * 0.0013072f - 0.5f) * 0.5f;
        }
        if (isInside(shape)) return m_in3D.at(point);
        const unsigned int overlay = (shape > 1 ? m_frame : m_rim).at(point);
        if (!m_isTransparent) return overlay;
        // Depth is 0 at the inner limit and grows outwards. The clamp matters because the shape
        // can be far above 1, or even infinite.
        const float depth = std::clamp(shape - (1 - m_rimWidth), 0.0f, 1.0f);
        // The fourth root makes the overlay set in quickly: a depth of 0.0625 already gives a
        // share of 0.5.
        const auto share = float(std::sqrt(std::sqrt(double(depth))));
        const auto mix = [share](int above, int below) {
            // Adding 0.5 before the cut to int rounds to the nearest value.
            return int(float(above) * share + float(below) * (1 - share) + 0.5f);
        };
        return mapChannels(mix, overlay, m_in3D.at(point));
    }

    Input3D m_frame{this, "frame", 0};
    Input3D m_rim{this, "rim", 0};
    Input3D m_distortion{this, "distort"};
    QSize m_size{0, 0};
    float m_borderX = 0;
    float m_borderY = 0;
    float m_powerX = 0;
    float m_powerY = 0;
    float m_rimWidth = 0;
    int m_isTransparent = 0;
};

} // namespace HVKYXNodes
