// Tells whether the drive of a path is there, for all who would wait for one that is off, and the window with them.

#pragma once

#include <functional>
#include <stop_token>
#include <string>

namespace Sampler
{

class Drive;

/// A network drive that hasn't answered for 4.5 s counts as missing, and a disk that is mounted on demand after 30 s. A
/// local disk that is mounted is there, as are the drives of the system and of the user's home. Who is stopped waits no
/// longer.
bool isDriveThere(const std::string& path, const std::stop_token& stop = {});

/// For the window: a drive that doesn't answer within a moment isn't there yet.
bool isDriveThereAtOnce(const std::string& path);

/// Waits for no answer. Whoever needs several drives asks them all ahead, and so waits only for the slowest.
void askDriveAhead(const std::string& path);

/// What the user is told of one that isn't.
inline constexpr auto driveProblem = "The drive doesn't answer.";

/// The first drive on the way to the path that may hold whoever reads from it: a network drive, or a disk that spins.
/// Null when there is none. It lasts as long as the process, and what is found holds for a second, so this costs next
/// to nothing.
Drive* findDrive(const std::string& path);

/// Whether the path can be opened, with these flags of `open`, as far as the system remembers: no drive is touched. 0,
/// or the error, which is EAGAIN when only the drive can tell.
int findInMemory(const std::string& path, int flags = 0);

/// Calls back, for as long as the process lasts, when a drive has answered that wasn't there for somebody.
void whenDriveReturns(std::function<void()> callback);

} // namespace Sampler
