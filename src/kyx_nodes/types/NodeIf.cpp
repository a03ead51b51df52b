/*
 * Decides for red, green and blue separately, so a single pixel can mix channels from both
 * outcomes. Single samples and rows pass the operation and four colours to chosen, which has
 * mapChannels run the comparison in holds once per channel. Both helpers are static and work on
 * nothing but their arguments.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Compares two colours and takes each channel from one of two others, depending on the answer.
class NodeIf : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        46, "operator.Maths.if", "8648fa19-68af-4fc3-a679-547907cfce52", "If", make<NodeIf>};

    explicit NodeIf(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("rgbOut", Colour);
        addGroupBox();
        // These numbers are the cases in holds, so the two have to be changed together.
        addList("operation", "Operation:", &m_operation,
                {{0, "rgbIn1 < rgbIn2"},
                 {1, "rgbIn1 > rgbIn2"},
                 {2, "rgbIn1 <= rgbIn2"},
                 {3, "rgbIn1 >= rgbIn2"},
                 {4, "rgbIn1 = rgbIn2"},
                 {5, "rgbIn1 != rgbIn2"}});
        m_rgb1.setStandIn(addColor("color1", "Color 1:", {0, 0, 1, 1}));
        m_rgb2.setStandIn(addColor("color2", "Color 2:", {1, 0, 0, 1}));
        m_then.setStandIn(addColor("then", "Then:", {1, 1, 1, 1}));
        m_else.setStandIn(addColor("else", "Else:", {0, 0, 0, 1}));
        setHelp("The node compares <b>rgbIn1</b> and <b>rgbIn2</b>, and delivers either "
                "<b>rgbInThen</b> or <b>rgbInElse</b> depending on the result of comparison.");
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        // Both outcomes are read before the comparison, since one pixel may need channels from
        // each.
        return chosen(m_operation, m_rgb1.at(point), m_rgb2.at(point), m_then.at(point),
                      m_else.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        // The operation is copied into the lambda, so one value holds for the whole row.
        const auto choose = [operation = m_operation](unsigned int a, unsigned int b,
                                                      unsigned int yes, unsigned int no) {
            return chosen(operation, a, b, yes, no);
        };
        mapRow(start, count, row, choose, m_rgb1, m_rgb2, m_then, m_else);
    }

private:
    static bool holds(int operation, int a, int b)
    {
        switch (operation) {
        case 0:
            return a < b;
        case 1:
            return a > b;
        case 2:
            return a <= b;
        case 3:
            return a >= b;
        case 4:
            // This compares channels and not whole colours: for two colours that differ in blue
            // alone, red and green count as equal and blue does not.
            return a == b;
        // Takes operation 5, and also any number that is not in the list.
        default:
            return a != b;
        }
    }
    static unsigned int chosen(int operation, unsigned int a, unsigned int b, unsigned int yes,
                               unsigned int no)
    {
        // With operation 0, comparing (16, 200, 50) with (100, 100, 100) holds for red and blue
        // but not for green. White as the first outcome and black as the second then give (255, 0,
        // 255).
        const auto choose = [operation](int first, int second, int ifSo, int ifNot) {
            return holds(operation, first, second) ? ifSo : ifNot;
        };
        return mapChannels(choose, a, b, yes, no);
    }

    Input3D m_rgb1{this, "rgbIn1"};
    Input3D m_rgb2{this, "rgbIn2"};
    Input3D m_then{this, "rgbInThen"};
    Input3D m_else{this, "rgbInElse"};
    int m_operation = 0;
};

} // namespace HVKYXNodes
