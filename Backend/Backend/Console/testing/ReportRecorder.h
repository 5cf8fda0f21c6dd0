// For tests: what the code under test has reported.

#pragma once

#include "Backend/Console/ConsoleModel.h"

#include <vector>

namespace test
{

/// Empties the list of the process's console. With the default settings the list takes ERROR and above.
class ReportRecorder
{
public:
    ReportRecorder()
    {
        const std::lock_guard lock(console);
        console.resetDialogMessage();
    }

    /// Oldest first.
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
