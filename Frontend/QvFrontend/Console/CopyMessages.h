// Copies the messages of the console, so that the console isn't locked while a window shows them. Otherwise, threads
// that report new messages would have to wait.

#pragma once

#include "Backend/Console/ConsoleModel.h"

#include <vector>

namespace Sampler
{

/// Returns all messages, newest first.
inline std::vector<ConsoleMessage> copyMessages(ConsoleModel& console)
{
    const std::lock_guard lock(console);
    std::vector<ConsoleMessage> messages;
    for (int index = 0; index < console.getMessageCount(); ++index)
        messages.push_back(*console.getMessageAt(index));
    return messages;
}

} // namespace Sampler
