#include "QvBackend/Processing/Midi/MIDIUtils.h"

#include <array>
#include <cctype>
#include <stdexcept>
#include <utility>

namespace Sampler::MIDIUtils
{
namespace
{

constexpr std::array sharpNames{"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
constexpr std::array flatNames{"C", "Db", "D", "Eb", "E", "F", "Gb", "G", "Ab", "A", "Bb", "B"};
constexpr int lowestOctave = -2;

int pitchClassOfLetter(char letter)
{
    const int upper = std::toupper(static_cast<unsigned char>(letter));
    for (int pitchClass = 0; pitchClass < 12; ++pitchClass)
        if (sharpNames[pitchClass][0] == upper)
            return pitchClass;
    return 0;
}

std::string numberedName(const std::string& prefix, int number)
{
    return prefix + (number < 10 ? "00" : number < 100 ? "0" : "") + std::to_string(number);
}

int numberAfter(const std::string& name, const char* upperPrefix, const char* lowerPrefix)
{
    return name.starts_with(upperPrefix) || name.starts_with(lowerPrefix) ? std::stoi(name.substr(2)) : 0;
}

} // namespace

void convert14BitDataToBytes(std::uint16_t value, std::uint8_t& low, std::uint8_t& high)
{
    low = value & 0x7f;
    high = (value >> 7) & 0x7f;
}

std::uint16_t convertBytesTo14BitData(std::uint8_t low, std::uint8_t high)
{
    return static_cast<std::uint16_t>(low + 128 * high);
}

std::string getPitchClassName(int note, PitchAccendentalType accidental)
{
    return (accidental == FLAT ? flatNames : sharpNames).at(note % 12);
}

std::string getNoteName(int note, PitchAccendentalType accidental)
{
    if (note < 0 || note >= getNoteNameCount())
        return {};
    return getPitchClassName(note, accidental) + std::to_string(note / 12 + lowestOctave);
}

int getNoteNumber(const std::string& name)
{
    const char second = name.size() > 1 ? name[1] : '\0';
    const int accidental = second == '#' ? 1 : second == 'b' ? -1 : 0;
    const std::size_t octaveStart = accidental != 0 ? 2 : 1;
    const std::int64_t octave = name.size() > octaveStart ? std::stoi(name.substr(octaveStart)) : 0;

    const std::int64_t note = pitchClassOfLetter(name[0]) + accidental + 12 * (octave - lowestOctave);
    if (!std::in_range<int>(note))
        throw std::out_of_range("The octave of \"" + name + "\" is out of range.");
    return static_cast<int>(note);
}

std::string getCCName(int number)
{
    return numberedName("CC", number);
}

std::string getPCName(int number)
{
    return numberedName("PC", number);
}

int getCCNumber(const std::string& name)
{
    return numberAfter(name, "CC", "cc");
}

int getPCNumber(const std::string& name)
{
    return numberAfter(name, "PC", "pc");
}

} // namespace Sampler::MIDIUtils
