/*
 * Draws the tile and places its two buttons. resized() and paint() both take their rectangles from
 * layOutTile(), so the buttons stay aligned with the painted card and titles. The buttons
 * themselves only supply a coloured area and the click handling, while paintOverChildren() adds
 * their labels and the arrow on top.
 */
#include "QvFrontend/Library/Collection/QvLibraryCollectionView.h"

#include "QvFrontend/Library/LibraryLayout.h"
#include "QvFrontend/Library/Shared/LibraryDrawing.h"
#include "QvFrontend/Toolkit/Images/Assets.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{
namespace
{

/// Removes the text from the button, because paintOverChildren() draws it.
void makeBlank(juce::TextButton& button, juce::Colour colour)
{
    button.setButtonText(" ");
    button.setColour(juce::TextButton::buttonColourId, colour);
    // The on colour equals the off colour, so the background doesn't reveal the toggle state. The
    // arrow does that.
    button.setColour(juce::TextButton::buttonOnColourId, colour);
}

} // namespace

QvLibraryCollectionView::QvLibraryCollectionView()
{
    makeBlank(optionsButton, juce::Colour(0xff373737));
    makeBlank(browseButton, QvLookAndFeel::getQvColour(QvColours::light));
    browseButton.setClickingTogglesState(true);
    addAndMakeVisible(optionsButton);
    addAndMakeVisible(browseButton);
}

void QvLibraryCollectionView::resized()
{
    const auto layout = layOutTile(getWidth(), getHeight());
    optionsButton.setBounds(layout.optionsButton);
    browseButton.setBounds(layout.browseButton);
}

void QvLibraryCollectionView::paint(juce::Graphics& g)
{
    const auto layout = layOutTile(getWidth(), getHeight());
    g.setColour(QvLookAndFeel::getQvColour(QvColours::widget));
    g.fillRect(layout.card);
    LibraryDrawing::drawThumbnail(g, thumbnail, {}, getHeight());
    drawTextLine(g, title, QvFont::heading, QvColours::light, layout.title);
    drawTextLine(g, subtitle, QvFont::large, QvColours::text, layout.subtitle);
}

void QvLibraryCollectionView::paintOverChildren(juce::Graphics& g)
{
    g.setFont(QvLookAndFeel::getQvFont(QvFont::normal));
    // The label isn't drawn by the button, so it has to be dimmed here when the button is
    // disabled.
    g.setColour(QvLookAndFeel::getQvColour(optionsButton.isEnabled() ? QvColours::light : QvColours::dimText));
    g.drawText("Settings", optionsButton.getBounds().withTrimmedTop(2), juce::Justification::centred, true);

    const auto label = browseButton.getBounds().withTrimmedTop(2);
    g.setColour(juce::Colours::black);
    // The shift to the right leaves room for the arrow on the left of the text.
    g.drawFittedText("Browse", label.translated(7, 0), juce::Justification::centred, 1);

    // Centres the arrow on the height of the button. For a button at (100, 50) of size 80 x 22,
    // the label starts at y = 52 and is 20 high, so the arrow is at x = 140 - 25 = 115 and y = 50
    // + 10 - 1 = 59.
    const juce::Rectangle arrowBox(label.getCentreX() - 25, browseButton.getY() + label.getHeight() / 2 - 1, 4, 4);
    Assets::createDrawable(browseButton.getToggleState() ? Asset::triangle_arrow_down : Asset::triangle_arrow_right)
        ->drawWithin(g, arrowBox.toFloat(), juce::RectanglePlacement::fillDestination, 1);
}

} // namespace Sampler
