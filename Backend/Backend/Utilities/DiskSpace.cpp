#include "Backend/Utilities/DiskSpace.h"

#include "Backend/Strings/StringUtils.h"

#include <juce_core/juce_core.h>

#include <filesystem>

namespace Sampler
{
namespace
{

std::string describeSize(std::uint64_t bytes)
{
    return juce::File::descriptionOfSizeInBytes(static_cast<juce::int64>(bytes)).toStdString();
}

} // namespace

std::string describeMissingSpace(const std::string& folder, std::uint64_t bytes)
{
    std::error_code unknown;
    const auto space = std::filesystem::space(folder, unknown);
    if (unknown || space.available >= bytes)
        return {};
    return StringUtils::concat("needs ", describeSize(bytes), ", but only ", describeSize(space.available),
                               " are free in ", folder);
}

} // namespace Sampler
