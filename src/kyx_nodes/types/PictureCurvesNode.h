#pragma once

#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"
#include "kyx_nodes/hvkn_filterthread.h"

#include <QMutex>

namespace HVKYXNodes {

/// Bends each channel along a curve that depends on the whole picture. A run looks at the picture
/// first; before the first one the node is grey.
class PictureCurvesNode : public Base3DGeneratorNode
{
public:
    int onFilterStart(HVUtils::StatusObserver* observer) override
    {
        if (!m_in) return 0;
        Histogram histogram;
        if (countPixels(observer, &histogram) < 0) return -1;
        computeCurves(histogram);
        return 0;
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        return m_in ? bent(m_in.at(point)) : 0x808080;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_in) return Base3DGenerator::getRow3(start, count, row);
        mapRow(
            start, count, row, [this](unsigned int c) { return bent(c); }, m_in);
    }

protected:
    using Counts = std::array<int, 256>;
    using Curve = std::array<unsigned char, 256>;

    PictureCurvesNode(const NodeType& type, int uid, const char* inputName, const char* outputName)
        : Base3DGeneratorNode(type, uid)
        , m_in(this, inputName)
    {
        // The picture is read twice.
        m_in.keepSamples();
        addOutput(outputName, Colour);
        m_red.fill(128);
        m_green = m_blue = m_red;
    }

    /// The curve of a channel in which each value occurs so often.
    virtual Curve curveFor(const Counts& counts) const = 0;
    virtual void computeCurves(const Histogram& histogram)
    {
        m_red = curveFor(histogram.red);
        m_green = curveFor(histogram.green);
        m_blue = curveFor(histogram.blue);
    }
    /// How far the pixels that are looked at lie apart.
    virtual QSize gridOf(const QSize&) const { return {1, 1}; }

    Input3D m_in;
    Curve m_red;
    Curve m_green;
    Curve m_blue;

private:
    unsigned int bent(unsigned int colour) const
    {
        return static_cast<unsigned int>(m_red[qRed(colour)] << 16 | m_green[qGreen(colour)] << 8 |
                                         m_blue[qBlue(colour)]);
    }

    int countPixels(HVUtils::StatusObserver* observer, Histogram* all) const
    {
        const QSize size = imageSize();
        const QSize grid = gridOf(size);
        QMutex mutex;
        const auto countRow = [&](int index) {
            const int y = index * grid.height();
            Histogram own;
            const auto add = [&own](unsigned int colour) {
                ++own.red[qRed(colour)];
                ++own.green[qGreen(colour)];
                ++own.blue[qBlue(colour)];
            };
            if (grid.width() > 1) {
                for (int x = y % grid.width(); x < size.width(); x += grid.width())
                    add(m_in.at({x, y}));
            } else {
                unsigned int row[ROW_LENGTH];
                for (int x = 0; x < size.width(); x += ROW_LENGTH) {
                    const int count = std::min(ROW_LENGTH, size.width() - x);
                    m_in.row({x, y}, count, row);
                    std::for_each(row, row + count, add);
                }
            }
            const QMutexLocker lock(&mutex);
            for (int i = 0; i < 256; ++i) {
                all->red[i] += own.red[i];
                all->green[i] += own.green[i];
                all->blue[i] += own.blue[i];
            }
        };
        const int rows = (size.height() + grid.height() - 1) / grid.height();
        return forEachRow(rows, observer, countRow);
    }
};

} // namespace HVKYXNodes
