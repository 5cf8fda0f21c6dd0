#include "QvBackend/Instrument/Midi/LegatoLine.h"

#include "ExtendedEngine.h"
#include "QvBackend/Instrument/Midi/LegatoTransition.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"

namespace Sampler
{

namespace
{

constexpr int positionsPerValue = 128;

/// Calls `action(articulation, isActive)`. A preset's members are active with it: their own flags follow one by one.
template <typename Action>
void forEachArticulation(const QvInstrumentModel& instrument, Action action)
{
    for (const auto& articulation : instrument.articulations.snapshot())
        action(*articulation, articulation->active.get());
    for (const auto& preset : instrument.polyMapPresets.snapshot())
        for (const auto& member : preset->articulations.snapshot())
            action(*member, preset->active.get());
}

/// Whether an active articulation takes part in a note, if it has the key.
bool playsNote(const QvArticulationModel& articulation, int velocity, int position)
{
    if (!articulation.isInPolyMap.get())
        return true;
    const auto zone = articulation.polyMapZoneRange.get();
    const bool isByVelocity = zone.trackingType == QvPolyMapTrackingType::VELOCITY;
    const int value = isByVelocity ? velocity : position;
    if (zone.performanceMode == QvPolyMapPerformanceMode::SWITCH)
        return zone.from <= value && value <= zone.to;
    // A controller can still fade in what is silent now.
    return !isByVelocity || ((zone.isFirst || zone.previousMid <= value) && (zone.isLast || value <= zone.nextMid));
}

} // namespace

/// What leaves the line leads to all that play on. If nothing does, what plays leads to those that join it. False when
/// no legato articulation plays.
template <typename Predicate>
bool LegatoLine::leadTo(Predicate plays) const
{
    LegatoTransition onward, joining;
    const auto add = [&](const QvArticulationModel& articulation, bool isActive)
    {
        const bool hasLine = articulation.linePart.hasLine;
        if ((!isActive && !hasLine) || !articulation.legatoOptions.legato.get())
            return;
        if (isActive && plays(articulation))
        {
            onward.addTarget(articulation);
            hasLine ? joining.addSource(articulation) : joining.addTarget(articulation);
        }
        else if (hasLine)
            onward.addSource(articulation);
    };
    forEachArticulation(instrument, add);
    const LegatoTransition& transition = onward.hasSources() ? onward : joining;
    transition.prepare(instrument.getEngine());
    return onward.hasTargets();
}

void LegatoLine::followActivations()
{
    // The bridge guards the articulations' parts in the line: MIDI and the user may switch at the same time.
    const std::lock_guard lock(instrument.getEngine());
    bool hasChanged = false;
    bool hasActive = false;
    const auto follow = [&](QvArticulationModel& articulation, bool isActive)
    {
        auto& part = articulation.linePart;
        hasChanged |= part.wasActive != isActive;
        // The line may have gone back to a key here.
        part.hasLine |= part.wasActive && !isActive;
        part.wasActive = isActive;
        hasActive |= isActive;
    };
    forEachArticulation(instrument, follow);
    if (!hasChanged)
        return;
    isSettled = false;
    if (hasActive)
        leadTo([](const QvArticulationModel&) { return true; });
}

void LegatoLine::followController()
{
    if (isSettled)
        return;
    const int velocity = instrument.lastNoteOnVelocity.get();
    const int position = instrument.polyMapPerformanceValue.get() / positionsPerValue;
    // Each map by itself: an articulation beside it has a line of its own.
    const auto leadOn = [&](const auto& map)
    {
        LegatoTransition transition;
        for (const auto& zone : map.snapshot())
        {
            if (!zone->isInPolyMap.get() || !zone->legatoOptions.legato.get())
                continue;
            if (playsNote(*zone, velocity, position))
                transition.addTarget(*zone);
            else if (zone->linePart.hasLine)
                transition.addSource(*zone);
        }
        transition.prepare(instrument.getEngine());
    };

    const std::lock_guard lock(instrument.getEngine());
    leadOn(instrument.articulations);
    for (const auto& preset : instrument.polyMapPresets.snapshot())
        if (preset->active.get())
            leadOn(preset->articulations);
}

void LegatoLine::followNoteOn(int velocity)
{
    if (isSettled)
        return;
    const int position = instrument.polyMapPerformanceValue.get() / positionsPerValue;
    const auto plays = [&](const QvArticulationModel& articulation)
    { return playsNote(articulation, velocity, position); };

    const std::lock_guard lock(instrument.getEngine());
    const bool goesOn = leadTo(plays);
    // Also without legato, which the user may switch on at any time.
    bool hasPolyMap = false;
    const auto follow = [&](QvArticulationModel& articulation, bool isActive)
    {
        if (goesOn)
            articulation.linePart.hasLine = isActive && plays(articulation);
        hasPolyMap |= isActive && articulation.isInPolyMap.get();
    };
    forEachArticulation(instrument, follow);
    isSettled = !hasPolyMap;
}

} // namespace Sampler
