// The buttons for the articulations and presets of a library instrument: how they are selected and dragged.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"
#include "QvFrontend/Toolkit/Widgets/OwnDoubleClick.h"

namespace Sampler
{

class QvLibraryInstrumentModel;

/// A click selects one button, with Ctrl one more or less, with Shift all from the first selected one. A drag from the
/// background is a lasso, and one from a button carries the selection to the articulation map. The selection is the
/// buttons' toggle states. A derived class owns the buttons and lays them out.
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

    /// Once the instrument has gone, no gesture does anything.
    explicit ArticulationButtons(std::weak_ptr<QvLibraryInstrumentModel> shown) : instrument(std::move(shown)) {}

    /// The button's name is its title. `index` is the place in the instrument's articulations, or in its presets.
    void addButton(juce::Button& button, Kind kind, int index);

    // Not called for a title of one character.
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
    OwnDoubleClick doubleClick;
};

} // namespace Sampler
