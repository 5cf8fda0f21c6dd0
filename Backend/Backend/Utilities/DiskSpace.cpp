#include "Backend/Utilities/DiskSpace.h"

#include "Backend/Strings/StringUtils.h"

#include <juce_core/juce_core.h>

#include <filesystem>

#include <fcntl.h>
#include <unistd.h>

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

std::string describeFileLimit(const std::string& folder, std::uint64_t bytes)
{
    // No file may go on behind the limit, so nobody can go there either.
    const auto path = folder + "/.disk-check";
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
    const bool isTooLarge = file >= 0 && ::lseek(file, static_cast<off_t>(bytes), SEEK_SET) < 0;
    ::close(file);
    ::unlink(path.c_str());
    return isTooLarge ? StringUtils::concat("needs a file of ", describeSize(bytes), ", and those in ", folder,
                                            " can't be that large")
                      : std::string();
}

} // namespace Sampler
