// Where the stand-alone application listens for commands, if it does.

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
    /// There is no login, and commands can overwrite any file of the user: other machines have to be let in by name.
    static constexpr auto defaultAddress = "127.0.0.1";

    int port = 0;
    std::string address = defaultAddress;

    bool operator==(const CommanderEndpoint&) const = default;
};

/// The first "commander-port=" among the program's arguments wins over the user's stored port, which is -1 when there
/// is none; the first "commander-address=" gives the address. Nothing without a port. Nothing either, and a warning,
/// for a port outside 1 to 65535 or an address that isn't IPv4.
std::optional<CommanderEndpoint> chooseCommanderEndpoint(const juce::StringArray& arguments, int storedPort);

} // namespace Sampler
