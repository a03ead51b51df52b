#include "hv_utils/hvu_colormath.h"
#include "kyx_nodes/hvkn_bytetable.h"
#include "kyx_nodes/types/CheckedPairNode.h"

namespace HVKYXNodes {

static int logarithm(int value, int base)
{
    static const ByteTable logarithms([](int a, int b) {
        const double result = log(a / 255.0, b / 255.0);
        return result > 0 ? HVUtils::toChannel8(result) : 0; // also for what is no number
    });
    return logarithms.at(value, base);
}

/// Of green and blue only both together count.
static bool hasNoLogarithm(unsigned int source, unsigned int base)
{
    return qRed(base) == 0 || lacksGreenAndBlue(base) || qRed(base) == 255 ||
           (qGreen(source) == 255 && qBlue(source) == 255) || qRed(source) == 0 ||
           lacksGreenAndBlue(source);
}

/// The logarithm of a colour to the base of another, both read as 0 to 1.
class NodeLogarithm : public CheckedPairNode<logarithm, hasNoLogarithm>
{
public:
    static inline const NodeType m_descriptor{45, "operator.Maths.logarithm",
                                              "14903361-8a1a-4f73-9840-725916cc81ff", "Logarithm",
                                              make<NodeLogarithm>};

    explicit NodeLogarithm(int uid)
        : CheckedPairNode(m_descriptor, uid, {"source", "Source", "Source:", linearGrey(128), true},
                          {"base", "Base", "Base:", linearGrey(64), true})
    {
        setHelp("The node transforms input colors with logarithm function.",
                {articleLink("Logarithm", "Logarithm")});
    }
};

} // namespace HVKYXNodes
