// Adds an articulation or a preset to an instrument at the index where the user has dropped it. The articulations and
// presets of an instrument are sorted by switch value. So these functions choose a suitable switch value, and change
// the values of others if necessary. If `position` is negative, they choose any free switch value. Message thread only.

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

/// If a MIDI controller selects the articulations, `position` counts articulations and presets together. If `position`
/// is too large, the new articulation is added at the end.
///
/// Otherwise, `position` counts only articulations. The new articulation gets the next switch value after the
/// articulation at `position - 1`. If another articulation or preset already has this value, its own value and all
/// higher ones are increased. If `position` is 0 or too large, the new articulation gets any free switch value.
std::shared_ptr<QvArticulationModel> insertArticulation(QvInstrumentModel& instrument, int position);

/// `position` counts articulations and presets together. Its effect depends on how the user selects the articulations:
/// - With a MIDI controller: the preset is added at `position`, or at the end if `position` is too large.
/// - With key switches: all articulations and presets get consecutive keys outside of the playing range. But if
///   `position` is at the end or too large, only the preset gets a key, which can be any free one.
/// - With program changes or MIDI channels: the preset gets any free switch value.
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
