// "testtone", a simple test instrument. Its samples are sines, and their pitch shows which articulation is playing.
//
// The instrument plays on the keys 48 to 72. The microphone position CLOSE is only heard on the left, and ROOM only on
// the right.
//
//     key switch   articulation or preset         key 60 sounds like key
//     24           "sus"                          60
//     25           "stac"                         72
//     26           the preset "pm", by velocity   64 ("pmsoft") and 76 ("pmloud")
//     27           "leg" with transitions         67
//     28           "leg" without transitions      67
//
// The transitions of "leg" sound like key 83 when they lead to key 60. They exist for intervals of up to an octave.

#pragma once

#include "PositionWriter.h"

namespace content
{

/// The peak level of all samples.
inline constexpr double testToneAmplitude = 0.5;
/// The script of the instrument stores the number of the last note in this global variable.
inline constexpr auto testToneLastNoteVariable = "testtoneLastNote";

/// Returns the frequency of the articulation at key 60, in hertz. Articulations that a test has added have the same
/// frequency as the articulation "sus".
double getTestToneFrequency(const std::string& articulationId);
double getTestToneTransitionFrequency();

/// Returns the description of the instrument, which a test can change before it writes the files. If the test adds
/// microphone positions, the first new one is only heard on the left, the second new one only on the right, and so on.
Instrument describeTestTone(const std::string& id = "testtone");

/// Writes the files to a new subfolder of `root`, which is named after the id of the instrument. Returns the path of
/// the ".qvmf" file of each microphone position.
std::vector<std::string> writeTestTone(const std::filesystem::path& root, Packaging packaging = Packaging::plain,
                                       const Instrument& instrument = describeTestTone());

} // namespace content
