// The commands of vesk-archive, with which makers of content write and examine containers and archives.
#pragma once

#include <iosfwd>
#include <span>
#include <string>

namespace archivetool
{

/// `arguments` begins with the command. The exit status: 0 for success, 1 for a failure, 2 for wrong usage.
int run(std::span<const std::string> arguments, std::ostream& output, std::ostream& errors);

} // namespace archivetool
