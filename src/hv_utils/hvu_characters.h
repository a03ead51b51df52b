#pragma once

namespace HVUtils {

/// Such a sign is never seen: it chooses one of the forms of the character before it.
constexpr bool isVariationSelector(char32_t character)
{
    return (character >= 0xFE00 && character <= 0xFE0F) ||
           (character >= 0xE0100 && character <= 0xE01EF);
}

} // namespace HVUtils
