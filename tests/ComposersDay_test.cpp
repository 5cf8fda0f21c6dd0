// Tests a whole working day with the player, from the download of an instrument to the finished project. The test
// clicks and types in the real editor, and listens to the result after each step. It uses the instrument "testpages",
// whose tones tell which articulation is playing (see TestPages.h).

#include "QvBackend/Download/testing/ShopRig.h"
#include "QvFrontend/ArticulationMap/testing/MapRig.h"
#include "QvFrontend/ArticulationOptions/Envelope/LabQvCircleComponent.h"
#include "QvFrontend/ArticulationOptions/RoundRobin/QvRoundRobinControl.h"
#include "QvFrontend/Download/QvSuggestedDownloadDialogView.h"
#include "QvFrontend/Keyboard/QvKeyboardComponent.h"
#include "QvFrontend/Keyboard/QvKeyboardScrollBar.h"
#include "QvFrontend/Library/testing/LibraryPageRig.h"
#include "QvFrontend/MissingFiles/QvMissingFilesDialogue.h"
#include "QvFrontend/Mixer/testing/MixerRig.h"
#include "QvFrontend/Options/QvOptionsView.h"
#include "QvFrontend/Performance/testing/PerformanceRig.h"
#include "QvFrontend/Search/QvSearchView.h"
#include "QvFrontend/Shop/testing/WebPage.h"
#include "testing/HeardTones.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;
using Tile = test::LibraryPageRig::Tile;
using LibraryRow = test::LibraryPageRig::Row;

/// The instrument is loaded twice. These are the MIDI channels of the two copies.
constexpr int first = 1, second = 2;
constexpr int middleC = 60;
/// The number of the MIDI controller that the knob on the composer's keyboard sends.
constexpr int knob = 16;

/// One session with the stand-alone player, from its start to its end.
class Composer : test::MixerRig
{
public:
    Composer() : MixerRig({.standalone = true}) { resizeEditor(1380, 840); }
    ~Composer() { EXPECT_THAT(test::getTexts(reports), IsEmpty()); }

    void downloadFromTheStore()
    {
        EXPECT_FALSE(isShowing<Tile>());
        click("Store");
        test::WebPage page(*this, test::findIn<QvBrowserView>(getEditor()));
        await("the store", [&] { return page.waitUntilPageIsSeen(true); });
        page.ask("JSON.stringify(app.status)");
        page.clickInPage("[data-id=testpages] .download");

        await("the question for a disk", [&] { return isShowing("Start Download"); });
        chooseOwnHome(find<QvSuggestedDownloadDialogView>().volumeBox);
        answer("Start Download");
        await("the download", [&] { return !model.getLibraryModel().installationIsInProgress(); });
    }

    void findItInTheLibraryAndLoadItByDoubleClick()
    {
        click("Library");
        click(find<Tile>().browseButton);
        doubleClick(test::LibraryPageRig::getTitleOf(find<LibraryRow>()));
        awaitInstruments(1);
        EXPECT_EQ(hear(first), "rr1");
    }

    void searchForItAndLoadItByDrag()
    {
        ASSERT_EQ(search("pag"), 1);
        auto& map = find<QvArticulationMapItemsView>();
        drag({find<QvSearchView>().resultTree, 150, 25}, {map, map.getWidth() / 2, map.getHeight() - 30});
        awaitInstruments(2);
        EXPECT_EQ(hear(second), "rr1");
        saveScreenshot("day-loaded");
    }

    /// The on-screen keyboard plays the selected instrument, which is the one that was loaded last.
    void playAndSwitchArticulations()
    {
        click("Performance");
        EXPECT_EQ(hearKeyOnScreen(middleC), "rr2");

        EXPECT_EQ(hearKeyOnScreen(25), "");
        EXPECT_EQ(hearKeyOnScreen(middleC), "dyn4");

        click(getRow(second, "Variations"));
        EXPECT_EQ(hearKeyOnScreen(middleC), "var1");

        test::awaitTimers(*this);
        test::clickCard(*this, "Legato");
        EXPECT_EQ(hearKeyOnScreen(middleC), "leg");
        EXPECT_EQ(hear(first), "rr2");
    }

    void shapeAnEnvelope()
    {
        click(getRow(second, "Legato"));
        const auto steady = strike(second)[0];
        click("Env");
        dragBy(*findAll<LabQvCircleComponent>().at(1), 45, 0);

        const auto swelling = strike(second)[0];
        const auto levelAt = [](test::Signal note, int ms)
        { return test::peak(note.subspan(ms * sampleRate / 1000, 480)); };
        EXPECT_LT(levelAt(swelling, 200), levelAt(steady, 200) / 4);
        EXPECT_NEAR(levelAt(swelling, 200) / levelAt(swelling, 100), 2, 0.2);
    }

    void switchOffARoundRobin()
    {
        click(getRow(second, "Repetitions"));
        click(find<juce::TextButton>("RR"));
        auto& ring = find<QvRoundRobinControl>();
        click({ring, ring.getOuterCircleBounds().getRelativePoint(0.5f, 0.94f).roundToInt()});
        EXPECT_THAT((std::array{hear(second), hear(second), hear(second), hear(second)}),
                    ElementsAre("rr1", "rr3", "rr1", "rr3"));
    }

    void moveTheKeySwitches()
    {
        auto& bar = find<QvKeyboardScrollBar>();
        constexpr int pixelsOfAnOctave = 103;
        dragBy({bar, bar.getLayout().ksArrows.both.getCentre()}, pixelsOfAnOctave, 0);

        hear(second, 36 + 4);
        EXPECT_EQ(hear(second), "var1");
        hear(second, 24);
        EXPECT_EQ(hear(second), "var1");
        hear(second, 36);
    }

    void makeAPolyMap()
    {
        click(getRow(first, "Test Pages"));
        click(getRow(first, "Dynamics"));
        click("SwitchModePoly");
        click(getRow(first, "Legato"), test::ctrl);
        saveScreenshot("day-poly-map");

        turn(20, 127);
        EXPECT_EQ(hear(first), "leg");
        turn(20, 0);
        EXPECT_EQ(hear(first), "dyn4");
    }

    void teachThePolyMapAKnob()
    {
        constexpr int polyMapRow = 6;
        click("Options");
        auto& learnButton = find<QvOptionsView>().controllerMap.getControllerMapEntry(polyMapRow).learnButton;
        click(learnButton);
        render(blockFrames);
        turn(knob, 64);
        await("the knob to be learned", [&] { return !learnButton.getToggleState(); });

        turn(knob, 127);
        EXPECT_EQ(hear(first), "leg");
        turn(20, 0);
        EXPECT_EQ(hear(first), "leg");
    }

    /// The microphone position CLOSE is heard on the left channel, and ROOM on the right one.
    void balanceTheMicrophones()
    {
        const auto before = measure(first);
        showMixer();
        click({getMicStrip(1).volumeSlider, 20, 110});

        const auto after = measure(first);
        EXPECT_NEAR(after[0], before[0], 0.001);
        EXPECT_THAT(after[1] / before[1], testing::AllOf(testing::Gt(0.3), testing::Lt(0.7)));
    }

    void sendTheRoomToOutputs3And4()
    {
        for (const int channel : {first, second})
        {
            const auto before = measure(channel);
            click(getMicStrip(1, channel - 1).outputComboBox);
            chooseMenuItem("3/4 out");
            expectLevels(measure(channel), {before[0], 0, 0, before[1]});
        }
    }

    /// After the merge, both positions are heard on the outputs of the new position, and are as loud as before.
    void mergeTheMicrophones()
    {
        const auto before = measure(first);
        click(getMainStrip().mergeButton);
        enterText("Blend");
        await("the merge",
              [&] { return listMicStrips() == "BLEND (CLOSE) (ROOM)" && !isShowing<juce::AlertWindow>(); });
        test::waitForRows(*this);
        saveScreenshot("day-merged");

        EXPECT_EQ(hear(first), "leg");
        expectLevels(measure(first), {before[0], before[3], 0, 0});
    }

    /// Plays some notes whose sound depends on everything that was changed before. Afterwards, the key switches and the
    /// round robin are in the same state as before.
    test::Outputs playThePiece()
    {
        test::Outputs piece(4);
        const auto add = [&](int channel, int key = middleC)
        {
            const auto note = strike(channel, key);
            for (std::size_t output = 0; output < piece.size(); ++output)
                std::ranges::copy(note[output], std::back_inserter(piece[output]));
        };
        for (const int position : {0, 127})
        {
            turn(knob, position);
            add(first);
        }
        for (const int key : {middleC, 64, 36 + 3, 67, 36})
            add(second, key);
        for (const std::size_t output : {0, 1, 3})
            EXPECT_GT(test::peak(piece[output]), 0.01) << "output " << output + 1;
        return piece;
    }

    void save(const fs::path& project)
    {
        chooseFromProjectMenu("Save", project);
        await("the project's file", [&] { return fs::exists(project); });
    }

    void openAndRelocate(const fs::path& project, const fs::path& newPlace)
    {
        chooseFromProjectMenu("Load", project);
        EXPECT_EQ(find<QvMissingFilesDialogueListBox>().getEntries().joinIntoString(", "),
                  "Test Pages - BLEND, Test Pages - CLOSE, Test Pages - ROOM");
        EXPECT_EQ(hear(first), "");

        answer("Relocate...");
        chooseFile(juce::File(newPlace.string()));
        await("the search", [&] { return !isShowing<QvMissingFilesDialogue>(); });
        awaitInstruments(2);
    }

    void deleteTheCollection()
    {
        click("Library");
        click(find<Tile>().optionsButton);
        answer("Delete From Disk");
        answer("Yes, Delete");
        await("the tile to go", [&] { return !isShowing<Tile>(); });

        EXPECT_TRUE(model.instruments.empty());
        EXPECT_EQ(hear(first), "");
        EXPECT_EQ(search("pag"), 0);
    }

private:
    /// The peak levels of the outputs 1 to 4.
    using Levels = std::array<double, 4>;

    void await(const std::string& what, const std::function<bool()>& condition)
    {
        if (!waitUntil(condition, std::chrono::minutes(3)))
            throw std::runtime_error("Timed out while waiting for " + what);
    }

    void awaitInstruments(std::size_t count)
    {
        await("the instruments", [&] { return model.instruments.size() == count; });
        test::waitForRows(*this);
    }

    /// Chooses the disk that contains the home folder of the test. The test must not write to the other disks of the
    /// machine.
    void chooseOwnHome(juce::ComboBox& disks)
    {
        const auto volumes = QvBackendFileManager::getContentDeliveryVolumes();
        const auto isHome = [](const auto& volume)
        { return volume->contentFolder == QvBackendFileManager::getSystemVolumeBaseDirPath(); };
        click(disks);
        chooseMenuItem(disks.getItemText(static_cast<int>(std::ranges::find_if(volumes, isHome) - volumes.begin())));
    }

    /// Returns the number of results.
    int search(const juce::String& text)
    {
        click("Search");
        enterText(text);
        return find<QvSearchView>().results.getNumSubItems();
    }

    /// Returns the row with this title in the articulation map, which is the list of loaded instruments. The first row
    /// with this title belongs to channel 1, and the second one to channel 2.
    juce::Label& getRow(int channel, const juce::String& title)
    {
        auto labels = test::findAllIn<juce::Label>(find<QvArticulationMapItemsView>(), title);
        std::ranges::sort(labels, {}, &juce::Component::getScreenY);
        return *labels.at(static_cast<std::size_t>(channel - 1));
    }

    void chooseFromProjectMenu(const juce::String& item, const fs::path& project)
    {
        click("InstanceMenuButton");
        chooseMenuItem("\t" + item);
        chooseFile(juce::File(project.string()));
    }

    test::Spot getKey(int key)
    {
        auto& keys = find<QvKeyboardComponent>();
        const auto area = keys.getRectangleForKey(key).toNearestInt();
        return {keys, area.getCentreX(), area.getBottom() - 3};
    }

    /// `begin` starts a note, and `end` ends it a quarter of a second later. Returns the sound between these calls, but
    /// only after the note has died away.
    test::Outputs listen(const std::function<void()>& begin, const std::function<void()>& end)
    {
        // After an edit, the player rebuilds the changed patches one by one between blocks. Render a few blocks first,
        // so that all patches are ready.
        render(4 * blockFrames);
        begin();
        auto held = render(sampleRate / 4);
        end();
        render(sampleRate * 3 / 2);
        tick();
        return held;
    }

    test::Outputs strike(int channel, int key = middleC)
    {
        return listen([&] { noteOn(key, channel); }, [&] { noteOff(key, channel); });
    }

    std::string hear(int channel, int key = middleC) { return test::listHeardTones(strike(channel, key)[0]); }

    std::string hearKeyOnScreen(int key)
    {
        return test::listHeardTones(listen([&] { press(getKey(key)); }, [&] { release(); })[0]);
    }

    Levels measure(int channel)
    {
        const auto note = strike(channel);
        return {test::peak(note[0]), test::peak(note[1]), test::peak(note[2]), test::peak(note[3])};
    }

    static void expectLevels(const Levels& heard, const Levels& expected)
    {
        EXPECT_THAT(heard, testing::Pointwise(testing::DoubleNear(0.001), expected));
    }

    void turn(int controller, int value)
    {
        send(juce::MidiMessage::controllerEvent(first, controller, value));
        render(blockFrames);
    }
};

struct ComposersDay : testing::Test, test::ShopRig
{
    const test::TempDir desk;
    const fs::path project = desk.path() / "evening.qvsave";
    const fs::path contentFolder = fs::path(QvBackendFileManager::getSystemVolumeBaseDirPath()) / "Content";
    const fs::path newPlace = desk.path() / "Samples";
};

TEST_F(ComposersDay, AProjectWithDownloadedContentSoundsTheSameAfterTheContentHasMoved)
{
    std::optional<Composer> composer(std::in_place);
    composer->downloadFromTheStore();
    composer->findItInTheLibraryAndLoadItByDoubleClick();
    composer->searchForItAndLoadItByDrag();
    composer->playAndSwitchArticulations();

    composer->shapeAnEnvelope();
    composer->switchOffARoundRobin();
    composer->moveTheKeySwitches();
    composer->makeAPolyMap();
    composer->teachThePolyMapAKnob();

    composer->balanceTheMicrophones();
    composer->sendTheRoomToOutputs3And4();
    composer->mergeTheMicrophones();

    const auto before = composer->playThePiece();
    composer->save(project);
    composer.reset();

    fs::rename(contentFolder, newPlace);
    composer.emplace();
    composer->openAndRelocate(project, newPlace);
    const auto after = composer->playThePiece();
    for (std::size_t output = 0; output < before.size(); ++output)
        EXPECT_LT(test::largestDifference(after[output], before[output]), 1e-6) << "output " << output + 1;

    composer->deleteTheCollection();
    EXPECT_FALSE(fs::exists(newPlace / "testpages"));
}

} // namespace
} // namespace Sampler
