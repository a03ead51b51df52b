/*
 * Finds for each pixel the place in the input it comes from, by undoing the shift and then the
 * mirroring. onFilterStart turns the shifts from percent into pixels, which has to happen before
 * sampling. Single samples ask sourceOf for both coordinates, while rows use it for the ends of
 * longer pieces and read these in one go.
 */
#include "hv_utils/hvu_rounding.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Mirrors and shifts the image. What a shift leaves empty shows the pixels next to it mirrored, or
/// those that left on the other side.
class NodeFlip : public Base3DGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        34, "operator.flip", "9fdc9bc2-78b4-487a-8d1a-32d0b55c539f", "Flip", make<NodeFlip>};

    explicit NodeFlip(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("rgbOut", Colour);
        addGroupBox();
        addCheckBox("flipHor", "Flip Horizontally:", &m_flipsColumns, true);
        addCheckBox("flipVert", "Flip Vertically:", &m_flipsRows, true);
        addInt("shiftHor", "Horizontal Shift:", &m_shiftX, {0, 100, 0}, ENABLED);
        addInt("shiftVer", "Vertical Shift:", &m_shiftY, {0, 100, 0}, ENABLED);
        setHelp("The node flips the image horizontally or/and vertically.");
    }

    int onFilterStart(HVUtils::StatusObserver*) override
    {
        m_size = imageSize();
        const auto shift = [](int extent, int percent) {
            // At 100 percent the shift is one less than the extent, which keeps the places found
            // by sourceOf inside the image.
            return float(extent - 1) * (float(percent) / 100.0f);
        };
        // The two directions round differently: 50 percent of 100 pixels is 49.5, which makes 50
        // columns but 49 rows.
        m_columns = HVUtils::roundHalfUp(double(shift(m_size.width(), m_shiftX)));
        m_rows = int(std::floor(shift(m_size.height(), m_shiftY)));
        return 0;
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        if (!m_in) return 0x808080;
        return m_in.at({sourceOf(point.x(), m_columns, m_size.width(), m_flipsColumns),
                        sourceOf(point.y(), m_rows, m_size.height(), m_flipsRows)});
    }
    /// Either side of the shift is a row of the source, forwards or backwards.
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_in) return Base3DGenerator::getRow3(start, count, row);
        const int y = sourceOf(start.y(), m_rows, m_size.height(), m_flipsRows);
        const auto columnOf = [&](int i) {
            return sourceOf(start.x() + i, m_columns, m_size.width(), m_flipsColumns);
        };
        for (int i = 0; i < count;) {
            const int left = m_columns - start.x();
            // The source runs by single steps on either side of the shift but changes its course
            // there, so a piece must not cross it.
            const int end = i < left ? std::min(left, count) : count;
            const int first = columnOf(i);
            const int last = columnOf(end - 1);
            m_in.row({std::min(first, last), y}, end - i, row + i);
            // The input is read from the lower end upwards, so a piece that runs backwards is
            // turned round afterwards.
            if (last < first) std::reverse(row + i, row + end);
            i = end;
        }
    }

private:
    static int sourceOf(int place, int shift, int extent, bool flips)
    {
        // For 10 pixels shifted by 3, the places 0 to 9 come from 3, 2, 1 and then 0 to 6. Flipped
        // they come from 7, 8, 9 and then 9 down to 3.
        const int moved = place - shift;
        if (!flips) return std::abs(moved);
        return moved < 0 ? extent + moved : extent - 1 - moved;
    }

    Input3D m_in{this, "rgbIn"};
    int m_flipsColumns = 0;
    int m_flipsRows = 0;
    int m_shiftX = 0;
    int m_shiftY = 0;
    QSize m_size{0, 0};
    int m_columns = 0;
    int m_rows = 0;
};

} // namespace HVKYXNodes
