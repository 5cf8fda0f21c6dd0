// Tests MIDI files, and the tracks that play them through an SFZ player.
#include "midi/velmo_midi_file.h"
#include "mixer/velmo_mixer.h"
#include "support/Measure.h"
#include "testing/MusicRig.h"
#include "velmo_sfz_player.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>

namespace
{

using test::barFrames, test::beatFrames, test::midiFileOf, test::MusicRig, test::require;

/// The frame, the channel, the type and the two data bytes of a MIDI event.
using Sent = std::array<size_t, 5>;

// These types are the upper four bits of a MIDI status byte, without the channel. So 0xB2 in a
// file appears in `sent` as type 11, on channel 3, because the recorded channels count from 1.
constexpr size_t noteOff = 8, noteOn = 9, controller = 11, bend = 14;

/// Records the MIDI events that the SFZ player receives.
struct MidiRig : MusicRig
{
    using MusicRig::MusicRig;

    std::string writeMidi(const std::vector<std::vector<uint8_t>>& tracks)
    {
        // The counter rises before it is used, so the names are 1.mid, 2.mid and so on, and a
        // later file doesn't overwrite an earlier one.
        const std::string name = std::to_string(++midiFiles) + ".mid";
        // The 4 is the number of ticks per beat. A delta time of 6 in these tests is therefore one
        // and a half beats.
        test::writeFile(folder / name, midiFileOf(tracks, 4));
        return name;
    }

    // Sets up everything that must exist before the first block: the player, then the callback on
    // it, then the event. If `isHeard` is false, the callback still records each event but returns
    // 0 to the player.
    void listenAndStart(const velmo_event& event = {.level = 1}, bool isHeard = true)
    {
        playsNotes = isHeard;
        addPlayer();
        // The lambda captures nothing, so that it converts to a plain function pointer. It gets
        // the rig through `user` instead.
        const auto note = [](const char*, uint16_t offset, uint16_t, uint8_t channel, uint8_t type, uint8_t data1,
                             uint8_t data2, uint32_t, void* user) -> uint8_t
        {
            auto* rig = static_cast<MidiRig*>(user);
            // Turns the offset in the block into a frame since the start. `heard` already includes
            // the block being rendered, so the length of this block is subtracted first: in the
            // first block of 700 frames, offset 0 gives 700 - 700 + 0 = 0.
            rig->sent.push_back(
                {rig->heard.size() - rig->mixer->current_frames_per_buffer + offset, channel, type, data1, data2});
            return rig->playsNotes;
        };
        require(velmo_sfz_player_generator_set_midi_event_filter_callback(mixer, "x", note, this));
        start(event);
    }

    std::vector<Sent> sent;
    bool playsNotes = true;
    int midiFiles = 0;
};

// Returns the result instead of requiring success, so that tests can check failures too. Each call
// overwrites a.mid.
velmo_result load(MusicRig& rig, const std::string& content)
{
    test::writeFile(rig.folder / "a.mid", content);
    velmo_midi_file* file = nullptr;
    return velmo_call_locked(rig, velmo_mixer_load_midi_file, "a.mid", &file);
}

TEST(MidiFiles, TracksAreMergedByTimeAndDataHasSevenBits)
{
    MusicRig rig;
    // Both tracks have an event at tick 5, and the first track's events must come first. The empty
    // text event isn't kept. The data bytes 0x82 and 0xFF lose their top bit and become 2 and 127,
    // and the program change has no second byte, so its `data2` is 0.
    require(load(rig, midiFileOf({{5, 0x90, 1, 1, 0, 0x90, 0x82, 0xFF}, {0, 0xFF, 1, 0, 4, 0xC1, 3, 1, 0x91, 4, 1}})));
    std::vector<std::array<uint32_t, 3>> events;
    for (const velmo_midi_event& event : rig.mixer->midi_files[0]->events)
        events.push_back({event.time, event.data1, event.data2});
    EXPECT_EQ(events, (std::vector<std::array<uint32_t, 3>>{{4, 3, 0}, {5, 1, 1}, {5, 2, 127}, {5, 4, 1}}));
}

TEST(MidiFiles, ActiveNotesControllersAndPitchBendAreFoundForARangeOfEvents)
{
    MusicRig rig;
    require(load(rig, midiFileOf({{0, 0x90, 60, 9, 0, 0xB1, 7, 3, 0, 0xE1, 1, 2, 0, 0x90, 60, 0}})));
    const velmo_midi_file* file = rig.mixer->midi_files[0];
    const auto valuesOf = velmo_midi_file_get_active_notes_or_controllers;
    // The range stops before the event with index 3, a note-on with velocity 0, which ends the
    // note. The next check includes it, and 255 then means that the note isn't active. The end may
    // lie beyond the last event.
    EXPECT_EQ(valuesOf(file, 0, 0, 3, false)[60], 9);
    EXPECT_EQ(valuesOf(file, 0, 0, 99, false)[60], 255);
    EXPECT_EQ(valuesOf(file, 0, 0, 99, true)[7], 255);
    EXPECT_EQ(valuesOf(file, velmo_midi_all_channels, 0, 99, true)[7], 3);
    // The bend's data bytes are 1 and 2, the low one first: 1 + 2 * 128 = 257. A range without a
    // bend gives the centre, 8192.
    EXPECT_EQ(velmo_midi_file_get_current_pitch_bend(file, 1, 0, 99), 257);
    EXPECT_EQ(velmo_midi_file_get_current_pitch_bend(file, 1, 3, 99), 8192);
}

TEST(MidiFiles, FailuresAreReportedWithThePath)
{
    // Each delta time is the largest that four bytes can hold, 268,435,455 ticks. Sixteen of them
    // add up to 4,294,967,280, which still fits in 32 bits, but the seventeenth goes past the
    // limit.
    std::vector<uint8_t> tooLong;
    for (int count = 0; count < 17; ++count)
        tooLong.insert(tooLong.end(), {0xFF, 0xFF, 0xFF, 0x7F, 0xC0, 0});
    MusicRig rig;
    EXPECT_EQ(load(rig, ""), velmo_error_invalidinput);
    // The text event announces 127 bytes, but the track ends at once.
    EXPECT_EQ(load(rig, midiFileOf({{0, 0xFF, 1, 0x7F}})), velmo_error_invalidinput);
    // The top bit of the division is set, which means timecode instead of ticks per beat.
    EXPECT_EQ(load(rig, midiFileOf({{}}, 0xE728)), velmo_error_unknownformat);
    EXPECT_EQ(load(rig, midiFileOf({tooLong})), velmo_error_forbidden);

    const std::string path = '"' + rig.folder / "a.mid" + '"';
    EXPECT_EQ(rig.reports(), (std::vector{"4 Attempted to open empty MIDI file " + path + ".",
                                          "4 Failed to parse MIDI file " + path + ".",
                                          "43 Unsupported time format in MIDI file " + path + ".",
                                          "6 The MIDI file " + path + " is too long."}));
    // A failed load must not leave a file behind in the mixer.
    EXPECT_EQ(velmo_get_midi_file_count(rig), 0u);
}

TEST(MidiFiles, RealFilesLoadWithAllTheirEvents)
{
    MusicRig rig;
    size_t total = 0;
    for (const auto& path : test::installedMidiFiles())
    {
        velmo_midi_file* file = nullptr;
        require(velmo_call_locked(rig, velmo_mixer_load_midi_file, path.c_str(), &file));
        total += file->events.size;
        // The count is compared for this one file; for the others, the left side is already true.
        EXPECT_TRUE(path.filename() != "keep_on_rolling.mid" || file->events.size == 13'483);
    }
    EXPECT_EQ(velmo_get_midi_file_count(rig), 31u);
    EXPECT_EQ(total, 173'838u);
    require(velmo_remove_unreferenced_midi_files(rig));
    EXPECT_EQ(velmo_get_midi_file_count(rig), 0u);
}

TEST(MidiFiles, DamagedFilesAreRefusedOrPlay)
{
    const std::string whole = test::readFile(test::installedMidiFile("tttheme2.mid"));
    // The fixed seed gives the same damage in every run, so a failure can be repeated.
    std::mt19937 random(1);
    // At this tempo the bar lasts 3840 frames, so a single block of 4096 plays the whole loop and
    // begins the next turn.
    MidiRig rig({.bars = 1, .bpm = 3000, .blockFrames = 4096});
    require(velmo_add_midi_loop_track(rig, "t", "m"));
    rig.addPlayer();
    const velmo_source_filter source{"t", "m", 1, 1};
    for (int round = 0; round < 100; ++round)
    {
        std::string damaged = whole;
        // The file must have at least 400 bytes, because this writes to the string without a range
        // check.
        for (int count = 0; count < 3; ++count)
            damaged[random() % 400] = static_cast<char>(random());
        test::writeFile(rig.folder / "a.mid", damaged);
        if (velmo_add_loop_source_segment(rig, &source, "a.mid", 1, 1) != velmo_success)
            continue;
        rig.start();
        EXPECT_EQ(rig.renderBlock(), velmo_success);
        rig.mixer.stop();
        // The source goes first, because a file that is still referenced would stay loaded. The
        // next round then starts without the old a.mid.
        require(velmo_remove_sources(rig, &source));
        require(velmo_remove_unreferenced_midi_files(rig));
    }
}

TEST(MidiTracks, OneTurnOfALongLoopSendsEveryNote)
{
    MidiRig rig({.bars = 85, .blockFrames = 4000});
    rig.addSegment({"t", "m", 1, 1}, test::installedMidiFile("keep_on_rolling.mid"), 1, 85);
    rig.listenAndStart({.level = 1}, false);
    // The blocks of 4000 frames divide the 85 bars exactly, so rendering stops where the loop ends
    // and no note of a second turn is counted.
    rig.renderUntil(85 * barFrames);
    EXPECT_EQ(std::ranges::count(rig.sent, noteOn, [](const Sent& event) { return event[2]; }), 6094);
}

TEST(MidiTracks, TheTempoOfTheThemeDeterminesWhenTheFirstNotePlays)
{
    MidiRig rig({.bars = 8, .blockFrames = 512});
    rig.addSegment({"t", "m", 1, 1}, test::installedMidiFile("tttheme2.mid"), 1, 8);
    rig.listenAndStart();
    rig.renderUntil(100'000);
    EXPECT_NEAR((*std::ranges::find(rig.sent, noteOn, [](const Sent& event) { return event[2]; }))[0], 95'400, 1);
    EXPECT_NEAR(test::onset(rig.heard).value(), 95'400, 10);
}

TEST(MidiTracks, NoVoicesHangIfARealFileIsStartedAndStoppedInTheMiddle)
{
    size_t filesThatSounded = 0;
    for (const auto& path : test::installedMidiFiles())
    {
        // Each file is cut off while it plays. If `bars` is 20, a change of level cuts it off. If `bars` is 9, its
        // segment ends. In both cases, this happens exactly between two blocks.
        for (const uint16_t bars : {20, 9})
        {
            // A bar lasts 24,000 frames here. Bars count from 1, so starting at bar 8 leaves two
            // bars of the nine-bar segment, which ends at frame 48,000. The change to level 0,
            // requested at 45,000, takes effect on the beat at the same frame. The remaining
            // 24,000 frames give the voices time to fade.
            MidiRig rig({.bars = 20, .bpm = 480, .blockFrames = 3000});
            rig.addSegment({"t", "m", 1, 1}, path, 1, bars);
            rig.listenAndStart({.level = 1, .bar = 8});
            rig.renderUntil(45'000);
            filesThatSounded += test::peak(rig.heard) > 0;
            if (bars == 20)
                rig.queue({.level = 0});
            rig.renderUntil(72'000);
            EXPECT_EQ(velmo_sfz_player_generator_get_active_voice_count(rig, "x"), 0u) << path;
        }
    }
    // This is 31 files with two lengths each. It proves that the voice count isn't 0 merely
    // because nothing was played.
    EXPECT_EQ(filesThatSounded, 62u);
}

TEST(MidiTracks, ALoopSetsItsControllersWhenItStartsAndResetsThemWhenItStops)
{
    MidiRig rig({.blockFrames = 700});
    // Bar 2 begins at tick 16, exactly on the note. The controllers and the bend lie before it, so
    // the stream has to send them on entry. Controller 11 is set to 127, the value to which
    // controller 7 is reset below, and isn't expected in the output.
    rig.addSegment(
        {"t", "m", 1, 1},
        rig.writeMidi({{0, 0xB2, 7, 20, 0, 0xB2, 11, 127, 1, 0xE2, 0, 96, 15, 0x92, 60, 100, 100, 0x82, 60, 0}}), 1, 2);
    rig.listenAndStart({.level = 1, .bar = 2});
    rig.renderUntil(1000);
    rig.queue({.level = 0});
    rig.renderUntil(barFrames);

    // The beat at frame 24,000 is 200 frames into its block. That leaves room for the margin of
    // two frames, so the old source ends at offset 198.
    const size_t cut = beatFrames - 2;
    EXPECT_EQ(rig.sent, (std::vector<Sent>{{0, 3, controller, 7, 20},
                                           {0, 3, bend, 0, 96},
                                           {0, 3, noteOn, 60, 100},
                                           {cut, 3, noteOff, 60, 64},
                                           {cut, 3, controller, 7, 127},
                                           {cut, 3, bend, 0, 64}}));
    EXPECT_EQ(velmo_get_active_source_count(rig), 0u);
}

TEST(MidiTracks, SegmentsAndVariationsPlayInOrderWithAnyBlockSize)
{
    for (const uint16_t blockFrames : {64, 4096})
    {
        MidiRig rig({.bpm = 110, .blockFrames = blockFrames});
        // The note-off comes after 25 beats, far beyond the one-bar segment. The stream must
        // therefore end the note itself, which shows as velocity 64 instead of the file's 0.
        const auto held = [&](uint8_t key) { return rig.writeMidi({{0, 0x90, key, 100, 100, 0x80, key, 0}}); };
        rig.addSegment({"t", "m", 1, 1}, held(1), 1, 1);
        rig.addSegment({"t", "m", 1, 1}, held(2), 2, 1);
        rig.addSegment({"t", "m", 1, 2}, held(3), 1, 1);
        rig.setOption({}, velmo_option_variation_progression, velmo_progression_sequential);
        rig.setOption({}, velmo_option_progress_each_turn, true);
        require(velmo_set_midi_track_output_channel(rig, "t", "m", 5));
        rig.listenAndStart();
        rig.renderUntil(500'000);

        // A bar lasts 104,727.27 frames at this tempo, and two last 209,454.5.
        const size_t bar = 104'727, length = 209'454;
        const std::vector<Sent> expected{{0, 5, noteOn, 1, 100},         {bar, 5, noteOff, 1, 64},
                                         {bar + 1, 5, noteOn, 2, 100},   {length, 5, noteOff, 2, 64},
                                         {length, 5, noteOn, 3, 100},    {length + bar, 5, noteOff, 3, 64},
                                         {2 * length, 5, noteOn, 1, 100}};
        EXPECT_EQ(rig.sent, expected);
    }
}

TEST(MidiTracks, RequestingTheLevelThatIsStillPlayingCancelsALevelChange)
{
    MidiRig rig;
    // The key equals the level, so the recorded events show which level sounded.
    for (const uint8_t level : {1, 2})
        rig.addSegment({"t", "m", level, 1}, rig.writeMidi({{0, 0x90, level, 100, 6, 0x80, level, 0}}), 1, 2);
    rig.listenAndStart();
    rig.renderUntil(1000);
    rig.queue({.level = 2});
    rig.renderUntil(2000);
    EXPECT_EQ(velmo_get_active_source_count(rig), 2u);
    rig.queue({.level = 1});
    // The note-off keeps the file's velocity 0, so level 1 was neither cut at the beat nor started
    // again.
    rig.renderUntil(barFrames);
    // The note-off is due on the first frame of a block. Such an event is sent one frame early, on the last frame of
    // the previous block.
    EXPECT_EQ(rig.sent, (std::vector<Sent>{{0, 1, noteOn, 1, 100}, {35'999, 1, noteOff, 1, 0}}));
}

TEST(MidiTracks, AStingerMayBeLongerThanItsTheme)
{
    MidiRig rig({.bars = 1, .blockFrames = 700});
    // The second note comes after ten beats, but the theme has four. It is also the last event, so
    // the stinger ends there and both notes are released on the same frame.
    rig.addStinger({"t", "hit", 1, 1}, rig.writeMidi({{0, 0x90, 60, 100, 40, 0x90, 62, 100}}));
    rig.listenAndStart();
    rig.renderUntil(1000);
    rig.queue({.type = velmo_event_type_stinger, .level = 1, .stinger_name = "hit"});
    rig.renderUntil(3 * barFrames);

    const size_t end = 11 * beatFrames;
    EXPECT_EQ(rig.sent, (std::vector<Sent>{{beatFrames, 1, noteOn, 60, 100},
                                           {end, 1, noteOn, 62, 100},
                                           {end, 1, noteOff, 60, 64},
                                           {end, 1, noteOff, 62, 64}}));
    EXPECT_EQ(velmo_get_active_source_count(rig), 0u);
}

TEST(MidiTracks, InvalidOutputsAreRefusedAndRemovingAGeneratorUpdatesTheOutputs)
{
    MusicRig rig;
    require(velmo_add_midi_loop_track(rig, "t", "m"));
    require(velmo_add_audio_loop_track(rig, "t", "a"));
    for (const char* generator : {"x", "y"})
        require(velmo_add_sfz_player_generator(rig, generator));
    EXPECT_EQ(velmo_set_midi_track_output_channel(rig, "t", "m", 17), velmo_error_invalidinput);
    EXPECT_EQ(velmo_set_midi_track_output_generator(rig, "t", "m", "z"), velmo_error_generatornotfound);
    EXPECT_EQ(velmo_set_midi_track_output_generator(rig, "t", "a", "y"), velmo_error_invalidfortracktype);
    require(velmo_set_midi_track_output_generator(rig, "t", "m", "y"));

    char name[velmo_name_capacity];
    // Removing "x" moves "y" from position 2 to 1, and the track must still find it. Removing "y"
    // leaves the track without a generator.
    for (const auto& [removed, expected] : {std::pair{"x", "y"}, {"y", ""}})
    {
        require(velmo_remove_generator(rig, removed));
        require(velmo_get_midi_track_output_generator(rig, "t", "m", name));
        EXPECT_STREQ(name, expected);
    }
}

} // namespace
