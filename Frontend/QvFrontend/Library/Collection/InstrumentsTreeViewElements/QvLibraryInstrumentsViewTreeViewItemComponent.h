// Shows an instrument in the list on the library page. The row contains the instrument's colour, number and title, and
// a small label, called a chip, for each microphone position.

#pragma once

#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/InstrumentRowLayout.h"
#include "QvFrontend/Toolkit/Widgets/DoubleClickDetector.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// If there isn't enough space for all microphone positions, the row has a button such as "+3". This button opens a
/// panel below the row, which shows all microphone positions of the instrument.
class QvLibraryInstrumentsViewTreeViewItemComponent : public juce::Component
{
public:
    struct Chip
    {
        std::string micPositionId;
        juce::String title;
    };

    struct Contents
    {
        juce::Colour colour;
        int number = 0;
        juce::String title;
        std::vector<Chip> chips;
    };

    /// Implemented by the tree item that shows this row. The tree item must outlive the component.
    class Listener
    {
    public:
        virtual void itemComponentWasClicked(juce::ModifierKeys modifiers) = 0;
        virtual void itemComponentWasDoubleClicked() = 0;
        /// Called when the user clicks a chip. Returns false if the click should open or close the row, like a click
        /// beside the chips.
        virtual bool chipWasClicked(const Chip& chip, const juce::MouseEvent& event) = 0;
        /// Returns the data for dragging the instrument to the articulation map. Returns an empty block if the
        /// instrument can't be dragged.
        virtual juce::MemoryBlock describeItemDrag() = 0;
        /// Returns the number of lines in the panel below the row, or 0 if the panel is closed.
        virtual int getPanelLineCount() const = 0;
        virtual void setPanelLineCount(int lines) = 0;

    protected:
        ~Listener() = default;
    };

    QvLibraryInstrumentsViewTreeViewItemComponent(Contents shown, Listener& owner);
    ~QvLibraryInstrumentsViewTreeViewItemComponent() override;

    /// Returns the areas of the visible chips. If the panel is open, these are the chips on the panel, and otherwise
    /// the chips in the row.
    const std::vector<juce::Rectangle<float>>& getChipAreas() const;

    void paint(juce::Graphics& g) override;
    void resized() override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    void mouseDoubleClick(const juce::MouseEvent& event) override;

    const Contents contents;

private:
    struct Style;

    bool isPanelOpen() const { return listener.getPanelLineCount() > 0; }
    void setPanelOpen(bool shouldBeOpen);
    void paintPanel(juce::Graphics& g) const;
    void paintChips(juce::Graphics& g) const;

    Listener& listener;
    ChipLayout layout;
    bool hasDragged = false;
    DoubleClickDetector doubleClick;
    const juce::SharedResourcePointer<Style> style;
    juce::TextButton furtherMicsButton{"Further Mics"};
};

} // namespace Sampler
