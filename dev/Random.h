#pragma once

#include <random>

/// Numbers between two others, the same for a seed on every machine.
class Random
{
public:
    explicit Random(unsigned seed)
        : m_engine(seed)
    {
    }
    double operator()(double from, double to)
    {
        return from + (to - from) * (m_engine() / 4294967295.0);
    }

private:
    std::mt19937 m_engine;
};
