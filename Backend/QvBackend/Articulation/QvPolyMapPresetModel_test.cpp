#include "QvBackend/Articulation/testing/ModelFixture.h"
#include "support/AllocationCounter.h"

namespace Sampler
{

namespace
{

using test::Texts;
using Numbers = std::vector<int>;
using Zone = QvPolyMapZoneRange;
using PolyMapPresets = test::ModelFixture;

template <typename Field>
Numbers collect(const QvPolyMapPresetModel& preset, Field Zone::*field)
{
    Numbers values;
    for (const auto& member : preset.articulations.snapshot())
        values.push_back(member->polyMapZoneRange.get().*field);
    return values;
}

void setStart(QvArticulationModel& member, int from)
{
    auto zone = member.polyMapZoneRange.get();
    zone.from = from;
    member.polyMapZoneRange.set(zone);
}

} // namespace

TEST_F(PolyMapPresets, TheValueRangeIsDividedEvenlyAmongTheArticulations)
{
    const struct
    {
        Numbers from, to, mid, previousMid, nextMid, isFirst, isLast;
    } cases[] = {
        {{0}, {127}, {63}, {0}, {127}, {1}, {1}},
        {{0, 64}, {63, 127}, {31, 95}, {0, 31}, {95, 127}, {1, 0}, {0, 1}},
        {{0, 42, 85}, {41, 84, 127}, {20, 63, 106}, {0, 20, 63}, {62, 105, 127}, {1, 0, 0}, {0, 0, 1}},
        {{0, 32, 64, 95},
         {31, 63, 94, 127},
         {15, 47, 79, 111},
         {0, 15, 47, 79},
         {47, 78, 110, 127},
         {1, 0, 0, 0},
         {0, 0, 0, 1}},
    };
    for (const auto& expected : cases)
    {
        const auto preset = makePreset(static_cast<int>(expected.from.size()));
        preset->active.set(true);
        EXPECT_EQ(collect(*preset, &Zone::from), expected.from);
        EXPECT_EQ(collect(*preset, &Zone::to), expected.to);
        EXPECT_EQ(collect(*preset, &Zone::mid), expected.mid);
        EXPECT_EQ(collect(*preset, &Zone::previousMid), expected.previousMid);
        EXPECT_EQ(collect(*preset, &Zone::nextMid), expected.nextMid);
        EXPECT_EQ(collect(*preset, &Zone::isFirst), expected.isFirst);
        EXPECT_EQ(collect(*preset, &Zone::isLast), expected.isLast);
    }
}

TEST_F(PolyMapPresets, InactiveArticulationsLoseTheirZoneAndGetTheLastOneWhenTheyAreReactivated)
{
    const auto preset = makePreset(3);
    const auto middle = preset->articulations.at(1);
    const auto patch = addPatch(*middle);
    preset->active.set(true);
    EXPECT_TRUE(patch->isInPolyMap.get());

    middle->active.set(false);
    preset->initLock = true;
    preset->updatePolyMap(true);
    EXPECT_EQ(collect(*preset, &Zone::index), (Numbers{0, 1, 2}));

    preset->initLock = false;
    preset->updatePolyMap(false);
    EXPECT_EQ(collect(*preset, &Zone::index), (Numbers{0, -1, 1}));
    EXPECT_FALSE(patch->isInPolyMap.get());

    middle->active.set(true);
    preset->updatePolyMap(false);
    EXPECT_EQ(collect(*preset, &Zone::from), (Numbers{0, 85, 42}));
    EXPECT_EQ(patch->polyMapZoneRange.get(), middle->polyMapZoneRange.get());
}

TEST_F(PolyMapPresets, IfTheFirstArticulationIsRemovedTheOthersShareTheWholeRange)
{
    const auto preset = makePreset(3);
    preset->active.set(true);
    preset->removeArticulation(preset->articulations.at(0));
    preset->updatePolyMap(true);
    EXPECT_EQ(collect(*preset, &Zone::from), (Numbers{0, 64}));
}

TEST_F(PolyMapPresets, LoadedZonesKeepTheirBeginningsAndAreSortedByThem)
{
    const auto preset = makePreset(0);
    for (const int from : {100, 0, 10})
    {
        const auto member = preset->addArticulation();
        member->active.set(true);
        member->isInPolyMap.set(true);
        setStart(*member, from);
    }
    preset->updatePolyMap(false);
    EXPECT_EQ(collect(*preset, &Zone::index), (Numbers{2, 0, 1}));
    EXPECT_EQ(collect(*preset, &Zone::to), (Numbers{127, 9, 99}));
}

TEST_F(PolyMapPresets, ACopyHasTheSameZonesAndPerformanceModeAsItsSource)
{
    const auto source = makePreset(3);
    source->active.set(true);
    source->setPolyMapPerformanceModeName("XFADE");
    source->setPolyMapTrackingTypeName("SPEED");
    setStart(*source->articulations.at(1), 10);
    source->updatePolyMap(false);

    const auto copy = makePreset(1);
    source->copySettingsTo(*copy, "copy", "Copy");
    EXPECT_FALSE(copy->active.get());
    const auto patch = addPatch(*copy->articulations.at(1));
    copy->push();
    copy->active.set(true);

    EXPECT_EQ(collect(*copy, &Zone::from), (Numbers{0, 10, 85}));
    EXPECT_TRUE(patch->isInPolyMap.get());
    EXPECT_EQ(patch->polyMapZoneRange.get(), source->articulations.at(1)->polyMapZoneRange.get());
    EXPECT_EQ(patch->polyMapZoneRange.get().performanceMode, QvPolyMapPerformanceMode::XFADE);
    EXPECT_EQ(copy->getPolyMapTrackingTypeName(), "SPEED");
}

TEST_F(PolyMapPresets, EventsOfAnArticulationAreSentBeforeTheEventsOfItsPreset)
{
    const auto preset = makePreset(1);
    preset->active.set(true);
    EXPECT_EQ(takeEvents(), (Texts{"activation", "changed", "preset", "changed"}));
    preset->setActiveExt(true);
    EXPECT_EQ(takeEvents(), (Texts{"preset", "changed"}));
    preset->active.set(false);
    EXPECT_EQ(takeEvents(), (Texts{"changed", "changed"}));
}

TEST_F(PolyMapPresets, SwitchingAllocatesNothing)
{
    const auto preset = makePreset(3);
    addDeployedPatch(*preset->articulations.at(0));
    preset->active.set(true);
    recordsEvents = false;

    const ScopedAsyncTriggering audioThread;
    getAsyncHandlerQueue();
    const test::AllocationCounter counter;
    preset->active.set(false);
    preset->active.set(true);
    preset->setPolyMapPerformanceValueMSB(64);
    EXPECT_EQ(counter.allocations() + counter.releases(), 0u);
}

TEST_F(PolyMapPresets, APresetAppliesItsSettingsOnlyToItsOwnArticulations)
{
    const auto preset = makePreset(2);
    const auto member = preset->articulations.at(1);
    const auto stranger = makeArticulation();
    const auto patch = addPatch(*member);
    const auto strangersPatch = addPatch(*stranger);

    preset->enabled.set(false);
    preset->volume.set(-6.0f);
    preset->keyRangeLo.set(40);
    preset->keyRangeHi.set(50);
    preset->syncToHost.set(true);
    preset->variationCC.set(9);
    preset->selected.set(true);
    preset->setTranspositionExt(5);
    preset->transposition.set(7);

    EXPECT_FALSE(patch->articulationEnabled.get());
    EXPECT_EQ(patch->articulationVolume.get(), -6.0f);
    EXPECT_TRUE(patch->articulationTempoSync.get());
    EXPECT_EQ(patch->instrumentVariationCC.get(), 9);
    EXPECT_EQ(strangersPatch->instrumentVariationCC.get(), 4);
    EXPECT_TRUE(member->selected.get());
    EXPECT_EQ(preset->getKeyRangeBitmap(), makeKeyRange(40, 50));
    EXPECT_EQ(preset->getUntransposedKeyRangeBitmap(), makeKeyRange(35, 45));
}

TEST_F(PolyMapPresets, APresetDoesNotChangeALockedKeyRange)
{
    const auto preset = makePreset(2);
    const auto locked = preset->articulations.at(0);
    locked->keyRangeHigh.set(60);
    locked->keyRangeLocked.set(true);
    const auto patch = addPatch(*locked), other = addPatch(*preset->articulations.at(1));
    preset->push();

    preset->keyRangeLo.set(40);
    preset->keyRangeHi.set(50);
    EXPECT_EQ(preset->getKeyRangeBitmap(), makeKeyRange(0, 60));
    EXPECT_EQ(patch->articulationKeyRangeLow.get(), 0);
    EXPECT_EQ(patch->articulationKeyRangeHigh.get(), 60);
    EXPECT_EQ(other->articulationKeyRangeHigh.get(), 50);
}

TEST_F(PolyMapPresets, ThePerformanceValueHasFourteenBits)
{
    const auto preset = makePreset(0);
    preset->setPolyMapPerformanceValueDouble(0.5);
    EXPECT_EQ(preset->getPolyMapPerformanceValueMSB(), 63);
    EXPECT_EQ(preset->getPolyMapPerformanceValueLSB(), 127);
    preset->setPolyMapPerformanceValueMSB(127);
    EXPECT_EQ(preset->polyMapPerformanceValue.get(), 16256);
}

TEST_F(PolyMapPresets, AResetDeactivatesThePresetAndRemovesItsArticulationsInOrder)
{
    const auto preset = makePreset(3);
    addPatch(*preset->articulations.at(2));
    preset->setKeyswitchNote("C3");
    preset->active.set(true);
    EXPECT_EQ(preset->sortValue, 60);
    std::vector<std::size_t> removed;
    const Subscription removals(preset->articulations.removed, [&](std::size_t index) { removed.push_back(index); });

    preset->reset();

    EXPECT_EQ(removed, (std::vector<std::size_t>{0, 0, 0}));
    EXPECT_FALSE(preset->active.get());
    EXPECT_EQ(preset->sortValue, 0);
    EXPECT_TRUE(container.snapshot().empty());
}

TEST_F(PolyMapPresets, MembersOfADestroyedPresetIgnorePreloading)
{
    auto preset = makePreset(1);
    const auto member = preset->articulations.at(0);
    const auto patch = addPatch(*member);
    preset->push();

    preset.reset();
    patch->preloadStage.set(PreloadStage::Generating);

    EXPECT_TRUE(container.snapshot().empty());
    EXPECT_FALSE(member->preloadInitiated.get());
}

} // namespace Sampler
