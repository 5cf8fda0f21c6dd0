// The script object "Model", and its functions for instruments and microphone positions. Also contains the functions
// for the "children" of an instrument, which are its articulations and presets.

#include "QvBackend/Sampler/ModelObject/SamplerModelJAVASCRIPTObject.h"

#include "QvBackend/Articulation/ChildAccess.h"
#include "QvBackend/Patch/RedeployBatch.h"
#include "QvBackend/QvColorPalette.h"
#include "QvBackend/Sampler/ModelObject/ModelFunctionRows.h"

namespace Sampler
{
namespace
{

using namespace ModelFunctionRows;
using OfMicPosition = OfElement<OfInstrument, &Instrument::micPositions>;
using OfChild = OfElement<OfInstrument, &Instrument::sharedSortList>;

juce::var getOwnerIndex(Object& object, ScriptArguments)
{
    const auto index = object.sampler.instruments.indexOf(object.findOwner().get());
    return index ? static_cast<int>(*index) : -1;
}

juce::var getColor(const Instrument& instrument)
{
    const auto index = static_cast<std::size_t>(instrument.color.get());
    if (index >= QvColorPalette::colours.size())
        return juce::var::undefined();
    return juce::String::toHexString(QvColorPalette::colours[index]);
}

int getSwitchMode(const Instrument& instrument)
{
    return instrument.switchMode.equals(QvArticulationSwitchMode::MONO) ? 1 : 0;
}

void setSwitchMode(Instrument& instrument, ScriptArguments values)
{
    instrument.switchMode.set(values[0] ? QvArticulationSwitchMode::MONO : QvArticulationSwitchMode::POLY);
}

juce::var listActiveChildren(const Instrument& instrument)
{
    return listIndices(instrument.sharedSortList, [](QvSharedSort& child) { return getActiveFlag(child).get(); });
}

/// Activates or deactivates one child, and deactivates all others. If the index is out of range, all children are
/// deactivated.
void setChildActive(Instrument& instrument, ScriptArguments values)
{
    const auto child = instrument.sharedSortList.at(static_cast<std::size_t>(static_cast<int>(values[0])));

    const RedeployBatch batch;
    // Activate this child first. Deactivating the others takes some time, and notes that arrive in the meantime must be
    // heard.
    if (child)
        getActiveFlag(*child).set(values[1]);
    for (const auto& other : instrument.sharedSortList.snapshot())
        if (other != child)
            getActiveFlag(*other).set(false);
}

} // namespace

SamplerModelJAVASCRIPTObject::SamplerModelJAVASCRIPTObject(QvSamplerModel& samplerModel,
                                                           std::weak_ptr<QvInstrumentModel> ownInstrument)
    : sampler(samplerModel), owner(std::move(ownInstrument))
{
    for (const auto table : {getInstrumentFunctions(), getArticulationFunctions(), getMidiFunctions()})
        registerScriptFunctions(*this, table);
}

std::shared_ptr<QvInstrumentModel> SamplerModelJAVASCRIPTObject::findOwner() const
{
    // Don't lock the weak pointer. If another thread removed the instrument at that moment, the audio thread would own
    // the last shared pointer, and would have to destroy the instrument.
    for (const auto& instrument : sampler.instruments.snapshot())
        if (!owner.owner_before(instrument) && !instrument.owner_before(owner))
            return instrument;
    return nullptr;
}

std::span<const Object::Function> SamplerModelJAVASCRIPTObject::getInstrumentFunctions()
{
    static const Function functions[] = {
        counter<OfInstance>("getInstrumentCount", &QvSamplerModel::instruments),
        {"getOwnerInstrumentIdx", 0, getOwnerIndex},

        counter<OfInstrument>("getChildCount", &Instrument::sharedSortList),
        counter<OfInstrument>("getArticulationCount", &Instrument::articulations),
        counter<OfInstrument>("getPolyMapPresetCount", &Instrument::polyMapPresets),
        counter<OfInstrument>("getInstrumentMicPositionCount", &Instrument::micPositions),
        getter<OfInstrument>("getInstrumentAmplitudeEnvelope", &Instrument::getAmplitudeEnvelope),
        getter<OfInstrument>("getInstrumentAutoTempo", &Instrument::autoTempo),
        getter<OfInstrument>("getInstrumentKeyRangeLow", &Instrument::keyRangeLow),
        getter<OfInstrument>("getInstrumentKeyRangeHigh", &Instrument::keyRangeHigh),
        getter<OfInstrument>("getInstrumentMidiChannel", &Instrument::midiChannel),
        getter<OfInstrument>("getInstrumentMultiplier", &Instrument::multiplier),
        getter<OfInstrument>("getInstrumentMute", &Instrument::mute),
        getter<OfInstrument>("getInstrumentMutedBySolo", &Instrument::mutedBySolo),
        getter<OfInstrument>("getInstrumentSolo", &Instrument::solo),
        getter<OfInstrument>("getInstrumentPerformanceType", &Instrument::performanceType),
        getter<OfInstrument>("getInstrumentSelected", &Instrument::selected),
        getter<OfInstrument>("getInstrumentSortIndex", &Instrument::sortIndex),
        getter<OfInstrument>("getInstrumentSyncToHost", &Instrument::syncToHost),
        getter<OfInstrument>("getInstrumentTitle", &Instrument::title),
        getter<OfInstrument>("getInstrumentTransposition", &Instrument::transposition),
        getter<OfInstrument>("getInstrumentColor", getColor),
        getter<OfInstrument>("getInstrumentSwitchMode", getSwitchMode),
        action<OfInstrument>("setInstrumentSwitchMode", 1, setSwitchMode),

        getter<OfMicPosition>("getMicPosAmplitudeEnvelope", &QvMicPositionModel::getAmplitudeEnvelope),
        getter<OfMicPosition>("getMicPosBalance", &QvMicPositionModel::balance),
        getter<OfMicPosition>("getMicPosEnabled", &QvMicPositionModel::enabled),
        getter<OfMicPosition>("getMicPosMute", &QvMicPositionModel::mute),
        getter<OfMicPosition>("getMicPosMutedBySolo", &QvMicPositionModel::mutedBySolo),
        getter<OfMicPosition>("getMicPosSolo", &QvMicPositionModel::solo),
        getter<OfMicPosition>("getMicPosTitle", &QvMicPositionModel::title),

        getter<OfInstrument>("getCurrentSelectedChildrenIDXs", listActiveChildren),
        getter<OfChild>("getChildActive", getActiveFlag),
        getter<OfChild>("getChildKeyswitchNote", getKeyswitchNote),
        getter<OfChild>("getChildTitle", getTitle),
        action<OfInstrument>("setChildActive", 2, setChildActive),
    };
    return functions;
}

} // namespace Sampler
