#include "QvBackend/Instrument/Midi/LegatoTransition.h"

#include "ExtendedEngine.h"
#include "QvBackend/Articulation/QvArticulationModel.h"

namespace Sampler
{

namespace
{

using Articulations = std::span<const QvArticulationModel* const>;
using IndexBuffer = std::array<std::uint32_t, LegatoTransition::capacity>;

/// The engine's indices of the patches of one side. Empty when they don't fit.
std::span<const std::uint32_t> listPatches(Articulations side, IndexBuffer& buffer)
{
    std::size_t count = 0;
    for (const auto* articulation : side)
        for (const auto& patch : articulation->patchSet.snapshot())
            if (const int index = patch->getPatchIndex(); index >= 0)
            {
                if (count == buffer.size())
                    return {};
                buffer[count++] = static_cast<std::uint32_t>(index);
            }
    return {buffer.data(), count};
}

} // namespace

void LegatoTransition::prepare(ExtendedEngine& engine) const
{
    if (sources.get().empty() || targets.get().empty())
        return;

    // Patch indices hold only while the bridge is held.
    const std::lock_guard lock(engine);
    IndexBuffer fromBuffer, toBuffer;
    const auto from = listPatches(sources.get(), fromBuffer);
    const auto to = listPatches(targets.get(), toBuffer);
    if (from.empty() || to.empty())
        return;

    try
    {
        engine.sfzPlayerGeneratorResetMultipatchLegatoTransitionStates(Engine::sfzPlayerName, to);
        engine.sfzPlayerGeneratorResetMultipatchLegatoTransitionStates(Engine::sfzPlayerName, from);
        engine.sfzPlayerGeneratorPrepareLegatoTransitionBetweenPatches(Engine::sfzPlayerName, from, to, -1, -1);
    }
    catch (const InvalidInputEngineError&)
    {
        // While a new MIDI channel has reached only some of the patches, the engine refuses them. A plain switch is
        // better than losing the block and its note-offs.
    }
}

void LegatoTransition::Side::add(const QvArticulationModel& articulation)
{
    if (count < capacity)
        articulations[count] = &articulation;
    ++count;
}

std::span<const QvArticulationModel* const> LegatoTransition::Side::get() const
{
    return {articulations.data(), count <= capacity ? count : 0};
}

} // namespace Sampler
