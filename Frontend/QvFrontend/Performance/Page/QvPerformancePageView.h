// The page on which an instrument's script puts its elements, beside the panels for tempo and variations.

#pragma once

#include "QvFrontend/Performance/Tempo/QvTempoComponent.h"
#include "QvFrontend/Performance/Variations/QvVariationsComponent.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvKnobWidget;
class QvMidiChordsArrangerComponent;
class QvPolyMapView;
class QvSingleArticulationView;
class ScriptRunner;
enum class ScriptSection;

/// An element's id is its name. Ids needn't be unique: the first one is found.
class QvPerformancePageView : public juce::Component, private juce::AsyncUpdater
{
    // First, so that they outlive what they draw.
    QvLookAndFeel plainLook, buttonLook;

public:
    /// Hears of every new element, and of a menu whose selection a section has changed.
    class Listener
    {
    public:
        virtual void addButtonController(juce::Button*) = 0;
        virtual void addLabelController(juce::Label*) = 0;
        virtual void addSliderController(juce::Slider*) = 0;
        virtual void addKnobController(QvKnobWidget*) = 0;
        virtual void addComboboxController(juce::ComboBox*) = 0;
        virtual void onMenuSetByScript(juce::ComboBox*) = 0;
        virtual void addMonoViewController(QvSingleArticulationView*) = 0;
        virtual void addPolyViewController(QvPolyMapView*) = 0;
        virtual void addMidiChordsArrangerController(QvMidiChordsArrangerComponent*) = 0;

    protected:
        ~Listener() = default;
    };

    // Scripts know these by number. Any other number adds nothing.

    enum class ButtonType
    {
        /// Shows its id, and has the text as its tooltip.
        text,
        viewSelector,
        rounded,
        roundedDark
    };

    enum class SliderType
    {
        horizontal,
        horizontalTextAbove,
        horizontalTextBelow,
        vertical,
        verticalTextLeft,
        verticalTextRight,
        incDecButtons,
        knob
    };

    QvPerformancePageView();
    ~QvPerformancePageView() override;

    void addListener(Listener* listener) { listeners.add(listener); }
    void removeListener(Listener* listener) { listeners.remove(listener); }

    /// Look 0 is plain and 1 inverts while the button is on. With any other the button inherits its look.
    void addButton(const juce::String& id, const juce::String& text, ButtonType type, int look, bool visible,
                   bool isOn);
    void addLabel(const juce::String& id, const juce::String& text, bool visible);
    /// Only a knob has a title, and only the others have a suffix. An empty range holds the slider at its minimum.
    void addSlider(const juce::String& id, const juce::String& title, const juce::String& suffix, SliderType type,
                   double minimum, double maximum, double interval, bool visible);
    void addMenu(const juce::String& id, bool visible);
    void addMonoView(const juce::String& id, bool visible);
    void addPolyView(const juce::String& id, bool visible);
    void addMidiChordsArranger(const juce::String& id, bool visible);

    void selectMenuItem(const juce::String& id, int position);

    /// Null when there is none.
    juce::Component* getUIElement(const juce::String& id) const;
    /// Takes all elements off the page. They are deleted later, since one of them may be running the script.
    void reset();

    /// Whose sections lay the page out and paint it. The pointer keeps its instrument alive while it is locked.
    void setScriptRunner(std::weak_ptr<ScriptRunner> instrumentRunner);
    /// Null outside paint().
    juce::Graphics* getCurrentGraphics() const { return currentGraphics; }
    /// For a tick. What the script has changed on the page while it drew would paint it again at once, and so on.
    void repaintChangesOfDrawing();
    /// In milliseconds, since the last call.
    std::uint32_t takeDrawingTime() { return std::exchange(drawingTime, 0); }
    void showInfoLabels(bool visible);

    void paint(juce::Graphics&) override;
    void resized() override;

    QvVariationsComponent variationsPanel;
    QvTempoComponent tempoPanel;

private:
    class RepaintFilter;

    template <typename Element, typename Base>
    void add(std::unique_ptr<Element> element, const juce::String& id, bool visible, void (Listener::*announce)(Base*));
    void run(ScriptSection section);
    void handleAsyncUpdate() override { formerElements.clear(); }

    std::vector<std::unique_ptr<juce::Component>> elements, formerElements;
    QvLabel infoText1{"InfoText1", "no instrument selected"};
    QvLabel infoText2{"InfoText2", "please load an instrument or articulation from the library"};
    std::weak_ptr<ScriptRunner> runner;
    juce::Graphics* currentGraphics = nullptr;
    bool hasDrawingChangedPage = false;
    std::uint32_t drawingTime = 0;
    juce::ListenerList<Listener> listeners;
};

} // namespace Sampler
