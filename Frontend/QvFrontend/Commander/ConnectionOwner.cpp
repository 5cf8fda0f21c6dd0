#include "QvFrontend/Commander/ConnectionOwner.h"

#include <fstream>
#include <optional>
#include <sstream>
#include <string>

#include <juce_core/juce_core.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

/// Returns the player's own address if `getAddress` is `getsockname`, or the client's address if it is `getpeername`.
/// Returns nothing if the connection has ended.
std::optional<sockaddr_in> getEnd(int connection, decltype(::getpeername)& getAddress)
{
    sockaddr_in address{};
    socklen_t size = sizeof address;
    if (getAddress(connection, reinterpret_cast<sockaddr*>(&address), &size) != 0 || address.sin_family != AF_INET)
        return std::nullopt;
    return address;
}

/// Formats the address in the same way as /proc/net/tcp.
std::string write(const sockaddr_in& address)
{
    return juce::String::formatted("%08X:%04X", address.sin_addr.s_addr, ntohs(address.sin_port)).toStdString();
}

struct SocketOwner
{
    uid_t user;
    /// 0 if the socket has been closed. In this case, /proc/net/tcp always shows root as its user.
    unsigned long inode;
};

std::optional<SocketOwner> findOwner(const char* table, const std::string& localEnd, const std::string& remoteEnd)
{
    std::ifstream file(table);
    for (std::string line; std::getline(file, line);)
    {
        std::istringstream columns(line);
        std::string skipped, local, remote;
        SocketOwner owner{};
        columns >> skipped >> local >> remote;
        if (local != localEnd || remote != remoteEnd)
            continue;
        // Four columns precede the user: the state, the queues, the timer and the number of retransmissions. A timeout
        // precedes the inode. Skip these columns.
        columns >> skipped >> skipped >> skipped >> skipped >> owner.user >> skipped >> owner.inode;
        if (columns)
            return owner;
    }
    return std::nullopt;
}

bool isHeldByOwnUser(const sockaddr_in& here, const sockaddr_in& there)
{
    // The client may use an IPv6 socket to connect to this IPv4 address. The system then lists the connection in tcp6,
    // with IPv6 forms of both addresses.
    const std::string mapped = "0000000000000000FFFF0000";
    auto owner = findOwner("/proc/net/tcp", write(there), write(here));
    if (!owner)
        owner = findOwner("/proc/net/tcp6", mapped + write(there), mapped + write(here));
    return owner && owner->inode != 0 && (owner->user == 0 || owner->user == ::geteuid());
}

} // namespace

bool mayGiveCommands(int connection)
{
    const auto here = getEnd(connection, ::getsockname), there = getEnd(connection, ::getpeername);
    if (!here || !there)
        return false;
    const bool isLoopback = ntohl(here->sin_addr.s_addr) >> 24 == IN_LOOPBACKNET;
    return !isLoopback || isHeldByOwnUser(*here, *there);
}

} // namespace Sampler
