// Finds the volumes where instruments can be installed.

#pragma once

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <string>
#include <vector>

namespace Sampler
{

struct QvContentDeliveryVolume
{
    std::string name;
    /// Displayed after the name. Always empty at the moment.
    std::string secondLabel;
    /// In bytes.
    std::int64_t totalCapacity = 0;
    std::int64_t availableCapacity = 0;
    /// The base folder for the files of instruments on this volume.
    std::string contentFolder;
};

using QvContentDeliveryVolumes = std::vector<std::unique_ptr<QvContentDeliveryVolume>>;

/// Reads a list of mounts in the format of /proc/self/mountinfo. Returns the disk with the user's home folder and all
/// other local disks, each of them once. Skips disks where the user can't write.
QvContentDeliveryVolumes findContentDeliveryVolumes(std::istream& mountInfo);

} // namespace Sampler
