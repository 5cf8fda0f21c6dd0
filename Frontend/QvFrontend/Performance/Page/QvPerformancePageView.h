// The page on which the script of an instrument shows its own elements, such as buttons and sliders. The panels for the
// tempo and the variations are on the left.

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

/// A script refers to an element, such as a button, by its id. This is the component name of the element. If several
/// elements have the same id, the first one is used.
class QvPerformancePageView : public juce::Component, private juce::AsyncUpdater
{
    // Declared first, because the elements use these objects until they are destroyed.
    QvLookAndFeel plainLook, buttonLook;

public:
    /// The page calls the `add...` functions when an element is added to it, and onMenuSetByScript() when a script
    /// selects another item in a menu.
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

    // Scripts pass the values of these two enums as numbers when they add a button or a slider, so don't change their
    // order. If a script passes any other number, nothing is added.

    enum class ButtonType
    {
        /// The button shows its id. The argument `text` of addButton() becomes the tooltip.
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

    /// If `look` is 0, the button is plain. If `look` is 1, the colours are inverted while the button is on. For all
    /// other values, the button looks like other buttons in the window.
    void addButton(const juce::String& id, const juce::String& text, ButtonType type, int look, bool visible,
                   bool isOn);
    void addLabel(const juce::String& id, const juce::String& text, bool visible);
    /// `title` is only used for knobs, and `suffix` only for all other types. If a slider has a text box, the suffix
    /// follows the value in it. If the maximum isn't greater than the minimum, the slider stays at the minimum.
    void addSlider(const juce::String& id, const juce::String& title, const juce::String& suffix, SliderType type,
                   double minimum, double maximum, double interval, bool visible);
    void addMenu(const juce::String& id, bool visible);
    void addMonoView(const juce::String& id, bool visible);
    void addPolyView(const juce::String& id, bool visible);
    void addMidiChordsArranger(const juce::String& id, bool visible);

    void selectMenuItem(const juce::String& id, int position);

    /// Returns null if there is no element with this id.
    juce::Component* getUIElement(const juce::String& id) const;
    /// Removes all elements from the page. They are deleted later, because one of them may have started the script that
    /// is calling this function.
    void reset();

    /// Sets the script that lays out and paints the page. `instrumentRunner` must share the ownership of the
    /// instrument, so create it with the aliasing constructor of std::shared_ptr. The page can then keep the instrument
    /// alive while the script is running.
    void setScriptRunner(std::weak_ptr<ScriptRunner> instrumentRunner);
    /// Returns null except while the page is being painted.
    juce::Graphics* getCurrentGraphics() const { return currentGraphics; }
    /// Repaints the page if the script has changed it while drawing. Call this from a timer. If the page were repainted
    /// immediately, the script would draw and change it again, without end.
    void repaintChangesOfDrawing();
    /// Returns how many milliseconds the script has spent on drawing since the last call.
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
    void handleAsyncUpdate() override { removedElements.clear(); }

    std::vector<std::unique_ptr<juce::Component>> elements, removedElements;
    QvLabel infoText1{"InfoText1", "no instrument selected"};
    QvLabel infoText2{"InfoText2", "please load an instrument or articulation from the library"};
    std::weak_ptr<ScriptRunner> runner;
    juce::Graphics* currentGraphics = nullptr;
    bool hasDrawingChangedPage = false;
    std::uint32_t drawingTime = 0;
    juce::ListenerList<Listener> listeners;
};

} // namespace Sampler
