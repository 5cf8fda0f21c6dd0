#include "QvBackend/Instrument/Midi/LegatoTransition.h"

#include "ExtendedEngine.h"
#include "QvBackend/Articulation/QvArticulationModel.h"

namespace Sampler
{

namespace
{

using Articulations = std::span<const QvArticulationModel* const>;
using IndexBuffer = std::array<std::uint32_t, LegatoTransition::capacity>;

/// Returns the engine's indices of all loaded patches of these articulations. The indices are stored in `buffer`. If
/// there isn't enough room for all of them, the result is empty.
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

    // Lock the engine, so that the indices of the patches don't change.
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
        // The engine doesn't accept patches that listen to different MIDI channels. This can happen while the user
        // changes the channel, because the patches receive it one after the other. In this case, change the
        // articulation without a transition. An exception would end the processing of this block, and its note-offs
        // would be lost.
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
