// One patch of the engine's SFZ player, which may or may not be in the engine.

#pragma once

#include "Backend/Model/ListenerCollectionTrigger.h"

#include <atomic>

namespace Sampler
{

class ExtendedEngine;

/// Deploying, undeploying and redeploying take the bridge's writer lock: never call them with the bridge held, and let
/// no listener take the MIDI mutex. Engine errors pass to the caller.
class Patch : public std::enable_shared_from_this<Patch>
{
public:
    explicit Patch(ExtendedEngine& instanceEngine) : engine(instanceEngine) {}
    virtual ~Patch() = default;

    ListenerCollectionTrigger<std::shared_ptr<Patch>> deployed, redeployed, aboutToBeUndeployed;
    /// With the index that the patch had.
    ListenerCollectionTrigger<std::shared_ptr<Patch>, std::int32_t> undeployed;

    /// Reads the patch's file. Does nothing unless the patch is deployable and not deployed.
    void deploy();
    void undeploy();
    /// Rebuilds a deployed patch from its current values, without reading a file.
    virtual void redeploy() = 0;

    virtual bool isDeployable() const = 0;
    bool isDeployed() const { return patchIndex >= 0; }

    /// -1 while not deployed. It goes down when a patch below is undeployed, so it holds only while the bridge is held.
    int getPatchIndex() const { return patchIndex; }

    void setAutoDeploy(bool value) { autoDeploy = value; }
    bool shouldAutoDeploy() const { return autoDeploy && isDeployable(); }

    void setStateFlag(std::uint32_t bits);
    void clearStateFlag(std::uint32_t bits);

protected:
    ExtendedEngine& engine;

private:
    std::atomic<int> patchIndex{-1};
    std::atomic<bool> autoDeploy{false};
};

/// While one exists, the redeploys that this thread asks for are collected. Each patch is rebuilt once, when the
/// outermost batch ends.
class RedeployBatch
{
public:
    RedeployBatch();
    ~RedeployBatch();
    RedeployBatch(const RedeployBatch&) = delete;
    RedeployBatch& operator=(const RedeployBatch&) = delete;
};

} // namespace Sampler
