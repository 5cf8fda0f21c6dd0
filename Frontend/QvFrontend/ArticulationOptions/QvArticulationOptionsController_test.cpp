/*
 * Clicks, drags and plays notes in an editor, then compares the model, the widgets and the
 * rendered sound with what is expected. Most tests start with open(), which loads the test
 * instruments if there are none yet, selects an articulation and can click a tab. Sound is
 * compared as text: hear() and hearNote() turn rendered audio into the names of the tones in it.
 * Time passes through explicit calls such as render(), tick() and settle(), so their order is part
 * of each test.
 */
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Patch/QvPatchContainer.h"
#include "QvBackend/testing/Installing.h"
#include "QvFrontend/ArticulationOptions/Dynamics/QvArticulationDynamicsOptionsComponent.h"
#include "QvFrontend/ArticulationOptions/Envelope/QvArticulationEnvelopeOptionsView.h"
#include "QvFrontend/ArticulationOptions/Legato/QvArticulationLegatoOptionsComponent.h"
#include "QvFrontend/ArticulationOptions/Main/QvArticulationMainOptionsView.h"
#include "QvFrontend/ArticulationOptions/QvArticulationOptionsView.h"
#include "QvFrontend/ArticulationOptions/RoundRobin/QvArticulationRoundRobinOptionsComponent.h"
#include "QvFrontend/Toolkit/testing/RepaintCounter.h"
#include "testing/EditorRig.h"
#include "testing/HeardTones.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

constexpr auto legatoVariant = "legL__E__G";

/// Counts how often each patch of an articulation is redeployed, which means loaded into the engine again.
struct Redeploys
{
    // The vector gets its full size here and must not be resized later, because each callback
    // holds a reference to one element.
    explicit Redeploys(const QvArticulationModel& articulation) : counts(articulation.patchSet.snapshot().size())
    {
        // The capture runs `*count++` once, while the lambda is created. The first patch therefore
        // gets counts[0] for good, the second counts[1].
        for (auto count = counts.begin(); const auto& patch : articulation.patchSet.snapshot())
            subscriptions.emplace_back(patch->redeployed, [&count = *count++](const auto&) { ++count; });
    }

    std::vector<int> counts;
    // Declared after `counts`, so the subscriptions are destroyed before the counters that their
    // callbacks write to.
    std::list<Subscription> subscriptions;
};

struct ArticulationOptions : testing::Test, test::EditorRig
{
    // Writes `pages` to disk as it is now. A test that wants other content must change `pages`
    // before the first call of open().
    void loadPages()
    {
        const auto paths = content::writeTestPages(folder / "pages", content::Packaging::plain, pages);
        model.loadInstrument(test::installPositions(model, paths));
    }

    QvInstrumentModel& instrument() { return *model.instruments.at(0); }
    QvArticulationModel& get(const std::string& id) { return *instrument().tryGetArticulationWithId(id); }
    QvArticulationOptionsView& panel() { return find<QvArticulationOptionsView>(); }
    juce::Button& button(const juce::String& name) { return find<juce::Button>(name); }

    QvArticulationModel& open(const std::string& id, const char* tab = nullptr)
    {
        // Loads only once, so changes that a test has made to the model survive later calls.
        if (model.instruments.empty())
            loadPages();
        get(id).select();
        settle();
        // Without a tab title, the tab that was open before stays open.
        if (tab != nullptr)
            click(test::findIn<juce::TextButton>(panel(), tab));
        return get(id);
    }

    /// The handles are the attack slope, the attack time, the release slope and the release time, in this order.
    juce::Component& handle(int index) { return *findAll<LabQvCircleComponent>().at(index); }

    // Aims at the middle of a segment, close to the rim: the radius is 0.44 of the width, where
    // 0.5 would be the edge. Angles run clockwise from the top. If three segments fill the circle,
    // index 1 lies at 1.5 * 120 = 180 degrees, which is the bottom.
    test::Spot onSegment(int index)
    {
        auto& ring = find<QvRoundRobinControl>();
        const auto circle = ring.getOuterCircleBounds();
        const float angle = (static_cast<float>(index) + 0.5f) * ring.getSegmentAngle();
        return {ring, circle.getCentre().getPointOnCircumference(0.44f * circle.getWidth(), angle).roundToInt()};
    }

    // Lets the display catch up, then looks for coloured pixels, since grey has a saturation of 0.
    // Names are joined without a space: if segments 1 and 3 were both lit, the result would be
    // "rr1rr3", which matches no single tone.
    std::string listGreenSegments()
    {
        tick();
        settle();
        std::string text;
        for (const int index : {0, 1, 2})
            if (getPixel(onSegment(index)).getSaturation() > 0.3f)
                text += "rr" + std::to_string(index + 1);
        return text;
    }

    std::string hear() { return test::listHeardTones(render(sampleRate / 8)[0]); }

    // Listens for an eighth of a second, then renders another 1.5 seconds after the release, so
    // that the note can fade before the next one is judged.
    std::string hearNote(int velocity = 127)
    {
        noteOn(60, 1, velocity);
        const auto heard = hear();
        noteOff();
        render(sampleRate * 3 / 2);
        return heard;
    }

    content::Instrument pages = content::describeTestPages();
};

TEST_F(ArticulationOptions, TheOpenTabStaysOpenAndShowsTheSelectedArticulation)
{
    auto& first = open("rr", "Env");
    // The page gets all but the top 33 pixels, which hold the tabs: 162 - 33 = 129.
    EXPECT_EQ(panel().getHeight(), 162);
    EXPECT_EQ(find<QvArticulationEnvelopeOptionsView>().getHeight(), 129);

    get("dyn").envelopeOptions.adhsrFilterAttack.set(981.86f);
    auto& second = open("dyn");
    // The label drops the fraction: 981.86 appears as 981ms, not as 982ms.
    EXPECT_EQ(find<juce::Label>("attackLabel").getText(), "981ms");
    dragBy(handle(1), 20, 0);
    EXPECT_GT(second.envelopeOptions.adhsrFilterAttack.get(), 1500);
    EXPECT_EQ(first.envelopeOptions.adhsrFilterAttack.get(), 5);

    for (const auto& [id, tab] :
         {std::pair("rr", "Main"), {"rr", "RR"}, {"dyn", "Dyn"}, {"dyn", "Env"}, {legatoVariant, "Leg"}})
    {
        open(id, tab);
        saveScreenshot(juce::String("options-") + tab);
        // Created after the screenshot, so that it counts only the repaints of an idle refresh.
        // With nothing changed, there must be none.
        const test::RepaintCounter repaints(panel());
        tick();
        settle();
        EXPECT_EQ(repaints.count, 0) << tab;
    }

    panel().setSize(630, 162);
    // With a width of 630, the first tab is centred at round(630 * 0.17936508) - 20 = 93, and the
    // last one mirrors it at 630 - 93 = 537.
    EXPECT_EQ(test::findIn(panel(), "Main").getBounds().getCentreX(), 93);
    EXPECT_EQ(test::findIn(panel(), "Leg").getBounds().getCentreX(), 537);
}

TEST_F(ArticulationOptions, TheMainPageOffersOnlyOptionsThatTheArticulationSupports)
{
    open("rr");
    EXPECT_TRUE(isShowing("Sustain pedal") && !isShowing("Auto Sustain"));
    EXPECT_FALSE(button("LegatoButtonMainOptions").isEnabled());

    auto& dynamics = open("dyn");
    EXPECT_FALSE(button("Releases").isEnabled());
    click("Auto Sustain");
    EXPECT_TRUE(dynamics.mainOptions.autoSustainEnabled.get());
    EXPECT_FALSE(dynamics.mainOptions.sustainPedalEnabled.get());

    // The synchronous notification reaches the model before the next line reads it.
    find<QvKnobWidget>().setValue(-12.5, juce::sendNotificationSync);
    EXPECT_EQ(dynamics.volume.get(), -12.5f);

    // Choosing "Vel" switches the crossfade on and hides its button. "CC" has to be chosen before
    // the button can be clicked again. That click then changes its text from "XFade" to "Switch".
    click("Vel");
    EXPECT_TRUE(dynamics.mainOptions.xfade.get());
    EXPECT_FALSE(isShowing("XFadeButtonMainOptions"));
    click("CCButtonMainOptions");
    click("XFade");
    EXPECT_TRUE(isShowing("Switch"));
}

TEST_F(ArticulationOptions, TheNextNoteReloadsAPurgedArticulation)
{
    auto& articulation = open("dyn");
    click("Purge");
    EXPECT_GT(getPixel({button("Purge"), 8, 10}).getSaturation(), 0.9f);
    // An index of -1 means that no patch is deployed any more.
    EXPECT_EQ(articulation.getFirstDeployedPatchIndex(), -1);

    EXPECT_EQ(hearNote(), "dyn4");
    // The note itself has switched the option off in the model. The button follows at the refresh.
    tick();
    EXPECT_FALSE(button("Purge").getToggleState());
}

TEST_F(ArticulationOptions, LegatoAlwaysSwitchesTheCrossfadeOn)
{
    for (const bool wasOn : {true, false})
    {
        // Leaves the page with the crossfade on in one round and off in the other, because the
        // result must not depend on what the page showed before.
        open("dyn").mainOptions.xfade.set(wasOn);
        get(legatoVariant).mainOptions.xfade.set(false);
        EXPECT_TRUE(open(legatoVariant).mainOptions.xfade.get()) << wasOn;
    }

    auto& plain = get("leg");
    plain.mainOptions.releases.set(false);
    // Counting starts here, so the change of `releases` above is over before the selection is
    // measured.
    const Redeploys redeploys(plain);
    open("leg");
    // Merely selecting an articulation must not reload its patches.
    EXPECT_THAT(redeploys.counts, ElementsAre(0, 0));
    click("LegatoButtonMainOptions");
    EXPECT_TRUE(plain.legatoOptions.legato.get() && plain.mainOptions.xfade.get() && plain.mainOptions.releases.get());
    // One click sets several options, `releases` among them, yet each patch is reloaded once and
    // not once per option.
    EXPECT_THAT(redeploys.counts, ElementsAre(1, 1));
}

TEST_F(ArticulationOptions, SwitchingLegatoOffRestoresTheReleasesButton)
{
    auto& options = open("leg", "Leg").mainOptions;
    options.releases.set(false);
    options.modwheelControl.set(true);
    // Search for the button by its name, because a row of the articulation list contains the text "Legato" too.
    click("LegatoButtonLegatoOptions");
    // The second click takes back the first and leaves legato off. The page must then show the
    // value of `releases` set above and accept clicks on it again.
    click("LegatoButtonLegatoOptions");

    click(test::findIn<juce::TextButton>(panel(), "Main"));
    EXPECT_FALSE(button("Releases").getToggleState());
    click("Releases");
    EXPECT_TRUE(options.releases.get());
}

TEST_F(ArticulationOptions, ADisabledDynamicLayerIsReplacedByItsNeighbourAndTheLastOneStaysOn)
{
    auto& options = open("dyn", "Dyn").dynamicsOptions;
    click("ff");
    // At full velocity this articulation normally plays dyn4, the layer of "ff". With that layer
    // off, the next softer one takes over.
    EXPECT_EQ(hearNote(), "dyn3");
    for (const auto* title : {"f", "p", "pp"})
        click(title);
    // By the time "pp" is clicked, it is the only layer still on, so the click must have no
    // effect. Even full velocity then plays dyn1.
    EXPECT_TRUE(button("pp").getToggleState());
    EXPECT_EQ(hearNote(), "dyn1");

    auto& page = find<QvArticulationDynamicsOptionsComponent>();
    // A click with Ctrl restores the default of a slider, wherever on the slider it lands.
    click({page.filterRangeSlider, 20, 5}, test::ctrl);
    click({page.volumeRangeSlider, 60, 5}, test::ctrl);
    EXPECT_EQ(options.filterRange.get(), 0.5f);
    EXPECT_EQ(options.volumeRange.get(), 0.15f);
}

TEST_F(ArticulationOptions, EachOfTenLayersCanBeScrolledToInTheSmallestWindow)
{
    loadPages();
    while (get("dyn").dynamicsOptions.dynamicLayers.size() < 10)
        get("dyn").dynamicsOptions.addDynamicLayer()->title.set("mf");
    // The size is set before the page opens, so the page is laid out for the small window from the
    // start.
    resizeEditor(1000, 730);
    open("dyn", "Dyn");
    saveScreenshot("options-small");
    auto& page = find<QvArticulationDynamicsOptionsComponent>();
    for (std::size_t index = 0; index < 10; ++index)
        EXPECT_TRUE(page.getLayerButton(index).getParentComponent()->getLocalBounds().contains(
            page.getLayerButton(index).getBounds()));
}

TEST_F(ArticulationOptions, TheEnvelopeIsDraggedAndReset)
{
    auto& options = open("leg", "Env").envelopeOptions;
    dragBy(handle(1), 150, 30);
    EXPECT_NEAR(options.adhsrFilterAttack.get(), 15000, 1);
    render(4 * blockFrames);
    noteOn();
    const auto swell = render(3 * sampleRate)[0];
    // Peak of 480 frames that start at the given tenth of a second: levelAt(28) begins 2.8 seconds
    // into the note.
    const auto levelAt = [&](std::size_t tenths)
    { return test::peak(std::span(swell).subspan(tenths * sampleRate / 10, 480)); };
    // A straight attack doubles the level from 1.4 to 2.8 seconds. With an attack of 15 seconds,
    // it has then reached 2.8 / 15, about 19 percent of the full level, which is below the quarter
    // checked next.
    EXPECT_NEAR(levelAt(28) / levelAt(14), 2, 0.1);
    EXPECT_LT(levelAt(28), content::testPagesAmplitude / 4);

    dragBy(handle(0), 0, -60);
    EXPECT_EQ(options.adhsrFilterAttackSlope.get(), 1);
    click(handle(3), test::ctrl);
    EXPECT_EQ(options.adhsrFilterRelease.get(), 2700);
}

TEST_F(ArticulationOptions, ADragReloadsOnePatchAtATimeEvenAfterTheEditorHasClosed)
{
    auto& articulation = open("leg", "Env");
    const Redeploys redeploys(articulation);
    auto& page = find<QvArticulationEnvelopeOptionsView>();
    for (const double time : {100.0, 200.0, 300.0})
        page.setRelease(time, true);
    // The drag events only queue work. Nothing is reloaded while they are handled.
    EXPECT_THAT(redeploys.counts, ElementsAre(0, 0));

    runQueuedMessageThreadWork();
    EXPECT_THAT(redeploys.counts, ElementsAre(1, 0));
    // This value arrives while the second patch is still waiting for its first reload. The next
    // run must serve that patch, not the first one again, or a long drag would starve it.
    page.setRelease(2000, true);
    runQueuedMessageThreadWork();
    EXPECT_THAT(redeploys.counts, ElementsAre(1, 1));

    closeEditor();
    // The first patch was loaded before the release became 2000, so it needs one more reload,
    // while the second already has that value. The reload must happen without an editor.
    EXPECT_TRUE(waitUntil([&] { return redeploys.counts == std::vector{2, 1}; }));
    noteOn();
    render(blockFrames);
    noteOff();
    render(sampleRate / 2);
    // Half a second after the key is up, a release of 2000 ms still sounds. One of 300 ms would be
    // over.
    EXPECT_EQ(hear(), "leg");
}

TEST_F(ArticulationOptions, HeldNotesKeepPlayingDuringEveryDrag)
{
    open("leg", "Env");
    for (int key = 50; key < 66; ++key)
        noteOn(key);
    // One second of the sixteen held notes before any drag serves as the reference.
    const auto before = render(sampleRate)[0];

    std::vector<float> during;
    const auto dragAndListen = [&](const test::Spot& spot)
    {
        press(spot);
        for (int step = 0; step < 5; ++step)
        {
            moveBy(4, -2);
            // Keeps the audio of every mouse step, so that a click in the sound at any reload ends
            // up in `during`.
            std::ranges::copy(render(4 * blockFrames)[0], std::back_inserter(during));
        }
        release();
    };
    for (const int index : {0, 1, 2, 3})
        dragAndListen(handle(index));
    click("Dyn");
    dragAndListen({find<QvArticulationDynamicsOptionsComponent>().filterRangeSlider, 20, 5});

    // A cut or restarted note would show up as a jump between neighbouring samples, larger than
    // any in the reference.
    EXPECT_LT(test::largestStep(during), 1.05 * test::largestStep(before));
    // Also catches a lost note. If one of sixteen equally loud notes of different pitch stopped,
    // the level would fall to sqrt(15 / 16), about 0.968, just outside the 3 percent.
    EXPECT_NEAR(test::rms(render(sampleRate)[0]), test::rms(before), 0.03 * test::rms(before));
}

// The parameter says whether the legato zones are listed in reverse order. The boxes must find
// their zones either way.
struct LegatoGrid : ArticulationOptions, testing::WithParamInterface<bool>
{
};

TEST_P(LegatoGrid, EachBoxSetsTheTransitionOfItsZone)
{
    // Has to happen before open(), which writes the pages to disk.
    if (GetParam())
        std::ranges::reverse(pages.articulations.at(2).lists.at("legatoOptions.legatoZones"));
    auto& options = open(legatoVariant, "Leg").legatoOptions;
    const auto boxes = findAll<juce::ComboBox>("Style");
    ASSERT_EQ(boxes.size(), 6u);
    EXPECT_EQ(boxes[0]->getText(), "Portamento");
    // The boxes run down one column after the other, with two in each column. The last box is thus
    // in column 3, row 2.
    EXPECT_TRUE(boxes[5]->getY() > boxes[4]->getY() && boxes[5]->getX() > boxes[3]->getX());

    click(*boxes[5]);
    chooseMenuItem("No transition");
    // Checks both directions: the zone of this box has lost its transition, and no other zone has.
    for (const auto& zone : options.zones.snapshot())
        EXPECT_EQ(zone->zoneTypeId.get() == -1, zone == options.getLegatoZone(3, 2));

    // Plays key 60 only four blocks after key 67, which is still held, and returns what is heard
    // from then on.
    const auto hearFastStep = [&](int velocity)
    {
        noteOn(67, 1, velocity);
        render(4 * blockFrames);
        return hearNote(velocity);
    };
    EXPECT_THAT(hearFastStep(127), Not(HasSubstr("slurred")));
    // Ends the held key and lets it fade, so that the second step starts like the first.
    noteOff(67);
    render(sampleRate);
    // The softer velocity belongs to another zone, whose transition is untouched.
    EXPECT_THAT(hearFastStep(60), HasSubstr("slurred"));
}

INSTANTIATE_TEST_SUITE_P(ListedInReverse, LegatoGrid, testing::Bool());

TEST_F(ArticulationOptions, ACtrlClickResetsTheLegatoVolume)
{
    auto& volume = open(legatoVariant, "Leg").legatoOptions.legatoVolume;
    volume.set(-20.3f);
    EXPECT_TRUE(isShowing("-20.3dB"));
    click(find<QvArticulationLegatoOptionsComponent>().volumeSlider, test::ctrl);
    EXPECT_TRUE(isShowing("0dB"));
    EXPECT_NEAR(volume.get(), 0, 1e-6);
}

TEST_F(ArticulationOptions, TheGreenSegmentIsTheRoundRobinThatIsHeard)
{
    auto& articulation = open("rr", "RR");
    articulation.mainOptions.releases.set(false);
    // Plays the next note and checks that the lit segment has the name of the tone heard. On the
    // first call there is no note to end yet.
    const auto strike = [&]
    {
        noteOff();
        render(sampleRate / 8);
        noteOn();
        const auto heard = hear();
        EXPECT_EQ(listGreenSegments(), heard);
        return heard;
    };

    click(onSegment(2));
    EXPECT_FALSE(articulation.roundRobinOptions.roundRobins.at(2)->enabled.get());
    // Segment 3 comes back on and segment 2 goes off, so the cycle has to skip from rr1 to rr3.
    click(onSegment(2));
    click(onSegment(1));
    for (const auto* expected : {"rr1", "rr3", "rr1", "rr3"})
        EXPECT_EQ(strike(), expected);

    click(onSegment(1));
    click("Random RR");
    // The random order cannot be predicted. Only the comparison inside strike() counts here.
    for (int note = 0; note < 8; ++note)
        strike();

    click("Random RR");
    articulation.roundRobinOptions.resetAfterMS.set(200);
    render(sampleRate);
    // A second without a new note is longer than the 200 ms limit, so the cycle starts over at
    // rr1.
    EXPECT_EQ(strike(), "rr1");
    render(sampleRate);
    EXPECT_EQ(listGreenSegments(), "rr1");

    click(onSegment(0));
    render(blockFrames);
    // The lit segment has been disabled, and no other one lights up in its place before a note is
    // played.
    EXPECT_EQ(listGreenSegments(), "");
    click(onSegment(1));
    click(onSegment(2));
    // Segment 1 is already off. Of the two remaining clicks, the second meets the last enabled
    // round robin and must leave it on.
    EXPECT_EQ(articulation.roundRobinOptions.getEnabledRoundRobinCount(), 1);
}

TEST_F(ArticulationOptions, UndoTakesBackOneRoundRobinOptionAtATime)
{
    auto& options = open("rr", "RR").roundRobinOptions;
    click("Random RR");
    click("Syllable RR");
    // Each click is an undo step of its own: this takes back "Syllable RR" and leaves "Random RR"
    // on.
    undoManager.undo();
    EXPECT_TRUE(options.randomRR.get());
    EXPECT_FALSE(options.syllableRR.get() || button("Syllable RR").getToggleState());

    options.resetAfterMS.set(250.7f);
    // 250 is the stored 250.7 without its fraction. Confirming it must not overwrite the exact
    // value.
    find<QvValueEdit>().changeValue(250, false);
    EXPECT_EQ(options.resetAfterMS.get(), 250.7f);
    click("Increase");
    // The step of 25 starts from the whole number: 250 + 25 = 275, not 275.7.
    EXPECT_EQ(options.resetAfterMS.get(), 275);
}

TEST_F(ArticulationOptions, ThePresetsCrossfadeFollowsItsControllerAndIsSaved)
{
    loadPages();
    instrument().polyMapPresets.at(0)->select();
    click("ccSwitchButton");
    click("xfadeSwitchButton");
    saveScreenshot("options-preset");

    // The round trip comes before the checks, so they show what was saved and not merely what was
    // clicked.
    model.deserialize(model.serialize());
    EXPECT_TRUE(button("ccSwitchButton").getToggleState() && button("xfadeSwitchButton").getToggleState());
    EXPECT_FALSE(button("velocitySwitchButton").getToggleState());
    // hearNote() uses full velocity each time, so only controller 20 can cause the change from
    // soft through both to loud.
    for (const auto& [value, heard] : {std::pair(0, "pmsoft"), {64, "pmloud pmsoft"}, {127, "pmloud"}})
    {
        send(juce::MidiMessage::controllerEvent(1, 20, value));
        EXPECT_EQ(hearNote(), heard);
    }
}

TEST_F(ArticulationOptions, ValuesOutsideTheRangeOfTheControlsAreKept)
{
    auto& articulation = open(legatoVariant);
    auto& envelope = articulation.envelopeOptions;
    const std::array properties{&articulation.volume,
                                &envelope.adhsrFilterAttack,
                                &envelope.adhsrFilterAttackSlope,
                                &envelope.adhsrFilterRelease,
                                &envelope.adhsrFilterReleaseSlope,
                                &articulation.roundRobinOptions.resetAfterMS,
                                &articulation.dynamicsOptions.filterRange,
                                &articulation.legatoOptions.legatoVolume};
    articulation.legatoOptions.zones.at(0)->zoneTypeId.store(9);
    // Far too large, far too small and not a number: showing a value must not clamp it or write it
    // back.
    for (const float value : {1e30f, -1e30f, NAN})
    {
        for (auto* property : properties)
            property->store(value);
        // Selecting another articulation first makes the next open() bind the extreme values anew.
        open("rr");
        for (const auto* tab : {"RR", "Dyn", "Env", "Leg", "Main"})
            open(legatoVariant, tab);
        for (const auto* property : properties)
            EXPECT_TRUE(property->equals(value) || (std::isnan(value) && std::isnan(property->get())));
    }
    EXPECT_EQ(articulation.legatoOptions.zones.at(0)->zoneTypeId.get(), 9);
}

TEST_F(ArticulationOptions, AHiddenPageChangesNothingAndKeepsNoModelAlive)
{
    auto& articulation = open("dyn", "Dyn");
    auto& hidden = panel();
    // Loads a second instrument and selects its preset, so the panel held in `hidden` no longer
    // shows the articulation.
    load();
    model.instruments.at(1)->polyMapPresets.at(0)->select();
    settle();

    // Taken after everything has settled, so that any later difference comes from the hidden page.
    const auto project = model.serialize();
    for (auto* hiddenButton : test::findAllIn<juce::Button>(hidden))
        hiddenButton->triggerClick();
    hidden.envelopePage->setAttack(100, true);
    settle();
    EXPECT_EQ(model.serialize(), project);

    // A weak pointer does not keep the articulation alive. The reference `articulation` must not
    // be used once the instruments are removed.
    const std::weak_ptr formerlyShown = articulation.weak_from_this();
    while (!model.instruments.empty())
        model.removeInstrument(model.instruments.at(0));
    settle();
    EXPECT_TRUE(formerlyShown.expired());
    EXPECT_TRUE(model.getPatches().snapshot().empty());
}

} // namespace
} // namespace Sampler
