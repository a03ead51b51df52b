/*
 * Divides the image into checks and takes each pixel from one of two inputs, by turns.
 * onFilterStart works out the size of a check, on which the sample and row methods rely, so it has
 * to run before them. With a solid fill the input is read at the middle of the check instead of at
 * the pixel itself. Where no check size can be formed the result is grey.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

#include "hv_utils/hvu_status.h"

namespace HVKYXNodes {

/// A checker board of two colours or images. Filled solidly, each check has the colour of its image
/// in the middle, which makes large pixels of it.
class NodeChecker : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{58, "operator.checker",
                                              "f5d8218a-2622-43da-b712-674d09401130", "Checker",
                                              make<NodeChecker>};

    explicit NodeChecker(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("rgb", Colour);
        addGroupBox();
        m_colour1.setStandIn(addColor("Color1", "Color 1:", {1, 1, 1, 1}));
        m_colour2.setStandIn(addColor("Color2", "Color 2:", {0, 0, 0, 1}));
        addInt("Repeat H", "Checks In Line:", &m_columns, {0, 100, 8});
        addInt("Repeat V", "Checks In Column:", &m_rows, {0, 100, 8});
        m_solidEditor = addCheckBox("Solid fill", "Solid Fill:", &m_isSolid, false);
        addCheckBox("Proportional", "Ignore Aspect Ratio:", &m_isStretched, true, ENABLED);
        setHelp("The node generates the checker-board pattern alternating <b>Color 1</b> and "
                "<b>Color 2</b>. These colors can also be generated with some other external "
                "nodes, in this case <b>Solid Fill</b> can be used to create pixelation effect.");
    }

    int onFilterStart(HVUtils::StatusObserver* observer) override
    {
        m_size = imageSize();
        const int shorter = std::min(m_size.width(), m_size.height());
        // Unless stretched, both directions divide the shorter side, so equal counts give square
        // checks. For 200 x 100 pixels and 8 by 8 checks that is 12 x 12 instead of 25 x 12, and
        // the pattern runs on along the longer side.
        const QSize board = m_isStretched ? m_size : QSize(shorter, shorter);
        // The division drops the remainder: 100 pixels in 8 columns make checks of 12, and the
        // last 4 pixels begin a ninth. More checks than pixels give a size of 0, which counts as
        // empty.
        m_check = m_columns > 0 && m_rows > 0
                      ? QSize(board.width() / m_columns, board.height() / m_rows)
                      : QSize(0, 0);
        return observer && observer->cancelationRequested() ? -1 : 0;
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        return m_check.isEmpty() ? 0x808080
                                 : inputAt(point).at(m_isSolid ? centreAt(point) : point);
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (m_check.isEmpty()) return Base3DGenerator::getRow3(start, count, row);
        for (int i = 0; i < count;) {
            const QPoint point(start.x() + i, start.y());
            // Each step goes up to the end of the current check, so one input serves the whole
            // piece. With checks of 12, a start at x = 10 takes 2 pixels first.
            const int length = std::min(count - i, m_check.width() - point.x() % m_check.width());
            if (m_isSolid)
                std::fill_n(row + i, length, inputAt(point).at(centreAt(point)));
            else
                inputAt(point).row(point, length, row + i);
            i += length;
        }
    }

protected:
    // Two plain colours look the same with and without a solid fill, so the choice matters only
    // once an image is connected.
    void connectionsChanged() override { enableEditor(m_solidEditor, m_colour1 || m_colour2); }

private:
    const Input3D& inputAt(const QPoint& point) const
    {
        // Column and row of the check are added, so neighbours differ in both directions. With
        // checks of 12 x 12, the point (13, 5) gives 1 + 0 and takes the second colour.
        const int check = point.x() / m_check.width() + point.y() / m_check.height();
        return check % 2 == 0 ? m_colour1 : m_colour2;
    }
    /// The middle of the check, inside the image.
    QPoint centreAt(const QPoint& point) const
    {
        const auto centre = [](int place, int check, int extent) {
            // A check cut off by the edge may have its middle outside: at 97 of 100 pixels with
            // checks of 12 it would be 96 + 6 = 102, and 99 is used.
            return std::clamp(place - place % check + check / 2, 0, extent - 1);
        };
        return {centre(point.x(), m_check.width(), m_size.width()),
                centre(point.y(), m_check.height(), m_size.height())};
    }

    Input3D m_colour1{this, "color1"};
    Input3D m_colour2{this, "color2"};
    int m_columns = 0;
    int m_rows = 0;
    int m_isSolid = 0;
    int m_isStretched = 0;
    HVUtils::Parameter* m_solidEditor = nullptr;
    QSize m_size;
    // Empty until onFilterStart has run, which keeps the divisions by its sides from being
    // reached.
    QSize m_check{0, 0};
};

} // namespace HVKYXNodes
