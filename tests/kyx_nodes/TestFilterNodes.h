#pragma once

#include "hv_utils/hvu_status.h"
#include "kyx_nodes/hvkn_filternode.h"

#include <QElapsedTimer>

#include <atomic>

/// Node types that only tests know.
namespace TestNodes {

/// Passes colours on and counts how many pixels it is asked for. It adds a second input to the
/// first, so that chains of it ask everything before them twice.
class Doubling : public HVKYXNodes::Base3DGeneratorNode
{
public:
    static inline const HVKYXNodes::NodeType m_descriptor{901, "test.doubling",
                                                          "3a1f3a6e-94c5-4bd5-9d36-4d4f57be9f01",
                                                          "Doubling", HVKYXNodes::make<Doubling>};

    explicit Doubling(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("out", HVKYXNodes::Colour);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        ++asked;
        return m_first.at(point) ^ m_second.at(point);
    }

    mutable std::atomic<qint64> asked = 0;

private:
    HVKYXNodes::Input3D m_first{this, "first"};
    HVKYXNodes::Input3D m_second{this, "second", 0};
};

/// Reads a square of pixels for each of its own, as far as it lies inside the image.
class Square : public HVKYXNodes::Base3DGeneratorNode
{
public:
    static inline const HVKYXNodes::NodeType m_descriptor{902, "test.square",
                                                          "3a1f3a6e-94c5-4bd5-9d36-4d4f57be9f02",
                                                          "Square", HVKYXNodes::make<Square>};

    explicit Square(int uid)
        : Base3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("out", HVKYXNodes::Colour);
        m_in.keepSamples();
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        unsigned int sum = 0;
        const QRect image(QPoint(0, 0), imageSize());
        const QRect square = QRect(point, point).adjusted(-RADIUS, -RADIUS, RADIUS, RADIUS) & image;
        for (int y = square.top(); y <= square.bottom(); ++y)
            for (int x = square.left(); x <= square.right(); ++x) sum += m_in.at({x, y});
        return sum & 0xFFFFFF;
    }

    static constexpr int RADIUS = 3;

private:
    HVKYXNodes::Input3D m_in{this, "in"};
};

/// Cancels some milliseconds after the first pixel, if at all, and counts what it hears.
class Observer : public HVUtils::StatusObserver
{
public:
    explicit Observer(int cancelAfter = -1)
        : m_cancelAfter(cancelAfter)
    {
    }
    void started() override { ++starts; }
    void operationStarted(double) override { m_timer.start(); }
    void completePercentChanged(double part, double) override { done = part; }
    void completed() override { ++ends; }
    bool cancelationRequested() override
    {
        return m_cancelAfter >= 0 && m_timer.isValid() && m_timer.elapsed() >= m_cancelAfter;
    }
    qint64 elapsed() const { return m_timer.elapsed(); }

    int starts = 0;
    int ends = 0;
    double done = 0;

private:
    int m_cancelAfter;
    QElapsedTimer m_timer;
};

} // namespace TestNodes
