#pragma once

#include <functional>

namespace HVUtils {

/// Takes 0 to 100 while something long is done, such as reading or writing a file.
using Progress = std::function<void(int percent)>;

} // namespace HVUtils
