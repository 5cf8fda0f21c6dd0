/*
 * Tests the lists whose elements exist both in an articulation and, at the same index, in each of
 * its patches. fillLists() fills the lists of an articulation, describeLists() turns the lists of
 * a patch into a text, and filledLists is the text that both should give together. If you change
 * one of the three, adapt the others. The tests compare this text for existing patches, later
 * patches and copies, and then check resets and patches whose lists are too short.
 */
#include "QvBackend/Articulation/testing/ModelFixture.h"

namespace Sampler
{

namespace
{

void fillLists(QvArticulationModel& articulation)
{
    // The first element keeps its initial values and the second one is changed, so a value written
    // to the wrong index shows up in the text.
    articulation.roundRobinOptions.addRoundRobin();
    articulation.roundRobinOptions.addRoundRobin()->enabled.set(false);

    const auto layer = articulation.dynamicsOptions.addDynamicLayer();
    layer->enabled.set(false);
    layer->loudness.set(0.25f);
    const auto band = articulation.dynamicsOptions.addConSordinoBand();
    band->frequency.set(800.0);
    band->qFactor.set(2.0);
    band->gain.set(-9.0);

    auto& legato = articulation.legatoOptions;
    legato.addLegatoZoneTypeFeature();
    const auto feature = legato.addLegatoZoneTypeFeature();
    feature->id.set(7);
    feature->title.set("Slur");
    feature->hold.set(10.0f);
    feature->decay.set(20.0f);
    feature->decaySlope.set(0.75f);
    feature->addDynamicLayer()->loudness.set(0.5f);
    // The expected text has the zones in the reverse order of adding: 10 and 20 are read as 20 and
    // 10, and the velocities 64 and 32 as 32 and 64.
    for (const float from : {10.0f, 20.0f})
        legato.addLegatoSpeedZone()->fromValue.set(from);
    for (const int from : {64, 32})
        legato.addLegatoVelocityZone()->fromValue.set(from);
    const auto zone = legato.addLegatoZone();
    zone->speedZone.set(2);
    zone->velocityZone.set(1);
    // The id of the second feature above.
    zone->zoneTypeId.set(7);
    zone->locked.set(true);
}

std::string describeLists(const QvPatch& patch)
{
    std::ostringstream text;
    // Writes the name of the list and then the given properties of each entry, with a space before
    // each value. Flags appear as 1 or 0, and an empty list adds nothing.
    const auto describe = [&](const char* name, const auto& list, auto... properties)
    {
        for (const auto& entry : list.snapshot())
        {
            text << name;
            ((text << ' ' << ((*entry).*properties).get()), ...);
            text << "; ";
        }
    };
    using Band = QvPatchConSordinoBand;
    using Feature = QvPatchLegatoZoneTypeFeature;
    using Zone = QvPatchLegatoZone;
    describe("robin", patch.roundRobins, &QvPatchRoundRobin::enabled);
    describe("layer", patch.dynamicLayers, &QvPatchDynamicLayer::enabled, &QvPatchDynamicLayer::loudness);
    describe("band", patch.conSordinoBands, &Band::frequency, &Band::qFactor, &Band::gain);
    describe("feature", patch.legatoZoneTypeFeatures, &Feature::id, &Feature::title, &Feature::hold, &Feature::decay,
             &Feature::decaySlope);
    // There is no second feature in a patch whose lists are still empty, so the pointer can be
    // null. Only the second feature gets a layer in fillLists().
    if (const auto second = patch.legatoZoneTypeFeatures.at(1))
        describe("its layer", second->dynamicLayers, &QvPatchLegatoZoneTypeFeatureDynamicLayer::loudness);
    describe("speed", patch.legatoSpeedZones, &QvPatchLegatoSpeedZone::fromValue);
    describe("velocity", patch.legatoVelocityZones, &QvPatchLegatoVelocityZone::fromValue);
    describe("zone", patch.legatoZones, &Zone::speedZone, &Zone::velocityZone, &Zone::zoneTypeId, &Zone::locked);
    return text.str();
}

// The values follow the order of the properties in describeLists(): "zone 2 1 7 1" is speed zone
// 2, velocity zone 1, type 7 and locked.
constexpr auto filledLists = "robin 1; robin 0; layer 0 0.25; band 800 2 -9; feature 0  160 700 0.5; "
                             "feature 7 Slur 10 20 0.75; its layer 0.5; speed 20; speed 10; velocity 32; velocity 64; "
                             "zone 2 1 7 1; ";

class MirroredLists : public test::ModelFixture
{
protected:
    const std::shared_ptr<QvArticulationModel> articulation = makeArticulation();
};

} // namespace

TEST_F(MirroredLists, ReachExistingAndNewPatchesAndThoseOfACopy)
{
    const auto present = addPatch(*articulation);
    fillLists(*articulation);
    EXPECT_EQ(describeLists(*present), filledLists);

    const auto later = addPatch(*articulation, "room");
    articulation->push();
    EXPECT_EQ(describeLists(*later), filledLists);
    // The second push() finds the lists of this patch already long enough, so it must not append
    // anything again.
    EXPECT_EQ(describeLists(*present), filledLists);

    const auto copy = makeArticulation();
    const auto ofCopy = addPatch(*copy);
    articulation->copySettingsTo(*copy);
    EXPECT_EQ(describeLists(*ofCopy), filledLists);
    EXPECT_EQ(copy->roundRobinOptions.getEnabledRoundRobinCount(), 1);
    EXPECT_EQ(copy->legatoOptions.getLegatoZone(2, 1), copy->legatoOptions.zones.at(0));
    // Speed zone and velocity zone are not interchangeable: the only zone is at 2 and 1, so 1 and
    // 2 finds nothing.
    EXPECT_EQ(copy->legatoOptions.getLegatoZone(1, 2), nullptr);
}

TEST_F(MirroredLists, AResetEmptiesAllListsFromTheEndExceptTheConSordinoBands)
{
    const auto patch = addPatch(*articulation);
    fillLists(*articulation);
    const auto& roundRobins = articulation->roundRobinOptions.roundRobins;
    std::vector<std::size_t> removed;
    const Subscription removals(roundRobins.beforeRemoved, [&](std::size_t index) { removed.push_back(index); });
    const test::Notifications resets(roundRobins.wasReset);

    articulation->reset();

    // The band keeps its place in the patch and also its values.
    EXPECT_EQ(describeLists(*patch), "band 800 2 -9; ");
    // Removal starts at the last index, so the indexes of the remaining elements stay valid for
    // the listeners.
    EXPECT_EQ(removed, (std::vector<std::size_t>{1, 0}));
    EXPECT_EQ(resets.count, 1);
}

TEST_F(MirroredLists, MissingListEntriesOfAPatchAreCreatedWhenTheNextEntryIsAdded)
{
    fillLists(*articulation);
    const auto patch = addPatch(*articulation);
    // The patch was added after the lists were filled and got no push(), so it has no entry for
    // this feature. The change must not create one.
    articulation->legatoOptions.zoneTypeFeatures.at(1)->addDynamicLayer()->loudness.set(0.1f);
    EXPECT_EQ(describeLists(*patch), "");

    articulation->roundRobinOptions.addRoundRobin()->enabled.set(false);
    // Adding the third element extends the list of the patch to three entries but writes no
    // values. So the second entry shows its initial 1, although that round robin is off in the
    // articulation, and only the third one receives its 0. The other lists stay empty until
    // something is added to them or push() is called.
    EXPECT_EQ(describeLists(*patch), "robin 1; robin 1; robin 0; ");
}

} // namespace Sampler
