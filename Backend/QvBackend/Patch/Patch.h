// An SFZ patch that can be loaded into the engine ("deployed") and removed again ("undeployed").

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

/// Contains the patches of an engine, in the same order as in the engine. An element is null if the patch wasn't loaded
/// by a Patch object. Lock the engine before you use the list.
using DeployedPatches = std::vector<Patch*>;

/// Don't lock the engine before you call deploy(), undeploy() or redeploy(). deploy() reads files, and the others need
/// the engine's `writerPriorityLock`, which has to be locked before the engine itself. Errors of the engine are thrown
/// as exceptions.
///
/// The listeners of `redeployed`, `aboutToBeUndeployed` and `undeployed` are called while `writerPriorityLock` is held.
/// They must not lock it again. They must not lock the MidiMutex either, because it has to be locked before
/// `writerPriorityLock`.
class Patch : public std::enable_shared_from_this<Patch>
{
public:
    Patch(ExtendedEngine& instanceEngine, DeployedPatches& patchesOfEngine)
        : engine(instanceEngine), deployedPatches(patchesOfEngine)
    {
    }
    virtual ~Patch() = default;

    /// The preloader always has to know about these events. So the listeners are called immediately, on the thread that
    /// changes the patch, which may be the audio thread. Most other notifications from the audio thread are queued, and
    /// only delivered while a window is open.
    ListenerCollection<std::shared_ptr<Patch>> deployed, redeployed, aboutToBeUndeployed;
    /// The second argument is the index that the patch had in the engine.
    ListenerCollection<std::shared_ptr<Patch>, std::int32_t> undeployed;

    /// Reads the SFZ file and loads the patch into the engine. Does nothing if the patch is already deployed or isn't
    /// deployable.
    ///
    /// If `useAsyncTriggering` is true on the calling thread, the message thread deploys the patch later. There is one
    /// exception: while the host exports audio, the patch is deployed at once, and errors are reported instead of
    /// thrown.
    void deploy();
    /// Removes the patch from the engine. If the message thread was still going to deploy the patch, cancels this
    /// deployment.
    void undeploy();
    /// Applies changed settings to a patch that is already deployed. Doesn't read the SFZ file again, because its text
    /// is still in memory. Notes that are playing aren't interrupted.
    void redeploy();

    virtual bool isDeployable() const = 0;
    bool isDeployed() const { return patchIndex >= 0; }

    /// Returns -1 if the patch isn't deployed. The index changes if another patch is undeployed. So lock the engine
    /// while you use the index.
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
    /// Returns 0 if the patch listens to all MIDI channels.
    virtual std::uint8_t getInputChannel() const = 0;
    /// Called by deploy() and redeploy(), before the patch plays. Derived classes change the patch's opcodes here.
    /// `sections` contains the groups and regions of the SFZ file. The engine isn't locked, so it can continue to
    /// render.
    virtual void rewrite(velmo_sfz_patch& sections, Loading loading) = 0;
    /// Called at the end of deploy() and redeploy(). Derived classes apply their settings to the patch here. `index` is
    /// the patch's index in the engine. The engine is locked.
    virtual void configure(std::uint32_t index, Loading loading) = 0;
    /// Called when the patch has been removed, or couldn't be loaded. Derived classes remove everything that
    /// configure() has added to the engine, such as a bus. The engine is locked.
    virtual void releaseEngineResources() = 0;
    /// Called on the audio thread if the patch has to be deployed. Derived classes must make sure that the message
    /// thread then calls deployIfRequested().
    virtual void requestDeployment() = 0;

    /// Deploys the patch if deploy() has left this to the message thread. If another thread is reading the patch, waits
    /// for it.
    void deployIfRequested() { deployNow(When::requested); }

    /// The engine stores some settings of a patch, such as mute, as bits of one number. This function only changes the
    /// copy of this number in `state`: it sets the bits in `mask` to their values in `bits`. The caller then has to
    /// pass the returned number to the engine. Lock the engine before you call this.
    std::uint32_t storeState(std::uint32_t mask, std::uint32_t bits) { return state = (state & ~mask) | bits; }

    ExtendedEngine& engine;
    DeployedPatches& deployedPatches;

private:
    enum class When
    {
        always,
        requested
    };

    void deployNow(When when);
    bool performDeployment(When when);
    void registerInEngine(std::uint32_t index, const std::string& file);
    void removeFromEngine();
    void changeState(std::uint32_t mask, std::uint32_t bits);

    std::atomic<int> patchIndex{-1};
    std::atomic<bool> autoDeploy{false};
    std::atomic<bool> isDeploymentRequested{false};
    /// True if redeploy() was called, but the new values haven't been applied yet.
    std::atomic<bool> isOutdated{false};
    /// Locked while the patch's file is read, which can take a long time. During live playing, the audio thread must
    /// not wait for this, so it only locks this mutex while the host exports audio. The audio thread may already hold
    /// the MIDI mutex, so never lock the MIDI mutex while you hold this one.
    std::mutex deploymentMutex;
    /// Settings of the patch, such as mute, as bits of one number. See storeState(). Protected by the lock of the
    /// engine.
    std::uint32_t state = 0;
    /// The path of the SFZ file from which the patch was loaded. It never changes while the patch is deployed, so
    /// redeploy() can read it without locking `deploymentMutex`.
    std::string deployedFile;
};

} // namespace Sampler
