#pragma once

#include <QtGlobal>

#include <vector>

namespace imaging {

/// What an 8-bit sRGB value is for each 16-bit linear one.
const std::vector<quint8>& linearToSrgb();

} // namespace imaging
