#include "QvBackend/Sampler/Loading/SwitchInsertion.h"

#include "QvBackend/Articulation/ChildAccess.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"

#include <limits>

namespace Sampler
{
namespace
{

using SwitchValues = std::vector<Property<int>*>;

/// Returns pointers to the switch values of all articulations and presets, in their current order. To change several
/// switch values, use this list instead of the instrument's lists, which are sorted again after each change.
SwitchValues findSwitchValues(const QvInstrumentModel& instrument)
{
    SwitchValues values;
    for (const auto& child : instrument.sharedSortList.snapshot())
        values.push_back(&getSwitchValue(*child));
    return values;
}

/// Returns the next number, but doesn't overflow. Switch values and key ranges come from documents, so they can be
/// arbitrarily large.
int oneAbove(int value)
{
    return value < std::numeric_limits<int>::max() ? value + 1 : value;
}

/// Makes the switch value `wanted` available for a new child. If another child has this value, raises it and all higher
/// values.
void makeRoom(const QvInstrumentModel& instrument, int wanted)
{
    const auto values = findSwitchValues(instrument);
    if (std::ranges::none_of(values, [&](const auto* value) { return value->equals(wanted); }))
        return;
    for (auto* value : values)
        if (value->get() >= wanted)
            value->set(instrument.getNextSwitchValue(value->get()));
}

bool isSwitchedByController(const QvInstrumentModel& instrument)
{
    return instrument.switchType.equals(QvArticulationSwitchType::CC_SWITCH);
}

template <typename Child>
std::shared_ptr<Child> moveToPosition(QvInstrumentModel& instrument, std::shared_ptr<Child> added, int position)
{
    if (position >= 0)
        instrument.insertSwitch(added, static_cast<std::size_t>(position));
    return added;
}

} // namespace

std::shared_ptr<QvArticulationModel> insertArticulation(QvInstrumentModel& instrument, int position)
{
    if (isSwitchedByController(instrument))
        return moveToPosition(instrument, instrument.addArticulation(), position);
    const auto index = static_cast<std::size_t>(position);
    const auto previous = position > 0 ? instrument.articulations.at(index - 1) : nullptr;
    if (!previous)
        return instrument.addArticulation();

    const int value = instrument.getNextSwitchValue(previous->mainOptions.switchValue.get());
    makeRoom(instrument, value);
    const auto articulation = instrument.addArticulation();
    articulation->mainOptions.switchValue.set(value);
    return articulation;
}

std::shared_ptr<QvPolyMapPresetModel> insertPolyMapPreset(QvInstrumentModel& instrument, int position)
{
    if (isSwitchedByController(instrument))
        return moveToPosition(instrument, instrument.addPolyMapPreset(), position);

    auto values = findSwitchValues(instrument);
    const auto preset = instrument.addPolyMapPreset();
    if (position < 0 || position >= std::ssize(values) ||
        !instrument.switchType.equals(QvArticulationSwitchType::KEYSWITCH))
        return preset;

    int key = values.front()->get();
    values.insert(values.begin() + position, &preset->switchValue);
    for (auto* value : values)
    {
        if (key >= instrument.keyRangeLow.get() && key <= instrument.keyRangeHigh.get())
            key = oneAbove(instrument.keyRangeHigh.get());
        value->set(std::exchange(key, oneAbove(key)));
    }
    return preset;
}

SavedSwitchValues::SavedSwitchValues(const QvInstrumentModel& instrument)
{
    for (const auto& child : instrument.sharedSortList.snapshot())
        values.emplace_back(child, getSwitchValue(*child).get());
}

void SavedSwitchValues::putBack() const
{
    for (const auto& [child, value] : values)
        getSwitchValue(*child).set(value);
}

} // namespace Sampler
