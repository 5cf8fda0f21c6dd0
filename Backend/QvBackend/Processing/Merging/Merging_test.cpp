// Tests how several microphone positions are mixed into a new one, from the mixer's faders to the sound of the new
// position.

#include "QvBackend/Sampler/InstrumentMerging.h"

#include "Backend/Utilities/DiskWriter.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Library/testing/TestLibrary.h"
#include "QvBackend/Processing/Merging/MixPasses.h"
#include "QvBackend/Processing/Merging/SampleMatching.h"
#include "QvBackend/Processing/Merging/SourceAnalysis.h"
#include "QvBackend/Processing/Merging/testing/MergeContent.h"
#include "QvBackend/SFZ/QvSFZFile.h"
#include "QvBackend/Sampler/Document/testing/Projects.h"
#include "QvBackend/Sampler/MergeLeftovers.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "support/FileSizeLimit.h"
#include "support/PowerCut.h"

#include "SecureFilesystem.h"

#include <gmock/gmock.h>

#include <future>

#include <sys/wait.h>
#include <unistd.h>

namespace Sampler::MicMerging
{
namespace
{

namespace fs = std::filesystem;
using testing::HasSubstr;

// Most tests load an instrument in `original`, merge it, and then compare positions, files or
// sound. `restored` is a second instance, for a reopened project or a competing process. merge()
// does the whole work, while run() and completeMerge() are called separately if a test needs to
// interfere between them.
struct Merging : testing::Test, test::WithoutLibraryFiles, test::Projects
{
    using Instrument = std::shared_ptr<QvInstrumentModel>;

    static constexpr test::Tone stereo{
        .frequency = 440, .seconds = 2, .amplitude = 0.5, .channels = 2, .sampleRate = 48000};

    // Adds the positions to the library before the instrument is loaded. The paths stay in
    // `paths`, so that a test can load another copy or damage the files.
    Instrument loadSines(test::Tone close = stereo, test::Tone room = stereo)
    {
        paths = test::writeSinePositions(drive, {{"close", "CLOSE", close}, {"room", "ROOM", room}});
        for (const auto& path : paths)
            library.importMicPositionFile(*files.loadMicPositionFile(path), false);
        return load(*files.loadInstrumentDefinition(paths));
    }

    /// Runs the merge on a worker thread. Until it has finished, plays notes on the calling thread.
    MergeOutcome run(const ProcessData& data, const RunObserver& observer = {})
    {
        // The references stay valid because this function doesn't return before the worker has
        // finished. The functions of `observer` are called during runMerge(), so they don't run on
        // the test's thread.
        auto worker = std::async(std::launch::async, [&] { return runMerge(data, observer); });
        while (worker.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready)
            original.play();
        return worker.get();
    }

    // Like the program, does the long part on a worker thread and completes the merge on the
    // calling thread.
    void merge(const Instrument& instrument, const std::string& name = "Custom 1")
    {
        const auto data = makeProcessData(model, *instrument, name);
        completeMerge(data, run(data));
        DiskWriter::finish();
    }

    /// Returns the titles of all positions. Positions that are switched off are in parentheses.
    static std::string listPositions(const Instrument& instrument)
    {
        // Each title is followed by a blank, also the last one. So expected texts end with a
        // blank, as in "CUSTOM 1 (CLOSE) (ROOM) ".
        std::string text;
        for (const auto& position : instrument->micPositions.snapshot())
            text += position->enabled.get() ? position->title.get() + " " : "(" + position->title.get() + ") ";
        return text;
    }

    // Treats the archive like a folder in the path. Works only for an instrument called "Strings"
    // and a position called "Custom 1".
    test::Audio readMerged(const std::string& prefix)
    {
        return test::readPackedSample(model.getEngine(), drive / "strings/custom 1/Strings - CUSTOM 1.qvarc" /
                                                             (prefix + " - CUSTOM 1.qvsound"));
    }

    // Creates the state in the middle of a merge, with a sample archive that isn't complete. The
    // returned object owns the files. To leave them behind, a test has to call release() on the
    // pointer in a process that dies.
    std::unique_ptr<NewPositionFiles> beginMerge(const std::string& name)
    {
        auto files = std::make_unique<NewPositionFiles>(determineMicPositionFiles("Strings", name, drive / "strings"));
        test::writeFile(files->getPaths().sampleArchivePath, "half of it");
        return files;
    }

    /// Runs `work` in a child process. The child then ends without calling any destructors, as if it had been killed.
    static void runAndDie(const std::function<void()>& work)
    {
        const auto child = fork();
        if (child == 0)
        {
            work();
            // Unlike exit(), doesn't run destructors of static objects or exit handlers. But local
            // objects of `work` have already been destroyed at this point, so `work` must leak
            // whatever should stay behind.
            _exit(0);
        }
        // When this returns, the system has released the locks of the child. Without waiting, its
        // merge could still look alive.
        waitpid(child, nullptr, 0);
    }

    // Includes the application data folder, so that a lock file that was left behind is noticed
    // too. The paths are sorted because the order of a directory iteration isn't specified.
    std::vector<fs::path> listAllFiles() const
    {
        std::vector<fs::path> paths;
        for (const fs::path& root : {drive, fs::path(QvBackendFileManager::getApplicationDataDirectoryPath())})
            std::ranges::copy(fs::recursive_directory_iterator(root), std::back_inserter(paths));
        std::ranges::sort(paths);
        return paths;
    }

    // Folders get the value 0, so a new empty folder changes the result as well. Lock files don't,
    // because they are in the application data folder.
    std::map<fs::path, std::size_t> hashDrive() const
    {
        std::map<fs::path, std::size_t> hashes;
        for (const auto& entry : fs::recursive_directory_iterator(drive))
            hashes[entry] = entry.is_regular_file() ? std::hash<std::string>()(test::readFile(entry)) : 0;
        return hashes;
    }

    /// Checks that `action` doesn't change the files on the drive or the microphone positions of the instrument, and
    /// that it doesn't add a new position to the library.
    void expectNoTrace(const Instrument& instrument, const std::function<void()>& action)
    {
        const auto before = std::pair(hashDrive(), listPositions(instrument));
        action();
        EXPECT_EQ(std::pair(hashDrive(), listPositions(instrument)), before);
        // Looks for a fixed id, so `action` has to use the name "Custom 1" for its merge.
        EXPECT_EQ(library.tryGetMicPositionWithKey(instrument->id.get(), "custom 1"), nullptr);
    }

    /// Runs a merge that must fail with exactly one message. Unlike run(), doesn't play notes meanwhile. Otherwise, the
    /// engine would also read the damaged source, and report it a second time.
    void expectFailure(const Instrument& instrument, const ProcessData& data, const std::string& detail,
                       const RunObserver& observer = {})
    {
        const test::ReportRecorder reports;
        // runMerge() doesn't throw here but returns the failure in its outcome. So completeMerge()
        // has to be called in this case too.
        expectNoTrace(instrument, [&] { completeMerge(data, runMerge(data, observer)); });
        const auto messages = reports.messages();
        // Has to be an ASSERT, because the next lines access the first message.
        ASSERT_EQ(messages.size(), 1u) << detail;
        EXPECT_EQ(messages[0].title, "Mic Merge Error");
        EXPECT_THAT(messages[0].detail, HasSubstr(detail));
        const test::ReportRecorder emptied;
    }

    // Makes a test fail if the program reported an error that the test didn't expect.
    void TearDown() override { EXPECT_TRUE(original.reports.messages().empty()); }

    QvSamplerModel& model = original.model;
    const QvBackendFileManager& files = QvBackendFileManager::getInstance();
};

TEST_F(Merging, TheMergedPositionHasTheMixOfTheFadersAndIsRestoredWithTheProject)
{
    const auto instrument = loadSines(stereo, {.frequency = 440, .seconds = 2, .amplitude = 0.4, .sampleRate = 48000});
    instrument->micPositions.at(1)->volume.set(-6.0f);
    instrument->micPositions.at(1)->balance.set(-50.0f);
    // The archive is still found as "Strings" below, so the control characters and the blank at
    // the beginning must not get into the file names.
    instrument->title.set(" Str\tings\r\n");
    // Has to exist before the merge starts, to observe its writes. After the merge, a power cut
    // must not cost any file of the new position.
    const test::PowerCut powerCut(drive);
    merge(instrument);
    EXPECT_THAT(powerCut.lostFiles(), testing::IsEmpty());

    EXPECT_EQ(listPositions(instrument), "CUSTOM 1 (CLOSE) (ROOM) ");
    const auto file = files.loadMicPositionFile(instrument->micPositions.at(0)->filePath.get());
    for (int layer = 0; const auto* prefix : {"soft0", "loud0"})
    {
        const auto sample = readMerged(prefix);
        // With the same close position at its original volume, another test gets 0.8913 from two
        // equal sources, so each contributes 0.4457. The rest comes from the room: 0.2428 on the
        // left and 0.1214 on the right. So a balance of -50 halves the right side.
        EXPECT_NEAR(test::peak(test::channelOf(sample.samples, 0, 2)), 0.6885, 1e-4);
        EXPECT_NEAR(test::peak(test::channelOf(sample.samples, 1, 2)), 0.5671, 1e-4);
        const auto layers = file->getArrayItems("articulations[0].dynamicsOptions.dynamicLayers");
        // The root mean square of both channels together. The mean square of a sine is half its
        // squared peak, so this is the root of (0.6885² + 0.5671²) / 4, which is 0.4460.
        EXPECT_NEAR(layers.at(layer++).getValue<double>("loudness"), 0.4460, 1e-4);
    }

    const auto sound = original.play();
    // Compares the ratio of the sides, because the volume of the playback changes both by the same
    // factor.
    EXPECT_NEAR(test::peak(sound[0]) / test::peak(sound[1]), 0.6885 / 0.5671, 1e-3);
    restore();
    EXPECT_EQ(listPositions(restored.model.instruments.at(0)), "CUSTOM 1 (CLOSE) (ROOM) ");
    EXPECT_LT(test::largestDifference(restored.play()[0], sound[0]), 1e-6);
}

TEST_F(Merging, TheMergedPositionSoundsLikeTheAudibleSources)
{
    // Each position has its own frequency, so its level can be measured separately in the sound of
    // the mix.
    const double frequencies[] = {400, 600, 900, 1300};
    const auto tone = [&](int index)
    {
        return test::Tone{
            .frequency = frequencies[index], .seconds = 2, .amplitude = 0.2, .channels = 2, .sampleRate = 48000};
    };
    paths = test::writeSinePositions(
        drive,
        {{"close", "CLOSE", tone(0)}, {"room", "ROOM", tone(1)}, {"far", "FAR", tone(2)}, {"hall", "HALL", tone(3)}});
    for (const auto& path : paths)
        library.importMicPositionFile(*files.loadMicPositionFile(path), false);
    const auto instrument = load(*files.loadInstrumentDefinition(paths));
    const auto listen = [&]
    {
        std::vector<double> levels;
        const auto sound = original.play();
        // First adds the four levels of the left side, then those of the right side. So index 1 is
        // the room on the left, and index 5 is the room on the right.
        for (const int side : {0, 1})
            for (const double frequency : frequencies)
                levels.push_back(test::amplitudeAt(sound[side], frequency, 48000));
        return levels;
    };

    // The volume of the instrument still applies when the new position is played. If the merge
    // mixed it in as well, it would count twice, and the levels would differ.
    instrument->volume.set(-5);
    for (int index = 0; const auto& position : instrument->micPositions.snapshot())
    {
        // The positions get 0, -6, -12 and -18 dB, and a balance of 0, 25, 50 and 75. The room
        // isn't solo, and the hall is solo but also muted. So only the close and the far position
        // are audible.
        position->volume.set(-6.0f * index);
        position->balance.set(25.0f * index);
        position->solo.set(index != 1);
        position->mute.set(index == 3);
        ++index;
    }
    const auto before = listen();
    merge(instrument);
    const auto after = listen();
    // Allows 1 % of the level, plus a small constant for the silent positions, for which 1 % would
    // be almost nothing.
    for (std::size_t index = 0; index < before.size(); ++index)
        EXPECT_NEAR(after[index], before[index], 0.01 * before[index] + 1e-4) << index;
    // Makes sure that the comparison isn't just silence with silence, and that the room and the
    // hall were really silent before the merge.
    EXPECT_GT(before[0], 0.01);
    EXPECT_LT(before[1], 1e-3);
    EXPECT_LT(before[3], 1e-3);
}

TEST_F(Merging, APositionWithAnyAllowedNameCanBePlayed)
{
    const auto instrument = loadSines();
    // The titles and names contain text that could be mistaken for something else: the separator
    // at the end of a name, comments and macros of SFZ files, and extensions of archives. The last
    // title is empty.
    const std::pair<const char*, const char*> titlesAndNames[] = {
        {"Strings", " Two  blanks "}, {"Strings", "-"},     {"Strings", "A -"},       {"Vln.1  (ä) \"x\"", "R&B's + 2"},
        {"#define $a // b", "Sharp"}, {"A.qvmeta", "Meta"}, {"A.qvarc B", "Archive"}, {"", "Untitled"}};
    for (const auto& [title, name] : titlesAndNames)
    {
        instrument->title.set(title);
        merge(instrument, name);
        // The new position must be first and the next one switched off. So from the second round
        // on, the source is the position from the round before, and its unusual name has to work
        // for reading too.
        EXPECT_THAT(listPositions(instrument), testing::StartsWith(makeMicPositionTitle(name) + " (")) << title;
        EXPECT_GT(test::peak(original.play()[0]), 0.1f) << title << ", " << name;
    }
}

TEST_F(Merging, RenamedArchivesInTheSameFolderPlayAndMergeTheirOwnSamples)
{
    const auto place = [&](double frequency, const fs::path& folder, const std::string& name, int channel)
    {
        auto tone = stereo;
        tone.frequency = frequency;
        const fs::path written = test::writeSinePositions(drive, {{"close", "CLOSE", tone}}).front();
        fs::create_directories(folder);
        // Renames only the archives. The names of the files inside stay as they were written.
        for (const auto* extension : {".qvmeta", ".qvarc"})
            fs::rename(written.parent_path().replace_extension(extension), folder / (name + extension));
        return load(*files.loadInstrumentDefinition({folder / (name + ".qvmeta") / (name + ".qvmf")}), channel);
    };
    const auto hear = [&](int channel) { return test::pitch(original.play(60, channel)[0], original.sampleRate); };

    for (const std::string first : {"Violin", "strings - CLOSE"})
    {
        // Removes the instruments of the previous round, because they would play on the same
        // channels.
        original.model.clearInstruments();
        const auto folder = drive / first / "close";
        place(400, folder, first, 1);
        // Both pairs of archives are in one folder, but have different pitches. If the samples
        // were taken from the wrong archive, channel 2 would play 400 Hz.
        const auto cello = place(600, folder, "Cello", 2);
        EXPECT_NEAR(hear(1), 400, 0.5) << first;
        EXPECT_NEAR(hear(2), 600, 0.5) << first;
        merge(cello);
        // The pitch must also stay the same after the merge, which shows that the mixer read the
        // samples of the right archive.
        EXPECT_NEAR(hear(2), 600, 0.5) << first;
    }
}

TEST_F(Merging, AMixAboveFullScaleIsLoweredAndKeepsItsSampleRate)
{
    // Two equal sources at full scale add up to more than 1. Because they have the same shape, the
    // lowered mix must be identical to one of them.
    const test::Tone full{.frequency = 441, .seconds = 2, .amplitude = 1.0, .channels = 2, .sampleRate = 44100};
    merge(loadSines(full, full));

    const auto sample = readMerged("loud0");
    EXPECT_LT(test::largestDifference(sample.samples, test::sine(full).samples), 1e-6);
    // Checks the sample rate that is stored with the sample. If it were 48000 instead of 44100,
    // the tone would be heard at 480 Hz.
    EXPECT_NEAR(test::pitch(original.play()[0], original.sampleRate), 441, 0.5);
}

TEST_F(Merging, ALongerSourceKeepsItsTailAndOneWithManyChannelsIsSkipped)
{
    auto shorter = stereo, wide = stereo;
    shorter.seconds = 0.5;
    wide.seconds = 3;
    wide.channels = 4;
    const auto sources = test::writeSinePositions(drive, {{"a", "A", shorter}, {"b", "B", wide}, {"c", "C", stereo}});
    const auto mixMap = createSampleReferenceMap(createArticulationSourceMap(std::vector<MixSourceDescription>{
                                                     {sources[0], {0.5f}}, {sources[1]}, {sources[2]}}),
                                                 "Mix");
    const auto queue = createSampleMixQueue(mixMap);

    // The first source has an amplitude of 0.5 and a volume of 0.5, and the last one has 0.5. They
    // have the same phase, so the peak is 0.25 + 0.5 = 0.75.
    for (const auto pass : {calculatePeakLevel, calculatePeakLevel_parallel})
        EXPECT_NEAR(pass(&model.getEngine(), queue, {}), 0.75, 1e-4);
    for (const auto pass : {mixFilesToDestinationArchive, mixFilesToDestinationArchive_parallel})
    {
        const auto samples = pass(&model.getEngine(), queue, folder / "mix.qvarc", 1.0f, {}).mixedSamples;
        ASSERT_EQ(samples.size(), 2u);
        EXPECT_EQ(samples[0].destinationName, "loud0 - MIX.qvsound");
        // Two channels of 2 s each. The source with four channels is 3 s long, so its length must
        // not count.
        EXPECT_EQ(samples[0].sampleCount, 2u * 2 * 48000);
        // Both sources sound in the first quarter, with an amplitude of 0.75. In the other three
        // quarters, only the longer one is left, with 0.5. The average of the squares is divided
        // by 4 for the quarters and by 2 for the sine, which gives 0.164.
        EXPECT_NEAR(samples[0].meanSquare, (0.75 * 0.75 + 3 * 0.5 * 0.5) / 8, 1e-3);
        // A progress callback that returns true stops the pass, which then returns no samples.
        EXPECT_TRUE(pass(&model.getEngine(), queue, folder / "mix.qvarc", 1.0f, [](double) { return true; })
                        .mixedSamples.empty());
    }
}

TEST_F(Merging, PresetsAndLegatoTransitionsAreMergedTooAndTheResultCanBeMergedAgain)
{
    const auto instrument = load(install(content::describeTestTone(), content::Packaging::packed));
    merge(instrument);

    const auto path = instrument->micPositions.at(0)->filePath.get();
    const auto patches = collectArticulationData(*files.loadMicPositionFile(path), path);
    EXPECT_EQ(patches.size(), 6u);
    for (const auto& patch : patches)
    {
        const fs::path patchPath = getArticulationFilePath(patch.info);
        EXPECT_NEAR(patch.layerNodes.at(0).getValue<double>("loudness"), 0.3151, 1e-3) << patchPath;
        const auto text = files.loadSFZFile(patchPath);
        for (const auto& region : text->getGroups().at(0).regions)
        {
            const auto sample = resolveContentPath(patchPath.parent_path(), region.at("sample"));
            // The path goes from the patch up out of the metadata archive and into the sample
            // archive beside it. A wrong number of ".." would end in another folder.
            EXPECT_EQ(sample.parent_path(), drive / "testtone/custom 1/Test Tone - CUSTOM 1.qvarc");
            EXPECT_NO_THROW(securefilesystem::StreamingFilesystem::OpenFile(sample));
        }
    }

    {
        // Makes the sources unavailable until the end of this block. So whatever is heard here
        // comes from the merged archive. The room has to be back for the second merge below.
        const test::Unplugged close(drive / "testtone/close"), room(drive / "testtone/room");
        restored.model.loadInstrument(*files.loadInstrumentDefinition({path}));
        restored.model.instruments.at(0)->micPositions.at(0)->enabled.set(true);
        test::pressKeySwitch(restored, 26);
        EXPECT_EQ(test::listen(restored), "pmloud | pmloud");

        test::pressKeySwitch(restored, 27);
        restored.noteOn(58);
        restored.render(9600);
        // The first note is still held, so this is a legato transition. It has a frequency of its
        // own, by which it is recognized.
        restored.noteOn(60);
        const auto transition = restored.render(4800);
        for (const int side : {0, 1})
            EXPECT_GT(test::amplitudeAt(transition[side], content::getTestToneTransitionFrequency(), 48000), 0.02);
    }

    // After the first merge, only the new position is switched on. Together with the room, it
    // becomes a source of the second merge.
    instrument->tryGetMicPositionWithId("room")->enabled.set(true);
    merge(instrument, "Again");
    EXPECT_EQ(listPositions(instrument), "AGAIN (CUSTOM 1) (CLOSE) (ROOM) ");
    const auto sound = original.play();
    EXPECT_NEAR(test::peak(sound[1]) / test::peak(sound[0]), 2, 0.01);
}

TEST_F(Merging, AllCopiesOfAnInstrumentGetThePositionButOnlyTheMergedCopyEnablesIt)
{
    const auto first = loadSines();
    const auto second = load(*files.loadInstrumentDefinition(paths));
    merge(second);
    // The copy that wasn't merged keeps its old positions switched on, so it sounds as before.
    EXPECT_EQ(listPositions(first), "(CUSTOM 1) CLOSE ROOM ");
    EXPECT_EQ(listPositions(second), "CUSTOM 1 (CLOSE) (ROOM) ");
}

TEST_F(Merging, AnotherInstanceCannotOverwriteAMergedPosition)
{
    const auto instrument = loadSines();
    // Creates the second instance before the merge, so it starts without the new position.
    restore();
    auto& other = *restored.model.instruments.at(0);
    merge(instrument);
    // This folder doesn't belong to a position. Its name is taken nevertheless, even if the case
    // of the letters differs.
    fs::create_directory(drive / "strings/Notes");

    const auto taken = listTakenNames(restored.model, other);
    for (const auto* name : {"close", "Custom 1", "notes"})
        EXPECT_THAT(findNameError(name, taken), HasSubstr("already exists"));

    const auto before = hashDrive();
    // Skips the check of the name. So runMerge() itself has to refuse, without changing the files
    // that the first instance has written.
    EXPECT_NE(runMerge(makeProcessData(restored.model, other, "Custom 1")).failure, nullptr);
    EXPECT_EQ(hashDrive(), before);
}

TEST_F(Merging, WithAllPositionsSilentNothingHappens)
{
    const auto instrument = loadSines();
    instrument->micPositions.at(0)->enabled.set(false);
    instrument->micPositions.at(1)->mute.set(true);
    // One position is switched off and the other one is muted, so there is nothing to mix. This
    // isn't an error: TearDown() would find a message.
    expectNoTrace(instrument, [&] { merge(instrument); });
}

TEST_F(Merging, CancellingAtAnyStageChangesNothing)
{
    const auto instrument = loadSines();
    const auto data = makeProcessData(model, *instrument, "Custom 1");
    for (const std::string stage : {"Collecting", "Calculating", "Mixing", "Recalculate", "Create"})
        // With 0, the merge is cancelled at the beginning of the stage. With 1, it is cancelled when the stage calls
        // `shouldStop` for the second time.
        for (const int callsBeforeCancelling : {0, 1})
        {
            std::string status;
            int calls = 0;
            const RunObserver observer{.setStatus = [&](const std::string& text) { status = text; },
                                       .shouldStop = [&]
                                       { return status.starts_with(stage) && calls++ >= callsBeforeCancelling; }};
            expectNoTrace(instrument, [&] { completeMerge(data, run(data, observer)); });
            // If the status has changed, the merge has gone on to another stage after it was
            // cancelled.
            EXPECT_THAT(status, testing::StartsWith(stage));
        }

    // If the editor is closed after runMerge(), completeMerge() isn't called. The new files must be deleted in this
    // case too.
    expectNoTrace(instrument, [&] { EXPECT_NE(run(data).files, nullptr); });
}

TEST_F(Merging, FilesOfAKilledMergeAreDeletedWhenAProcessGetsWriteAccess)
{
    const auto instrument = loadSines();
    const auto before = listAllFiles();
    // The first child dies while its files are still in the working folder. The second one dies
    // after it has published the files, but before the library lists them.
    runAndDie([&] { beginMerge("Custom 1").release(); });
    runAndDie([&] { beginMerge("Custom 2").release()->publish(); });
    // The name of the first merge is still free, because its unfinished files aren't in the folder
    // of the new position.
    EXPECT_EQ(findNameError("Custom 1", listTakenNames(model, *instrument)), "");

    // This merge belongs to the running process and holds its lock. So its files must survive
    // while those of the dead processes are deleted.
    auto alive = beginMerge("Custom 3");
    library.readonly.set(true);
    {
        // Created while the library is readonly, and destroyed before the files are checked. The
        // change in between gives the write access that the deletion needs.
        const MergeLeftovers atStart;
        library.readonly.set(false);
    }
    EXPECT_TRUE(fs::exists(alive->getPaths().sampleArchivePath));
    alive.reset();
    EXPECT_EQ(listAllFiles(), before);
}

TEST_F(Merging, AMergeFirstDeletesTheFilesOfKilledMergesThatTheLibraryDoesNotList)
{
    const auto instrument = loadSines();
    merge(instrument);
    const auto before = listAllFiles();
    // Created with `new` and never deleted, so that the lock file stays. It names a position that
    // the library lists, so only the lock file may be deleted.
    runAndDie([&] { new MergeLockFile(drive / "strings/custom 1"); });
    runAndDie([&] { beginMerge("Custom 2").release()->publish(); });
    // The killed merge has left files in the folder for the same name. They have to be gone before
    // this merge can use it. The new files are deleted with the outcome, so the list is the same
    // as before.
    run(makeProcessData(model, *instrument, "Custom 2"));
    EXPECT_EQ(listAllFiles(), before);
}

TEST_F(Merging, APositionThatTheLibraryMayListIsNeverDeleted)
{
    const auto instrument = loadSines();
    merge(instrument);
    const auto before = hashDrive();
    const auto clearAway = [&](const QvLibraryModel& listing)
    {
        // Pretends that the merge of the listed position was killed. Now the library alone decides
        // whether its folder is deleted.
        runAndDie([&] { new MergeLockFile(drive / "strings/custom 1"); });
        removeLeftovers(MergeLeftovers::makeIsListed(listing));
        return hashDrive();
    };

    fs::create_directory_symlink(drive, folder / "link");
    const auto merged = library.tryGetMicPositionWithKey(instrument->id.get(), "custom 1");
    // The library now lists the position through a link, while the lock file contains the direct
    // path. If only the texts were compared, the position would seem to be missing.
    merged->filePath.set(folder / "link" / fs::relative(merged->filePath.get(), drive));
    EXPECT_EQ(clearAway(library), before);

    // A library file that can't be read doesn't tell which positions are listed. So nothing may be
    // deleted.
    test::writeFile(QvBackendFileManager::getLibraryFilePath(), "{");
    EXPECT_EQ(clearAway(QvLibraryModel()), before);
    const test::ReportRecorder emptiedReports;
}

TEST_F(Merging, RestoringAProjectOrChangingTheSampleRateDoesNotDisturbAMerge)
{
    const auto data = makeProcessData(model, *loadSines(), "Custom 1");
    const auto project = model.serialize();
    auto worker = std::async(std::launch::async, [&] { return runMerge(data); });
    // Checks the worker at the end of the loop, so the project is restored at least once, even if
    // the merge is very quick.
    do
    {
        model.deserialize(project);
        for (const std::uint32_t rate : {44100, 48000})
            model.getRenderer().prepareToPlay(rate, original.blockFrames);
    } while (worker.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready);
    completeMerge(data, worker.get());

    // Restoring has replaced the instrument from which the merge was started. The new copy gets
    // the position, but switched off, like other copies.
    EXPECT_EQ(listPositions(model.instruments.at(0)), "(CUSTOM 1) CLOSE ROOM ");
    EXPECT_NEAR(test::peak(readMerged("soft0").samples), 0.8913, 1e-4);
}

TEST_F(Merging, ThePositionIsAddedToTheLibraryEvenIfItsInstrumentWasRemoved)
{
    const auto instrument = loadSines();
    const auto data = makeProcessData(model, *instrument, "Custom 1");
    model.removeInstrument(instrument);
    completeMerge(data, run(data));
    // Creates a new model of the library, which reads the stored file. So the entry must have been
    // saved, and not only be in the memory of `library`.
    EXPECT_NE(QvLibraryModel().tryGetMicPositionWithKey("strings", "custom 1"), nullptr);
}

TEST_F(Merging, ADamagedOrMissingSourceEndsTheMergeWithOneMessage)
{
    const auto instrument = loadSines();
    const auto data = makeProcessData(model, *instrument, "Custom 1");
    const auto samples = micPositionFilePathToQvarcFile(paths[1]), metadata = getPathToQvmetaFile(paths[1]);
    const auto expectWith = [&](const fs::path& path, const auto& damage, const std::string& detail)
    {
        // Reads the file before it becomes unavailable. A damaged copy then takes its place, or
        // nothing if `damage` has removed all bytes. At the end of the function, the original is
        // back for the next case.
        auto bytes = test::readFile(path);
        const test::Unplugged sound(path);
        damage(bytes);
        if (!bytes.empty())
            test::writeFile(path, bytes);
        expectFailure(instrument, data, detail);
    };
    // The returned function copies both texts, because the parameters don't exist any more when it
    // is called. If `from` isn't found, replace() throws, so the test can't pass with an undamaged
    // file.
    const auto replacing = [](std::string from, std::string to)
    { return [=](std::string& bytes) { bytes.replace(bytes.find(from), from.size(), to); }; };

    expectWith(
        samples, [](std::string& bytes) { bytes.clear(); }, "Can't open " + samples.string());
    // Overwrites 500 bytes and keeps the size. The archive can still be opened, and the error
    // appears only when the samples are decoded.
    expectWith(
        samples, [](std::string& bytes) { bytes.replace(bytes.size() * 3 / 4, 500, 500, 'x'); },
        "Can't decode " + samples.string());
    expectWith(
        metadata, [](std::string& bytes) { bytes.resize(bytes.size() / 2); }, "Can't open " + paths[1]);
    // In this case and the next, the new text is as long as the old one. So the positions inside
    // the archive stay right, and only the SFZ text is wrong.
    expectWith(metadata, replacing("<group>", "<group "), "Unable to open source SFZ file!");
    expectWith(metadata, replacing("hivel=63", "hivel=xx"), "is not a number");
}

TEST_F(Merging, SourcesThatCannotBeMixedEndTheMergeWithOneMessage)
{
    auto slower = stereo;
    slower.sampleRate = 44100;
    const auto instrument = loadSines(stereo, slower);
    expectFailure(instrument, makeProcessData(model, *instrument, "Custom 1"), "sample rates");
    // This name would lead out of the instrument's folder. The sample rates still differ, but the
    // only message must be about the name.
    expectFailure(instrument, makeProcessData(model, *instrument, "../away"), "Only letters, digits");

    // These positions are installed as plain files, without archives.
    const auto plain = load(install());
    expectFailure(plain, makeProcessData(model, *plain, "Custom 1"),
                  "Only microphone positions that are packed in archives can be merged.");
}

TEST_F(Merging, WriteErrorsEndTheMergeWithOneMessage)
{
    const auto instrument = loadSines();
    const auto data = makeProcessData(model, *instrument, "Custom 1");
    for (const auto& [stage, room] : {std::pair<std::string, rlim_t>("Mixing", 50'000), {"Create", 1000}})
    {
        // The limit starts only with the chosen stage, so the stages before it can write. It is
        // lifted as soon as run() has returned, so it doesn't affect the checks.
        std::optional<test::FileSizeLimit> disk;
        const RunObserver observer{.setStatus = [&](const std::string& status)
                                   {
                                       if (status.starts_with(stage))
                                           disk.emplace(room);
                                   }};
        expectNoTrace(instrument,
                      [&]
                      {
                          const auto outcome = run(data, observer);
                          disk.reset();
                          // Has to be an ASSERT, because std::rethrow_exception() must not be
                          // called with null.
                          ASSERT_NE(outcome.failure, nullptr);
                          EXPECT_THROW(std::rethrow_exception(outcome.failure), securefilesystem::WriteError);
                      });
    }

    library.readonly.set(true);
    expectFailure(instrument, data, "readonly");
    library.readonly.set(false);

    // A file is where the folder of the new position should be. expectFailure() also checks that
    // this file stays unchanged.
    test::writeFile(drive / "strings/custom 1", "in the way");
    expectFailure(instrument, data, "Can't create the folder");
}

} // namespace
} // namespace Sampler::MicMerging
