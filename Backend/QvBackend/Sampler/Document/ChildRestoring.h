// Gives a new instrument the articulations and poly-map presets of its element in the instance document.

#pragma once

namespace Sampler
{

class JSONNode;
class QvInstrumentModel;
struct MissingContent;

/// Without content they are disabled, and no preset is active. Faults throw as in ApplyValue.h.
void restoreChildren(const JSONNode& element, bool hasContent, QvInstrumentModel& instrument);

/// Switches on again what was restored without content. The record has an element.
void restoreChildFlags(const MissingContent& missing, QvInstrumentModel& instrument);

} // namespace Sampler
