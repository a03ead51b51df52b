#pragma once

#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

#include <deque>

namespace HVKYXNodes {

/// A gradient across or down the image, repeated as often as wanted. Each of its colours and their
/// places may come from an input, for every pixel.
template <int COUNT>
class GradientNode : public Base1D3DGeneratorNode
{
public:
    int onFilterStart(HVUtils::StatusObserver*) override
    {
        m_size = imageSize();
        return 0;
    }

    /// No output gives greys.
    unsigned char getSample(const QPoint&) const override { return 0; }
    unsigned int getSample3(const QPoint& point) const override
    {
        return m_size.isEmpty() ? 0 : colourAt(point, stopsAt(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        const auto isFed = [](const auto& input) { return bool(input); };
        if (m_size.isEmpty() || std::any_of(m_colours.begin(), m_colours.end(), isFed) ||
            std::any_of(m_places.begin(), m_places.end(), isFed))
            return Base3DGenerator::getRow3(start, count, row);
        const KYXGradient stops = stopsAt(start);
        if (runsDown())
            std::fill_n(row, count, colourAt(start, stops));
        else
            for (int i = 0; i < count; ++i) row[i] = colourAt({start.x() + i, start.y()}, stops);
    }

protected:
    /// `isUpright` says that it runs down the image until it is turned, not across.
    GradientNode(const NodeType& type, int uid, const HVUtils::Color (&colours)[COUNT],
                 bool isUpright)
        : Base1D3DGeneratorNode(type, uid)
        , m_isUpright(isUpright)
    {
        const auto name = [](const char* part, int i) {
            return QByteArray(part) + ' ' + QByteArray::number(i + 1);
        };
        for (int i = 0; i < COUNT; ++i) m_colours.emplace_back(this, name("Color", i));
        for (int i = 0; i < COUNT; ++i) m_places.emplace_back(this, name("Position", i));
        addTerminal("out", 0, Colour);
        addGroupBox();
        for (int i = 0; i < COUNT; ++i) {
            const QByteArray colour = name("Color", i);
            const QByteArray place = name("Position", i);
            m_colours[i].setStandIn(addColor(colour, colour + ':', colours[i]));
            m_places[i].setEditor(addInt(place, place + ':', &m_positions[i], {0, 100, 0}));
        }
        addInt("Repeat", "Repeat:", &m_repeat, {1, 100, 1});
        addInt("Proportional", "Proportional:", &m_isProportional, {0, 1, 0});
        addList("Rotate", "Rotate:", &m_rotation,
                {{0, "0"}, {90, "90"}, {180, "180"}, {270, "270"}});
    }

private:
    bool runsDown() const { return m_isUpright == (m_rotation % 180 == 0); }

    unsigned int colourAt(const QPoint& point, const KYXGradient& stops) const
    {
        return stops.colorForPos(placeOf(point)) & 0xFFFFFF;
    }
    /// From 0 to 100. Where the image runs out of pixels for all repetitions, each has one.
    double placeOf(const QPoint& point) const
    {
        const bool isTurned = m_rotation % 180 != 0;
        const int shorter = std::min(m_size.width(), m_size.height());
        const int extent = m_isProportional ? shorter : isTurned ? m_size.height() : m_size.width();
        const int length = std::max(1, extent / m_repeat);
        int along = runsDown() ? point.y() : point.x();
        if (m_isProportional) along %= shorter;
        return transformToRealOne(along % length, 0, length) * 100;
    }
    /// Turned around, the colours stay and the places change hands.
    KYXGradient stopsAt(const QPoint& point) const
    {
        KYXGradient stops;
        for (int i = 0; i < COUNT; ++i) {
            const int j = m_rotation >= 180 ? COUNT - 1 - i : i;
            const int place = m_places[j]
                                  ? transformToNewBounds(m_places[j].at(point), 0, 255, 0, 100)
                                  : m_positions[j];
            stops.addPoint({m_colours[i].at(point), place, i});
        }
        return stops;
    }

    bool m_isUpright;
    std::deque<Input3D> m_colours; // inputs cannot move
    std::deque<Input1D> m_places;
    std::array<int, COUNT> m_positions = {};
    int m_repeat = 1;
    int m_isProportional = 0;
    int m_rotation = 0;
    QSize m_size;
};

} // namespace HVKYXNodes
