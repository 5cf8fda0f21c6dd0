// Asks whether a disk takes what is to be written to it.

#pragma once

#include <cstdint>
#include <string>

namespace Sampler
{

/// The system's reason, from `errno`, why no file can be written into the folder; 0 if one can.
int findWriteProblem(const std::string& folder);

/// Empty if so many bytes are free on the folder's disk, or if there is no telling. Otherwise "needs 41.2 GB, but only
/// 3.9 GB are free in <folder>".
std::string describeMissingSpace(const std::string& folder, std::uint64_t bytes);

/// The same for one file of that size, however much is free: "needs a file of 5.2 GB, and those in <folder> can't be
/// that large". FAT32 ends at 4 GB.
std::string describeFileLimit(const std::string& folder, std::uint64_t bytes);

} // namespace Sampler
