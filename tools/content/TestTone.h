// "testtone", an instrument of sines whose sound tells which patch has played.
//
// It plays on the keys 48 to 72. The position CLOSE sounds on the left only, ROOM on the right only.
//
//     key switch   child                          key 60 sounds as key
//     24           "sus"                          60
//     25           "stac"                         72
//     26           the preset "pm", by velocity   64 ("pmsoft") and 76 ("pmloud")
//     27           the legato variant of "leg"    67, and 83 in a transition of up to an octave
//     28           "leg"                          67

#pragma once

#include "PositionWriter.h"

namespace content
{

/// The peak of every sample.
inline constexpr double testToneAmplitude = 0.5;
/// The global variable in which the instrument's script leaves the number of the last note.
inline constexpr auto testToneLastNoteVariable = "testtoneLastNote";

/// Hz at key 60. An articulation that a test has added sounds like "sus".
double getTestToneFrequency(const std::string& articulationId);
double getTestToneTransitionFrequency();

/// For a test to change before it is written. Further positions take turns between left and right.
Instrument describeTestTone(const std::string& id = "testtone");

/// Writes below `root`/instrument id, and answers with the path of each position's ".qvmf".
std::vector<std::string> writeTestTone(const std::filesystem::path& root, Packaging packaging = Packaging::plain,
                                       const Instrument& instrument = describeTestTone());

} // namespace content
