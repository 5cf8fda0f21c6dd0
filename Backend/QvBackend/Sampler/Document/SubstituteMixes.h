// Plays a project on computers that have different microphone positions installed.
//
// The enabled positions of an instrument and their settings are a mix. If a computer has none of the enabled positions,
// it plays other positions, with their own settings. This is a second mix. A third computer may need a third mix, and
// so on.
//
// The project contains all mixes, and each computer plays the first one with an installed position. In the project
// document, each position contains its settings for the first mix of the project. Its list "inPlace" contains its
// settings for the other mixes. If a mix doesn't use a position, the position is disabled in the settings for this mix.

#pragma once

namespace Sampler
{

class JSONNode;
class QvInstrumentModel;
struct MissingContent;

/// Applies the settings of the first saved mix that has an installed position. If there is no such mix, enables only
/// one position, preferably one with "tree" in its id. A tree is a common setup of the main microphones.
void restoreMix(const JSONNode& element, const QvInstrumentModel& instrument);

/// Call this after the positions have been written to `element` with their current settings. Saves these settings as
/// the mix for this computer, and leaves the mixes for other computers unchanged.
void writeMix(const MissingContent& missing, const QvInstrumentModel& instrument, JSONNode& element);

} // namespace Sampler
