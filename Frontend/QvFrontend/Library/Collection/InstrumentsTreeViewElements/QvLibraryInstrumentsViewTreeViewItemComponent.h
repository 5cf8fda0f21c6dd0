// What an instrument's row shows: its colour, number and title, and a chip for each microphone position.

#pragma once

#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/InstrumentRowLayout.h"
#include "QvFrontend/Toolkit/Widgets/OwnDoubleClick.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// When the chips don't fit, a button "+N" opens a panel with all of them below the row.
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

    /// The row's item, which outlives its components.
    class Listener
    {
    public:
        virtual void itemComponentWasClicked(juce::ModifierKeys modifiers) = 0;
        virtual void itemComponentWasDoubleClicked() = 0;
        /// False has it taken for a click on the row.
        virtual bool chipWasClicked(const Chip& chip, const juce::MouseEvent& event) = 0;
        /// Empty starts no drag.
        virtual juce::MemoryBlock describeItemDrag() = 0;
        /// The lines of the open panel; 0 while it is closed.
        virtual int getPanelLineCount() const = 0;
        virtual void setPanelLineCount(int lines) = 0;

    protected:
        ~Listener() = default;
    };

    QvLibraryInstrumentsViewTreeViewItemComponent(Contents shown, Listener& owner);
    ~QvLibraryInstrumentsViewTreeViewItemComponent() override;

    /// Those on the open panel, or else those on the row.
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
    OwnDoubleClick doubleClick;
    /// One for all rows.
    const juce::SharedResourcePointer<Style> style;
    juce::TextButton furtherMicsButton{"Further Mics"};
};

} // namespace Sampler
