// Checks whether a drive responds. Do this before you access a file that may be on a network drive. If the drive
// doesn't respond, the access could block the thread forever.

#pragma once

#include <functional>
#include <stop_token>
#include <string>

namespace Sampler
{

class Drive;

/// Returns true if the drive of this path responds. A network drive has 4.5 seconds to respond, and a disk that is
/// mounted on demand has 30 seconds. For other local disks, and for the drives of the system and of the user's home
/// folder, returns true without checking. To end the waiting early, request a stop.
bool isDriveThere(const std::string& path, const std::stop_token& stop = {});

/// Like isDriveThere(), but only waits for a moment, so that the window doesn't freeze. Returns false if the drive
/// hasn't responded by then.
bool isDriveThereAtOnce(const std::string& path);

/// Starts the same check as isDriveThere(), but doesn't wait for the result. If you need several drives, call this
/// function for all of them first. Then you only wait for the slowest one.
void checkDriveInBackground(const std::string& path);

inline constexpr auto driveProblem = "The drive isn't responding.";

/// Returns the drive of this path if it may block a thread, because it is a network drive or a mechanical disk.
/// Otherwise returns null. If the path leads to several such drives through links, returns the first one. The drive is
/// never destroyed. Results are reused for a second, so calling this often is cheap.
Drive* findDrive(const std::string& path);

/// Checks whether the path can be opened with these flags of open(). Only uses what the system has cached, and doesn't
/// access any drive. Returns 0 or the error code. If the cache doesn't contain the answer, returns EAGAIN.
int findInMemory(const std::string& path, int flags = 0);

/// Calls `callback` whenever a drive responds again after isDriveThere() or isDriveThereAtOnce() has returned false.
/// Callbacks can't be removed.
void whenDriveReturns(std::function<void()> callback);

} // namespace Sampler
