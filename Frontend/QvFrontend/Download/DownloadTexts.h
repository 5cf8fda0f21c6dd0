// What the download page and its dialog say.

#pragma once

#include <string>
#include <vector>

namespace Sampler
{

struct QvContentDeliveryVolume;
class QvLibraryInstrumentModel;

/// The first title, and on a second line how many follow.
std::string describeInstruments(const std::vector<std::string>& titles);

/// "Data  (Space: 1.82 TB, Available: 412.07 GB)".
std::string describeVolume(const QvContentDeliveryVolume& volume);

/// For the first position that stands still, or nothing: "The service answered 503. Next attempt at 14:32", or "The
/// folder /media/ada/Samples is missing".
std::string describeProblem(const QvLibraryInstrumentModel& instrument);

} // namespace Sampler
