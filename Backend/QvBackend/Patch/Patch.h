// One patch of the engine's SFZ player, which may or may not be in the engine.

#pragma once

#include "Backend/Model/ListenerCollectionTrigger.h"
#include "QvBackend/Patch/RedeployBatch.h"

#include <atomic>
#include <mutex>
#include <string>
#include <vector>

struct velmo_sfz_patch;

namespace Sampler
{

class ExtendedEngine;
class Patch;

/// The patches of one engine by their index in it; null for an index that somebody else has loaded. The bridge guards
/// it, and it changes in the same hold as the engine's own list.
using DeployedPatches = std::vector<Patch*>;

/// Undeploying and redeploying take the bridge's writer lock, and deploying reads files: never call them with the
/// bridge held. The listeners of all but `deployed` run under the writer lock, so they may take neither it nor the
/// MIDI mutex. Engine errors pass to the caller.
class Patch : public std::enable_shared_from_this<Patch>
{
public:
    Patch(ExtendedEngine& instanceEngine, DeployedPatches& patchesOfEngine)
        : engine(instanceEngine), deployedPatches(patchesOfEngine)
    {
    }
    virtual ~Patch() = default;

    /// Never queued, since the preloader must hear them while no editor is open: the listeners run on the thread that
    /// changes the patch, which may be the audio thread.
    ListenerCollection<std::shared_ptr<Patch>> deployed, redeployed, aboutToBeUndeployed;
    /// With the index that the patch had.
    ListenerCollection<std::shared_ptr<Patch>, std::int32_t> undeployed;

    /// Reads the patch's file. Does nothing unless the patch is deployable and not deployed. A thread that has set
    /// `useAsyncTriggering` leaves the work to the message thread, unless it renders offline: then it reports failures.
    void deploy();
    /// Also withdraws a deployment that was left to the message thread.
    void undeploy();
    /// Rebuilds a deployed patch from its current values, without reading a file: it keeps the one that it was
    /// deployed from. Sounding notes play on.
    void redeploy();

    virtual bool isDeployable() const = 0;
    bool isDeployed() const { return patchIndex >= 0; }

    /// -1 while not deployed. It goes down when a patch below is undeployed, so it holds only while the bridge is held.
    int getPatchIndex() const { return patchIndex; }

    void setAutoDeploy(bool value) { autoDeploy = value; }
    bool shouldAutoDeploy() const { return autoDeploy && isDeployable(); }

    void setStateFlag(std::uint32_t bits) { changeState(bits, bits); }
    void clearStateFlag(std::uint32_t bits) { changeState(bits, 0); }

protected:
    enum class Loading
    {
        First,
        Again
    };

    virtual std::string getFileName() const = 0;
    /// 0 is every channel.
    virtual std::uint8_t getInputChannel() const = 0;
    /// Edits the sections before they play. The bridge isn't held.
    virtual void rewrite(velmo_sfz_patch& sections, Loading loading) = 0;
    /// Makes the settings of the engine patch, under the bridge.
    virtual void configure(std::uint32_t index, Loading loading) = 0;
    /// Removes what configure() has added to the engine, under the bridge.
    virtual void releaseEngineResources() = 0;
    /// Audio thread: has deployIfRequested() called on the message thread.
    virtual void requestDeployment() = 0;

    void deployIfRequested();

    /// Gives the bits of `mask` the values that they have in `bits`, and returns the whole word. The caller holds the
    /// bridge.
    std::uint32_t storeState(std::uint32_t mask, std::uint32_t bits) { return state = (state & ~mask) | bits; }

    ExtendedEngine& engine;
    DeployedPatches& deployedPatches;

private:
    void deployNow();
    bool performDeployment();
    void enterEngine(std::uint32_t index, const std::string& file);
    void leaveEngine();
    void changeState(std::uint32_t mask, std::uint32_t bits);

    std::atomic<int> patchIndex{-1};
    std::atomic<bool> autoDeploy{false};
    std::atomic<bool> isDeploymentRequested{false};
    /// A redeploy was asked for since the deployment began to read the values.
    std::atomic<bool> isOutdated{false};
    /// Held while the file is read, so the audio thread never takes it.
    std::mutex deploymentMutex;
    /// Guarded by the bridge.
    std::uint32_t state = 0;
    /// Written only while the patch isn't deployed.
    std::string deployedFile;
};

} // namespace Sampler
