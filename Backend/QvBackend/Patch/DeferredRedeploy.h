// Keeps a drag fluent: its values are stored at once, and the patches are rebuilt between its events.

#pragma once

namespace Sampler
{

class Patch;
class QvPatchContainer;

/// Message thread. While one exists, the redeploys that this thread asks for are left to the container.
class DeferredRedeploy
{
public:
    explicit DeferredRedeploy(QvPatchContainer& container);
    ~DeferredRedeploy();
    DeferredRedeploy(const DeferredRedeploy&) = delete;
    DeferredRedeploy& operator=(const DeferredRedeploy&) = delete;

private:
    friend class Patch;

    /// False when this thread defers nothing.
    static bool collect(Patch& patch);

    QvPatchContainer* const outer;
};

} // namespace Sampler
