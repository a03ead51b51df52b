#pragma once

#include <functional>

namespace HVUtils {

/// Has `work(0)` to `work(count - 1)` done on all cores, in any order, and returns when all of it
/// is done. This thread takes part and waits only for work that another one has begun, not for
/// threads that a busy machine has yet to wake up.
void inParallel(int count, const std::function<void(int)>& work);

} // namespace HVUtils
