#include "testing/LetteredPlayer.h"

#include "testing/TestMixer.h"

#include <cmath>

namespace test
{
namespace
{

constexpr std::string_view sampleNames = "abcd";

std::string expand(std::string_view text)
{
    std::string expanded = "<group> amp_veltrack=0 pitch_keytrack=0 ";
    for (size_t at = 0; at < text.size(); ++at)
    {
        if (text[at] == '[')
            expanded += std::string("\n<region> sample=") + text[++at] + ".wav\n";
        else if (text[at] == '!')
            expanded += " end=1500 ";
        else
            expanded += text[at];
    }
    return expanded;
}

} // namespace

LetteredPlayer::LetteredPlayer()
{
    for (size_t index = 0; index < sampleNames.size(); ++index)
        addConstant(std::string(1, sampleNames[index]) + ".wav", std::ldexp(1.0f, 2 * static_cast<int>(index) - 8));
}

uint32_t LetteredPlayer::loadRegions(std::string_view text, uint8_t channel)
{
    return load(expand(text), channel);
}

std::string LetteredPlayer::sounding()
{
    const float level = settle() * 256;
    if (std::abs(level - std::round(level)) > 0.01f)
        return "a level of " + std::to_string(level);
    std::string letters;
    for (size_t index = 0; index < sampleNames.size(); ++index)
        letters.append((std::lround(level) >> 2 * index) & 3, sampleNames[index]);
    return letters;
}

std::string LetteredPlayer::play(const std::vector<Midi>& events)
{
    for (const Midi& event : events)
        send(event);
    return sounding();
}

std::string LetteredPlayer::playAndWait(const std::vector<Midi>& events)
{
    play(events);
    render(0.03);
    return sounding();
}

std::string LetteredPlayer::tap(uint8_t key)
{
    const std::string letters = play({noteOn(key)});
    play({noteOff(key)});
    return letters;
}

velmo_result LetteredPlayer::prepareLegato(std::vector<uint32_t> from, std::vector<uint32_t> to, int8_t controller,
                                           int8_t value)
{
    return velmo_mixer_sfz_player_generator_prepare_legato_transition_between_patches(
        *this, generator, from.data(), static_cast<uint32_t>(from.size()), to.data(), static_cast<uint32_t>(to.size()),
        controller, value);
}

void LetteredPlayer::switchOver(const std::vector<uint32_t>& from, const std::vector<uint32_t>& to)
{
    require(prepareLegato(from, to));
    for (const uint32_t patch : from)
        setState(patch, velmo_sfz_patch_inactive);
    for (const uint32_t patch : to)
        setState(patch, 0);
}

std::string withTransitions(const std::string& regions)
{
    std::string text = "group=1 off_by=1 " + regions;
    for (const int interval : {-4, -2, 2, 4})
        text += " [a end=-9 last_note_interval=" + std::to_string(interval);
    return text;
}

std::string withCuttingTransitions(const std::string& regions)
{
    std::string text = "off_by=1 " + regions;
    for (int interval = -5; interval <= 5; ++interval)
        if (interval != 0)
            text += " [a end=-9 group=1 last_note_interval=" + std::to_string(interval);
    return text;
}

} // namespace test
