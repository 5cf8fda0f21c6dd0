#include "QvFrontend/HeaderBar/QvSearchBox.h"

#include "QvFrontend/Toolkit/Images/Assets.h"
#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

QvSearchBox::QvSearchBox() : Component("Search"), magnifier(Assets::createDrawable(Asset::search_glass))
{
    using Editor = juce::TextEditor;
    for (const auto& [id, colour] : {std::pair{Editor::backgroundColourId, QvColours::transparent},
                                     {Editor::outlineColourId, QvColours::transparent},
                                     {Editor::focusedOutlineColourId, QvColours::transparent},
                                     {Editor::textColourId, QvColours::light},
                                     {Editor::highlightColourId, QvColours::light},
                                     {Editor::highlightedTextColourId, QvColours::black}})
        editor.setColour(id, QvLookAndFeel::getQvColour(colour));
    editor.setFont(QvLookAndFeel::getQvFont(QvFont::normal));
    editor.setSelectAllWhenFocused(true);
    editor.onEscapeKey = [this] { editor.giveAwayKeyboardFocus(); };
    editor.addListener(this);
    editor.addMouseListener(this, false);
    addAndMakeVisible(editor);
}

void QvSearchBox::mouseUp(const juce::MouseEvent& event)
{
    if (event.mouseWasClicked() && std::exchange(isSearched, false))
        editor.selectAll();
}

void QvSearchBox::paint(juce::Graphics& graphics)
{
    graphics.fillAll(QvLookAndFeel::getQvColour(QvColours::widget));
    const juce::Rectangle area(5, 2, getHeight() - 5, getHeight() - 5);
    magnifier->drawWithin(graphics, area.toFloat(), juce::RectanglePlacement::stretchToFit, 1);
}

void QvSearchBox::resized()
{
    // Make the text editor a little taller than the search box. The letters of the Hind typeface would fit into the
    // box, but JUCE needs space for the whole height of a line.
    editor.setBorder({0, getHeight() + 3, 0, 0});
    editor.setIndents(0, 0);
    editor.setJustification(juce::Justification::centredLeft);
    editor.setBounds(getLocalBounds().expanded(0, 3));
}

} // namespace Sampler
