#include "QvBackend/Sampler/Loading/SwitchInsertion.h"

#include "QvBackend/Articulation/ChildAccess.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"

namespace Sampler
{
namespace
{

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
    return moveToPosition(instrument, instrument.addArticulation(), position);
}

std::shared_ptr<QvPolyMapPresetModel> insertPolyMapPreset(QvInstrumentModel& instrument, int position)
{
    return moveToPosition(instrument, instrument.addPolyMapPreset(), position);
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
