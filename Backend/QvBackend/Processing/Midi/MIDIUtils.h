// Converts notes, controllers and program changes to names and back. Note 60 is "C3".

#pragma once

#include <cstdint>
#include <string>

namespace Sampler::MIDIUtils
{

/// Whether a black key is called "C#" or "Db".
enum PitchAccendentalType
{
    SHARP = 0,
    FLAT = 1
};

void convert14BitDataToBytes(std::uint16_t value, std::uint8_t& low, std::uint8_t& high);
std::uint16_t convertBytesTo14BitData(std::uint8_t low, std::uint8_t high);

/// Returns a name from "C" to "B", without an octave. The note must not be negative.
std::string getPitchClassName(int note, PitchAccendentalType accidental = SHARP);

/// Returns a name from "C-2" to "G9", or an empty string if the note isn't between 0 and 139.
std::string getNoteName(int note, PitchAccendentalType accidental = SHARP);
constexpr int getNoteNameCount()
{
    return 140;
}

/// Returns a name with three digits, such as "CC007" or "PC064".
std::string getCCName(int number);
std::string getPCName(int number);

// If the number in the name can't be read, the following functions throw std::invalid_argument or std::out_of_range.

/// Returns the note number for a name such as "C#3". The result may be outside MIDI's range of 0 to 127. An unknown
/// letter counts as C, and a missing octave as 0.
int getNoteNumber(const std::string& name);
/// getCCNumber() returns 0 if the name doesn't begin with "CC" or "cc". getPCNumber() returns 0 if it doesn't begin
/// with "PC" or "pc".
int getCCNumber(const std::string& name);
int getPCNumber(const std::string& name);

} // namespace Sampler::MIDIUtils
