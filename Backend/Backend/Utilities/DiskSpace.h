// Checks whether the player may write to a folder, and whether the disk has enough space.

#pragma once

#include <cstdint>
#include <string>

namespace Sampler
{

/// Returns 0 if files can be written to this folder. Otherwise returns the reason as a value of `errno`.
int findWriteProblem(const std::string& folder);

/// Returns an empty string if the folder's disk has enough free space, or if the free space is unknown. Otherwise
/// returns a text such as "needs 41.2 GB, but only 3.9 GB are free in <folder>".
std::string describeMissingSpace(const std::string& folder, std::uint64_t bytes);

/// Returns an empty string if the file system allows a single file of this size. Otherwise returns a text such as
/// "needs a file of 5.2 GB, but the drive of <folder> doesn't support files of this size". For example, the limit of
/// FAT32 is 4 GB.
std::string describeFileLimit(const std::string& folder, std::uint64_t bytes);

} // namespace Sampler
