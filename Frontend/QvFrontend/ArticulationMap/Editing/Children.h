// Articulations and poly-map presets alike, as the children of an instrument.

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

/// What both kinds have, under one name.
struct ChildProperties
{
    Property<std::string>&libraryId, &title;
    Property<int>& switchValue;
    Property<bool>&active, &selected, &preloadInitiated;
};

ChildProperties getProperties(QvSharedSort& child);

/// Null when there is none.
ChildPtr getSelectedChild(const QvSamplerModel& samplerModel);
/// Articulations come before presets. Null when there is none.
ChildPtr findActiveChild(const QvInstrumentModel& instrument);

/// Whether several articulations can play, each in its zone.
bool isPoly(const QvInstrumentModel& instrument);

/// It becomes the only active one, also when it is selected already.
void selectChild(QvSharedSort& child);
/// Selects it, and leaves what plays as it is.
void showChild(QvSamplerModel& samplerModel, const InstrumentPtr& instrument, QvSharedSort& child);
/// For what has taken the place of a selected child. It ends no zone of a poly map.
void selectSuccessor(QvSamplerModel& samplerModel, const InstrumentPtr& instrument, QvSharedSort& child);
/// Answers with the neighbour that has taken its place, which isn't selected, and plays if nothing else does. Null when
/// none is left.
ChildPtr removeChild(QvSamplerModel& samplerModel, InstrumentPtr instrument, ChildPtr child);
/// Hands the switch values out again, so that the children stand in this order. It holds all of them.
void reorderChildren(QvInstrumentModel& instrument, const std::vector<ChildPtr>& order);

/// Adds to the value, as far as the limits allow.
void stepValue(Property<int>& value, int delta, int lowest = std::numeric_limits<int>::min(),
               int highest = std::numeric_limits<int>::max());

} // namespace Sampler
