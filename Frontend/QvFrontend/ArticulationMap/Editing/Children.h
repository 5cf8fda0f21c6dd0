// Functions for the children of an instrument, which are its articulations and its poly-map presets.

#pragma once

#include "Backend/Model/Property.h"

#include <limits>
#include <string>

namespace Sampler
{

class QvInstrumentModel;
class QvSamplerModel;
class QvSharedSort;

using InstrumentPtr = std::shared_ptr<QvInstrumentModel>;
using ChildPtr = std::shared_ptr<QvSharedSort>;

/// The properties that articulations and presets have in common. Their names are different in the two model classes.
struct ChildProperties
{
    Property<std::string>&libraryId, &title;
    Property<int>& switchValue;
    Property<bool>&active, &selected, &preloadInitiated;
};

ChildProperties getProperties(QvSharedSort& child);

/// Returns null if no child is selected.
ChildPtr getSelectedChild(const QvSamplerModel& samplerModel);
/// Returns the first active articulation, or the first active preset if no articulation is active. Returns null if
/// there is neither.
ChildPtr findActiveChild(const QvInstrumentModel& instrument);

/// Returns true if several articulations of the instrument can be active at the same time.
bool isPoly(const QvInstrumentModel& instrument);

/// Selects the child, and makes it the only active one of its instrument. Works even if the child is already selected.
void selectChild(QvSharedSort& child);
/// Selects the child without activating it. So the sound doesn't change.
void selectWithoutActivating(QvSamplerModel& samplerModel, const InstrumentPtr& instrument, QvSharedSort& child);
/// Call this after the selected child has been replaced or removed. Selects `child` in its place. If several
/// articulations can be active, doesn't change which of them are active.
void selectSuccessor(QvSamplerModel& samplerModel, const InstrumentPtr& instrument, QvSharedSort& child);
/// Removes a child and returns the neighbour that takes its place, or null if the instrument is empty now. The
/// neighbour isn't selected. If the removed child was the only active one, the neighbour becomes active.
ChildPtr removeChild(QvSamplerModel& samplerModel, InstrumentPtr instrument, ChildPtr child);
/// Moves the children into this order, which must contain all of them. The sequence of switch values stays the same. So
/// each child gets the switch value that belongs to its new place.
void reorderChildren(QvInstrumentModel& instrument, const std::vector<ChildPtr>& order);

void stepValue(Property<int>& value, int delta, int lowest = std::numeric_limits<int>::min(),
               int highest = std::numeric_limits<int>::max());

} // namespace Sampler
