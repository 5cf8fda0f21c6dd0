// Reading the console without holding up those who report.

#pragma once

#include "Backend/Console/ConsoleModel.h"

#include <vector>

namespace Sampler
{

/// The newest first.
inline std::vector<ConsoleMessage> copyMessages(ConsoleModel& console)
{
    const std::lock_guard lock(console);
    std::vector<ConsoleMessage> messages;
    for (int index = 0; index < console.getMessageCount(); ++index)
        messages.push_back(*console.getMessageAt(index));
    return messages;
}

} // namespace Sampler
