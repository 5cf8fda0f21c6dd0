/*
 * Turns titles, volumes and installation problems into short texts for display.
 */
#include "QvFrontend/Download/DownloadTexts.h"

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Files/QvContentDeliveryVolume.h"
#include "QvBackend/Library/Series/QvLibraryInstrumentModel.h"

#include <juce_core/juce_core.h>

namespace Sampler
{
namespace
{

// Counts in steps of 1024, but changes to TB above 1000 GB, so that at most four digits precede
// the decimal point. For example, 1001 GB becomes "0.98 TB".
std::string describeCapacity(std::int64_t bytes)
{
    const double gigabytes = static_cast<double>(bytes) / 1024 / 1024 / 1024;
    return (gigabytes > 1000 ? juce::String(gigabytes / 1024, 2) + " TB" : juce::String(gigabytes, 2) + " GB")
        .toStdString();
}

} // namespace

std::string describeInstruments(const std::vector<std::string>& titles)
{
    if (titles.size() < 2)
        return titles.empty() ? "" : titles.front();
    return StringUtils::concat(titles.front(), "\n+", titles.size() - 1, " others");
}

std::string describeVolume(const QvContentDeliveryVolume& volume)
{
    return StringUtils::concat(volume.name, " ", volume.secondLabel,
                               " (Space: ", describeCapacity(volume.totalCapacity),
                               ", Available: ", describeCapacity(volume.availableCapacity), ")");
}

std::string describeProblem(const QvLibraryInstrumentModel& instrument)
{
    using enum QvLibraryInstallationStatus;
    // The first position that meets one of the two conditions decides the text, and later ones
    // aren't examined.
    for (const auto& position : instrument.micPositions.snapshot())
    {
        const auto status = position->getInstallationStatus();
        const auto nextAttempt = position->nextDownloadTime.get();
        auto problem = position->downloadProblem.get();
        // The value 0 means that no further attempt is planned.
        if (status == STOPPED && nextAttempt != 0)
            return StringUtils::concat(problem, ". Next attempt at ",
                                       juce::Time(nextAttempt / 1000).formatted("%H:%M").toStdString());
        // The comparison depends on the order of the status values. In a status that isn't covered
        // here, a recorded problem is ignored.
        if ((status == ACCEPTED || status == RESTARTED || status >= DOWNLOADED) && !problem.empty())
            return problem;
    }
    return {};
}

} // namespace Sampler
