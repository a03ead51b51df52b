/*
 * Turns an image by finding, for each output pixel, the source pixel that lands there.
 * onFilterStart() has to run first: it takes the image size and builds m_toSource, which
 * getSample3() then only reads.
 */
#include "hv_utils/hvu_rounding.h"
#include "kyx_nodes/hvkn_filternode.h"

#include <QTransform>

namespace HVKYXNodes {

/// Turns the image clockwise around a point. Beyond its edges it is mirrored.
class NodeRotate : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        52, "operator.rotate", "df0ed41c-9890-4b95-a5e1-0f35e19999ec", "Rotate", make<NodeRotate>};

    explicit NodeRotate(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        m_in.keepSamples();
        addOutput("rgbOut", Colour);
        addGroupBox();
        addInt("x", "Rotation Point X:", &m_x, {0, 100, 50}, ENABLED);
        addInt("y", "Rotation Point Y:", &m_y, {0, 100, 50}, ENABLED);
        addInt("rotateAngle", "Rotate angle:", &m_angle, {-180, 180, 0});
        setHelp("The node rotates the image around the specified point.");
    }

    int onFilterStart(HVUtils::StatusObserver*) override
    {
        m_size = imageSize();
        const auto centre = [](int extent, int percent) {
            // A percentage of the last index, not of the extent, so that 100 stays on the image:
            // of 101 pixels, 50 gives index 50 and 100 gives index 100.
            return int(float((extent - 1) * percent) * 0.01f + 0.5f);
        };
        const int x = centre(m_size.width(), m_x);
        const int y = centre(m_size.height(), m_y);
        // QTransform products apply from left to right: centre to the origin, turn, centre back.
        // The angle is negated because this leads from the result to the source.
        m_toSource = QTransform::fromTranslate(-x, -y) * QTransform().rotate(-m_angle) *
                     QTransform::fromTranslate(x, y);
        return 0;
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        // A default QSize is empty too, so this also answers before the first onFilterStart().
        if (!m_in || m_size.isEmpty()) return 0x808080;
        const QPoint source = HVUtils::toPoint4(m_toSource.map(QPointF(point)));
        return m_in.at(
            {reflected(source.x(), m_size.width()), reflected(source.y(), m_size.height())});
    }

private:
    /// Brings a place into the image as often as it takes.
    static int reflected(int place, int extent)
    {
        // The edge pixel is not repeated: with extent 4 the period is 6, and places 3, 4, 5, 6
        // give 3, 2, 1, 0. An extent of 1 would make the period 0 and the remainder undefined,
        // hence the minimum.
        const int period = std::max(1, 2 * extent - 2);
        const int rest = std::abs(place) % period;
        return rest < extent ? rest : period - rest;
    }

    Input3D m_in{this, "rgbIn"};
    int m_x = 0;
    int m_y = 0;
    int m_angle = 0;
    QSize m_size;
    QTransform m_toSource;
};

} // namespace HVKYXNodes
