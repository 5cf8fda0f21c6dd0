// Checks which user of this machine has connected to the command server.

#pragma once

namespace Sampler
{

/// Returns true if the client at the other end of this socket may run commands. `connection` is the handle of an
/// accepted IPv4 connection.
///
/// If the connection uses a loopback address, the client must belong to root or to the user of this process. If the
/// client has already closed its socket, its user is unknown, so the function returns false. At other addresses, every
/// client may run commands, because the user has opened the server to the network.
bool mayGiveCommands(int connection);

} // namespace Sampler
