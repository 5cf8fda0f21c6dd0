// Decides whether the stand-alone application accepts commands over TCP, and at which address and port.

#pragma once

#include <optional>
#include <string>

namespace juce
{
class StringArray;
}

namespace Sampler
{

struct CommanderEndpoint
{
    /// By default, only programs on this machine can connect. There is no login, and commands can overwrite any of the
    /// user's files. So the user has to allow other machines explicitly.
    static constexpr auto defaultAddress = "127.0.0.1";

    int port = 0;
    std::string address = defaultAddress;

    bool operator==(const CommanderEndpoint&) const = default;
};

/// Returns the port and the address for the command server, or nothing if no port is configured.
///
/// The port comes from the argument "commander-port=". If there is no such argument, it is `storedPort` from the user's
/// settings, where -1 means that no port is stored. The address comes from the argument "commander-address=". If an
/// argument occurs more than once, the first one counts.
///
/// If the port is outside 1 to 65535, or the address isn't an IPv4 address, reports a warning and returns nothing.
std::optional<CommanderEndpoint> chooseCommanderEndpoint(const juce::StringArray& arguments, int storedPort);

} // namespace Sampler
