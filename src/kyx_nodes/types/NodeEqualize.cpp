#include "kyx_nodes/types/PictureCurvesNode.h"

namespace HVKYXNodes {

/// Spreads the values of each channel evenly. Without an input it ends every run.
class NodeEqualize : public PictureCurvesNode
{
public:
    static inline const NodeType m_descriptor{55, "operator.equalize",
                                              "b3f83011-fe9a-410f-835b-301928dd0b8f", "Equalize",
                                              make<NodeEqualize>};

    explicit NodeEqualize(int uid)
        : PictureCurvesNode(m_descriptor, uid, "in", "rgb")
    {
        setHelp("The node adjusts the image color histogram so as to produce uniform distribution "
                "for every color channel (i.e. equal amount of shadows, midtones and highlights). "
                "The result depends on the input image a lot: the contrast may become visibly "
                "better, but colors may also turn odd, noise may become much stronger, or the "
                "image may look washed out.",
                {articleLink("Equalization", "Histogram_equalization")});
    }

    int onFilterStart(HVUtils::StatusObserver* observer) override
    {
        return m_in ? PictureCurvesNode::onFilterStart(observer) : -1;
    }

protected:
    /// Every pixel adds its share to its value. The shares are added one by one, since a product
    /// would round differently; values that occur less often are passed on the way.
    Curve curveFor(const Counts& counts) const override
    {
        std::array<int, 256> order;
        for (int i = 0; i < 256; ++i) order[i] = i;
        std::sort(order.begin(), order.end(), [&](int a, int b) { return counts[a] < counts[b]; });
        const QSize size = imageSize();
        const double share = 1.0 / size.width() / size.height();
        std::array<double, 256> shares;
        double sum = 0;
        int added = 0;
        for (const int value : order) {
            for (; added < counts[value]; ++added) sum += share;
            shares[value] = sum;
        }
        Curve curve;
        double total = 0;
        for (int i = 0; i < 256; ++i) {
            total += shares[i];
            curve[i] = static_cast<unsigned char>(clampByte(int(total * 255 + 0.5)));
        }
        return curve;
    }
};

} // namespace HVKYXNodes
