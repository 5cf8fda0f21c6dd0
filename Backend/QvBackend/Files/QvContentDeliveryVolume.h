// The mounted volumes on which content may be installed.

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
    /// Shown after the name; empty so far.
    std::string secondLabel;
    /// In bytes.
    std::int64_t totalCapacity = 0;
    std::int64_t availableCapacity = 0;
    /// The base under which content lives on this volume.
    std::string contentFolder;
};

using QvContentDeliveryVolumes = std::vector<std::unique_ptr<QvContentDeliveryVolume>>;

/// From a table in the form of /proc/self/mountinfo, in its order: the start-up volume, which holds the home folder,
/// and each other local disk once, as far as the user can write to them.
QvContentDeliveryVolumes findContentDeliveryVolumes(std::istream& mountInfo);

} // namespace Sampler
