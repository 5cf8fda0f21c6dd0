// Passes events from a model on to its parents. For example, an articulation informs its instrument in this way.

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

/// By default, each function calls the same function of the parent. A class that handles an event overrides the
/// function. The event then only goes further up if the class passes it on.
///
/// All handlers run immediately, on the thread that has caused the event. If an articulation was activated, this may be
/// the audio thread.
class QvModelBubblingNode
{
public:
    /// The parent must outlive this object. Pass null if there is no parent.
    explicit QvModelBubblingNode(QvModelBubblingNode* parentNode) : parent(parentNode) {}
    virtual ~QvModelBubblingNode() = default;
    QvModelBubblingNode(const QvModelBubblingNode&) = delete;
    QvModelBubblingNode& operator=(const QvModelBubblingNode&) = delete;

    // Handled by QvLegatoOptionsModel.
    virtual void onLegatoSpeedZoneFromValueChanged();
    virtual void onLegatoVelocityZoneFromValueChanged();

    // Handled by QvArticulationModel.
    virtual void onArticulationSwitchChangedInternal();

    // Handled by QvInstrumentModel.
    virtual void onMicPositionSoloChanged(QvMicPositionModel* micPosition);
    virtual void onMicPositionEnabledChanged(QvMicPositionModel* micPosition);
    virtual void onArticulationSwitchChanged();
    virtual void onArticulationActivation(QvArticulationModel* articulation);
    virtual void onPolyMapPresetActivation(QvPolyMapPresetModel* preset);
    virtual void onArticulationActivationsChanged(bool raisedByPreset);
    virtual void onArticulationKeyRangeChanged();
    virtual void onArticulationTranspositionChanged();
    virtual void onPreloadInitiated(QvArticulationModel* articulation);

    // Handled by QvInstrumentModel, which passes these events on to QvSamplerModel. To do this, it calls the functions
    // below that have an additional parameter for the instrument.
    virtual void onArticulationSelection(QvArticulationModel* articulation);
    virtual void onArticulationDeselection(QvArticulationModel* articulation);
    virtual void onPolyMapPresetSelection(QvPolyMapPresetModel* preset);
    virtual void onPolyMapPresetDeselection(QvPolyMapPresetModel* preset);
    virtual void onArticulationSelectionExtendActive(QvArticulationModel* articulation);
    virtual void onArticulationSelectionExtendActiveRange(QvArticulationModel* articulation);

    // Handled by QvSamplerModel.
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
    /// `first`, `second` and `third` are the pitch classes of the chord's root, its highest note and its lowest note.
    virtual void onGlobalChordDetected(const std::string& chordName, int first, int second, int third,
                                       QvInstrumentModel* source);
    virtual void onReleaseAllChords(QvInstrumentModel* source);

    // Handled by QvLibraryModel. The series, collections and instruments in the library also handle the last two
    // events, to update their own status and progress.
    virtual void onLibraryContentChanged();
    virtual void onLibraryInstallationStatusChanged();
    virtual void onLibraryInstallationProgressChanged();

private:
    QvModelBubblingNode* const parent;
};

} // namespace Sampler
