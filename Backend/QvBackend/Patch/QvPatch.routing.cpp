// QvPatch: its way to the microphone position's output, directly or through a con-sordino bus of its own.

#include "QvBackend/Patch/QvPatch.h"

#include "ExtendedEngine.h"

#include <ranges>

namespace Sampler
{
namespace
{

constexpr int equalizerBands = 10;
/// A Q of 0 would be an infinite width, which the equaliser refuses.
constexpr double lowestQ = 0.01;

/// The bridge changes numbered buses only in a running engine, but patches come and go in a stopped one too.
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

/// An output that this instance doesn't have is the main one.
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

    // Only when needed: retargeting rebuilds the order of the buses, and a redeploy may be on the audio thread.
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
