#include "Standalone/ProgramArguments.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::HasSubstr;
using testing::IsEmpty;

TEST(ProgramArguments, HelpAndVersionArePrintedAndUnknownArgumentsAreReported)
{
    struct Case
    {
        juce::StringArray arguments;
        std::optional<int> status;
        std::string output, problem;
    };
    const Case cases[] = {
        {{}, {}, "", ""},
        {{"commander-port=9000", "commander-address=0.0.0.0"}, {}, "", ""},
        {{"commander-port=9000", "--help"}, 0, "commander-port=PORT", ""},
        {{"--version"}, 0, "VESK Player 1.", ""},
        {{"--port=9000"}, 2, "", "--port=9000"},
        {{"song.qvsave", "--help"}, 2, "", "song.qvsave"},
    };
    for (const auto& [arguments, status, output, problem] : cases)
    {
        std::ostringstream written, problems;
        EXPECT_EQ(answerArguments(arguments, written, problems), status) << arguments.joinIntoString(" ");
        EXPECT_THAT(written.str(), output.empty() ? testing::Matcher<std::string>(IsEmpty()) : HasSubstr(output));
        EXPECT_THAT(problems.str(), problem.empty() ? testing::Matcher<std::string>(IsEmpty()) : HasSubstr(problem));
    }
}

} // namespace
} // namespace Sampler
