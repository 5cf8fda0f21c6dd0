// What the suggested-downloads dialog says.

#pragma once

#include <string>
#include <vector>

namespace Sampler
{

struct QvContentDeliveryVolume;

/// The first title, and on a second line how many follow.
std::string describeInstruments(const std::vector<std::string>& titles);

/// "Data  (Space: 1.82 TB, Available: 412.07 GB)".
std::string describeVolume(const QvContentDeliveryVolume& volume);

} // namespace Sampler
