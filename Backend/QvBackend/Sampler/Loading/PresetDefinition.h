// The library's values for a poly-map preset, from its node in a mic-position file, in the order of their use. Faults
// throw as in ApplyValue.h.

#pragma once

namespace Sampler
{

class JSONNode;
class QvInstrumentModel;
class QvPolyMapPresetModel;

/// The preset's own values. Those that change reach the members that it has already.
void applyPresetSettings(const JSONNode& node, const QvInstrumentModel& instrument, int variationController,
                         QvPolyMapPresetModel& preset);

/// One member for each zone, with the values of that zone's node.
void addPresetMembers(const JSONNode& node, const QvInstrumentModel& instrument, QvPolyMapPresetModel& preset);

/// Gives every member an equal share of the axis, whatever its zone's node says, and then the node's "active". For a
/// preset that has no patches yet.
void spreadAndActivateMembers(const JSONNode& node, QvPolyMapPresetModel& preset);

} // namespace Sampler
