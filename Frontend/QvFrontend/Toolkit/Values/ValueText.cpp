#include "QvFrontend/Toolkit/Values/ValueText.h"

#include "QvBackend/Processing/Midi/MIDIUtils.h"

#include <juce_core/juce_core.h>

#include <cmath>
#include <limits>
#include <stdexcept>

namespace Sampler
{
namespace
{

std::optional<int> parseNote(const std::string& text)
{
    try
    {
        return MIDIUtils::getNoteNumber(text);
    }
    catch (const std::logic_error&)
    {
        return std::nullopt;
    }
}

bool isInSeconds(const juce::String& text)
{
    return text.trimStart().trimCharactersAtStart("+-.,0123456789 ").startsWithIgnoreCase("s");
}

std::optional<int> toInt(double number)
{
    if (std::abs(number) <= std::numeric_limits<int>::max())
        return static_cast<int>(number);
    return std::nullopt;
}

} // namespace

std::string formatValue(ValueType type, int value)
{
    switch (type)
    {
    case ValueType::NOTE_NAME: return MIDIUtils::getNoteName(value);
    case ValueType::MILLISECONDS:
        return value <= 1000 ? std::to_string(value) + " ms"
                             : std::to_string(value / 1000) + "." + std::to_string(value % 1000 / 100) + " s";
    case ValueType::CC_NAME: return MIDIUtils::getCCName(value);
    case ValueType::NUMBER_PLUS_ONE: return std::to_string(value + 1LL);
    case ValueType::NUMBER: break;
    }
    return std::to_string(value);
}

std::optional<double> parseNumber(const std::string& text)
{
    const juce::String typed(text);
    if (!typed.containsAnyOf("0123456789"))
        return std::nullopt;
    return typed.removeCharacters("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz")
        .replaceCharacter(',', '.')
        .getDoubleValue();
}

std::optional<int> parseValue(ValueType type, const std::string& text)
{
    if (type == ValueType::NOTE_NAME)
        return parseNote(text);

    const auto number = parseNumber(text);
    if (!number)
        return std::nullopt;
    if (type == ValueType::MILLISECONDS && isInSeconds(text))
        return toInt(std::round(*number * 1000.0));
    return toInt(std::trunc(*number) - (type == ValueType::NUMBER_PLUS_ONE ? 1.0 : 0.0));
}

} // namespace Sampler
