#include "QvFrontend/Commander/CommanderEndpoint.h"

#include "Backend/Console/testing/ReportRecorder.h"

#include <gtest/gtest.h>
#include <juce_core/juce_core.h>

namespace Sampler
{
namespace
{

TEST(CommanderEndpoint, UsesTheFirstPortArgumentAndRejectsInvalidPortsAndAddresses)
{
    struct Case
    {
        const char* arguments;
        int storedPort;
        std::optional<CommanderEndpoint> expected;
        std::size_t warnings = 0;
    };
    const Case cases[] = {
        {"", -1, {}},
        {"Commander-Port=9000 commander-address=0.0.0.0", -1, {}},
        {"", 8000, {{8000, "127.0.0.1"}}},
        {"x commander-port=9000x commander-port=9001", 8000, {{9000, "127.0.0.1"}}},
        {"commander-address=0.0.0.0 commander-port=65535", -1, {{65535, "0.0.0.0"}}},
        {"commander-port=abc", 8000, {}, 1},
        {"commander-port=-1", -1, {}, 1},
        {"commander-port=65536", -1, {}, 1},
        {"commander-port=4294976296", -1, {}, 1},
        {"", 0, {}, 1},
        {"commander-address=", 8000, {}, 1},
        {"commander-address=localhost", 8000, {}, 1},
    };

    auto& level = getConsoleModelInstance().consoleMessageLevel;
    level.store(ConsoleMessageSeverity::WARNING);
    for (const auto& [arguments, storedPort, expected, warnings] : cases)
    {
        const test::ReportRecorder reports;
        EXPECT_EQ(chooseCommanderEndpoint(juce::StringArray::fromTokens(arguments, false), storedPort), expected)
            << arguments;
        EXPECT_EQ(reports.messages().size(), warnings) << arguments;
    }
    level.store(ConsoleMessageSeverity::ERROR);
}

} // namespace
} // namespace Sampler
