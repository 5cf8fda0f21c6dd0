#include "QvBackend/Instrument/Midi/MidiSwitching.h"

#include "QvBackend/Articulation/ChildAccess.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"

namespace Sampler
{

namespace
{

template <typename Child, typename Predicate>
std::shared_ptr<Child> findLast(const ElementList<Child>& children, Predicate matches)
{
    const auto all = children.snapshot();
    for (auto index = all.size(); index > 0; --index)
        if (matches(*all[index - 1]))
            return all[index - 1];
    return nullptr;
}

template <typename Predicate>
void activateExactly(const QvInstrumentModel& instrument, Predicate matches)
{
    if (!instrument.available.get())
        return;
    for (const auto& articulation : instrument.articulations.snapshot())
        articulation->active.set(matches(*articulation));
    for (const auto& preset : instrument.polyMapPresets.snapshot())
        preset->active.set(matches(*preset));
}

/// Activates an articulation or a preset. In POLY mode, all others stay active. Does nothing if `child` is null.
void add(const QvInstrumentModel& instrument, const std::shared_ptr<QvSharedSort>& child)
{
    if (!child || !instrument.available.get())
        return;
    getActiveFlag(*child).set(true);
    // In MONO mode, an articulation deactivates the other articulations when it becomes active. But the presets have to
    // be deactivated here.
    if (asArticulation(*child) && instrument.switchMode.equals(QvArticulationSwitchMode::MONO))
        for (const auto& preset : instrument.polyMapPresets.snapshot())
            preset->active.set(false);
}

} // namespace

void switchByKey(QvInstrumentModel& instrument, int key, bool isAnotherSwitchHeld)
{
    const auto hasKey = [onlyKey = makeSwitchBitmap(key, false)](QvSharedSort& child)
    { return getSwitchBitmap(child) == onlyKey; };
    if (instrument.switchMode.equals(QvArticulationSwitchMode::POLY) && !isAnotherSwitchHeld)
        return activateExactly(instrument, hasKey);

    add(instrument, instrument.articulations.find(hasKey));
    add(instrument, instrument.polyMapPresets.find(hasKey));
}

void switchByProgram(QvInstrumentModel& instrument, int program, bool adds)
{
    const auto hasProgram = [program](QvSharedSort& child) { return getSwitchValue(child).equals(program); };
    if (!adds)
        activateExactly(instrument, hasProgram);
    else if (const auto articulation = findLast(instrument.articulations, hasProgram))
        add(instrument, articulation);
    else
        add(instrument, instrument.polyMapPresets.find(hasProgram));
}

void switchByController(QvInstrumentModel& instrument, int value, bool adds)
{
    const auto target = findLast(instrument.sharedSortList,
                                 [value](QvSharedSort& child) { return containsKey(getSwitchBitmap(child), value); });
    if (adds)
        add(instrument, target);
    else
        activateExactly(instrument, [&](const QvSharedSort& child) { return &child == target.get(); });
}

} // namespace Sampler
