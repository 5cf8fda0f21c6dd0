// The microphone positions that are on make up an instrument's mix. While all of them are missing, others play in their
// place, and that is a mix of its own. A computer that lacks those too has a third one, and so on.
//
// What plays is the first of them that isn't missing. A position's element holds its settings in the first mix, and in
// a list "inPlace" those in the others.

#pragma once

namespace Sampler
{

class JSONNode;
class QvInstrumentModel;
struct MissingContent;

/// Sets the positions as they are in the mix that plays. In a new one a single position is on, by preference a "tree".
void restoreMix(const JSONNode& element, const QvInstrumentModel& instrument);

/// For an element into which the positions have been written as they are. That goes into the mix that plays, and the
/// other mixes come back as they were read.
void writeMix(const MissingContent& missing, const QvInstrumentModel& instrument, JSONNode& element);

} // namespace Sampler
