#pragma once

#include <functional>

namespace imaging {

/// Takes 0 to 100 while a file is read or written.
using Progress = std::function<void(int percent)>;

} // namespace imaging
