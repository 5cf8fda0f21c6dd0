#include "QvBackend/Sampler/Loading/PresetDefinition.h"

#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/ApplyValue.h"
#include "QvBackend/Sampler/Loading/ArticulationDefinition.h"

namespace Sampler
{

using namespace QvMicPositionJSONPath;

void applyPresetSettings(const JSONNode& node, const QvInstrumentModel& instrument, int variationController,
                         QvPolyMapPresetModel& preset)
{
    using enum KeyPresence;
    applyValues(node, {{POLYMAPPRESET_NODE__ID_FIELD, preset.polyMapID, required},
                       {POLYMAPPRESET_NODE__TITLE_FIELD, preset.title, required},
                       {POLYMAPPRESET_NODE__INSERTAFTERARTICIDX_FIELD, preset.insertAfterArticIdx, required},
                       {POLYMAPPRESET_NODE__VOLUME_FIELD, preset.volume},
                       {POLYMAPPRESET_NODE__SYNCTOHOST_FIELD, preset.syncToHost},
                       {POLYMAPPRESET_NODE__TEMPOCC_FIELD, preset.tempoModeCC}});
    applyValueOr(node, POLYMAPPRESET_NODE__KEYRANGELO_FIELD, preset.keyRangeLo, instrument.keyRangeLow.get());
    applyValueOr(node, POLYMAPPRESET_NODE__KEYRANGEHI_FIELD, preset.keyRangeHi, instrument.keyRangeHigh.get());
    applyValueOr(node, POLYMAPPRESET_NODE__TRANSPOSE_FIELD, preset.transposition, 0);

    preset.setPolyMapTrackingTypeName(node.getValue(POLYMAPPRESET_NODE__TRACKING_TYPE_FIELD, "VELOCITY"));
    preset.polyMapPerformanceMode.set(node.getValue(POLYMAPPRESET_NODE__SWITCH_MODE_XFADE_FIELD, false)
                                          ? QvPolyMapPerformanceMode::XFADE
                                          : QvPolyMapPerformanceMode::SWITCH);
    preset.variationCC.set(variationController);
}

void addPresetMembers(const JSONNode& node, const QvInstrumentModel& instrument, QvPolyMapPresetModel& preset)
{
    for (const auto& zone : node.getArrayItems(POLYMAPPRESET_NODE__POLYMAPZONESETTINGS_ARRAY))
        applyMemberDefinition(zone, instrument, *preset.addArticulation());
}

void spreadAndActivateMembers(const JSONNode& node, QvPolyMapPresetModel& preset)
{
    // updatePolyMap() ignores inactive members, so activate all members until it has run. Don't notify listeners,
    // because they would deactivate the instrument's articulations.
    const auto members = preset.articulations.snapshot();
    for (const auto& member : members)
        member->setActiveNoNotification(true);
    preset.updatePolyMap(true);
    for (const auto& member : members)
        member->active.set(preset.active.get());

    applyValueOr(node, POLYMAPPRESET_NODE__ACTIVE_FIELD, preset.active, false);
}

} // namespace Sampler
