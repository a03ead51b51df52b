/*
 * Distorts an image by fetching each output pixel from a shifted place in the input. The
 * brightness of the images at x and y sets how far that place moves across and down, in proportion
 * to the width and height of the image. The size is stored when the filter starts, which has to
 * happen before pixels are asked for.
 */
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Shows each pixel's neighbour at a distance that two other images give. Mid-grey means nearly
/// none.
class NodeLookup : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        36, "operator.deform", "aef97532-8980-41db-bc88-e5710b12768e", "Deform", make<NodeLookup>};

    explicit NodeLookup(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        m_in.keepSamples();
        addOutput("out", Colour);
        addGroupBox();
        m_strengthEditor =
            addFloat("deformStrength", "Deformation Strength:", &m_strength, {0, 100, 0.1f});
        setHelp("The node distorts the image producing ripple-like effects when <b>x</b> and "
                "<b>y</b> terminals are connected to a noise generator.");
    }

    int onFilterStart(HVUtils::StatusObserver*) override
    {
        m_size = imageSize();
        return 0;
    }

    /// The strength can be edited from the start, and then only while it matters.
    int onDisconnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer) override
    {
        const int result = Base3DGeneratorNode::onDisconnect(own, peer);
        enableEditor(m_strengthEditor, m_inX || m_inY);
        return result;
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        return m_in ? displaced(point, m_inX.at(point), m_inY.at(point)) : 0x808080;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_in || (!m_inX && !m_inY)) return m_in.row(start, count, row);
        unsigned int across[ROW_LENGTH];
        unsigned int down[ROW_LENGTH];
        // One of the two inputs may be absent here. Its values are then ignored, as displaced()
        // keeps the coordinate of that axis.
        m_inX.row(start, count, across);
        m_inY.row(start, count, down);
        for (int i = 0; i < count; ++i)
            row[i] = displaced({start.x() + i, start.y()}, across[i], down[i]);
    }

protected:
    void connectionsChanged() override
    {
        // Only switches the editor on; switching it off is left to onDisconnect().
        if (m_inX || m_inY) enableEditor(m_strengthEditor, true);
    }

private:
    unsigned int displaced(const QPoint& point, unsigned int across, unsigned int down) const
    {
        return m_in.at({m_inX ? moved(point.x(), across, m_size.width()) : point.x(),
                        m_inY ? moved(point.y(), down, m_size.height()) : point.y()});
    }
    // The channel sum of 0 to 765 becomes a share of about -0.5 to 0.5. At strength 1, white moves
    // place 100 in an extent of 200 by 10, to 110. The clamping repeats the border pixel instead
    // of reading outside the image.
    int moved(int place, unsigned int amount, int extent) const
    {
        const int sum = qRed(amount) + qGreen(amount) + qBlue(amount);
        const float share = float(sum) * 0.0013072f - 0.5f;
        const int target = int(float(place) + m_strength * 0.1f * float(extent) * share + 0.5f);
        return std::max(0, std::min(target, extent - 1));
    }

    Input3D m_in{this, "in"};
    Input3D m_inX{this, "x"};
    Input3D m_inY{this, "y"};
    float m_strength = 0;
    HVUtils::Parameter* m_strengthEditor = nullptr;
    QSize m_size{0, 0};
};

} // namespace HVKYXNodes
