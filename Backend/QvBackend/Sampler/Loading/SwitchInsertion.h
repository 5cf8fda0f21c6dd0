// Adds an articulation or a preset to an instrument at the index where the user has dropped it. The articulations and
// presets of an instrument are sorted by switch value. So these functions choose a suitable switch value, and change
// the values of others if necessary. Message thread only.
//
// If `position` is negative or too large, the new articulation or preset gets any free switch value.
//
// If a MIDI controller selects the articulations, the functions work differently from their comments below. In both
// functions, `position` then counts articulations and presets together. If it is too large, the new articulation or
// preset is added at the end.

#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace Sampler
{

class QvArticulationModel;
class QvInstrumentModel;
class QvPolyMapPresetModel;
class QvSharedSort;

/// `position` counts only articulations. The new articulation gets the next switch value after the articulation at
/// `position - 1`. If this value isn't free, it and all higher values are moved up. If `position` is 0, the new
/// articulation gets any free switch value.
std::shared_ptr<QvArticulationModel> insertArticulation(QvInstrumentModel& instrument, int position);

/// `position` counts articulations and presets together. If the instrument uses key switches, all its articulations and
/// presets get consecutive keys outside of the playing range. If it uses program changes or MIDI channels, the preset
/// gets any free switch value.
std::shared_ptr<QvPolyMapPresetModel> insertPolyMapPreset(QvInstrumentModel& instrument, int position);

/// Remembers the switch values of an instrument's articulations and presets. If loading another articulation or preset
/// fails, putBack() restores these values.
class SavedSwitchValues
{
public:
    explicit SavedSwitchValues(const QvInstrumentModel& instrument);
    void putBack() const;

private:
    std::vector<std::pair<std::shared_ptr<QvSharedSort>, int>> values;
};

} // namespace Sampler
