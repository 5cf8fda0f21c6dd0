// The commands of vesk-archive. With this program, authors of instruments write and examine containers and archives.
#pragma once

#include <iosfwd>
#include <span>
#include <string>

namespace archivetool
{

/// The first element of `arguments` is the command. Returns the exit status of the program: 0 for success, 1 for a
/// failure, and 2 for wrong arguments.
int run(std::span<const std::string> arguments, std::ostream& output, std::ostream& errors);

} // namespace archivetool
