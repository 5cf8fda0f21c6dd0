#include "Backend/Console/ConsoleMessage.h"

#include <algorithm>
#include <array>

namespace Sampler
{
namespace
{

constexpr std::array<std::string_view, 6> severityNames{"TRACE", "DEBUG", "INFO", "WARNING", "ERROR", "FATAL"};

} // namespace

std::string toSeverityName(ConsoleMessageSeverity severity)
{
    const auto index = static_cast<std::size_t>(severity);
    return std::string(index < severityNames.size() ? severityNames[index] : "ERROR");
}

ConsoleMessageSeverity fromSeverityName(std::string_view name)
{
    const auto found = std::ranges::find(severityNames, name);
    return found != severityNames.end() ? static_cast<ConsoleMessageSeverity>(found - severityNames.begin())
                                        : ConsoleMessageSeverity::ERROR;
}

} // namespace Sampler
