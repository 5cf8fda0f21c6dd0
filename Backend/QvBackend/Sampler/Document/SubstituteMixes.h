// Plays a project on computers that have different microphone positions installed.
//
// The enabled positions of an instrument and their settings are a mix. If a computer has none of the enabled positions,
// it plays other positions, with their own settings. This is a second mix. A third computer may need a third mix, and
// so on.
//
// The project contains all mixes, and each computer plays the first one with an installed position. In the project
// document, a position has its settings for the first mix. Its settings for the other mixes are in its list "inPlace".

#pragma once

namespace Sampler
{

class JSONNode;
class QvInstrumentModel;
struct MissingContent;

/// Applies the settings of the mix that this computer plays. If all saved mixes are unavailable, enables only one
/// position, preferably one with "tree" in its id. A tree is a common setup of the main microphones.
void restoreMix(const JSONNode& element, const QvInstrumentModel& instrument);

/// Call this after the positions have been written to `element` with their current settings. Saves these settings as
/// the mix that this computer plays, and leaves the other mixes unchanged.
void writeMix(const MissingContent& missing, const QvInstrumentModel& instrument, JSONNode& element);

} // namespace Sampler
