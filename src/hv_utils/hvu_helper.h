#pragma once

#include "hv_utils/hvu_messages.h"

// For the programs that HelperProcess starts.

namespace HVUtils {

/// What connects a helper to the program.
struct HelperFiles
{
    int program; ///< the socket for messages
    int memory;  ///< HelperProcess::memory()
};

/// The first that a helper does, with the arguments of main(): whatever it is at later, it ends
/// with the program.
HelperFiles beginHelper(int count, char** arguments);

/// Gives back the memory that the last job has left and waits for the next message. Nothing when
/// the program has ended.
std::optional<QByteArray> nextJob(int program);

/// By how much the process may grow from here on. What it shares with the program doesn't count.
void limitMemory(qint64 bytes);

} // namespace HVUtils
