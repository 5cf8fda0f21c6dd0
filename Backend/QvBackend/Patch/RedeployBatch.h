// Makes one redeploy out of several.

#pragma once

#include <memory>
#include <vector>

namespace Sampler
{

class Patch;

/// While one exists, the redeploys that this thread asks for are collected. Each patch is rebuilt once, when the
/// outermost batch ends, so the bridge must not be held then. A patch that fails is reported to the console and keeps
/// playing as it was; the others are rebuilt all the same. A batch that collects nothing allocates nothing.
class RedeployBatch
{
public:
    RedeployBatch();
    ~RedeployBatch();
    RedeployBatch(const RedeployBatch&) = delete;
    RedeployBatch& operator=(const RedeployBatch&) = delete;

private:
    friend class Patch;

    /// False when this thread has no batch.
    static bool collect(Patch& patch);

    std::vector<std::shared_ptr<Patch>> patches;
};

} // namespace Sampler
