#include "QvFrontend/Commander/CommanderEndpoint.h"

#include "Backend/Console/Reporting.h"
#include "QvFrontend/Commander/Commands/CommandSupport.h"

#include <juce_core/juce_core.h>

#include <arpa/inet.h>

namespace Sampler
{
namespace
{

std::optional<std::string> findOption(const juce::StringArray& arguments, juce::StringRef prefix)
{
    for (const auto& argument : arguments)
        if (argument.startsWith(prefix))
            return argument.substring(prefix.length()).toStdString();
    return std::nullopt;
}

/// Returns false for an empty address. With an empty address, the server would listen on all network interfaces.
bool isIPv4Address(const std::string& text)
{
    in_addr address{};
    return ::inet_pton(AF_INET, text.c_str(), &address) == 1;
}

std::nullopt_t refuse(const std::string& reason)
{
    report(ConsoleMessageSeverity::WARNING, "Commander error", "The command server was not started.", reason);
    return std::nullopt;
}

} // namespace

std::optional<CommanderEndpoint> chooseCommanderEndpoint(const juce::StringArray& arguments, int storedPort)
{
    const auto portOption = findOption(arguments, "commander-port=");
    if (!portOption && storedPort == -1)
        return std::nullopt;

    const auto portText = portOption.value_or(std::to_string(storedPort));
    const auto port = readNumber<int>(portText);
    if (port < 1 || port > 65535)
        return refuse('"' + portText + "\" isn't a valid port. Choose a number from 1 to 65535.");

    const auto address = findOption(arguments, "commander-address=").value_or(CommanderEndpoint::defaultAddress);
    if (!isIPv4Address(address))
        return refuse('"' + address + "\" isn't an IPv4 address, such as 127.0.0.1.");
    return CommanderEndpoint{port, address};
}

} // namespace Sampler
