// For tests: a host that tells what it is given, again for each block.

#pragma once

#include "HostTransport.h"

namespace test
{

struct PlayHead : Sampler::BlockPlayHead
{
    int moveTo(int) override { return std::numeric_limits<int>::max(); }
    const std::optional<Sampler::ToldPosition>& getTold() const override { return told; }

    std::optional<Sampler::ToldPosition> told;
};

} // namespace test
