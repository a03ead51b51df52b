#pragma once

#include <array>

namespace HVKYXNodes {

/// The byte that belongs to every pair of bytes, for what takes too long to compute for each pixel.
/// Make it a static variable of a function, so that only those who need it fill it.
class ByteTable
{
public:
    template <class Compute>
    explicit ByteTable(Compute compute)
    {
        for (int a = 0; a < 256; ++a)
            for (int b = 0; b < 256; ++b)
                m_values[a << 8 | b] = static_cast<unsigned char>(compute(a, b));
    }

    int at(int a, int b) const { return m_values[a << 8 | b]; }

private:
    std::array<unsigned char, 256 * 256> m_values;
};

} // namespace HVKYXNodes
