// Lets tests check the messages that the tested code has added to the console.

#pragma once

#include "Backend/Console/ConsoleModel.h"

#include <vector>

namespace test
{

/// The constructor empties the console's list. With the default settings, only messages of the severity ERROR or higher
/// are added to it.
class ReportRecorder
{
public:
    ReportRecorder()
    {
        const std::lock_guard lock(console);
        console.resetDialogMessage();
    }

    /// Returns the messages in the console's list, beginning with the oldest.
    std::vector<Sampler::ConsoleMessage> messages() const
    {
        const std::lock_guard lock(console);
        std::vector<Sampler::ConsoleMessage> all;
        for (int index = console.getMessageCount() - 1; index >= 0; --index)
            all.push_back(*console.getMessageAt(index));
        return all;
    }

private:
    Sampler::ConsoleModel& console = Sampler::getConsoleModelInstance();
};

} // namespace test
