#include "QvBackend/Patch/Patch.h"

#include "Backend/Console/Reporting.h"
#include "ExtendedEngine.h"
#include "QvBackend/Patch/DeferredRedeploy.h"
#include "velmo_sfz_player.h"

#include <span>

namespace Sampler
{
namespace
{

constexpr std::uint32_t loadFlags = velmo_sfz_load_flag_amplitude_envelope;
constexpr std::uint16_t inputPort = 0;

} // namespace

void Patch::deploy()
{
    if (isDeployed())
        return;
    if (!useAsyncTriggering)
        return deployNow(When::always);
    // While the host exports audio, read the file at once. There is enough time, and otherwise, the note that needs
    // this patch would be missing in the export.
    if (engine.isOffline())
    {
        runGuarded("Patch Error", "Error while deploying a patch.", [this] { deployNow(When::always); });
        return;
    }
    isDeploymentRequested = true;
    requestDeployment();
}

void Patch::deployNow(When when)
{
    const bool isNew = performDeployment(when);
    if (isNew)
        deployed.notify(shared_from_this());

    // While this thread was reading the file, other threads may have changed or disabled the patch. They didn't wait
    // for the disk, so apply their changes now. During an export, do this even if another thread has read the file.
    // Otherwise, the next note could play before that thread has applied the changes.
    if (isNew && !isDeployable())
        undeploy();
    else if (isOutdated && (isNew || engine.isOffline()))
        redeploy();
}

bool Patch::performDeployment(When when)
{
    // Don't lock `writerPriorityLock` here. Otherwise, other patches couldn't be redeployed while this thread reads the
    // file. The lock isn't necessary, because a new patch doesn't change the indexes of the others.
    const std::lock_guard lock(deploymentMutex);
    // Reset `isDeploymentRequested` only after the mutex has been locked. When an export begins, the audio thread calls
    // this function too. If the flag were already false, but the mutex still free, the audio thread wouldn't wait for
    // this deployment, and the patch would be missing at the beginning of the export.
    if (when == When::requested && !isDeploymentRequested.exchange(false))
        return false;
    if (isDeployed() || !isDeployable())
        return false;

    isOutdated = false;
    const std::string file = getFileName();
    engine.sfzPlayerGeneratorSetPatch(Engine::sfzPlayerName, file, loadFlags, inputPort, getInputChannel(),
                                      {[this](velmo_sfz_patch& sections) { rewrite(sections, Loading::First); },
                                       [&](std::uint32_t index) { registerInEngine(index, file); }});
    return true;
}

void Patch::registerInEngine(std::uint32_t index, const std::string& file)
{
    deployedPatches.resize(index + 1);
    deployedFile = file;
    try
    {
        configure(index, Loading::First);
    }
    catch (...)
    {
        releaseEngineResources();
        throw;
    }
    deployedPatches[index] = this;
    patchIndex = static_cast<int>(index);
}

void Patch::undeploy()
{
    isDeploymentRequested = false;
    if (!isDeployed())
        return;
    const std::lock_guard writer(engine.getWriterPriorityLock());
    const int index = patchIndex;
    if (index < 0)
        return;

    aboutToBeUndeployed.notify(shared_from_this());
    removeFromEngine();
    undeployed.notify(shared_from_this(), index);
}

void Patch::removeFromEngine()
{
    const std::lock_guard bridge(engine);
    engine.sfzPlayerGeneratorRemovePatch(Engine::sfzPlayerName, patchIndex);
    const auto above = deployedPatches.erase(deployedPatches.begin() + patchIndex.exchange(-1));
    for (Patch* patch : std::span(above, deployedPatches.end()))
        if (patch != nullptr)
            --patch->patchIndex;
    releaseEngineResources();
}

void Patch::redeploy()
{
    isOutdated = true;
    if (!isDeployed() || DeferredRedeploy::collect(*this) || RedeployBatch::collect(*this))
        return;
    const std::lock_guard writer(engine.getWriterPriorityLock());
    if (!isDeployed())
        return;

    isOutdated = false;
    const PatchLoadSteps steps{[this](velmo_sfz_patch& sections) { rewrite(sections, Loading::Again); },
                               [this](std::uint32_t index) { configure(index, Loading::Again); }};
    engine.sfzPlayerGeneratorOverridePatch(Engine::sfzPlayerName, patchIndex, deployedFile, loadFlags, inputPort,
                                           getInputChannel(), steps);
    // Notify the listeners while the lock is held. Otherwise, another redeploy could already have changed the patch
    // again.
    redeployed.notify(shared_from_this());
}

void Patch::changeState(std::uint32_t mask, std::uint32_t bits)
{
    const std::lock_guard bridge(engine);
    const std::uint32_t word = storeState(mask, bits);
    if (isDeployed())
        engine.sfzPlayerGeneratorSetPatchState(Engine::sfzPlayerName, patchIndex, word);
}

} // namespace Sampler
