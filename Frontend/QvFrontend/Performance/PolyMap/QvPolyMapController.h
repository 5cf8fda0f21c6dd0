// Connects a poly-map circle to an instrument, and to the notes that are played on it.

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

/// Its model handlers may run inside a script section, and so never wait for the MIDI mutex. What needs that, and what
/// the audio thread reports, is left to a timer.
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

    /// Once. Both outlive the controller.
    void bind(QvPolyMapView& polyMapView, QvSamplerModel& samplerModel);
    /// It is held weakly.
    void bindBackend(QvInstrumentModel& shownInstrument);
    /// Rebuilds the zones from the instrument, and drops boundaries that aren't written yet.
    void updateCircle();

    // Audio thread: no locks, no allocation.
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
    /// By zone.
    std::map<int, int> movedStarts;

    /// The keyboard state's lock makes one writer of its threads.
    juce::AbstractFifo noteQueue{queueSize};
    std::array<NoteEvent, queueSize> queuedNotes{};
    std::atomic<bool> hasQueueOverflowed{false};
    std::optional<VisibilityWatcher> ticking;
};

} // namespace Sampler
