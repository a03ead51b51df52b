#pragma once

#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// A wave along one axis of the image: greys that depend on one coordinate alone.
class WaveNode : public BaseGeneratorNode
{
public:
    int onFilterStart(HVUtils::StatusObserver*) override
    {
        if (imageSize().isEmpty()) return -1;
        renewStep();
        return 0;
    }

    void paramChanged(HVUtils::Parameter* parameter) override
    {
        keepLevelsInOrder(parameter);
        m_shift = m_period == 1 ? m_phase / 360.0f : m_phase * 0.017453292f;
        if (parameter)
            announceChange();
        else if (!imageSize().isEmpty())
            renewStep();
    }

    unsigned char getSample(const QPoint& point) const override
    {
        return valueAt(float(m_axis ? point.y() : point.x()) * m_step + m_shift);
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        if (m_axis)
            std::fill_n(row, count, getSample(start));
        else
            Base1DGenerator::getRow(start, count, row);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        return greySample(getSample(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (m_axis)
            std::fill_n(row, count, getSample3(start));
        else
            Base3DGenerator::getRow3(start, count, row);
    }

protected:
    /// `period` is what the argument of valueAt() grows by in one wave: 1, or two pi.
    WaveNode(const NodeType& type, int uid, float period)
        : BaseGeneratorNode(type, uid, nullptr)
        , m_period(period)
    {
    }

    virtual unsigned char valueAt(float argument) const = 0;

    /// Where a whole period begins again, from 0 to 1.
    static float partOfPeriod(float argument)
    {
        const float whole = std::trunc(argument);
        return argument - (argument >= 0 ? whole : whole - 1);
    }

    void addAxisAndFrequency()
    {
        addList("dirAxis", "Direction:", &m_axis, {{0, "X"}, {1, "Y"}}, 0, ENABLED);
        addFloat("freq", "Frequency:", &m_frequency, {0.1f, 100, 1}, ENABLED);
    }
    void addPhase() { addFloat("phase", "Phase:", &m_phase, {-180, 180, 0}, ENABLED); }
    void addLevels()
    {
        m_zeroEditor = addFloat("zeroLevel", "Zero Level:", &m_zero, {0, 1, 0}, ENABLED);
        m_oneEditor = addFloat("oneLevel", "One Level:", &m_one, {0, 1, 1}, ENABLED);
    }

    float m_zero = 0; ///< the level between waves
    float m_one = 1;

private:
    /// How far the wave runs from one pixel to the next; it follows the image and the settings at
    /// each run.
    void renewStep()
    {
        const int extent = m_axis ? imageSize().height() : imageSize().width();
        m_step = m_frequency * m_period / float(extent);
    }
    void keepLevelsInOrder(const HVUtils::Parameter* changed)
    {
        if (!changed || m_zero <= m_one) return;
        if (changed == m_zeroEditor)
            m_oneEditor->setValue(m_zero, 0);
        else if (changed == m_oneEditor)
            m_zeroEditor->setValue(m_one, 0);
    }

    float m_period;
    int m_axis = 0;
    float m_frequency = 0;
    float m_phase = 0; ///< in degrees
    float m_shift = 0;
    float m_step = 0;
    HVUtils::NumGroupParameter<float>* m_zeroEditor = nullptr;
    HVUtils::NumGroupParameter<float>* m_oneEditor = nullptr;
};

} // namespace HVKYXNodes
