/*
 * Converts installation stages and results to the names that are saved in files, and back. The
 * number of an enum value is its index in a table of names, so one pair of templates serves both
 * enums.
 */
#include "QvBackend/Library/Series/QvLibraryInstallationStatus.h"

#include <algorithm>
#include <span>

namespace Sampler
{
namespace
{

using Names = std::span<const std::string_view>;

// The order must be the same as in the enum. For example, DOWNLOADING has the value 3 and must
// stay at index 3. A name inserted in only one of the two places would shift all later ones.
constexpr std::string_view statusNames[] = {"AVAILABLE", "SUGGESTED", "ACCEPTED",   "DOWNLOADING", "INTERRUPTED",
                                            "STOPPED",   "RESTARTED", "DOWNLOADED", "UNPACKING",   "UNPACKED",
                                            "MOVING",    "MOVED",     "IMPORTING",  "IMPORTED"};

constexpr std::string_view resultNames[] = {
    "UNPROCESSED",      "DONE",          "REJECTED",        "PAUSED_BY_USER", "CANCELLED_BY_USER", "FAILED_DOWNLOADING",
    "FAILED_UNPACKING", "FAILED_MOVING", "FAILED_IMPORTING"};

template <typename Enum>
std::string toName(Names names, Enum value)
{
    // A negative value becomes a huge index here, so the one comparison below rejects it too.
    const auto index = static_cast<std::size_t>(value);
    return std::string(index < names.size() ? names[index] : "");
}

template <typename Enum>
Enum fromName(Names names, std::string_view name, Enum unknown)
{
    // The name must match exactly, including upper case. An empty text isn't in the tables, so it
    // gives the fallback value.
    const auto found = std::ranges::find(names, name);
    return found != names.end() ? static_cast<Enum>(found - names.begin()) : unknown;
}

} // namespace

std::string toInstallationStatusName(QvLibraryInstallationStatus status)
{
    return toName(statusNames, status);
}

std::string toInstallationResultName(QvLibraryInstallationResult result)
{
    return toName(resultNames, result);
}

QvLibraryInstallationStatus fromInstallationStatusName(std::string_view name)
{
    return fromName(statusNames, name, QvLibraryInstallationStatus::SUGGESTED);
}

QvLibraryInstallationResult fromInstallationResultName(std::string_view name)
{
    return fromName(resultNames, name, QvLibraryInstallationResult::UNPROCESSED);
}

} // namespace Sampler
