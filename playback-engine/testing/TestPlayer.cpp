#include "testing/TestPlayer.h"

#include "streaming/velmo_cache_configuration.h"
#include "testing/TestMixer.h"

#include <cmath>

namespace test
{

Signal Recording::between(double from, double to) const
{
    const auto first = static_cast<size_t>(std::llround(from * sampleRate));
    return Signal(left).subspan(first, std::min<size_t>(std::llround(to * sampleRate), left.size()) - first);
}

float Recording::at(double seconds) const
{
    return left.at(std::llround(seconds * sampleRate));
}

TestPlayer::TestPlayer(const Settings& wanted) : settings(wanted)
{
    constexpr uint16_t longestBlock = 4096;
    velmo_result result = velmo_success;
    mixer = velmo_initialize(&result, 1, settings.reader, nullptr, settings.sampleRate, settings.channels, longestBlock,
                             settings.memory);
    require(result);
    velmo_lock_mixer(mixer);
    const auto keep = [](velmo_mixer*, uint32_t, const char* message, void* self)
    { static_cast<TestPlayer*>(self)->diagnostics.push_back(message); };
    require(velmo_register_diagnostics_callback(mixer, keep, this));
    require(velmo_add_theme(mixer, "t", 4, 4, 32, 120));
    require(velmo_add_sfz_player_generator(mixer, generator));
    if (settings.cachePages > 0)
        require(velmo_mixer_configure_sample_cache(mixer, settings.cachePages, 1024));
    require(velmo_set_current_frames_per_buffer(mixer, settings.blockFrames));
    start();
}

TestPlayer::~TestPlayer()
{
    velmo_unlock_mixer(mixer);
    velmo_free(mixer);
}

void TestPlayer::addSample(const std::string& name, const Audio& audio)
{
    if (name.ends_with(".ogg"))
        writeVorbis(folder / name, audio);
    else
        writeWave(folder / name, audio);
}

void TestPlayer::addConstant(const std::string& name, float value, double seconds)
{
    const auto rate = static_cast<int>(velmo_get_sample_rate(mixer));
    addSample(name, {std::vector<float>(std::llround(seconds * rate), value), 1, rate});
}

std::string TestPlayer::writePatch(const std::string& text)
{
    const std::string path = folder / (std::to_string(++patchFiles) + ".sfz");
    writeFile(path, text);
    return path;
}

uint32_t TestPlayer::load(const std::string& text, uint8_t channel, std::source_location caller)
{
    require(velmo_sfz_player_generator_set_patch(mixer, generator, writePatch(text).c_str(),
                                                 velmo_sfz_load_flag_amplitude_envelope, nullptr, nullptr, nullptr, 0,
                                                 channel),
            caller);
    return velmo_sfz_player_generator_get_patch_count(mixer, generator) - 1;
}

void TestPlayer::overridePatch(uint32_t patch, const std::string& text)
{
    require(velmo_mixer_sfz_player_generator_override_patch(mixer, generator, patch, writePatch(text).c_str(),
                                                            velmo_sfz_load_flag_amplitude_envelope, nullptr, nullptr,
                                                            nullptr, 0, 0));
}

void TestPlayer::setState(uint32_t patch, uint32_t state)
{
    require(velmo_sfz_player_generator_set_patch_state(mixer, generator, patch, state));
}

void TestPlayer::start()
{
    const velmo_event event;
    require(velmo_start(mixer, &event));
}

void TestPlayer::stop()
{
    require(velmo_stop(mixer));
}

void TestPlayer::send(Midi event, uint16_t frame)
{
    require(velmo_mixer_sfz_player_generator_send_midi_channel_event(mixer, generator, frame, event.port, event.channel,
                                                                     event.type, event.data1, event.data2));
}

void TestPlayer::sendTo(uint32_t patch, Midi event, uint16_t frame)
{
    require(velmo_mixer_sfz_player_generator_send_midi_channel_event_to_single_patch(
        mixer, generator, patch, frame, event.port, event.channel, event.type, event.data1, event.data2));
}

void TestPlayer::sendAfter(double seconds, Midi event)
{
    planned.emplace(time + std::llround(seconds * velmo_get_sample_rate(mixer)), event);
}

void TestPlayer::appendBlock(Recording& recording, const std::string& bus)
{
    if (nextBlockFrames)
        require(velmo_set_current_frames_per_buffer(mixer, nextBlockFrames()));
    const uint16_t frames = velmo_get_current_frames_per_buffer(mixer);
    for (; !planned.empty() && planned.begin()->first < time + frames; planned.erase(planned.begin()))
        send(planned.begin()->second, static_cast<uint16_t>(planned.begin()->first - time));

    const size_t first = recording.left.size();
    recording.left.resize(first + frames);
    recording.right.resize(first + frames);
    auto keep = [&](const velmo_audio_buffer& audio, const char* name)
    {
        for (size_t frame = 0; name == bus && frame < audio.frames; ++frame)
        {
            recording.left[first + frame] = audio.samples[frame * audio.channels];
            recording.right[first + frame] = audio.samples[frame * audio.channels + (audio.channels > 1)];
        }
    };
    const auto callback = [](velmo_mixer*, const velmo_audio_buffer* audio, const char* name, void* user)
    { (*static_cast<decltype(keep)*>(user))(*audio, name); };
    require(velmo_render_buffer(mixer, callback, &keep));
    time += frames;
}

Recording TestPlayer::render(double seconds, const std::string& bus)
{
    Recording recording{.sampleRate = static_cast<double>(velmo_get_sample_rate(mixer))};
    const auto frames = static_cast<size_t>(std::llround(seconds * recording.sampleRate));
    while (recording.left.size() < frames)
        appendBlock(recording, bus);
    recording.left.resize(frames);
    recording.right.resize(frames);
    return recording;
}

Recording TestPlayer::renderBlock(const std::string& bus)
{
    Recording recording{.sampleRate = static_cast<double>(velmo_get_sample_rate(mixer))};
    appendBlock(recording, bus);
    return recording;
}

float TestPlayer::settle()
{
    return render(0.02).left.back();
}

uint32_t TestPlayer::voices() const
{
    return velmo_sfz_player_generator_get_active_voice_count(mixer, generator);
}

} // namespace test
