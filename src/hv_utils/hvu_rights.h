#pragma once

namespace HVUtils {

/// Takes from this process, and all that comes of it, the right to change files, to start programs,
/// and to reach the network or other processes. Call it before there is a second thread. Where the
/// system knows no such limits, all stays as it was.
void giveUpRights();

} // namespace HVUtils
