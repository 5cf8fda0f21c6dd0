// "testpages", an instrument with which all option pages and the built-in performance page can be tested.
//
// The instrument plays on the keys 48 to 72. The microphone position CLOSE is only heard on the left, and ROOM only on
// the right. All samples are sines. Each of the tones below has its own frequency, so a test can hear what is playing:
//
//     key switch   articulation or preset         tones
//     24           "rr"                           the round robins "rr1" to "rr3", and "release"
//     25           "dyn"                          the dynamic layers "dyn1" to "dyn4"
//     26           "leg" with transitions         "leg", and the transitions "slurred" and "portamento"
//     27           "leg" without transitions      "leg"
//     28           "var"                          the variations "var1" to "var3"
//     29           the preset "pm", by velocity   "pmsoft" and "pmloud"
//
// The velocity selects the dynamic layer: "dyn2" begins at velocity 32, "dyn3" at 64, and "dyn4" at 96. Controller 4
// selects the variation: "var2" begins at the value 43, and "var3" at 86.
//
// If the previous note began at least 400 ms earlier, the transition is "portamento", otherwise "slurred". Tests can
// change this: they can choose a transition for each combination of a time (less than 150 ms, 150 to 400 ms, or more)
// and a velocity (less than 64, or more).

#pragma once

#include "PositionWriter.h"

namespace content
{

/// The peak level of all samples.
inline constexpr double testPagesAmplitude = 0.25;

/// Returns the frequency of each tone at key 60, in hertz. The table above contains the names of the tones.
const std::map<std::string, double>& getTestPagesFrequencies();

/// Returns the description of the instrument, which a test can change before it writes the files. Articulations that
/// the test adds play the tone "leg" (see the table above).
Instrument describeTestPages(const std::string& id = "testpages");

/// Writes the files to a new subfolder of `root`, which is named after the id of the instrument. Returns the path of
/// the ".qvmf" file of each microphone position.
std::vector<std::string> writeTestPages(const std::filesystem::path& root, Packaging packaging = Packaging::plain,
                                        const Instrument& instrument = describeTestPages());

} // namespace content
