// What is mounted where.

#pragma once

#include <filesystem>
#include <iosfwd>
#include <string>
#include <string_view>
#include <vector>

namespace Sampler
{

struct Mount
{
    /// Or one that an automounter makes at the first access.
    bool isNetworkDrive() const;
    /// It has a size, and no drive of its own.
    bool isVirtual() const;
    /// For as long as it is off, or until it has woken up, the system holds whoever reads from it.
    bool mayHoldReaders() const { return isSpinning || isNetworkDrive(); }

    std::string device;
    std::string folder;
    std::string type;
    bool readOnly = false;
    /// A mechanical disk. Where nothing can be found out it counts as none.
    bool isSpinning = false;
    /// Each folder in it may lie on another one.
    bool hasManyServers = false;
};

using Mounts = std::vector<Mount>;

/// As both are written: nothing is read.
bool liesIn(std::string_view path, std::string_view folder);

/// From a table in the form of /proc/self/mountinfo, in its order. There always is one for the root.
Mounts readMounts(std::istream& mountInfo);

/// The one on which the path lies, if no link leads it elsewhere.
const Mount& findMount(const Mounts& mounts, const std::string& path);

/// Some mounts have a server behind each of their folders.
std::filesystem::path findServerFolder(const Mount& mount, const std::filesystem::path& path);

} // namespace Sampler
