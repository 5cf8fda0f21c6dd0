// For tests: a play head that reports the same position for each block.

#pragma once

#include "HostTransport.h"

namespace test
{

struct PlayHead : Sampler::BlockPlayHead
{
    int moveTo(int) override { return std::numeric_limits<int>::max(); }
    const std::optional<Sampler::ReportedPosition>& getReportedPosition() const override { return told; }

    std::optional<Sampler::ReportedPosition> told;
};

} // namespace test
