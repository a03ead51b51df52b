#pragma once

#include <QString>

namespace HVUtils {

/// Where the running program finds its data, ending with "/".
QString resourcesFolder();

} // namespace HVUtils
