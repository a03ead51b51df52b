/*
 * Keeps the red of each pixel and takes green and blue from two other pixels of the input, on
 * opposite sides along the diagonal. The distance follows from the strength and, if connected,
 * from the second image at the same point. Samples and rows both end in fringed, which needs the
 * image size that onFilterStart stores.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Moves green and blue apart along the diagonal, as cheap lenses do, everywhere alike or as far as
/// another image is bright.
class NodeChromaticAberration : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        37, "operator.chromaaber", "05f97532-8980-41db-bc88-e5710b12768e", "Chromatic Aberration",
        make<NodeChromaticAberration>};

    explicit NodeChromaticAberration(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        m_in.keepSamples();
        addOutput("out", Colour);
        addGroupBox();
        addInt("strength", "Aberration Strength:", &m_strength, {0, 100, 20});
        setHelp("The node shifts the green and the blue channel of the image in opposite "
                "directions, which gives edges the colored fringes of a simple lens. An image "
                "connected to <b>aber</b> controls the shift: the brighter it is, the wider the "
                "fringes are.");
    }

    int onFilterStart(HVUtils::StatusObserver*) override
    {
        m_size = imageSize();
        return 0;
    }
    void paramChanged(HVUtils::Parameter* parameter) override
    {
        // The strength is read anew for each pixel, so there is nothing to work out here.
        if (parameter) announceChange();
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        return m_in ? fringed(point, m_in.at(point), m_aberration.at(point)) : 0x808080;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_in) return Base3DGenerator::getRow3(start, count, row);
        // Holds one piece of a row, so the count must not exceed ROW_LENGTH.
        unsigned int amounts[ROW_LENGTH];
        // The row first holds the input and is then overwritten in place. That does no harm, since
        // fringed reads the shifted pixels from the input and not from the row.
        m_in.row(start, count, row);
        m_aberration.row(start, count, amounts);
        for (int i = 0; i < count; ++i)
            row[i] = fringed({start.x() + i, start.y()}, row[i], amounts[i]);
    }

private:
    unsigned int fringed(const QPoint& point, unsigned int colour, unsigned int amount) const
    {
        const float widest = float(m_strength) * 0.05f;
        const int sum = qRed(amount) + qGreen(amount) + qBlue(amount);
        // Strength 20 makes `widest` 1. Without a second image the shift is then one whole pixel.
        // With one, black gives 0 and white 765 * 0.002 = 1.53.
        const float shift = m_aberration ? float(sum) * widest * 0.002f : float(int(widest + 0.5f));
        const auto sampleAt = [&](float distance) {
            const QPoint place(moved(point.x(), distance, m_size.width()),
                               moved(point.y(), distance, m_size.height()));
            // `colour` has to be the input at `point`, which saves a second read where the shift
            // comes to nothing.
            return place == point ? colour : m_in.at(place);
        };
        return (colour & 0xFF0000) | (sampleAt(shift) & 0xFF00) | (sampleAt(-shift) & 0xFF);
    }
    static int moved(int place, float distance, int extent)
    {
        // The sum is cut to a whole pixel, so both sides can differ: from 10, a shift of 1.53
        // leads to 11 and one of -1.53 to 8. Places beyond the edge use the edge pixel.
        return std::max(0, std::min(int(float(place) + distance), extent - 1));
    }

    Input3D m_in{this, "in"};
    Input3D m_aberration{this, "aber"};
    int m_strength = 0;
    QSize m_size{0, 0};
};

} // namespace HVKYXNodes
