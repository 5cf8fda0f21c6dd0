/*
 * Climbs the parent chain one virtual call at a time, until an override handles the event or a
 * node without a parent drops it silently. Arguments travel unchanged, nothing is queued, and the
 * code that raised the event continues only after the handler has returned. Since `parent` is
 * private, an override that wants to pass an event on calls the version in this class by its
 * qualified name; an unqualified call would enter the override again.
 */
#include "QvBackend/ModelTree/QvModelBubblingNode.h"

namespace Sampler
{

void QvModelBubblingNode::onLegatoSpeedZoneFromValueChanged()
{
    if (parent)
        parent->onLegatoSpeedZoneFromValueChanged();
}

void QvModelBubblingNode::onLegatoVelocityZoneFromValueChanged()
{
    if (parent)
        parent->onLegatoVelocityZoneFromValueChanged();
}

void QvModelBubblingNode::onArticulationSwitchChangedInternal()
{
    // This chain stays separate from onArticulationSwitchChanged(). Nothing here turns one event
    // into the other, so a handler has to raise the second one itself.
    if (parent)
        parent->onArticulationSwitchChangedInternal();
}

void QvModelBubblingNode::onMicPositionSoloChanged(QvMicPositionModel* micPosition)
{
    if (parent)
        parent->onMicPositionSoloChanged(micPosition);
}

void QvModelBubblingNode::onMicPositionEnabledChanged(QvMicPositionModel* micPosition)
{
    if (parent)
        parent->onMicPositionEnabledChanged(micPosition);
}

void QvModelBubblingNode::onArticulationSwitchChanged()
{
    if (parent)
        parent->onArticulationSwitchChanged();
}

void QvModelBubblingNode::onArticulationActivation(QvArticulationModel* articulation)
{
    // This can run on the audio thread, so keep the step free of locks and allocations. It costs
    // one check and one virtual call per level.
    if (parent)
        parent->onArticulationActivation(articulation);
}

void QvModelBubblingNode::onPolyMapPresetActivation(QvPolyMapPresetModel* preset)
{
    if (parent)
        parent->onPolyMapPresetActivation(preset);
}

void QvModelBubblingNode::onArticulationActivationsChanged(bool raisedByPreset)
{
    if (parent)
        parent->onArticulationActivationsChanged(raisedByPreset);
}

void QvModelBubblingNode::onArticulationKeyRangeChanged()
{
    if (parent)
        parent->onArticulationKeyRangeChanged();
}

void QvModelBubblingNode::onArticulationTranspositionChanged()
{
    if (parent)
        parent->onArticulationTranspositionChanged();
}

void QvModelBubblingNode::onPreloadInitiated(QvArticulationModel* articulation)
{
    if (parent)
        parent->onPreloadInitiated(articulation);
}

void QvModelBubblingNode::onArticulationSelection(QvArticulationModel* articulation)
{
    // With one argument, the parent's overload without an instrument is chosen again. The event
    // stays in this chain until an override adds the instrument.
    if (parent)
        parent->onArticulationSelection(articulation);
}

void QvModelBubblingNode::onArticulationDeselection(QvArticulationModel* articulation)
{
    if (parent)
        parent->onArticulationDeselection(articulation);
}

void QvModelBubblingNode::onPolyMapPresetSelection(QvPolyMapPresetModel* preset)
{
    if (parent)
        parent->onPolyMapPresetSelection(preset);
}

void QvModelBubblingNode::onPolyMapPresetDeselection(QvPolyMapPresetModel* preset)
{
    if (parent)
        parent->onPolyMapPresetDeselection(preset);
}

void QvModelBubblingNode::onArticulationSelectionExtendActive(QvArticulationModel* articulation)
{
    if (parent)
        parent->onArticulationSelectionExtendActive(articulation);
}

void QvModelBubblingNode::onArticulationSelectionExtendActiveRange(QvArticulationModel* articulation)
{
    if (parent)
        parent->onArticulationSelectionExtendActiveRange(articulation);
}

void QvModelBubblingNode::onArticulationSelection(QvInstrumentModel* instrument, QvArticulationModel* articulation)
{
    // A class that overrides just one of the two overloads hides the other for calls through its
    // own type. This call isn't affected, because `parent` has the base type.
    if (parent)
        parent->onArticulationSelection(instrument, articulation);
}

void QvModelBubblingNode::onArticulationDeselection(QvInstrumentModel* instrument, QvArticulationModel* articulation)
{
    if (parent)
        parent->onArticulationDeselection(instrument, articulation);
}

void QvModelBubblingNode::onPolyMapPresetSelection(QvInstrumentModel* instrument, QvPolyMapPresetModel* preset)
{
    if (parent)
        parent->onPolyMapPresetSelection(instrument, preset);
}

void QvModelBubblingNode::onPolyMapPresetDeselection(QvInstrumentModel* instrument, QvPolyMapPresetModel* preset)
{
    if (parent)
        parent->onPolyMapPresetDeselection(instrument, preset);
}

void QvModelBubblingNode::onArticulationSelectionExtendActive(QvInstrumentModel* instrument,
                                                              QvArticulationModel* articulation)
{
    if (parent)
        parent->onArticulationSelectionExtendActive(instrument, articulation);
}

void QvModelBubblingNode::onArticulationSelectionExtendActiveRange(QvInstrumentModel* instrument,
                                                                   QvArticulationModel* articulation)
{
    if (parent)
        parent->onArticulationSelectionExtendActiveRange(instrument, articulation);
}

void QvModelBubblingNode::onArticulationSelectionExtendMultiple(QvInstrumentModel* instrument,
                                                                std::span<QvArticulationModel* const> articulations)
{
    // The span is copied, but not the pointers it views. Their array has to exist until the call
    // returns, and a handler that needs the list later must copy the elements.
    if (parent)
        parent->onArticulationSelectionExtendMultiple(instrument, articulations);
}

void QvModelBubblingNode::onInstrumentMidiChannelChanged()
{
    // No argument tells which instrument has changed, so a handler that needs to know must find
    // out itself.
    if (parent)
        parent->onInstrumentMidiChannelChanged();
}

void QvModelBubblingNode::onInstrumentSortIndexChanged()
{
    if (parent)
        parent->onInstrumentSortIndexChanged();
}

void QvModelBubblingNode::onInstrumentSoloChanged(QvInstrumentModel* instrument)
{
    if (parent)
        parent->onInstrumentSoloChanged(instrument);
}

void QvModelBubblingNode::onPatchCreated(QvPatch* patch)
{
    if (parent)
        parent->onPatchCreated(patch);
}

void QvModelBubblingNode::onGlobalChordDetected(const std::string& chordName, int first, int second, int third,
                                                QvInstrumentModel* source)
{
    // The compiler can't notice if two of the three ints are swapped, so keep their order.
    // `chordName` is a reference; a handler that keeps the name needs a copy.
    if (parent)
        parent->onGlobalChordDetected(chordName, first, second, third, source);
}

void QvModelBubblingNode::onReleaseAllChords(QvInstrumentModel* source)
{
    if (parent)
        parent->onReleaseAllChords(source);
}

void QvModelBubblingNode::onLibraryContentChanged()
{
    if (parent)
        parent->onLibraryContentChanged();
}

void QvModelBubblingNode::onLibraryInstallationStatusChanged()
{
    // Several levels react to this event, so each override on the way has to call this version
    // too. Otherwise, the levels above it miss the change.
    if (parent)
        parent->onLibraryInstallationStatusChanged();
}

void QvModelBubblingNode::onLibraryInstallationProgressChanged()
{
    if (parent)
        parent->onLibraryInstallationProgressChanged();
}

} // namespace Sampler
