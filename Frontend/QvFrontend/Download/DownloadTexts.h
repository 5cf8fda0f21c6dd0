// Texts for the download page and its dialog.

#pragma once

#include <string>
#include <vector>

namespace Sampler
{

struct QvContentDeliveryVolume;
class QvLibraryInstrumentModel;

/// Returns the first title and, on a second line, the number of the other titles, for example "+2 others".
std::string describeInstruments(const std::vector<std::string>& titles);

/// Returns a text such as "Data  (Space: 1.82 TB, Available: 412.07 GB)".
std::string describeVolume(const QvContentDeliveryVolume& volume);

/// Returns the reason why the installation can't continue, for example "Server error 503. Next attempt at
/// 14:32" or "The folder /media/ada/Samples is missing". If several microphone positions have a problem, describes only
/// the first one. Returns an empty text if there is no problem.
std::string describeProblem(const QvLibraryInstrumentModel& instrument);

} // namespace Sampler
