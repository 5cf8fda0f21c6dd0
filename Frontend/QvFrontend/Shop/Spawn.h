// Starts other programs. Uses posix_spawn() instead of fork(), because the player may run in a host with many threads.

#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

namespace Sampler
{

/// Starts the program in `arguments[0]`. If this name contains no "/", the program is searched for in $PATH. Returns
/// the process ID, or nothing if the program can't be started. The caller has to call waitpid() later.
///
/// The program runs in its own session. It doesn't inherit open files, signal settings or the library paths of the
/// host. `inputAndOutput` is a file descriptor that becomes its standard input and output.
std::optional<pid_t> spawn(const std::vector<std::string>& arguments, std::optional<int> inputAndOutput = {});

} // namespace Sampler
