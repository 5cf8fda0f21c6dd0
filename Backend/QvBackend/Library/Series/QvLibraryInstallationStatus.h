// The stages of an installation, and the possible results of the last attempt.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Sampler
{

/// The stages of an installation, from the first to the last. The names are saved in files, so don't change them.
enum class QvLibraryInstallationStatus : std::int32_t
{
    AVAILABLE,
    SUGGESTED,
    ACCEPTED,
    DOWNLOADING,
    INTERRUPTED,
    STOPPED,
    RESTARTED,
    DOWNLOADED,
    UNPACKING,
    UNPACKED,
    MOVING,
    MOVED,
    IMPORTING,
    IMPORTED
};

enum class QvLibraryInstallationResult : std::int32_t
{
    UNPROCESSED,
    DONE,
    REJECTED,
    PAUSED_BY_USER,
    CANCELLED_BY_USER,
    FAILED_DOWNLOADING,
    FAILED_UNPACKING,
    FAILED_MOVING,
    FAILED_IMPORTING
};

/// Returns an empty text if the value has no name.
std::string toInstallationStatusName(QvLibraryInstallationStatus status);
std::string toInstallationResultName(QvLibraryInstallationResult result);

/// Returns SUGGESTED if the name is unknown.
QvLibraryInstallationStatus fromInstallationStatusName(std::string_view name);
/// Returns UNPROCESSED if the name is unknown.
QvLibraryInstallationResult fromInstallationResultName(std::string_view name);

} // namespace Sampler
