// Connects the performance page with the script of the selected instrument, which builds this page.

#pragma once

#include "QvFrontend/Performance/Page/QvPerformancePageView.h"
#include "QvFrontend/Performance/Selector/QvSingleArticulationView.h"
#include "QvFrontend/Performance/Tempo/QvTempoController.h"
#include "QvFrontend/Performance/Variations/QvVariationsController.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

#include <deque>

namespace Sampler
{

class PerformancePageJAVASCRIPTObject;
class QvMidiChordsArrangerController;
class QvPolyMapController;

/// The script of an instrument consists of sections. Each section handles one kind of event, for example `#ON_PAINT`. A
/// section can select another instrument, so the page may be bound to another instrument while a section is running.
///
/// If MIDI notes switch articulations, the section `#ON_ARTICULATION_CHANGED` runs at the next tick of the timer. It
/// runs only once, even if there were many switches.
///
/// While a section is running, it holds the script lock. The audio thread may wait for this lock while it holds the
/// MIDI mutex. To prevent a deadlock, the functions of this class must never wait for the MIDI mutex.
class QvPerformancePageController : public Controller,
                                    public Undoable,
                                    public juce::Timer,
                                    private QvSingleArticulationView::Listener,
                                    private QvPerformancePageView::Listener
{
public:
    QvPerformancePageController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    /// Clears the page, but doesn't run any section of the script.
    ~QvPerformancePageController() override;

    /// Call this only once. Both objects must outlive the controller.
    void bind(QvPerformancePageView& pageView, QvSamplerModel& samplerModel);

    void timerCallback() override;

private:
    struct ChildName
    {
        bool operator==(const ChildName&) const = default;

        /// The title and the switch value, as scripts see them. Scripts always get the switch value as a note name. For
        /// example, if controller value 0 switches to the articulation, they get the name of note 0, "C-2".
        juce::String title, note;
        /// The switch value, as the instrument list shows it.
        juce::String switchText;
    };
    using ChildNames = std::vector<ChildName>;

    struct PostponedEvent
    {
        const void* source;
        Callback run;
    };

    void followSelection();
    void onSelectedEntryChanged();
    void onBeforeInstrumentRemoved(std::size_t index);
    void bindBackend(const std::shared_ptr<QvInstrumentModel>& selected);
    void followInstrument(QvInstrumentModel& followed);
    void followChanges(const ListenerCollection<>& changes, void (QvPerformancePageController::*handler)());
    void postpone(const void* source, Callback event);
    void runPostponedEvents();
    void unbindBackend();
    void leavePage();

    /// Runs a section of the script. Returns false if the page has been disconnected from its instrument in the
    /// meantime, for example because the script has selected another instrument. In this case, the caller must not
    /// continue with the old instrument.
    bool run(ScriptSection section);
    void onInstrumentSwitchModeChanged();
    void onInstrumentColorChanged();
    void onInstrumentArticulationChanged();
    void onInstrumentArticulationAdded();
    void onInstrumentChildrenSorted();
    void updatePanels();
    void updateKSCallback();
    ChildNames listChildNames() const;

    template <typename Element>
    void listenTo(Element& element);
    void onElementEvent(const juce::String& id);
    void onArticulationSelectedInView(QvSingleArticulationView* selector) override;
    juce::String getSwitchText(const juce::String& title, const juce::String& note) const override;
    void addButtonController(juce::Button* button) override;
    void addLabelController(juce::Label* label) override;
    void addSliderController(juce::Slider* slider) override;
    void addKnobController(QvKnobWidget* knob) override;
    void addComboboxController(juce::ComboBox* menu) override;
    void onMenuSetByScript(juce::ComboBox* menu) override;
    void addMonoViewController(QvSingleArticulationView* selector) override;
    void addPolyViewController(QvPolyMapView* circle) override;
    void addMidiChordsArrangerController(QvMidiChordsArrangerComponent* arranger) override;

    QvVariationsController variationsController;
    QvTempoController tempoController;
    std::vector<std::unique_ptr<QvPolyMapController>> polyMapControllers;
    std::vector<std::unique_ptr<QvMidiChordsArrangerController>> arrangerControllers;

    QvPerformancePageView* page = nullptr;
    QvSamplerModel* model = nullptr;
    std::weak_ptr<QvInstrumentModel> instrument;
    /// Each time the page is bound to an instrument, a new object is created. Null if the page isn't bound.
    juce::ReferenceCountedObjectPtr<PerformancePageJAVASCRIPTObject> pageObject;
    /// True while the page is being bound or unbound. If the script selects another instrument in the meantime, the
    /// page shows this instrument at the next tick of the timer.
    bool isChangingInstrument = false;
    bool isRunningSection = false;
    /// Events that will be handled at the next tick of the timer. There is at most one event from each source.
    std::deque<PostponedEvent> postponedEvents;
    /// The titles and key switches of the articulations and presets when the script was last informed about them.
    /// updateKSCallback() compares them with the current ones.
    ChildNames childNames;
    std::optional<VisibilityWatcher> ticking;
};

} // namespace Sampler
