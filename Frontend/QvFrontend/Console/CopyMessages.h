// Copies the messages of the console. The console is locked only while they are copied, so threads that report new
// messages don't have to wait until the window has shown them.

#pragma once

#include "Backend/Console/ConsoleModel.h"

#include <vector>

namespace Sampler
{

/// Returns all messages. The newest one is the first.
inline std::vector<ConsoleMessage> copyMessages(ConsoleModel& console)
{
    const std::lock_guard lock(console);
    std::vector<ConsoleMessage> messages;
    for (int index = 0; index < console.getMessageCount(); ++index)
        messages.push_back(*console.getMessageAt(index));
    return messages;
}

} // namespace Sampler
