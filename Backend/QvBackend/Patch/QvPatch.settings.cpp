// Applies the settings that the engine can change without loading the patch again. They are also applied at the end of
// loading, and an invalid value would then make the loading fail. So most values are limited to the ranges that the
// engine accepts.

#include "QvBackend/Patch/QvPatch.h"

#include "QvBackend/Patch/FaderLevel.h"

#include "ExtendedEngine.h"
#include "velmo_sfz_player.h"

#include <array>
#include <cmath>

namespace Sampler
{
namespace
{

constexpr const char* player = Engine::sfzPlayerName;
constexpr std::uint8_t controlChange = 0xB;
constexpr int variationController = 4;
constexpr std::int8_t polyMapController = 20;
constexpr int sustainPedalController = 64;

/// Limits the value to the range from `low` to `high`. Treats NaN like 0.
double within(double value, double low, double high)
{
    return std::clamp(std::isnan(value) ? 0.0 : value, low, high);
}

double secondsOf(const Property<float>& milliseconds)
{
    return within(milliseconds.get() / 1000.0f, 0.0, 1e9);
}

velmo_sfz_zone engineZoneOf(const QvPolyMapZoneRange& range)
{
    const auto midiValue = [](int value) { return static_cast<std::uint8_t>(std::clamp(value, 0, 127)); };
    velmo_sfz_zone zone;
    if (range.trackingType != QvPolyMapTrackingType::VELOCITY)
        zone.controller = polyMapController;

    if (range.performanceMode == QvPolyMapPerformanceMode::SWITCH)
    {
        // `range.to` has only 8 bits. If a zone ends below 0, the value has wrapped around and is larger than 127.
        const bool isEmpty = range.to > 127 || range.to < range.from;
        zone.low = isEmpty ? 127 : midiValue(range.from);
        zone.high = isEmpty ? 0 : range.to;
        return zone;
    }

    if (!range.isFirst)
    {
        zone.fade_in_low = midiValue(range.previousMid);
        zone.fade_in_high = midiValue(range.mid);
    }
    if (!range.isLast)
    {
        zone.fade_out_low = midiValue(range.mid);
        zone.fade_out_high = midiValue(range.nextMid);
    }
    // If the velocity selects the zone, notes outside the zone don't have to start, because the velocity of a note
    // never changes. If a controller selects the zone, all notes have to start, because the controller can still move
    // into the zone while a note is held.
    if (range.trackingType == QvPolyMapTrackingType::VELOCITY)
    {
        zone.low = zone.fade_in_low;
        zone.high = zone.fade_out_high;
    }
    return zone;
}

} // namespace

void QvPatch::applyIfDeployed(Step step)
{
    const std::lock_guard bridge(engine);
    if (isDeployed())
        (this->*step)(getPatchIndex());
}

void QvPatch::storeEnabled(Property<bool>& flag, bool value)
{
    flag.store(value);
    if (!value)
        undeploy();
    else if (shouldAutoDeploy())
        deploy();
}

void QvPatch::setArticulationPurgeExt(bool value)
{
    articulationPurge.store(value);
    if (value)
        undeploy();
    // Read the value again, because the audio thread may have changed it back while the patch was still deployed. The
    // patch has to be deployed again in this case.
    if (!articulationPurge.get())
        deploy();
}

void QvPatch::storeTempoFlag(Property<bool>& flag, bool value)
{
    const auto effects = [this] { return std::array{locksToBeat(), hasAutoTempo(), isStretchingDisabled()}; };
    const auto before = effects();
    flag.store(value);
    if (effects() != before)
        redeploy();
}

void QvPatch::setPolyMapZoneRange(const QvPolyMapZoneRange& range)
{
    polyMapZoneRange.setThrough(range, [this](const auto& value)
                                { storeAndApply(polyMapZoneRange, value, &QvPatch::applyPolyMapZone); });
}

void QvPatch::setVariationCCValueFromMidiEvent(int value, int sampleOffset)
{
    variationCCValue.store(value);
    const std::lock_guard bridge(engine);
    if (isDeployed())
        sendController(getPatchIndex(), variationController, value, sampleOffset);
}

std::uint8_t QvPatch::getInputChannel() const
{
    return instrumentOmniMode.get() ? 0 : std::clamp(instrumentMIDIChannel.get(), 0, 16);
}

void QvPatch::applyChannel(std::uint32_t index)
{
    engine.sfzPlayerGeneratorSetPatchInputChannel(player, index, getInputChannel());
}

void QvPatch::applyState(std::uint32_t index)
{
    const std::pair<std::uint32_t, bool> flags[] = {
        {velmo_sfz_patch_inactive, !articulationActive.get()},
        {velmo_sfz_patch_muted,
         instrumentMute.get() || instrumentMutedBySolo.get() || micPositionMute.get() || micPositionMutedBySolo.get()},
        {velmo_sfz_patch_new_note_resets, articulationNewNoteResets.get()},
        {velmo_sfz_patch_random_round_robin, articulationRandomRoundRobin.get()},
        {velmo_sfz_patch_syllable_round_robin, articulationSyllableRoundRobin.get()},
        {velmo_sfz_patch_auto_sustain, articulationAutoSustain.get() && !articulationAutoSustainMute.get()},
        {velmo_sfz_patch_sustain_pedal_ignored, !articulationSustainPedalEnabled.get()}};

    std::uint32_t word = 0;
    for (const auto& [bit, isSet] : flags)
        word = storeState(bit, isSet ? bit : 0);
    engine.sfzPlayerGeneratorSetPatchState(player, index, word);
}

void QvPatch::applySustainPedal(std::uint32_t index)
{
    if (!articulationSustainPedalEnabled.get())
        sendController(index, sustainPedalController, 0, 0);
    applyState(index);
}

void QvPatch::applyVolume(std::uint32_t index)
{
    const double sum =
        instrumentVolume.get() + (micPositionVolume.get() - micPositionDefinedVolume.get()) + articulationVolume.get();
    engine.sfzPlayerGeneratorSetPatchVolume(player, index, within(getFaderDecibels(sum), -100, 100));
}

void QvPatch::applyPan(std::uint32_t index)
{
    engine.sfzPlayerGeneratorSetPatchPan(player, index,
                                         within(micPositionBalance.get() - micPositionDefinedBalance.get(), -100, 100));
}

void QvPatch::applyTune(std::uint32_t index)
{
    engine.sfzPlayerGeneratorSetPatchTune(player, index, within(1200 * std::log2(masterTune.get() / 440), -9600, 9600));
}

void QvPatch::applyExpansion(std::uint32_t index)
{
    const std::uint32_t controller = dynamicXFadeCC.get();
    engine.sfzPlayerGeneratorSetPatchDynamicsExpansion(player, index,
                                                       within(articulationVolumeRange.get() * -80.0, -144, 100));
    engine.sfzPlayerGeneratorSetPatchDynamicsExpansionController(
        player, index, controller <= 127 ? static_cast<std::int8_t>(controller) : -1);
}

void QvPatch::applyVoiceLimit(std::uint32_t index)
{
    const std::uint32_t limit = std::max(articulationSoftVoiceLimit.get(), 0);
    engine.sfzPlayerGeneratorSetPatchSoftVoiceLimit(player, index, limit);
    engine.sfzPlayerGeneratorSetPatchHardVoiceLimit(player, index, 2 * limit);
    engine.sfzPlayerGeneratorSetPatchSoftVoiceFadeOutTime(player, index, secondsOf(articulationSoftVoiceFadeOutTime));
}

void QvPatch::applyArticulation(std::uint32_t index)
{
    // If two articulations happen to get the same number, they share their round robins. This is unlikely and hardly
    // audible.
    const auto number = static_cast<std::uint32_t>(std::hash<std::string>{}(articulationInstanceId));
    engine.sfzPlayerGeneratorSetPatchArticulation(player, index, number);
}

void QvPatch::applySequenceResetTime(std::uint32_t index)
{
    engine.sfzPlayerGeneratorSetPatchSequenceCountersResetTime(player, index, secondsOf(articulationResetAfterMS));
}

void QvPatch::applyCluster(std::uint32_t index)
{
    const std::uint32_t cluster = std::max(articulationPatchClusterIndex.get(), 0);
    engine.sfzPlayerGeneratorSetPatchCluster(player, index, cluster);
    if (cluster != 0)
        engine.sfzPlayerGeneratorSetPatchClusterAutoTempo(player, cluster, hasAutoTempo());
}

void QvPatch::applyLegatoTimes(std::uint32_t index)
{
    if (articulationLegato.get())
        engine.sfzPlayerGeneratorSetPatchLegatoConfiguration(
            player, index, secondsOf(adaptiveLegatoAmplitudeLoTime), secondsOf(adaptiveLegatoAmplitudeHiTime),
            secondsOf(adaptiveLegatoOffsetLoTime), secondsOf(adaptiveLegatoOffsetHiTime));
    else
        engine.sfzPlayerGeneratorSetPatchLegatoConfiguration(player, index, 0, 0, 0, 0);
}

void QvPatch::applyLegatoReleaseRange(std::uint32_t index)
{
    const double range = articulationLegato.get() ? articulationLegatoReleaseVolumeRange.get() : 0.0;
    engine.sfzPlayerGeneratorSetPatchLegatoReleaseVolumeRange(player, index, within(range, 0, 144));
}

/// Sets one zone for the whole patch. Changing the opcodes of its regions would require a redeploy. There is no time
/// for this, because a key switch can change the zones of many patches on the audio thread.
void QvPatch::applyPolyMapZone(std::uint32_t index)
{
    engine.sfzPlayerGeneratorSetPatchZone(player, index,
                                          isInPolyMap.get() ? engineZoneOf(polyMapZoneRange.get()) : velmo_sfz_zone{});
}

void QvPatch::applyVariation(std::uint32_t index)
{
    sendController(index, variationController, variationCCValue.get(), 0);
}

void QvPatch::sendController(std::uint32_t index, int controller, int value, int sampleOffset)
{
    engine.sfzPlayerGeneratorSendMIDIChannelEventToPatch(player, index, std::max(sampleOffset, 0), 0,
                                                         std::clamp(instrumentMIDIChannel.get(), 1, 16), controlChange,
                                                         controller, value & 0x7F);
}

} // namespace Sampler
