// Writes one instrument into the instance document. Any thread.

#pragma once

namespace Sampler
{

class JSONNode;
class QvInstrumentModel;
struct MissingContent;

/// `missing` is null for an instrument that has all its content. What it lacks is written as it was read.
void writeInstrument(const QvInstrumentModel& instrument, const MissingContent* missing, JSONNode& node);

} // namespace Sampler
