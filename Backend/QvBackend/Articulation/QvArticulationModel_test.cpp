/*
 * Tests an articulation together with its patches: key ranges, key switches, deployment, copies,
 * undo and lifetime. Each test starts with a fresh articulation, changes its properties, and then
 * checks the patches, the events that takeEvents() returns and clears, or the number of
 * notifications. ScopedAsyncTriggering puts a test into the role of the audio thread: values
 * change at once, but listeners wait until the queue is drained.
 */
#include "QvBackend/Articulation/testing/ModelFixture.h"
#include "support/AllocationCounter.h"

namespace Sampler
{

namespace
{

using test::Notifications;
using test::Texts;

class Articulations : public test::ModelFixture
{
protected:
    // Not const, because some tests release it to end the life of the articulation while patches
    // or undo steps still exist.
    std::shared_ptr<QvArticulationModel> articulation = makeArticulation();
};

} // namespace

TEST_F(Articulations, KeyRangesLeaveOutExcludedKeysWithAndWithoutTransposition)
{
    articulation->keyRangeLow.set(60);
    articulation->keyRangeHigh.set(72);
    articulation->keyRangeExclusions.set(KeySet().set(64));
    articulation->transposition.set(12);

    // The two limits and the exclusions report the same event, and the transposition has its own.
    EXPECT_EQ(takeEvents(), (Texts{"keys", "keys", "keys", "transposition"}));
    EXPECT_EQ(articulation->getKeyRangeBitmap(), makeKeyRange(60, 72).reset(64));
    // The untransposed keys lie 12 lower: 60 to 72 becomes 48 to 60, and the excluded key 64
    // becomes 52.
    EXPECT_EQ(articulation->getUntransposedKeyRangeBitmap(), makeKeyRange(48, 60).reset(52));
}

TEST_F(Articulations, TheRangeAndTheTranspositionAreClamped)
{
    articulation->keyRangeHigh.set(200);
    // The lower limit is tested through the Ext setter and the upper one through the property,
    // since both ways must clamp.
    articulation->setKeyRangeLowExt(-5);
    // One step below the lowest transposition, which is -127.
    articulation->transposition.set(-128);

    EXPECT_EQ(articulation->keyRangeHigh.get(), 127);
    EXPECT_EQ(articulation->keyRangeLow.get(), 0);
    EXPECT_EQ(articulation->transposition.get(), -127);
}

TEST_F(Articulations, ALockedKeyRangeCannotBeChangedAndStaysLockedInACopy)
{
    articulation->keyRangeLow.set(30);
    articulation->keyRangeHigh.set(60);
    articulation->keyRangeLocked.set(true);
    const auto copy = makeArticulation();
    articulation->copySettingsTo(*copy);
    // Drops the events of the preparation, so that the check below sees only what the refused
    // changes report.
    takeEvents();

    copy->keyRangeLow.set(40);
    copy->setKeyRangeHighExt(50);
    EXPECT_EQ(copy->getKeyRangeBitmap(), makeKeyRange(30, 60));
    EXPECT_EQ(takeEvents(), Texts{});

    copy->keyRangeLocked.set(false);
    copy->keyRangeLow.set(40);
    // The upper end is still 60, so the refused 50 wasn't stored for later either.
    EXPECT_EQ(copy->getKeyRangeBitmap(), makeKeyRange(40, 60));
}

TEST_F(Articulations, ChangingTheKeySwitchUpdatesTheSortValueAndNotifiesTheInstrument)
{
    auto& options = articulation->mainOptions;
    EXPECT_TRUE(options.getSwitchBitmap().none());
    const Notifications notifications(options.switchValue);

    options.setKeyswitchNote("C3");
    options.switchIsRange.set(true);
    EXPECT_EQ(articulation->sortValue, 60);
    // C3 is note 60. As a range, the switch covers all keys from there up to 127.
    EXPECT_EQ(options.getSwitchBitmap(), makeKeyRange(60, 127));

    options.setSwitchValueExt(61);
    EXPECT_EQ(articulation->sortValue, 61);
    EXPECT_EQ(options.getKeyswitchNote(), "C#3");
    EXPECT_EQ(takeEvents(), (Texts{"switch", "switch", "switch"}));
    // The switch value changes twice, to 60 and to 61, but its listeners are told once, while the
    // instrument gets an event for each of the three steps.
    EXPECT_EQ(notifications.count, 1);
}

TEST_F(Articulations, PurgingAndDisablingTakeThePatchOutOfTheEngine)
{
    addDeployedPatch(*articulation);
    EXPECT_EQ(articulation->getFirstDeployedPatchIndex(), 0);
    // Purge starts as false and enabled as true, so flipping either flag takes the patch out, and
    // flipping it back deploys it again. An index of -1 means that no patch is deployed.
    for (auto* const flag : std::array<Property<bool>*, 2>{&articulation->mainOptions.purge, &articulation->enabled})
    {
        flag->set(!flag->get());
        EXPECT_EQ(articulation->getFirstDeployedPatchIndex(), -1);
        flag->set(!flag->get());
        EXPECT_EQ(articulation->getFirstDeployedPatchIndex(), 0);
    }
}

TEST_F(Articulations, AnArticulationThatIsDeactivatedDuringItsActivationLeavesNoPatchActive)
{
    const std::array patches{addPatch(*articulation, "close"), addPatch(*articulation, "room")};
    articulation->push();
    // Runs when the first patch receives its new value, while the articulation may still be busy
    // with the others. The inner false has to win in both patches: an outer pass that simply went
    // on could write true into the second patch afterwards.
    const Subscription keySwitch(patches[0]->articulationActive, [&] { articulation->active.set(false); });

    articulation->active.set(true);

    EXPECT_FALSE(patches[0]->articulationActive.get());
    EXPECT_FALSE(patches[1]->articulationActive.get());
}

TEST_F(Articulations, IfAMidiEventCancelsARunningPurgeAllPatchesAreReloaded)
{
    const std::array patches{addDeployedPatch(*articulation), addPatch(*articulation, "room")};
    articulation->push();
    patches[1]->deploy();
    // Fires in the middle of the purge, just before the first patch is taken out, so the purge is
    // cancelled when only a part of its work is done.
    const Subscription event(patches[0]->aboutToBeUndeployed,
                             [&](const auto&)
                             {
                                 const ScopedAsyncTriggering audioThread;
                                 articulation->mainOptions.purge.set(false);
                             });

    articulation->mainOptions.purge.set(true);
    // The cancellation came in the role of the audio thread, so its remaining work is queued. The
    // patches can be checked only after that work has run.
    runQueuedMessageThreadWork();

    EXPECT_TRUE(patches[0]->isDeployed());
    EXPECT_TRUE(patches[1]->isDeployed());
}

TEST_F(Articulations, ManyChangesInOneOperationRebuildAPatchOnce)
{
    const auto patch = addDeployedPatch(*articulation);
    const auto source = makeArticulation();
    // The three changes belong to different groups, the articulation itself, the dynamics and the
    // envelope, so the copy has to gather them across all groups.
    source->keyRangeHigh.set(60);
    source->dynamicsOptions.niente.set(true);
    source->envelopeOptions.adhsrFilterAttack.set(100.0f);
    const Notifications redeploys(patch->redeployed);

    source->copySettingsTo(*articulation);
    EXPECT_EQ(redeploys.count, 1);

    // Writes values that the patch already has, which must not cause another rebuild.
    articulation->push();
    EXPECT_EQ(redeploys.count, 1);
}

TEST_F(Articulations, ChangesThroughMidiEventsDoNotAllocate)
{
    const auto patch = addDeployedPatch(*articulation);
    const Notifications listener(articulation->active);
    // Recording events would allocate memory in the fixture itself and spoil the count.
    recordsEvents = false;

    const ScopedAsyncTriggering audioThread;
    // Called once before counting starts, so that nothing the first call may have to set up is
    // counted.
    getAsyncHandlerQueue();
    const test::AllocationCounter counter;
    articulation->active.set(true);
    articulation->autoSustainMute.set(true);
    articulation->setVariationCCValueFromMidiEvent(90, 17);
    // Purge is already off, so this covers a change to the same value.
    articulation->mainOptions.purge.set(false);
    articulation->pushPolyMapPlace();

    // Freeing memory counts as well as allocating it. The check comes before drain(), whose
    // handlers may allocate.
    EXPECT_EQ(counter.allocations() + counter.releases(), 0u);
    EXPECT_TRUE(patch->articulationActive.get());
    EXPECT_EQ(patch->variationCCValue.get(), 90);
    // The patch has its new value already, but the listener is called only when the queue is
    // drained, and then once.
    EXPECT_EQ(listener.count, 0);
    getAsyncHandlerQueue().drain();
    EXPECT_EQ(listener.count, 1);
}

TEST_F(Articulations, PreloadingIsReportedWhileAPatchIsUnfinished)
{
    const auto first = addPatch(*articulation);
    const auto second = addPatch(*articulation, "room");
    articulation->push();
    // A second push() must not register the listeners twice. The single event at the end of the
    // test depends on that.
    articulation->push();
    // Puts the second patch into its final stage before the first one reports, so that the set()
    // below finds no unfinished patch.
    second->preloadStage.store(PreloadStage::Done);

    first->preloadStage.set(PreloadStage::Done);
    EXPECT_FALSE(articulation->preloadInitiated.get());

    second->preloadStage.set(PreloadStage::Generating);
    EXPECT_TRUE(articulation->preloadInitiated.get());
    EXPECT_EQ(takeEvents(), Texts{"preload"});
}

TEST_F(Articulations, DestroyingAnArticulationRemovesItsPatchesAndListeners)
{
    const auto kept = addPatch(*articulation);
    const auto removedBefore = addPatch(*articulation, "room");
    articulation->push();
    // This patch has left the container before the articulation ends, so it must lose its listener
    // too, although it is no longer among the container's patches.
    container.removePatch(removedBefore);

    articulation.reset();

    EXPECT_TRUE(container.snapshot().empty());
    // The local pointers keep both patches alive, so their listeners can still be counted. The
    // sizes are unsigned, so a sum of 0 means that neither patch has one left.
    EXPECT_EQ(kept->preloadStage.size() + removedBefore->preloadStage.size(), 0u);
}

TEST_F(Articulations, ACopyKeepsVariationsAndFeatureFilesWhenItsSourceIsReset)
{
    articulation->addVariation()->title.set("Soft");
    articulation->addVariation()->fromValue.set(64);
    articulation->defineZoneFeatureFilePath("close", 1, "slur.sfz");
    const auto copy = makeArticulation();
    articulation->copySettingsTo(*copy);

    // Clears the source after copying. The copy passes the checks below only if it has variations
    // and a file map of its own.
    articulation->reset();

    EXPECT_TRUE(articulation->variations.empty());
    EXPECT_EQ(articulation->getZoneFeatureFileMap()->getFeatureDefinition("close", 1), "");
    ASSERT_EQ(copy->variations.size(), 2u);
    EXPECT_EQ(copy->variations.at(0)->title.get(), "Soft");
    EXPECT_EQ(copy->variations.at(1)->fromValue.get(), 64);
    EXPECT_EQ(copy->getZoneFeatureFileMap()->getFeatureDefinition("close", 1), "slur.sfz");
}

TEST_F(Articulations, ACopyHasTheSameAvailableOptions)
{
    const auto offersOf = [](QvArticulationModel& each)
    {
        return std::array<Property<bool>*, 7>{
            &each.mainOptions.canUseReleases,         &each.mainOptions.canUseAutoSustain,
            &each.roundRobinOptions.canUseSyllableRR, &each.legatoOptions.canUseAdaptiveLegato,
            &each.tempoSettings.canSyncToHost,        &each.tempoSettings.canLockToBeat,
            &each.tempoSettings.canAutoTempo};
    };
    for (auto* offer : offersOf(*articulation))
        offer->set(true);
    const auto copy = makeArticulation();
    articulation->copySettingsTo(*copy);

    for (int index = 0; const auto* offer : offersOf(*copy))
    {
        // The index is the position in offersOf(), counted from 0, and tells which option was
        // lost.
        EXPECT_TRUE(offer->get()) << index;
        ++index;
    }
}

TEST_F(Articulations, RoundRobinChangesCanBeUndoneWhileTheArticulationExists)
{
    const auto patch = addPatch(*articulation);
    // Random round robin is already off, so nothing changes: the function returns false and leaves
    // no undo step.
    EXPECT_FALSE(articulation->roundRobinOptions.doSetRandomRoundRobin(false));
    EXPECT_FALSE(undoManager.canUndo());

    EXPECT_TRUE(articulation->roundRobinOptions.doSetResetAfterMS(250.0f));
    undoManager.undo();
    EXPECT_EQ(patch->articulationResetAfterMS.get(), 0.0f);
    undoManager.redo();
    EXPECT_EQ(patch->articulationResetAfterMS.get(), 250.0f);

    articulation.reset();
    // The undo step outlives the articulation. It must then do nothing, so the patch stays at 250
    // and doesn't go back to 0.
    undoManager.undo();
    EXPECT_EQ(patch->articulationResetAfterMS.get(), 250.0f);
}

} // namespace Sampler
