#pragma once

#include <bit>
#include <cstdint>

namespace HVUtils {

/// A sequence of random floats that follows from its state: the same state repeats it. One user
/// each; it is not safe on several threads.
class BaseRandomGen
{
public:
    virtual ~BaseRandomGen() = default;

    virtual void reset(unsigned int seed) { state = seed; }
    virtual float get() = 0;

    std::uint32_t state = 1;
};

/// Yields values from low up to below high when scale is high - low and offset is low - scale.
class UniformRandomGen : public BaseRandomGen
{
public:
    float get() override
    {
        state = (state ^ 0x78E98B58u) * 0x3ADE68B3u;
        const float value = std::bit_cast<float>((state & 0x7FFFFFu) | 0x3F800000u); // 1 to below 2
        return value * scale + offset;
    }

    float scale = 1.0f;
    float offset = -1.0f;
};

} // namespace HVUtils
