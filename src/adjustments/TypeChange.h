#pragma once

#include <algorithm>
#include <array>

namespace Filters {

/// How a number changes a part of a colour: as a factor, or as an offset to its 8-bit value.
enum TYPE_CHANGE { Multiply = 0, Add = 1 };

/// What becomes of each 8-bit value.
using ChangeTable = std::array<unsigned char, 256>;

inline ChangeTable changeTable(double number, TYPE_CHANGE type)
{
    ChangeTable table;
    for (int i = 0; i < 256; ++i)
        table[i] = std::clamp(int(type == Add ? i + number : i * number), 0, 255);
    return table;
}

} // namespace Filters
