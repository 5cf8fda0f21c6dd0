#include "testing/MusicRig.h"

#include "mixer/velmo_mixer.h"
#include "velmo_sfz_player.h"

#include <algorithm>
#include <cmath>

namespace test
{
namespace
{

const std::filesystem::path midiFolder = "/usr/share/games/openttd/baseset/openmsx";

void appendBigEndian(std::string& bytes, size_t value, int size)
{
    while (size-- > 0)
        bytes += static_cast<char>(value >> 8 * size);
}

} // namespace

std::vector<std::filesystem::path> installedMidiFiles()
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(midiFolder))
        if (entry.path().extension() == ".mid")
            files.push_back(entry.path());
    std::ranges::sort(files);
    return files;
}

std::string installedMidiFile(const std::string& name)
{
    return midiFolder / name;
}

std::string midiFileOf(const std::vector<std::vector<uint8_t>>& tracks, uint16_t division)
{
    std::string bytes = "MThd";
    appendBigEndian(bytes, 6, 4);
    for (const size_t field : {size_t{1}, tracks.size(), size_t{division}})
        appendBigEndian(bytes, field, 2);
    for (const std::vector<uint8_t>& track : tracks)
    {
        bytes += "MTrk";
        appendBigEndian(bytes, track.size() + 4, 4);
        bytes.append(track.begin(), track.end());
        appendBigEndian(bytes, 0x00FF2F00, 4);
    }
    return bytes;
}

MusicRig::MusicRig(const Settings& settings)
    : mixer({.maxFrames = 4096,
             .memory = settings.memory,
             .reader = reader.table(),
             .basePath = settings.basePath ? settings.basePath : folder.path().c_str()})
{
    const auto note = [](velmo_mixer*, uint32_t code, const char* message, void* user)
    {
        auto* rig = static_cast<MusicRig*>(user);
        const std::lock_guard lock(rig->mutex);
        rig->received.push_back(std::to_string(code) + " " + message);
    };
    velmo_register_diagnostics_callback(mixer, note, this);
    require(velmo_set_theme_basic_info(mixer, "t", 4, 4, settings.bars, settings.bpm));
    require(velmo_set_current_frames_per_buffer(mixer, settings.blockFrames));
}

MusicRig::~MusicRig()
{
    reader.openGate();
}

std::string MusicRig::write(const Audio& audio)
{
    const std::string name = std::to_string(++fileCount) + ".wav";
    writeWave(folder / name, audio);
    return name;
}

std::string MusicRig::writeConstant(float value, uint32_t frames)
{
    return write({std::vector(frames * 2, value), 2, 48000});
}

void MusicRig::addTrackFor(const velmo_source_filter& source, const std::string& file, bool isLoop)
{
    if (velmo_get_track_type(mixer, source.theme, source.track, nullptr) == velmo_success)
        return;
    if (file.ends_with(".mid"))
        require((isLoop ? velmo_add_midi_loop_track : velmo_add_midi_stinger_track)(mixer, source.theme, source.track));
    else
        require(
            (isLoop ? velmo_add_audio_loop_track : velmo_add_audio_stinger_track)(mixer, source.theme, source.track));
}

void MusicRig::addSegment(const velmo_source_filter& source, const std::string& file, uint16_t bar, uint16_t bars)
{
    addTrackFor(source, file, true);
    require(velmo_add_loop_source_segment(mixer, &source, file.c_str(), bar, bars));
}

void MusicRig::addStinger(const velmo_source_filter& source, const std::string& file)
{
    addTrackFor(source, file, false);
    require(velmo_add_stinger_source(mixer, &source, file.c_str()));
}

void MusicRig::addConstantLoop(const velmo_source_filter& source, float value)
{
    double seconds = 0;
    uint16_t bars = 0;
    require(velmo_get_theme_length_in_seconds(mixer, source.theme, &seconds));
    require(velmo_get_theme_basic_info(mixer, source.theme, nullptr, nullptr, nullptr, &bars));
    addSegment(source, writeConstant(value, static_cast<uint32_t>(std::lround(seconds * 48000))), 1, bars);
}

void MusicRig::setOption(const velmo_source_filter& scope, int32_t option, double value)
{
    require(velmo_set_transition_option_double(mixer, &scope, option, value, nullptr, false));
}

void MusicRig::setOption(const velmo_source_filter& scope, int32_t option, int32_t value)
{
    require(velmo_set_transition_option_int32(mixer, &scope, option, value, nullptr, false));
}

void MusicRig::setOption(const velmo_source_filter& scope, int32_t option, bool value)
{
    require(velmo_set_transition_option_bool(mixer, &scope, option, value, nullptr, false));
}

void MusicRig::addPlayer()
{
    const std::string tone = write(sine({.frequency = 480, .seconds = 0.1, .amplitude = 0.01, .sampleRate = 48000}));
    writeFile(folder / "player.sfz", "<region> loop_mode=loop_continuous pitch_keytrack=0 sample=" + tone);
    require(velmo_add_sfz_player_generator(mixer, "x"));
    require(velmo_sfz_player_generator_set_patch(mixer, "x", "player.sfz", 0, nullptr, nullptr, nullptr, 0, 0));

    char track[velmo_name_capacity];
    for (uint32_t index = 0; velmo_get_track_name(mixer, "t", index, track) == velmo_success; ++index)
        static_cast<void>(velmo_set_midi_track_output_generator(mixer, "t", track, "x"));
}

void MusicRig::addPool()
{
    require(velmo_configure_sample_cache(mixer, 4096, 1024));
    require(velmo_create_preloader_threadpool(mixer, 4, 4));
}

void MusicRig::start(const velmo_event& event)
{
    heard.clear();
    require(velmo_start(mixer, &event));
}

void MusicRig::queue(const velmo_event& event)
{
    require(velmo_queue_event(mixer, &event));
}

void MusicRig::renderUntil(size_t frames)
{
    while (heard.size() < frames)
        require(renderBlock());
}

velmo_result MusicRig::renderBlock()
{
    const auto keep = [](velmo_mixer*, const velmo_audio_buffer* audio, const char* bus, void* left)
    {
        if (std::string_view(bus) == "main")
            for (int frame = 0; frame < audio->frames; ++frame)
                static_cast<float*>(left)[frame] = audio->samples[frame * audio->channels];
    };
    const size_t start = heard.size();
    heard.resize(start + velmo_get_current_frames_per_buffer(mixer));
    return velmo_render_buffer(mixer, keep, &heard[start]);
}

std::vector<std::string> MusicRig::reports() const
{
    const std::lock_guard lock(mutex);
    return received;
}

void writeBandFiles(const std::filesystem::path& folder)
{
    writeWave(folder / "audio/low.wav",
              sine({.frequency = 110, .seconds = 2.2, .amplitude = 0.1, .channels = 2, .sampleRate = 48000}), 16);
    writeWave(folder / "audio/slow.wav", sine({.frequency = 330, .seconds = 1.5, .amplitude = 0.1}), 16);
    writeVorbis(folder / "audio/high.ogg",
                sine({.frequency = 880, .seconds = 2, .amplitude = 0.1, .sampleRate = 48000}));
    Audio hit = noise({.seconds = 0.3, .amplitude = 0.1, .sampleRate = 48000});
    std::fill(hit.samples.begin() + 7200, hit.samples.end(), 0.0f);
    writeWave(folder / "audio/hit.wav", hit, 16);
    writeWave(folder / "keys/tone.wav", sine({.seconds = 1, .amplitude = 0.1}), 16);
    writeFile(folder / "keys/keys.sfz", "<region> sample=tone.wav pitch_keycenter=69 ampeg_release=0.05");
    writeFile(folder / "tune.mid",
              midiFileOf({{0, 0xB0, 7, 100, 0, 0x90, 60, 90, 96, 60, 0, 0, 64, 90, 96, 0x80, 64, 0},
                          {48, 0x91, 72, 80, 0, 0xE1, 0, 70, 0x82, 0, 0x81, 72, 0}}));
}

namespace
{

/// Calls engine functions. After the first error, all further calls are skipped.
struct Builder
{
    velmo_mixer* mixer;
    velmo_result result = velmo_success;

    template <typename Function, typename... Arguments>
    void operator()(Function function, const Arguments&... arguments)
    {
        if (result == velmo_success)
            result = velmo_call_locked(mixer, function, arguments...);
    }

    template <typename Function, typename... Arguments>
    void at(const velmo_source_filter& filter, Function function, const Arguments&... arguments)
    {
        (*this)(function, &filter, arguments...);
    }

    void addPreset(const char* name, const char* theme, std::initializer_list<velmo_event> events)
    {
        (*this)(velmo_add_action_preset, name);
        (*this)(velmo_set_action_preset_required_initial_theme, name, theme);
        for (const velmo_event& event : events)
            (*this)(velmo_add_event_to_action_preset, name, &event);
    }
};

void addRouting(Builder& build)
{
    build(velmo_add_bus, "hall\x01\"\\\t\xC3\xA4", false);
    build(velmo_add_bus, "ducked", false);
    build(velmo_add_effect, "ducked", 2, "Compressor/Limiter");
    build(velmo_add_sfz_player_generator, "spare");
    build(velmo_add_sfz_player_generator, "keys");
    build(velmo_add_send_to_bus, "keys", 3, "hall\x01\"\\\t\xC3\xA4", 0, -6.5);
    build(velmo_add_send_to_effect, "keys", 4, "ducked", 2, 1, -3.0);
    for (int patch = 0; patch < 2; ++patch)
        build(velmo_sfz_player_generator_set_patch, "keys", "keys/keys.sfz", 2, nullptr, nullptr, nullptr, 3,
              patch + 1);
    build(velmo_mixer_sfz_player_generator_set_patch_tune, "keys", 0, 12.5);
    build(velmo_mixer_sfz_player_generator_set_patch_volume, "keys", 1, -4.25);
    build(velmo_mixer_sfz_player_generator_set_patch_zone, "keys", 1, velmo_sfz_zone{.high = 120, .fade_in_high = 100});
}

void addThemes(Builder& build)
{
    build(velmo_set_theme_basic_info, "t", 4, 4, 2, 240.0);
    build(velmo_add_theme, "night", 3, 4, 2, 110.0);
    build(velmo_add_audio_stinger_track, "t", "hit");
    build(velmo_add_audio_loop_track, "t", "bass");
    build(velmo_add_midi_loop_track, "t", "tune");
    build(velmo_add_audio_loop_track, "night", "pad");
    build(velmo_add_midi_stinger_track, "night", "call");
    for (const auto& [theme, track] : {std::pair{"t", "tune"}, {"night", "call"}})
    {
        build(velmo_set_midi_track_output_generator, theme, track, "keys");
        build(velmo_set_midi_track_output_port, theme, track, 3);
    }
    build(velmo_set_midi_track_output_channel, "night", "call", 1);
    build(velmo_sfz_player_generator_set_patch_destination_bus, "keys", 1, "night/pad");

    build.at({"t", "hit", 1, 1}, velmo_add_stinger_source, "audio/hit.wav");
    build.at({"t", "bass", 1, 1}, velmo_add_loop_source_segment, "audio/low.wav", 1, 2);
    build.at({"t", "bass", 1, 2}, velmo_add_loop_source_segment, "audio/slow.wav", 1, 1);
    build.at({"t", "bass", 1, 2}, velmo_add_loop_source_segment, "audio/hit.wav", 2, 1);
    build.at({"t", "bass", 1, 3}, velmo_add_loop_source_segment, "audio/high.ogg", 1, 2);
    build.at({"t", "bass", 2, 1}, velmo_add_loop_source_segment, "audio/high.ogg", 1, 2);
    build.at({"t", "bass", 5, 1}, velmo_add_loop_source);
    build.at({"t", "tune", 1, 1}, velmo_add_loop_source_segment, "tune.mid", 1, 2);
    build.at({"night", "pad", 1, 1}, velmo_add_loop_source_segment, "audio/slow.wav", 1, 2);
    build.at({"night", "call", 1, 1}, velmo_add_stinger_source, "tune.mid");
    build(velmo_analyze_audio_file, "audio/hit.wav", true, nullptr, nullptr);

    build(velmo_add_track_group, "pads", "night");
    build(velmo_add_track_to_track_group, "pads", "pad");
    build(velmo_add_track_group, "rhythm", "t");
    build(velmo_add_track_to_track_group, "rhythm", "tune");
    build(velmo_add_track_to_track_group, "rhythm", "bass");
}

void addOptionsAndVolumes(Builder& build)
{
    const double points[] = {1, 2.5, 5};
    build.at({}, velmo_set_transition_option_double, velmo_option_crossfade_time, 20.5, nullptr, false);
    build.at({"t"}, velmo_set_transition_option_bool, velmo_option_progress_each_turn, true, nullptr, false);
    build(velmo_add_transition_preset, "unused", nullptr);
    build(velmo_add_transition_preset, "a/b", "default");
    build.at({"t", "hit"}, velmo_set_transition_option_double_array, velmo_option_agility_points, points, 3, "a/b",
             false);
    build.at({"t", "bass", 1}, velmo_set_transition_option_int32, velmo_option_variation_progression, 0, nullptr,
             false);
    build.at({"t", "hit", 1, 1}, velmo_set_transition_option_double, velmo_option_pickup, 0.5, "a/b", false);
    build.at({"night"}, velmo_set_source_volume, -1.5);
    build.at({"t", "bass"}, velmo_set_source_volume, 2.0);
    build.at({"t", "bass", 2}, velmo_set_source_volume, -3.25);
    build.at({"t", "bass", 1, 2}, velmo_set_source_volume, 1.125);
}

void addActionPresets(Builder& build)
{
    uint32_t keys = 0;
    uint32_t pad = 0;
    build(velmo_get_bus_index, "keys", &keys);
    build(velmo_get_bus_index, "night/pad", &pad);
    const auto ramp = [](int32_t type, uint32_t bus, uint8_t slot)
    {
        return velmo_event{.type = type,
                           .wait = 10,
                           .bus = static_cast<int32_t>(bus),
                           .slot = slot,
                           .value = velmo_double_parameter(-2),
                           .volume = -9,
                           .time = 100};
    };

    build.addPreset("begin", nullptr,
                    {{.level = 1, .tracks = 1},
                     {.type = velmo_event_type_stinger, .preset = 2, .level = 1, .stinger_name = "hit"}});
    // The first event changes to theme 1. So the stinger of the second event belongs to theme 1.
    build.addPreset("travel", "t",
                    {{.type = velmo_event_type_track, .theme = 1, .level = 1, .track = 0, .bar = 1, .stinger = 0},
                     {.wait = 700, .level = 2, .max_time = 5, .stinger = 1}});
    build.addPreset("send", nullptr, {ramp(velmo_event_type_send_volume, keys, 3)});
    build.addPreset("side chain", nullptr, {ramp(velmo_event_type_send_volume, keys, 4)});
    build.addPreset("softer", nullptr, {ramp(velmo_event_type_effect_parameter, pad, 0)});
    build.addPreset("pads", nullptr, {{.theme = 1, .level = 1, .tracks = 0}});
    build.addPreset("empty", "night", {});
}

} // namespace

velmo_result buildBand(velmo_mixer* mixer)
{
    Builder build{mixer};
    for (const auto step : {addRouting, addThemes, addOptionsAndVolumes, addActionPresets})
        step(build);
    return build.result;
}

} // namespace test
