// Gives a new instrument the articulations and poly-map presets of its element in the instance document.

#pragma once

namespace Sampler
{

class JSONNode;
class QvInstrumentModel;

/// Without content they are disabled, and no preset is active. Faults throw as in ApplyValue.h.
void restoreChildren(const JSONNode& element, bool hasContent, QvInstrumentModel& instrument);

} // namespace Sampler
