// Gives the performance page to the selected instrument's script, and runs its sections when things happen.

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

/// It follows the selection by itself. A section can change the selection, so the page may be unbound, and bound again,
/// inside any of them. What one causes after its end waits for the next tick, and so does what notes change, so that
/// many changes run a section once in each. A section holds the script lock, for which the audio side may be waiting
/// with the MIDI mutex: no handler here may wait for that mutex. The page is painted anew after each, because what a
/// script draws depends on its variables.
class QvPerformancePageController : public Controller,
                                    public Undoable,
                                    public juce::Timer,
                                    private QvSingleArticulationView::Listener,
                                    private QvPerformancePageView::Listener
{
public:
    QvPerformancePageController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    /// Empties the page, and runs no section.
    ~QvPerformancePageController() override;

    /// Once. Both outlive the controller.
    void bind(QvPerformancePageView& pageView, QvSamplerModel& samplerModel);

    void timerCallback() override;

private:
    struct ChildName
    {
        bool operator==(const ChildName&) const = default;

        /// As scripts know it. The note stands for the switch's value, whatever its type.
        juce::String title, note;
        /// As the list shows it.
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

    /// False when the page isn't bound as it was before the section.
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
    /// A new one for each binding; null while unbound.
    juce::ReferenceCountedObjectPtr<PerformancePageJAVASCRIPTObject> pageObject;
    /// While the page is being bound or unbound. What its sections select meanwhile is followed at the next tick.
    bool isChangingInstrument = false;
    bool isRunningSection = false;
    /// One of each source.
    std::deque<PostponedEvent> postponedEvents;
    /// As the script has last seen them.
    ChildNames childNames;
    std::optional<VisibilityWatcher> ticking;
};

} // namespace Sampler
