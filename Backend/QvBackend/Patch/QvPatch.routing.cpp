// Connects the patch to the output of its microphone position, either directly or through a con-sordino bus. The
// equaliser of this bus imitates the sound of an instrument with a mute.

#include "QvBackend/Patch/QvPatch.h"

#include "ExtendedEngine.h"

#include <ranges>

namespace Sampler
{
namespace
{

constexpr int equalizerBands = 10;
/// The equaliser doesn't accept a Q factor of 0, because this would be an infinite bandwidth.
constexpr double lowestQ = 0.01;

/// Starts the engine for a moment if it's stopped, because buses can only be changed while it's running.
template <typename Change>
void whileRunning(ExtendedEngine& engine, Change change)
{
    const bool wasStopped = !engine.isRunning();
    if (wasStopped)
        engine.start();
    change();
    if (wasStopped)
        engine.stop();
}

/// Returns the main output if this instance doesn't have an output with this index.
std::string outputBusName(const ExtendedEngine& engine, int busIndex)
{
    std::string name = Bus{std::clamp(busIndex, 0, 1 << 16)}.getEngineBusName();
    return engine.hasBusWithName(name) ? name : Engine::mainBusName;
}

} // namespace

void QvPatch::applyRouting(std::uint32_t index)
{
    const std::string output = outputBusName(engine, micPositionOutputBusIndex.get());
    if (articulationConSordino.get())
    {
        routeThroughConSordinoBus(index, output);
        return;
    }
    engine.sfzPlayerGeneratorSetPatchDestinationBus(Engine::sfzPlayerName, index, output);
    releaseEngineResources();
}

void QvPatch::routeThroughConSordinoBus(std::uint32_t index, const std::string& output)
{
    if (!conSordinoBus)
        whileRunning(engine, [&] { conSordinoBus = {engine.addConSordinoBus(), Engine::mainBusName}; });
    const std::int32_t number = conSordinoBus->number;
    engine.sfzPlayerGeneratorSetPatchDestinationBus(Engine::sfzPlayerName, index, engine.getConSordinoBusName(number));

    // Only change the target if it's different, because the engine has to pause for this. Usually, the target is still
    // the same, because this function is called at each redeploy, even on the audio thread.
    if (conSordinoBus->target != output)
    {
        whileRunning(engine, [&] { engine.setConSordinoBusTargetBus(number, output); });
        conSordinoBus->target = output;
    }

    const auto bands = conSordinoBands.snapshot();
    for (int position = 0; const auto& band : bands | std::views::take(equalizerBands))
        engine.setConSordinoBusFilterProperties(number, position++, band->frequency.get(),
                                                std::max(lowestQ, band->qFactor.get()), band->gain.get());
}

void QvPatch::releaseEngineResources()
{
    const auto bus = std::exchange(conSordinoBus, std::nullopt);
    if (bus && !engine.getConSordinoBusName(bus->number).empty())
        whileRunning(engine, [&] { engine.removeConSordinoBus(bus->number); });
}

} // namespace Sampler
