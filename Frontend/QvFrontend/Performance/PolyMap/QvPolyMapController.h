// Connects the poly-map circle (QvPolyMapView) with an instrument, and shows the notes that are being played.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvBackend/Processing/Midi/SamplerMidiKeyboardState.h"
#include "QvFrontend/Performance/PolyMap/QvPolyMapView.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{

class QvInstrumentModel;
class QvSamplerModel;

/// Some functions of this class are called while a script is running. They must not wait for the MIDI mutex, because
/// the audio thread may hold it and wait for the script. So a timer does the work that needs this mutex. The timer also
/// shows the notes that the audio thread has reported.
class QvPolyMapController : public Controller,
                            public Undoable,
                            public juce::Timer,
                            public SamplerMidiKeyboardStateListener,
                            private QvPolyMapViewListener
{
public:
    QvPolyMapController(juce::String circleName, MasterController& masterController,
                        juce::UndoManager& instanceUndoManager);
    ~QvPolyMapController() override;

    /// Call this only once. Both objects must outlive the controller.
    void bind(QvPolyMapView& polyMapView, QvSamplerModel& samplerModel);
    /// Keeps only a weak pointer to the instrument.
    void bindBackend(QvInstrumentModel& shownInstrument);
    /// Reads the zones of the instrument again. If the user has just dragged a boundary, and the instrument doesn't
    /// have the new value yet, this change is lost.
    void updateCircle();

    // These functions are called on the audio thread. They don't lock or allocate.
    void handleNoteOn(int channel, int note, float velocity) override { queue({channel, note, velocity, true}); }
    void handleNoteOff(int channel, int note, float velocity) override { queue({channel, note, velocity, false}); }

    void timerCallback() override;

    const juce::String name;

private:
    struct NoteEvent
    {
        int channel, note;
        float velocity;
        bool isOn;
    };

    static constexpr int queueSize = 1024;

    void onArticulationSwitchModeChanged();
    void onPerformanceValueChanged();
    void onDynamicValueChanged();
    void onPolyMapPerformanceModeChanged();
    void onPolyMapTrackingTypeChanged();

    void onPolyMapPerformanceModeXFadeButton();
    void onPolyMapVisualizerSliderDragged();
    void onModValueChanged();
    void onPolyMapZoneFromValueChanged(int zoneIndex, float normalisedFrom) override;
    void showCrossfade(bool isOn);
    void writeMovedStarts();

    void queue(const NoteEvent& event);
    void showQueuedNotes();
    void showNote(const NoteEvent& event);

    QvPolyMapView* circle = nullptr;
    QvSamplerModel* model = nullptr;
    std::weak_ptr<QvInstrumentModel> instrument;
    /// The new start values of zones whose boundaries the user has dragged, by the index of the zone. The timer passes
    /// them to the instrument.
    std::map<int, int> movedStarts;

    /// Several threads write to this queue, but never at the same time, because SamplerMidiKeyboardState holds a lock
    /// while it calls this class.
    juce::AbstractFifo noteQueue{queueSize};
    std::array<NoteEvent, queueSize> queuedNotes{};
    std::atomic<bool> hasQueueOverflowed{false};
    std::optional<VisibilityWatcher> ticking;
};

} // namespace Sampler
