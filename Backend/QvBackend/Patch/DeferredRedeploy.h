// Keeps the window responsive while the user drags a slider or a handle. New values are stored at once, but the patches
// are only redeployed in the pauses between mouse events.

#pragma once

namespace Sampler
{

class Patch;
class QvPatchContainer;

/// Message thread only. While an object of this class exists, this thread doesn't redeploy patches. The container
/// redeploys them later.
class DeferredRedeploy
{
public:
    explicit DeferredRedeploy(QvPatchContainer& container);
    ~DeferredRedeploy();
    DeferredRedeploy(const DeferredRedeploy&) = delete;
    DeferredRedeploy& operator=(const DeferredRedeploy&) = delete;

private:
    friend class Patch;

    /// Postpones the redeploy of this patch. Returns false if no DeferredRedeploy exists on this thread.
    static bool collect(Patch& patch);

    QvPatchContainer* const outer;
};

} // namespace Sampler
