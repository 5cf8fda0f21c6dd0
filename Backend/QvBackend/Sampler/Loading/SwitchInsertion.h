// Adds a child to an instrument where the user dropped it. Children are in the order of their switch values, so that
// means finding it a value, and moving others to make room. Message thread.
//
// With a position that is negative or past the end, the child keeps the free value that every new one gets. Where a
// controller switches, the position counts all children, and past the end the child goes behind them.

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

/// Behind the articulation before `position`, one above it.
std::shared_ptr<QvArticulationModel> insertArticulation(QvInstrumentModel& instrument, int position);

/// Before the child at `position` among articulations and presets together, which then get consecutive keys off the
/// playing range. Only where keys switch.
std::shared_ptr<QvPolyMapPresetModel> insertPolyMapPreset(QvInstrumentModel& instrument, int position);

/// The switch values that an instrument's children have now, for an addition that may fail.
class SavedSwitchValues
{
public:
    explicit SavedSwitchValues(const QvInstrumentModel& instrument);
    void putBack() const;

private:
    std::vector<std::pair<std::shared_ptr<QvSharedSort>, int>> values;
};

} // namespace Sampler
