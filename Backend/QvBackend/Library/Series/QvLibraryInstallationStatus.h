// Where content stands on its way onto the disk, and how its last attempt ended.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Sampler
{

/// In the order of the pipeline. Files hold the names.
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

/// Empty for a value that has no name.
std::string toInstallationStatusName(QvLibraryInstallationStatus status);
std::string toInstallationResultName(QvLibraryInstallationResult result);

/// SUGGESTED for an unknown name.
QvLibraryInstallationStatus fromInstallationStatusName(std::string_view name);
/// UNPROCESSED for an unknown name.
QvLibraryInstallationResult fromInstallationResultName(std::string_view name);

} // namespace Sampler
