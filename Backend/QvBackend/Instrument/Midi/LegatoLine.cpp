#include "QvBackend/Instrument/Midi/LegatoLine.h"

#include "ExtendedEngine.h"
#include "QvBackend/Instrument/Midi/LegatoTransition.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"

namespace Sampler
{

namespace
{

constexpr int positionsPerValue = 128;

/// Calls `action(articulation, isActive)` for all articulations, including those in presets. For these, `isActive` says
/// whether the preset is active. Their own flags aren't reliable: they change one after the other, and this function
/// may run in between.
template <typename Action>
void forEachArticulation(const QvInstrumentModel& instrument, Action action)
{
    for (const auto& articulation : instrument.articulations.snapshot())
        action(*articulation, articulation->active.get());
    for (const auto& preset : instrument.polyMapPresets.snapshot())
        for (const auto& member : preset->articulations.snapshot())
            action(*member, preset->active.get());
}

/// Returns true if the articulation isn't in a poly map, or if the poly map lets it play the next note. The poly map
/// decides this by the note's velocity, or by a controller, whose value is `position`. Doesn't check whether the
/// articulation is active, or whether the note is in its key range.
bool playsNote(const QvArticulationModel& articulation, int velocity, int position)
{
    if (!articulation.isInPolyMap.get())
        return true;
    const auto zone = articulation.polyMapZoneRange.get();
    const bool isByVelocity = zone.trackingType == QvPolyMapTrackingType::VELOCITY;
    const int value = isByVelocity ? velocity : position;
    if (zone.performanceMode == QvPolyMapPerformanceMode::SWITCH)
        return zone.from <= value && value <= zone.to;
    // This poly map fades from one articulation to the next. If a controller does this, all articulations of the map
    // play the note. Some are silent, but the controller can make them audible at any time.
    return !isByVelocity || ((zone.isFirst || zone.previousMid <= value) && (zone.isLast || value <= zone.nextMid));
}

} // namespace

/// Prepares the engine to continue the legato line with the next note, see LegatoLine.h. Returns false if no legato
/// articulation will play this note. To find this out, calls `plays(articulation)` for each active legato articulation.
///
/// Articulations drop out if they have played the last note, but won't play the next one. In this case, the transition
/// leads from them to all articulations that will play the next note. If none drops out, others may still join in. The
/// transition then leads from the articulations that play both notes to those that join in.
template <typename Predicate>
bool LegatoLine::prepareTransition(Predicate plays) const
{
    LegatoTransition onward, joining;
    const auto add = [&](const QvArticulationModel& articulation, bool isActive)
    {
        const bool playedLastLegatoNote = articulation.legatoState.playedLastLegatoNote;
        if ((!isActive && !playedLastLegatoNote) || !articulation.legatoOptions.legato.get())
            return;
        if (isActive && plays(articulation))
        {
            onward.addTarget(articulation);
            playedLastLegatoNote ? joining.addSource(articulation) : joining.addTarget(articulation);
        }
        else if (playedLastLegatoNote)
            onward.addSource(articulation);
    };
    forEachArticulation(instrument, add);
    const LegatoTransition& transition = onward.hasSources() ? onward : joining;
    transition.prepare(instrument.getEngine());
    return onward.hasTargets();
}

void LegatoLine::followActivations()
{
    // The user and MIDI events may activate articulations at the same time, on different threads. The engine's mutex
    // protects `legatoState`.
    const std::lock_guard lock(instrument.getEngine());
    bool hasChanged = false;
    bool hasActive = false;
    const auto follow = [&](QvArticulationModel& articulation, bool isActive)
    {
        auto& part = articulation.legatoState;
        hasChanged |= part.wasActive != isActive;
        // An articulation that has just been deactivated may still be playing a held key, and the legato line can
        // return to this key. So treat the articulation as part of the line, even if it didn't play the last note-on.
        part.playedLastLegatoNote |= part.wasActive && !isActive;
        part.wasActive = isActive;
        hasActive |= isActive;
    };
    forEachArticulation(instrument, follow);
    if (!hasChanged)
        return;
    isSettled = false;
    if (hasActive)
        prepareTransition([](const QvArticulationModel&) { return true; });
}

void LegatoLine::followController()
{
    if (isSettled)
        return;
    const int velocity = instrument.lastNoteOnVelocity.get();
    const int position = instrument.polyMapPerformanceValue.get() / positionsPerValue;
    // Handle the instrument's own poly map and those of its active presets separately, because the controller doesn't
    // move the legato line from one map to another.
    const auto leadOn = [&](const auto& map)
    {
        LegatoTransition transition;
        for (const auto& zone : map.snapshot())
        {
            if (!zone->isInPolyMap.get() || !zone->legatoOptions.legato.get())
                continue;
            if (playsNote(*zone, velocity, position))
                transition.addTarget(*zone);
            else if (zone->legatoState.playedLastLegatoNote)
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
    const bool goesOn = prepareTransition(plays);
    // Also update articulations whose legato is turned off, because the user may turn it on at any time.
    bool hasPolyMap = false;
    const auto follow = [&](QvArticulationModel& articulation, bool isActive)
    {
        if (goesOn)
            articulation.legatoState.playedLastLegatoNote = isActive && plays(articulation);
        hasPolyMap |= isActive && articulation.isInPolyMap.get();
    };
    forEachArticulation(instrument, follow);
    isSettled = !hasPolyMap;
}

} // namespace Sampler
