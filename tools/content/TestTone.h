// "testtone", a simple test instrument. Its samples are sines, and their pitch shows which articulation is playing.
//
// The instrument plays on the keys 48 to 72. The microphone position CLOSE is only heard on the left, and ROOM only on
// the right.
//
//     key switch   articulation or preset         key 60 sounds like key
//     24           "sus"                          60
//     25           "stac"                         72
//     26           the preset "pm", by velocity   64 ("pmsoft") and 76 ("pmloud")
//     27           the legato variant of "leg"    67, and 83 in a transition of up to an octave
//     28           "leg"                          67

#pragma once

#include "PositionWriter.h"

namespace content
{

/// The peak level of all samples.
inline constexpr double testToneAmplitude = 0.5;
/// The script of the instrument stores the number of the last note in this global variable.
inline constexpr auto testToneLastNoteVariable = "testtoneLastNote";

/// Returns the frequency at key 60, in hertz. Articulations that a test has added sound like "sus".
double getTestToneFrequency(const std::string& articulationId);
double getTestToneTransitionFrequency();

/// Returns the description of the instrument, which a test can change before it writes the files. If the test adds
/// microphone positions, they are heard alternately on the left and on the right.
Instrument describeTestTone(const std::string& id = "testtone");

/// Writes the files to the folder `root`/instrument id. Returns the path of the ".qvmf" file of each microphone
/// position.
std::vector<std::string> writeTestTone(const std::filesystem::path& root, Packaging packaging = Packaging::plain,
                                       const Instrument& instrument = describeTestTone());

} // namespace content
