// The base class of components that show a button for each articulation and preset of a library instrument. The user
// can select these buttons, and drag them to the articulation map.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"
#include "QvFrontend/Toolkit/Widgets/DoubleClickDetector.h"

namespace Sampler
{

class QvLibraryInstrumentModel;

/// A click selects one button. A click with Ctrl adds or removes a button, and a click with Shift selects all buttons
/// from the first selected one to this one. The user can also drag the mouse over the background to draw a rectangle,
/// which selects all buttons that it touches.
///
/// A button is selected if its toggle state is on. The derived class owns the buttons and lays them out.
class ArticulationButtons : public juce::Component
{
public:
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    void mouseDoubleClick(const juce::MouseEvent& event) override;
    void mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel) override;

protected:
    enum class Kind
    {
        articulation,
        legatoVariant,
        polyMapPreset
    };

    /// If the instrument is removed from the library, the buttons ignore the mouse.
    explicit ArticulationButtons(std::weak_ptr<QvLibraryInstrumentModel> shown) : instrument(std::move(shown)) {}

    /// Shows the button, and sets its text to the name of the button component. `index` is the index of the
    /// articulation or preset in the instrument's list.
    void addButton(juce::Button& button, Kind kind, int index);

    // Called when the user presses or double-clicks a button. Buttons without a title are ignored.
    virtual void titleWasPressed(const std::string& title, Kind kind) = 0;
    virtual void entryWasDoubleClicked(const EntryIds& ids) = 0;

    const std::weak_ptr<QvLibraryInstrumentModel> instrument;

private:
    struct Entry
    {
        juce::Button* button;
        Kind kind;
        int index;

        bool hasTitle() const { return button->getName().length() > 1; }
        void addTo(LibraryEntries& chosen) const;
    };

    const Entry* findPressed(const juce::MouseEvent& event) const;
    void selectWhere(const std::function<bool(const juce::Button&)>& isSelected);
    void selectOnly(const juce::Button& button);
    void extendSelectionTo(const juce::Button& last);
    void dragSelection(const juce::Button& dragged);

    std::vector<Entry> entries;
    bool hasDragged = false;
    DoubleClickDetector doubleClick;
};

} // namespace Sampler
