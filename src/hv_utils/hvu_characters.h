#pragma once

#include <QString>

namespace HVUtils {

/// Such a sign is never seen: it chooses one of the forms of the character before it.
constexpr bool isVariationSelector(char32_t character)
{
    return (character >= 0xFE00 && character <= 0xFE0F) ||
           (character >= 0xE0100 && character <= 0xE01EF);
}

/// A font family's name. Where it comes from several makers, systems name the maker as well, in
/// brackets: what else is installed changes the names.
inline QString withoutMaker(const QString& family)
{
    return family.section(" [", 0, 0);
}

} // namespace HVUtils
