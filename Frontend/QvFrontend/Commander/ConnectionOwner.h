// Which of this machine's users is at the other end of a connection.

#pragma once

namespace Sampler
{

/// Takes an accepted IPv4 connection. Over a loopback address only this process's user and root may give commands. Once
/// the other end has been closed nobody can tell whose it was, so it may not either.
bool mayGiveCommands(int connection);

} // namespace Sampler
