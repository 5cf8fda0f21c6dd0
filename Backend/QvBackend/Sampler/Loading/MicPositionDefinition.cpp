#include "QvBackend/Sampler/Loading/MicPositionDefinition.h"

#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/ApplyValue.h"

namespace Sampler
{
namespace
{

using namespace QvMicPositionJSONPath;
using enum KeyPresence;

void applyDelay(const JSONNode& node, QvMicFxModel& bus)
{
    applyValues(node, {{MIC_EFFECT_NODE__DELAY_MIX_FIELD, bus.delayMix},
                       {MIC_EFFECT_NODE__DELAY_SYNC_FIELD, bus.delaySync},
                       {MIC_EFFECT_NODE__DELAY_SYNC_TEMPO_FIELD, bus.delaySyncTempo},
                       {MIC_EFFECT_NODE__DELAY_LENGTH_IN_MS_FIELD, bus.delayLengthInMS},
                       {MIC_EFFECT_NODE__DELAY_FEEDBACK_FIELD, bus.delayFeedback},
                       {MIC_EFFECT_NODE__DELAY_PING_PONG_FIELD, bus.delayPingPong},
                       {MIC_EFFECT_NODE__DELAY_LO_CUT_FIELD, bus.delayLoCut},
                       {MIC_EFFECT_NODE__DELAY_HI_CUT_FIELD, bus.delayHiCut}});
}

void applyConvolution(const JSONNode& node, QvMicFxModel& bus)
{
    applyValues(node, {{MIC_EFFECT_NODE__CONVOLUTION_IR_INDEX_FIELD, bus.convolutionLoadedIRIndex},
                       {MIC_EFFECT_NODE__CONVOLUTION_DRY_FIELD, bus.convolutionDry},
                       {MIC_EFFECT_NODE__CONVOLUTION_DRY_WET_FIELD, bus.convolutionWet},
                       {MIC_EFFECT_NODE__CONVOLUTION_DRY_LENGTH_FIELD, bus.convolutionLength},
                       {MIC_EFFECT_NODE__CONVOLUTION_DRY_PREDELAY_FIELD, bus.convolutionPredelay},
                       {MIC_EFFECT_NODE__CONVOLUTION_DRY_STEREO_IMAGE_FIELD, bus.convolutionStereoImage}});
}

void applyEffect(const JSONNode& node, QvMicFxModel& bus)
{
    bus.setFxType(node.getValue(MIC_EFFECT_NODE__TYPE_FIELD, bus.getFxTypeName()));
    applyValues(node, {{MIC_EFFECT_NODE__ROUTING_ID_FIELD, bus.outputFXId},
                       {MIC_EFFECT_NODE__VOLUME_FIELD, bus.volume},
                       {MIC_EFFECT_NODE__BALANCE_FIELD, bus.balance},
                       {MIC_EFFECT_NODE__BYPASSED_FIELD, bus.bypassed}});
    if (bus.fxType.equals(QvMicFxModel::FXType::delay))
        applyDelay(node, bus);
    else if (bus.fxType.equals(QvMicFxModel::FXType::convolution))
        applyConvolution(node, bus);
}

} // namespace

void applyMicPositionIdentity(const QvMicPositionFile& file, QvMicPositionModel& position)
{
    applyValues(file, {{ROOT_NODE__MIC_POSITION_ID_FIELD, position.id, required},
                       {ROOT_NODE__MIC_POSITION_TITLE_FIELD, position.title, required},
                       {ROOT_NODE__MIC_POSITION_SORT_INDEX_FIELD, position.sortIndex}});
    position.filePath.set(file.getFilePath());
}

void applyMicPositionMixerSettings(const QvMicPositionFile& file, QvMicPositionModel& position)
{
    applyValues(file, {{ROOT_NODE__MIC_POSITION_VOLUME_FIELD, position.volume},
                       {ROOT_NODE__MIC_POSITION_BALANCE_FIELD, position.balance},
                       {ROOT_NODE__MIC_POSITION_ENABLED_FIELD, position.enabled}});
}

void applyAdaptiveLegato(const QvMicPositionFile& file, QvMicPositionModel& position)
{
    auto& times = position.adaptiveLegato;
    if (const auto node = file.getNode(ROOT_NODE__ADAPTIVE_LEGATO_NODE))
        applyValues(*node, {{ADPATIVE_LEGATO_NODE__AMPLITUDE_HI_TIME_FIELD, times.amplitudeHiTime, required},
                            {ADAPTIVE_LEGATO_NODE__AMPLITUDE_LO_TIME_FIELD, times.amplitudeLoTime, required},
                            {ADAPTIVE_LEGATO_NODE__OFFSET_HI_TIME_FIELD, times.offsetHiTime, required},
                            {ADAPTIVE_LEGATO_NODE__OFFSET_LO_TIME_FIELD, times.offsetLoTime, required}});
}

void applyMicEffects(const QvMicPositionFile& file, KnownBuses knownBuses, QvInstrumentModel& instrument)
{
    for (const auto& node : file.tryGetArrayItems(ROOT_NODE__MIC_EFFECTS_ARRAY))
    {
        const auto id = node.getValue<std::string>(MIC_EFFECT_NODE__ID_FIELD);
        const auto known = instrument.tryGetMicFXPositionWithId(id);
        if (known && knownBuses == KnownBuses::keep)
            continue;
        const auto bus = known ? known : instrument.addMicFXPosition();
        bus->id.set(id);
        applyEffect(node, *bus);
    }
}

} // namespace Sampler
