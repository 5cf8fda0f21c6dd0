// Names of notes, controllers and program changes. Note 60 is "C3".

#pragma once

#include <cstdint>
#include <string>

namespace Sampler::MIDIUtils
{

/// Which name a black key gets.
enum PitchAccendentalType
{
    SHARP = 0,
    FLAT = 1
};

void convert14BitDataToBytes(std::uint16_t value, std::uint8_t& low, std::uint8_t& high);
std::uint16_t convertBytesTo14BitData(std::uint8_t low, std::uint8_t high);

/// "C" to "B", without an octave, for a note of 0 or more.
std::string getPitchClassName(int note, PitchAccendentalType accidental = SHARP);

/// "C-2" to "G9"; empty outside 0 to 139.
std::string getNoteName(int note, PitchAccendentalType accidental = SHARP);
constexpr int getNoteNameCount()
{
    return 140;
}

/// "CC007", "PC064".
std::string getCCName(int number);
std::string getPCName(int number);

// These three throw std::invalid_argument or std::out_of_range for a number that can't be read.

/// Not limited to MIDI's range. An unknown letter counts as C, a missing octave as 0.
int getNoteNumber(const std::string& name);
/// 0 unless the name begins with its two letters, both upper or both lower case.
int getCCNumber(const std::string& name);
int getPCNumber(const std::string& name);

} // namespace Sampler::MIDIUtils
