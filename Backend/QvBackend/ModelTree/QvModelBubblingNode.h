// How a change deep in a tree of models reaches the models above it.

#pragma once

#include <span>
#include <string>

namespace Sampler
{

class QvArticulationModel;
class QvInstrumentModel;
class QvMicPositionModel;
class QvPatch;
class QvPolyMapPresetModel;

/// Every event goes to the parent unchanged, and ends at a node without one. An override passes its event on only when
/// it says so. The whole chain runs at once on the raising thread, which for activations may be the audio thread.
class QvModelBubblingNode
{
public:
    /// The parent owns this node and outlives it. Null at the root.
    explicit QvModelBubblingNode(QvModelBubblingNode* parentNode) : parent(parentNode) {}
    virtual ~QvModelBubblingNode() = default;
    QvModelBubblingNode(const QvModelBubblingNode&) = delete;
    QvModelBubblingNode& operator=(const QvModelBubblingNode&) = delete;

    // Handled by the legato options.
    virtual void onLegatoSpeedZoneFromValueChanged();
    virtual void onLegatoVelocityZoneFromValueChanged();

    // Handled by an articulation.
    virtual void onArticulationSwitchChangedInternal();

    // Handled by an instrument.
    virtual void onMicPositionSoloChanged(QvMicPositionModel* micPosition);
    virtual void onMicPositionEnabledChanged(QvMicPositionModel* micPosition);
    virtual void onArticulationSwitchChanged();
    virtual void onArticulationActivation(QvArticulationModel* articulation);
    virtual void onPolyMapPresetActivation(QvPolyMapPresetModel* preset);
    virtual void onArticulationActivationsChanged(bool raisedByPreset);
    virtual void onArticulationKeyRangeChanged();
    virtual void onArticulationTranspositionChanged();
    virtual void onPreloadInitiated(QvArticulationModel* articulation);

    // An instrument turns each of these into the form that names it as well.
    virtual void onArticulationSelection(QvArticulationModel* articulation);
    virtual void onArticulationDeselection(QvArticulationModel* articulation);
    virtual void onPolyMapPresetSelection(QvPolyMapPresetModel* preset);
    virtual void onPolyMapPresetDeselection(QvPolyMapPresetModel* preset);
    virtual void onArticulationSelectionExtendActive(QvArticulationModel* articulation);
    virtual void onArticulationSelectionExtendActiveRange(QvArticulationModel* articulation);

    // Handled by the sampler model.
    virtual void onArticulationSelection(QvInstrumentModel* instrument, QvArticulationModel* articulation);
    virtual void onArticulationDeselection(QvInstrumentModel* instrument, QvArticulationModel* articulation);
    virtual void onPolyMapPresetSelection(QvInstrumentModel* instrument, QvPolyMapPresetModel* preset);
    virtual void onPolyMapPresetDeselection(QvInstrumentModel* instrument, QvPolyMapPresetModel* preset);
    virtual void onArticulationSelectionExtendActive(QvInstrumentModel* instrument, QvArticulationModel* articulation);
    virtual void onArticulationSelectionExtendActiveRange(QvInstrumentModel* instrument,
                                                          QvArticulationModel* articulation);
    virtual void onArticulationSelectionExtendMultiple(QvInstrumentModel* instrument,
                                                       std::span<QvArticulationModel* const> articulations);
    virtual void onInstrumentMidiChannelChanged();
    virtual void onInstrumentSortIndexChanged();
    virtual void onInstrumentSoloChanged(QvInstrumentModel* instrument);
    virtual void onPatchCreated(QvPatch* patch);
    /// The three numbers are the pitch classes that the chord detection found.
    virtual void onGlobalChordDetected(const std::string& chordName, int first, int second, int third,
                                       QvInstrumentModel* source);
    virtual void onReleaseAllChords(QvInstrumentModel* source);

    // Handled in the library's tree.
    virtual void onLibraryContentChanged();
    virtual void onLibraryInstallationStatusChanged();
    virtual void onLibraryInstallationProgressChanged();

private:
    QvModelBubblingNode* const parent;
};

} // namespace Sampler
