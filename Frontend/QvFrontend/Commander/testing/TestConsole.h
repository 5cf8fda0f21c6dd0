// Runs commands in tests and checks their answers.

#pragma once

#include "QvFrontend/Commander/QvCommander.h"

#include <gtest/gtest.h>

#include <sstream>
#include <thread>

namespace test
{

/// Commands in the order in which they are typed, with the expected answers. The answers don't contain their last line
/// break.
using Dialogue = std::vector<std::pair<std::string, std::string>>;

struct TestConsole
{
    std::string run(const std::string& line)
    {
        std::ostringstream out;
        commander.execute(line, out);
        while (!commander.completeAnswer(out))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return out.str();
    }

    void expect(const Dialogue& dialogue)
    {
        for (const auto& [line, answer] : dialogue)
            EXPECT_EQ(run(line), answer.empty() ? "" : answer + "\n") << "after \"" << line << '"';
    }

    Sampler::QvCommander commander;
};

} // namespace test
