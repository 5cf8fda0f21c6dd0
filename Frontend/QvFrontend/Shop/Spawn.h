// Starts another program from inside a host, without forking the host.

#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

namespace Sampler
{

/// The first argument is the program; one without a "/" is looked for on the PATH. It leads a session of its own, and
/// inherits neither descriptors nor signal settings nor the host's own libraries. `inputAndOutput` becomes its standard
/// input and output. The caller reaps it. Nothing when it can't be started.
std::optional<pid_t> spawn(const std::vector<std::string>& arguments, std::optional<int> inputAndOutput = {});

} // namespace Sampler
