// Tests saving projects, and loading them from texts, files and archives.
#include "mixer/velmo_mixer.h"
#include "streaming/velmo_reader.h"
#include "support/Meanwhile.h"
#include "support/Measure.h"
#include "support/Wait.h"
#include "testing/CountingMemory.h"
#include "testing/MusicRig.h"
#include "velmo_project.h"

#include <gtest/gtest.h>

#include <future>
#include <random>
#include <set>

namespace
{

using test::MusicRig, test::require;

// One test also uses these two values as places in an array of two texts, so the flag has to be 1.
constexpr uint32_t withUuids = 0, withIndices = velmo_serialization_flag_indices;

// The text of an empty project, which is also what a mixer holds after loading has failed. The
// tests compare it character by character, so the order of the members matters.
const std::string defaults =
    R"({"abi_version":1,"transition_presets":[{"name":"default"}],"buses":[{"type":0,"name":"main",)"
    R"("slots":[{"number":0,"type":1,"name":"Volume","version":1,"parameters":[{"type":0,"value":0}]}]}]})";

void makeUuid(uint8_t* uuid, void*)
{
    // Lives on between calls and has the default seed. So every run of the program gets the same
    // sequence, and later calls continue it instead of repeating it.
    static std::mt19937 random;
    // generate_n takes its generator by value. Without `std::ref`, a copy would advance instead of
    // `random`, and each call would return the same 16 bytes.
    std::generate_n(uuid, 16, std::ref(random));
}

/// Returns the saved text. If saving fails, returns the number of the error.
std::string save(velmo_mixer* mixer, uint32_t flags = withIndices)
{
    // Saving with UUIDs fails with velmo_error_forbidden if no generator is registered, so this
    // comes before each save.
    velmo_register_uuid_generator(mixer, makeUuid, nullptr);
    velmo_result result = velmo_success;
    uint32_t length = 0;
    const char* text = velmo_serialize(mixer, &result, flags, &length);
    return text ? std::string(text, length) : "error " + std::to_string(result);
}

velmo_result load(velmo_mixer* mixer, const std::string& text)
{
    return velmo_deserialize(mixer, text.data(), text.size(), 0);
}

// Replaces only the first match. If `old` doesn't occur, find() returns npos and replace() throws,
// so a case that no longer fits the saved text fails instead of testing an unchanged project.
std::string replaced(std::string text, const std::string& old, const std::string& replacement)
{
    return text.replace(text.find(old), old.size(), replacement);
}

// Plays a fixed sequence and returns its audio. Two calls can be compared sample by sample,
// because the random numbers restart from the same seed and the presets run at the same positions.
std::vector<float> perform(MusicRig& rig)
{
    velmo_prng_initialize(&rig.mixer->random, 7);
    require(velmo_start_with_action_preset(rig, "begin"));
    rig.renderUntil(300'000);
    // All three presets are run at the same position, with no rendering between them.
    for (const char* preset : {"send", "softer", "travel"})
        require(velmo_run_action_preset(rig, preset));
    rig.renderUntil(500'000);
    rig.mixer.stop();
    // Leaves `heard` empty, so that the next performance returns only its own audio.
    return std::exchange(rig.heard, {});
}

/// Starts the mixer and renders a few blocks. Errors are allowed, but the engine must not crash, whatever project it
/// has loaded.
void tryToPlay(MusicRig& rig)
{
    const velmo_event event{.level = 1};
    // The project may have lost the preset "begin", for example after a removal. Then a plain
    // event is tried, and if this fails too, there is nothing to play.
    if (velmo_start_with_action_preset(rig, "begin") != velmo_success && velmo_start(rig, &event) != velmo_success)
        return;
    static_cast<void>(velmo_run_action_preset(rig, "travel"));
    // Ends after four blocks, or at the first block that returns an error.
    for (int block = 0; block < 4 && rig.renderBlock() == velmo_success;)
        ++block;
    static_cast<void>(velmo_stop(rig));
    rig.heard.clear();
}

// Gives each test a mixer with a complete project, `band`, and a second one, `other`, which looks
// for its files in the same folder. So a text saved from the first can be loaded into the second,
// including the files it names.
struct Project : testing::Test
{
    Project()
    {
        test::writeBandFiles(band.folder.path());
        require(test::buildBand(band));
    }

    /// Saves the project of `band` in its folder. Then runs `command` there, which has to create the archive
    /// "band.zip", and returns the path of this archive.
    std::string pack(const std::string& command)
    {
        test::writeFile(band.folder / "band.json", save(band));
        // zip adds files to an archive that already exists. Without this line, a second call would
        // keep entries from the first one.
        std::filesystem::remove(band.folder / "band.zip");
        EXPECT_EQ(std::system(("cd '" + band.folder.path().string() + "' && " + command).c_str()), 0);
        return band.folder / "band.zip";
    }

    // Must be declared before `other`, whose initializer reads the folder of `band`.
    MusicRig band;
    MusicRig other{{.basePath = band.folder.path().c_str()}};
};

TEST(Projects, TheDefaultsAreOnePresetAndOneBus)
{
    MusicRig rig;
    velmo_result result = velmo_success;
    // Has to come before the first call of save(), which registers a generator and so would let
    // this succeed.
    EXPECT_EQ(velmo_serialize(rig, &result, withUuids, nullptr), nullptr);
    EXPECT_EQ(result, velmo_error_forbidden);
    EXPECT_EQ(velmo_serialize(nullptr, &result, withIndices, nullptr), nullptr);
    EXPECT_EQ(result, velmo_error_badhandle);
    rig.start();
    // A running mixer can be neither saved nor loaded. save() returns the error as text, load() as
    // a value.
    EXPECT_EQ(save(rig), "error 33");
    EXPECT_EQ(load(rig, defaults), velmo_error_running);
    rig.mixer.stop();
    // The rig comes with the theme "t", which has to go before the project equals the defaults.
    require(velmo_remove_theme(rig, "t"));
    EXPECT_EQ(save(rig), defaults);
}

TEST_F(Project, ASavedProjectLoadsWithTheSameTextAndTheSameAudio)
{
    // Saved before anything is played. The order has to match the values of the flags, which
    // select the text below.
    const std::string texts[] = {save(band, withUuids), save(band, withIndices)};
    const std::vector<float> original = perform(band);
    // Makes sure that the comparison below isn't one of silence with silence.
    EXPECT_GT(test::rms(original), 0.02);
    for (const uint32_t flags : {withUuids, withIndices})
    {
        // The list of opened files grows over both rounds, so only the difference counts.
        const size_t opened = other.reader.openedFiles().size();
        require(load(other, texts[flags]));
        // With UUIDs, this also shows that the loaded elements keep the UUIDs from the text,
        // because new ones would change it. The next line shows that a project loaded by UUID has
        // its elements in the same order.
        EXPECT_EQ(save(other, flags), texts[flags]);
        EXPECT_EQ(save(other), texts[withIndices]);
        // Loading opens one MIDI file and the SFZ files of the two patches, but no audio files.
        EXPECT_EQ(other.reader.openedFiles().size(), opened + 3);
        EXPECT_EQ(test::largestDifference(perform(other), original), 0);
    }
}

TEST_F(Project, AProjectCanBeSavedAndLoadedAfterAnyRemoval)
{
    const std::string whole = save(band);
    const velmo_source_filter level{"t", "bass", 1}, stingers{"t", "hit"};
    const std::function<velmo_result(velmo_mixer*)> removals[] = {
        [](auto* mixer) { return velmo_remove_bus(mixer, "hall\x01\"\\\t\xC3\xA4"); },
        [](auto* mixer) { return velmo_remove_bus(mixer, "ducked"); },
        [](auto* mixer) { return velmo_clear_slot(mixer, "ducked", 2, true); },
        [](auto* mixer) { return velmo_clear_slot(mixer, "ducked", 2, false); },
        [](auto* mixer) { return velmo_clear_slot(mixer, "keys", 3, false); },
        [](auto* mixer) { return velmo_remove_generator(mixer, "spare"); },
        [](auto* mixer) { return velmo_remove_generator(mixer, "keys"); },
        [](auto* mixer) { return velmo_remove_theme(mixer, "t"); },
        [](auto* mixer) { return velmo_remove_theme(mixer, "night"); },
        [](auto* mixer) { return velmo_remove_track(mixer, "t", "hit"); },
        [](auto* mixer) { return velmo_remove_track(mixer, "t", "bass"); },
        [](auto* mixer) { return velmo_remove_track(mixer, "t", "tune"); },
        [](auto* mixer) { return velmo_remove_track(mixer, "night", "pad"); },
        [](auto* mixer) { return velmo_remove_track(mixer, "night", "call"); },
        [](auto* mixer) { return velmo_remove_track_group(mixer, "pads"); },
        [](auto* mixer) { return velmo_remove_track_group(mixer, "rhythm"); },
        [](auto* mixer) { return velmo_remove_transition_preset(mixer, "unused"); },
        [](auto* mixer) { return velmo_remove_transition_preset(mixer, "a/b"); },
        [](auto* mixer) { return velmo_remove_action_preset(mixer, "begin"); },
        [&](auto* mixer) { return velmo_remove_sources(mixer, &level); },
        [&](auto* mixer) { return velmo_remove_sources(mixer, &stingers); },
    };
    for (const auto& remove : removals)
    {
        // The difference of the addresses is the position in `removals`, which tells in a failure
        // message which removal it was.
        SCOPED_TRACE(&remove - removals);
        for (const uint32_t flags : {withUuids, withIndices})
        {
            // Restores the complete project, so that the removals don't add up.
            require(load(band, whole));
            require(remove(band));
            const std::string rest = save(band, flags);
            ASSERT_EQ(load(other, rest), velmo_success) << rest;
            EXPECT_EQ(save(other, flags), rest);
        }
        // Loading alone doesn't show whether the remaining presets can still run, so the reduced
        // project is also played.
        tryToPlay(other);
    }
}

TEST_F(Project, SavingFailsIfAPresetCouldNotBeLoadedAgain)
{
    const velmo_event lastBar{.bar = 3};
    // The theme has three bars while the event is added, so bar 3 is accepted. Then the theme
    // shrinks to two bars, and the preset is left with a bar that no longer exists.
    require(velmo_set_theme_basic_info(band, "t", 4, 4, 3, 120));
    require(velmo_add_event_to_action_preset(band, "empty", &lastBar));
    require(velmo_set_theme_basic_info(band, "t", 4, 4, 2, 120));
    EXPECT_EQ(save(band), "error 4");

    const velmo_event backwards{.type = velmo_event_type_effect_parameter, .time = -1};
    // The first event has to go, because it alone would make saving fail with the same error and
    // hide the result of the second one.
    require(velmo_remove_event_from_action_preset(band, "empty", 0));
    require(velmo_add_event_to_action_preset(band, "empty", &backwards));
    EXPECT_EQ(save(band), "error 4");
}

TEST_F(Project, LoadingAnInvalidValueReturnsItsErrorAndResetsTheProject)
{
    // Each case is a text to find, its replacement and the expected error. The changed texts are
    // still valid JSON, so the errors come from checking the values. For example, 65536 is one
    // more than 16 bits can hold, and 1e400 is correct syntax but larger than any finite double.
    const std::tuple<const char*, const char*, velmo_result> cases[] = {
        {R"("abi_version":1)", R"("abi_version":"1")", velmo_error_invalidinput},
        {R"("transition_presets")", R"("presets")", velmo_error_invalidinput},
        {R"("name":"unused")", R"("name":"default")", velmo_error_duplicate},
        {R"("name":"main")", R"("name":"master")", velmo_error_busnotfound},
        {R"("type":2,"generator":0)", R"("type":2,"generator":1)", velmo_error_invalidinput},
        {R"("type":2,"generator":0)", R"("type":2,"generator":2)", velmo_error_invalidinput},
        {R"("theme":0,"track":1)", R"("theme":0,"track":2)", velmo_error_invalidinput},
        {R"("theme":0,"track":1)", R"("theme":7,"track":1)", velmo_error_invalidinput},
        {R"("name":"Volume")", R"("name":"Vocoder")", velmo_error_effectnotfound},
        {R"("tune.mid")", R"("gone.mid")", velmo_error_filenotfound},
        {R"("audio/slow.wav")", R"("audio/low.wav")", velmo_error_invalidinput},
        {R"("tune":12.5)", R"("tune":9601)", velmo_error_invalidinput},
        {R"("port":3)", R"("port":65536)", velmo_error_invalidinput},
        {R"("volume":-1.5)", R"("volume":1e400)", velmo_error_invalidinput},
        {R"("data":20.5)", R"("data":1e400)", velmo_error_invalidinput},
        {R"("id":2,"preset":0,"type":2)", R"("id":8,"preset":0,"type":2)", velmo_error_invaliddatatype},
        {R"("id":2,"preset":0)", R"("id":2,"preset":3)", velmo_error_transitionpresetnotfound},
        {R"("bars":2)", R"("bars":65537)", velmo_error_segmentoutofrange},
        {R"("tracks":[2,1])", R"("tracks":[3])", velmo_error_invalidinput},
        {R"("tracks":1,)", R"("tracks":2,)", velmo_error_trackgroupnotfound},
        {R"("action_presets":[)", R"("action_presets":[],"later":[)", velmo_error_invalidinput},
    };
    const std::string whole = save(band);
    for (const auto& [old, replacement, expected] : cases)
    {
        EXPECT_EQ(load(other, replaced(whole, old, replacement)), expected) << replacement;
        // Nothing that was loaded before the error may remain, and nothing from the previous case
        // either.
        EXPECT_EQ(save(other), defaults);
    }
}

TEST_F(Project, DamagedTextsAreRefusedOrLoadedWithoutACrash)
{
    const std::string whole = save(band);
    // The text ends with the brace that closes the root object, so every shorter text is
    // incomplete.
    for (size_t size = 1; size < whole.size(); ++size)
        ASSERT_EQ(load(other, whole.substr(0, size)), velmo_error_invalidinput) << size;

    // Mostly change digits. Then the text is still valid JSON, and the wrong values reach the functions that load the
    // elements.
    std::mt19937 random(1);
    for (int round = 0; round < 1500; ++round)
    {
        std::string damaged = whole;
        for (int count = 0; count < 2; ++count)
        {
            const size_t digit = damaged.find_first_of("0123456789", random() % damaged.size());
            // In every fourth round, or if no digit follows the chosen place, a random byte is
            // overwritten instead. The replacements include the limits of unsigned 16-bit and
            // 32-bit numbers, and 1e30, which doesn't fit into 64-bit integers. They may be longer
            // than one digit, so the size is read again for each change.
            if (digit != damaged.npos && round % 4 != 0)
                damaged.replace(digit, 1,
                                std::array{"0", "1", "2", "3", "9", "-1", "65535", "4294967295", "1e30"}[random() % 9]);
            else
                damaged[random() % damaged.size()] = static_cast<char>(random());
        }
        // The changed text may still describe a valid project, which then has to survive playing.
        // Otherwise only the main bus may be left.
        if (load(other, damaged) == velmo_success)
            tryToPlay(other);
        else
            ASSERT_EQ(velmo_get_bus_count(other), 1u);
    }
}

TEST_F(Project, FailedAllocationsLeakNoMemory)
{
    // The option -0 stores the files without compression, because compressed ones can't be opened.
    const std::string archive = pack("zip -q -0 -r band.zip .");
    const std::string whole = save(band, withUuids);
    const velmo_source_filter level{"t", "bass", 1}, newLevel{"t", "bass", 3};
    const auto scenario = [&](test::CountingMemory& memory)
    {
        velmo_mixer* mixer = velmo_initialize(nullptr, 1, nullptr, nullptr, 48000, 2, 64, memory.table());
        // Each step runs only if the earlier ones succeeded, so the first failure ends the chain.
        // The last step starts background rendering, so in a complete run the mixer is freed
        // without being stopped first.
        const bool isDone = mixer && velmo_set_archive(mixer, archive.c_str()) == velmo_success &&
                            load(mixer, whole) == velmo_success &&
                            velmo_duplicate_track(mixer, "t", "bass", "twin", true) == velmo_success &&
                            velmo_copy_sources(mixer, &level, &newLevel, true) == velmo_success &&
                            velmo_add_transition_preset(mixer, "copy", "a/b") == velmo_success &&
                            save(mixer).starts_with('{') &&
                            velmo_start_background_with_action_preset(mixer, "begin", 44100, 32) == velmo_success;
        // A step may only fail if an allocation has failed.
        EXPECT_TRUE(isDone || memory.hasFailed());
        velmo_free(mixer);
    };
    // A scenario that ended early would make few allocations and test little, so a minimum is
    // required.
    EXPECT_GT(test::failEachAllocation(scenario), 100u);
}

TEST_F(Project, ASingleEventCanBeSavedAndLoaded)
{
    const velmo_event event{
        .type = velmo_event_type_track, .wait = 5, .preset = 2, .level = 3, .track = 1, .stinger = 1};
    EXPECT_STREQ(
        velmo_serialize_single_event(band, &event, nullptr, withIndices, 1, nullptr),
        R"({"type":5,"flags":0,"wait":5,"preset":2,"theme":0,"level":3,"track":1,"bar":0,"max_time":0,"stinger":1})");

    // This test doesn't call save() first, so it has to register the generator itself.
    velmo_register_uuid_generator(band, makeUuid, nullptr);
    const std::string text = velmo_serialize_single_event(band, &event, nullptr, withUuids, 1, nullptr);
    velmo_event loaded;
    require(velmo_deserialize_single_event(band, text.c_str(), 0, 0, 1, &loaded));
    // The text holds UUIDs, and loading turns them back into the indices of the original event.
    EXPECT_EQ(std::tuple(loaded.preset, loaded.track, loaded.stinger), std::tuple(2, 1, 1));
    // Only the theme index differs from the successful call above. With -1 the track can't be
    // found, and 2 is an index for which there is no theme.
    EXPECT_EQ(velmo_deserialize_single_event(band, text.c_str(), 0, 0, -1, &loaded), velmo_error_tracknotfound);
    EXPECT_EQ(velmo_deserialize_single_event(band, text.c_str(), 0, 0, 2, &loaded), velmo_error_themenotfound);

    velmo_result result = velmo_success;
    const velmo_event nowhere{.theme = 9};
    EXPECT_EQ(velmo_serialize_single_event(band, &nowhere, &result, withUuids, -1, nullptr), nullptr);
    EXPECT_EQ(result, velmo_error_themenotfound);
}

TEST_F(Project, LoadingDoesNotWaitForPreloads)
{
    other.addPool();
    require(load(other, save(band)));
    // Shut only after loading the project, which has to read files itself.
    other.reader.shutGate();
    auto preload =
        std::async(std::launch::async,
                   [&]
                   {
                       return velmo_preload_audio_file_section(
                           other, "audio/high.ogg", 0, velmo_preload_flag_samples | velmo_preload_flag_asynchronous, 1);
                   });
    // The preload must be inside a read before the next project is loaded, or the test would not
    // cover this case.
    ASSERT_TRUE(test::waitUntil([&] { return other.reader.callsInProgress > 0; }));

    // The gate is still shut, so the preload can't finish. If loading waited for it, this call
    // would never return.
    require(load(other, defaults));
    EXPECT_EQ(velmo_get_audio_file_count(other), 0u);
    other.reader.openGate();
    // The preload still succeeds, although the project it was started for is gone.
    EXPECT_EQ(preload.get(), velmo_success);
    velmo_remove_unreferenced_audio_files(other);
    // Starts at 1, so that a call that writes nothing doesn't pass as an empty cache.
    uint64_t bytes = 1;
    velmo_get_permanent_sample_cache_page_memory_usage(other, &bytes);
    EXPECT_EQ(bytes, 0u);
}

TEST_F(Project, ProjectsCanBeLoadedWhileAnotherThreadPreloadsAFile)
{
    const std::string whole = save(band);
    other.addPool();
    // The destructor of a jthread requests a stop and joins. So the thread ends before `other` is
    // destroyed, even if an assertion leaves the test early.
    std::jthread preloader(
        [&](std::stop_token stop)
        {
            while (!stop.stop_requested())
                static_cast<void>(velmo_preload_audio_file_section(
                    other, "audio/low.wav", 0, velmo_preload_flag_samples | velmo_preload_flag_asynchronous, 2));
        });
    for (int round = 0; round < 30; ++round)
    {
        ASSERT_EQ(load(other, whole), velmo_success);
        tryToPlay(other);
    }
}

TEST_F(Project, FileFailuresAreReportedWithThePath)
{
    test::writeFile(band.folder / "empty", "");
    test::writeFile(band.folder / "broken", "{");
    for (const char* name : {"none", "empty", "broken"})
    {
        EXPECT_NE(velmo_deserialize_from_file(other, name, 0), velmo_success);
        // Uses a backslash before the name, while the reports expected below contain the path as
        // `band.folder / name` builds it. So the backslash has to be treated as a separator.
        EXPECT_NE(velmo_set_archive(other, (band.folder.path().string() + "\\" + name).c_str()), velmo_success);
    }
    const auto quoted = [&](const char* name) { return '"' + band.folder / name + "\"."; };
    EXPECT_EQ(other.reports(), (std::vector{"42 Failed to open project file " + quoted("none"),
                                            "42 Failed to open archive " + quoted("none"),
                                            "4 Attempted to open empty project file " + quoted("empty"),
                                            "4 Attempted to open empty archive " + quoted("empty"),
                                            "4 Failed to parse project file " + quoted("broken"),
                                            "43 Failed to open archive " + quoted("broken")}));
    // None of the three failures may leave its path behind.
    EXPECT_EQ(velmo_get_archive_path(other), nullptr);
    EXPECT_EQ(velmo_set_archive(band, nullptr), velmo_error_forbidden);
}

TEST_F(Project, SoundsTheSameFromAnArchiveAndFromItsFolder)
{
    require(load(other, save(band)));
    const std::vector<float> original = perform(other);
    // The commands create different layouts. The option -fz forces Zip64 records. Output to a pipe
    // can't be rewritten, so sizes follow the data, and -x keeps the archive out of itself. The
    // option -z adds a comment after the end record.
    for (const char* command :
         {"zip -q -0 -r band.zip .", "zip -q -0 -fz -r band.zip .", "zip -q -0 -r - . -x band.zip | cat > band.zip",
          "echo A comment | zip -q -0 -z -r band.zip ."})
    {
        // A new rig for each command, so that nothing loaded from the previous archive can be
        // heard.
        MusicRig packed({.basePath = ""});
        const std::string archive = pack(command);
        require(velmo_set_archive(packed, archive.c_str()));
        EXPECT_EQ(velmo_get_archive_path(packed), archive);
        ASSERT_EQ(velmo_deserialize_from_file(packed, "band.json", 0), velmo_success) << command;
        EXPECT_EQ(test::largestDifference(perform(packed), original), 0) << command;
        EXPECT_EQ(velmo_deserialize_from_file(packed, "missing.json", 0), velmo_error_filenotfound);
    }
}

TEST_F(Project, FilesCanBeOpenedWhileAnotherThreadReplacesTheArchive)
{
    MusicRig packed({.basePath = ""});
    const std::string archive = pack("zip -q -0 band.zip band.json");
    require(velmo_set_archive(packed, archive.c_str()));
    velmo_mixer* mixer = packed;
    // The same archive is set again and again, so the file exists before and after each change.
    // Opening it must succeed at any moment, and the archive may also be replaced while the reader
    // is open.
    test::runSideBySide(
        20, [&](int) { require(velmo_set_archive(mixer, archive.c_str())); },
        [&]
        {
            velmo_reader reader;
            ASSERT_EQ(velmo_mixer_construct_reader(mixer, "band.json", &mixer->allocator, &reader), velmo_success);
            velmo_reader_destroy(&reader);
        });
}

TEST_F(Project, CompressedOrEncryptedFilesInArchivesAreRefused)
{
    MusicRig packed({.basePath = ""});
    // The second archive is stored without compression, so it is refused because of its encryption
    // alone. In both cases the archive itself can be set, and the error comes only when the file
    // is opened.
    for (const char* command : {"zip -q -9 band.zip band.json", "zip -q -0 -P secret band.zip band.json"})
    {
        require(velmo_set_archive(packed, pack(command).c_str()));
        EXPECT_EQ(velmo_deserialize_from_file(packed, "band.json", 0), velmo_error_unsupportedcompressionmethod);
    }
    require(velmo_set_archive(packed, ""));
    EXPECT_EQ(velmo_deserialize_from_file(packed, "band.json", 0), velmo_error_filenotfound);
}

TEST_F(Project, DamagedArchivesAreRefusedOrLoadedWithoutACrash)
{
    test::writeFile(band.folder / "a.json", defaults);
    // A small archive keeps the loops over all its bytes short. The option -fz adds Zip64 records,
    // so these get damaged too.
    const std::string path = pack("zip -q -0 -fz band.zip a.json tune.mid");
    const std::string whole = test::readFile(path);
    MusicRig packed({.basePath = ""});
    const auto loadFrom = [&](const std::string& bytes)
    {
        test::writeFile(path, bytes);
        const velmo_result result = velmo_set_archive(packed, path.c_str());
        return result == velmo_success ? velmo_deserialize_from_file(packed, "a.json", 0) : result;
    };

    // The record that ends an archive is at the end of the file, so every shortened file lacks at
    // least a part of it.
    for (size_t size = 1; size < whole.size(); ++size)
        ASSERT_EQ(loadFrom(whole.substr(0, size)), velmo_error_unknownformat) << size;
    std::set<velmo_result> results;
    for (size_t place = 0; place < whole.size(); ++place)
        for (const char value : {'\x00', '\x7F', '\xFF'})
            results.insert(loadFrom(std::string(whole).replace(place, 1, 1, value)));
    // Other errors are allowed as well. These four must occur, which shows that the damage reaches
    // different stages and that some changes don't prevent loading.
    for (const velmo_result expected :
         {velmo_success, velmo_error_unknown, velmo_error_filenotfound, velmo_error_reading})
        EXPECT_TRUE(results.contains(expected)) << expected;
}

} // namespace
