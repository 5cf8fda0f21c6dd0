// "testpages", an instrument that has something for every option page and for the built-in performance page.
//
// It plays on the keys 48 to 72. The position CLOSE sounds on the left only, ROOM on the right only. Its samples are
// sines, looped but for the release, and each of the tones below has a frequency of its own.
//
//     key switch   child                          tones
//     24           "rr"                           the round robins "rr1" to "rr3", and "release"
//     25           "dyn"                          the layers "dyn1" to "dyn4", from velocity 1, 32, 64 and 96
//     26           the legato variant of "leg"    "leg"; "portamento" from 400 ms after a note on, else "slurred"
//     27           "leg"                          "leg"
//     28           "var"                          the variations "var1" to "var3", from controller 4 at 0, 43 and 86
//     29           the preset "pm", by velocity   "pmsoft" and "pmloud"
//
// The legato zones begin at velocity 0 and 64, and at 400, 150 and 0 ms.

#pragma once

#include "PositionWriter.h"

namespace content
{

/// The peak of every sample.
inline constexpr double testPagesAmplitude = 0.25;

/// Hz at key 60, by the names above.
const std::map<std::string, double>& getTestPagesFrequencies();

/// For a test to change before it is written. An articulation that it adds sounds like "leg".
Instrument describeTestPages(const std::string& id = "testpages");

/// Writes below `root`/instrument id, and answers with the path of each position's ".qvmf".
std::vector<std::string> writeTestPages(const std::filesystem::path& root, Packaging packaging = Packaging::plain,
                                        const Instrument& instrument = describeTestPages());

} // namespace content
